import {
  monthLength,
  numberFormatDateParts,
  serialOfDay,
  type DateSystem,
} from '../../../cell/format/numbers/serial-date'
import { TimeUnit } from '../model/chart-codes'
import type { NumberCache } from '../model/data/value-cache'
import { axisValueGap } from './date-steps'

const { days, months, years } = TimeUnit

/** Largest length of a date axis. All valid dates together have fewer days. */
const mostUnits = 3_000_000

/** Positions on a date axis, in days, months or years from the first date. */
export interface DatePositions {
  readonly unit: TimeUnit
  readonly count: number
  readonly firstDate: number
  readonly system: DateSystem
  /** Position of each category. Not finite for categories without a date. */
  readonly positions: Float64Array
  /** Shortest distance between two dates, which is the width of each category. */
  readonly spacing: number
  /** Returns the date for a label at the given position. */
  dateOf(unit: number): number
  /** Returns the position of a date, which can be after the last category. */
  positionOf(date: number): number
}

/** Average number of days in each unit. */
const unitLengths: Readonly<Record<TimeUnit, number>> = { [days]: 1, [months]: 365.25 / 12, [years]: 365.25 }

/** Returns the unit of an axis with these dates, which must ascend. */
function unitOfDates(sorted: ArrayLike<number>): TimeUnit {
  const gap = axisValueGap(sorted) ?? 1
  return gap >= 365 ? years : gap >= 28 ? months : days
}

/** Returns the average length of the units of an axis with these dates, in days. */
export function unitLengthOf(dates: NumberCache, givenUnit: TimeUnit | undefined): number {
  return unitLengths[givenUnit ?? unitOfDates(dates.values.toSorted())]
}

/** Returns the positions of the categories, or undefined if none of them is a date. */
export function getDatePositions(
  dates: NumberCache,
  givenUnit: TimeUnit | undefined,
  system: DateSystem,
): DatePositions | undefined {
  const sorted = dates.values.filter(date => numberFormatDateParts(date, 1, system) !== undefined).sort()
  const [firstDate] = sorted
  if (firstDate === undefined) return undefined
  const unit = givenUnit ?? unitOfDates(sorted)
  const unitOf = (date: number): number => {
    if (unit === days) return Math.floor(date)
    const { year = NaN, month = NaN } = numberFormatDateParts(date, 1, system) ?? {}
    return unit === months ? year * 12 + month : year
  }
  const first = unitOf(firstDate)
  const positions = new Float64Array(dates.count).fill(NaN)
  dates.forEach((date, index) => void (positions[index] = unitOf(date) - first))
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
    const distance = unitOf(date) - unitOf(sorted[index - 1] ?? NaN)
    if (distance > 0 && distance < spacing) spacing = distance
  })
  return {
    unit,
    count,
    firstDate,
    system,
    positions,
    spacing: Number.isFinite(spacing) ? spacing : 1,
    dateOf,
    positionOf: date => unitOf(date) - first,
  }
}
