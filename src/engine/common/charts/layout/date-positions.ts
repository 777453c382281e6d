import {
  monthLength,
  numberFormatDateParts,
  serialOfDay,
  type DateSystem,
} from '../../../cell/format/numbers/serial-date'
import { TimeUnit } from '../model/chart-codes'
import type { NumberCache } from '../model/value-cache'
import { axisValueGap } from './date-steps'

const { days, months, years } = TimeUnit

/** No axis of days is longer than all days that there are. */
const mostUnits = 3_000_000

/** The units of a date axis, counted from that of the first date. */
export interface DatePositions {
  readonly unit: TimeUnit
  readonly count: number
  readonly firstDate: number
  /** The units of the categories; not finite for those without a date. */
  readonly places: Float64Array
  /** The shortest way from one date to the next, in units: as much room has each of them. */
  readonly spacing: number
  /** The date that a label at the unit names. */
  dateOf(unit: number): number
}

/** Undefined when no category is a date. */
export function getDatePositions(
  dates: NumberCache,
  givenUnit: TimeUnit | undefined,
  system: DateSystem,
): DatePositions | undefined {
  const sorted = dates.values.filter(date => numberFormatDateParts(date, 1, system) !== undefined).sort()
  const [firstDate] = sorted
  if (firstDate === undefined) return undefined
  const gap = axisValueGap(sorted) ?? 1
  const unit = givenUnit ?? (gap >= 365 ? years : gap >= 28 ? months : days)
  const unitOf = (date: number): number => {
    if (unit === days) return Math.floor(date)
    const { year = NaN, month = NaN } = numberFormatDateParts(date, 1, system) ?? {}
    return unit === months ? year * 12 + month : year
  }
  const first = unitOf(firstDate)
  const places = new Float64Array(dates.count).fill(NaN)
  dates.forEach((date, index) => void (places[index] = unitOf(date) - first))
  const count = Math.min(unitOf(sorted.at(-1) ?? firstDate) - first + 1, mostUnits)
  const begin = numberFormatDateParts(firstDate, 1, system)
  const dateOf = (passed: number): number => {
    if (unit === days || !begin) return Math.floor(firstDate) + passed
    const month = begin.month - 1 + (unit === months ? passed : 12 * passed)
    const year = begin.year + Math.floor(month / 12)
    const day = Math.min(begin.day, monthLength(year, month % 12))
    return serialOfDay(year, (month % 12) + 1, day, system) ?? firstDate
  }
  let spacing = Infinity
  sorted.forEach((date, index) => {
    const way = unitOf(date) - unitOf(sorted[index - 1] ?? NaN)
    if (way > 0 && way < spacing) spacing = way
  })
  return { unit, count, firstDate, places, spacing: Number.isFinite(spacing) ? spacing : 1, dateOf }
}
