import { double, enumeration, record } from '../../../common/base/records/records'
import { numberFormatDateParts, SerialDate } from '../../format/numbers/serial-date'
import { numberOf, type RowTest } from './filtered-cell'

export const DynamicFilterType = {
  aboveAverage: 0,
  belowAverage: 1,
  lastMonth: 2,
  lastQuarter: 3,
  lastWeek: 4,
  lastYear: 5,
  M1: 6,
  M10: 7,
  M11: 8,
  M12: 9,
  M2: 10,
  M3: 11,
  M4: 12,
  M5: 13,
  M6: 14,
  M7: 15,
  M8: 16,
  M9: 17,
  nextMonth: 18,
  nextQuarter: 19,
  nextWeek: 20,
  nextYear: 21,
  null: 22,
  Q1: 23,
  Q2: 24,
  Q3: 25,
  Q4: 26,
  thisMonth: 27,
  thisQuarter: 28,
  thisWeek: 29,
  thisYear: 30,
  today: 31,
  tomorrow: 32,
  yearToDate: 33,
  yesterday: 34,
} as const
export type DynamicFilterType = (typeof DynamicFilterType)[keyof typeof DynamicFilterType]

const {
  aboveAverage,
  belowAverage,
  lastMonth,
  lastQuarter,
  lastWeek,
  lastYear,
  nextMonth,
  nextQuarter,
  nextWeek,
  nextYear,
  thisMonth,
  thisQuarter,
  thisWeek,
  thisYear,
  today,
  tomorrow,
  yearToDate,
  yesterday,
} = DynamicFilterType

/** Shows numbers above or below the average, or dates in a period such as "last month". */
export class DynamicFilter extends record({
  type: enumeration(DynamicFilterType),
  /** Average, or first day of the period as a serial date. Calculated when the filter was applied. */
  val: double,
  /** Day after the last day of the period, as a serial date. */
  maxVal: double,
}) {
  /** Returns the filter with new limits, calculated from `numbers` and from today's date. */
  withLimitsOf(numbers: readonly number[]): DynamicFilter {
    const next = this.copy()
    const { type } = this
    next.val = next.maxVal = undefined
    if (type === aboveAverage || type === belowAverage) {
      if (numbers.length > 0) next.val = numbers.reduce((sum, number) => sum + number, 0) / numbers.length
    } else {
      const period = periodAround(type, SerialDate.today())
      next.val = period?.[0].toSerial()
      next.maxVal = period?.[1].toSerial()
    }
    return next
  }

  createTest(): RowTest {
    const { type = DynamicFilterType.null, val, maxVal } = this
    if (type === DynamicFilterType.null) return () => true
    const months = monthsOfType.get(type)
    return cell => {
      const number = numberOf(cell)
      if (number === undefined) return false
      if (months) return months.includes(numberFormatDateParts(number)?.month ?? 0)
      if (val === undefined) return false
      if (type === aboveAverage) return number > val
      if (type === belowAverage) return number < val
      return number >= val && maxVal !== undefined && number < maxVal
    }
  }
}

/** Months of the filter types that mean a month or quarter of any year. January is 1. */
const monthsOfType = new Map<DynamicFilterType, readonly number[]>(
  Object.entries(DynamicFilterType).flatMap(([name, type]) => {
    const [, unit, digits] = /^([MQ])(\d+)$/.exec(name) ?? []
    if (unit === undefined) return []
    const number = Number(digits)
    return [[type, unit === 'M' ? [number] : [3 * number - 2, 3 * number - 1, 3 * number]] as const]
  }),
)

/**
 * Returns the first day of a period, and the day after its last one. Periods such as "last week" are relative to `day`.
 */
function periodAround(type: DynamicFilterType | undefined, day: SerialDate): [SerialDate, SerialDate] | undefined {
  const { year, month } = day
  const days = (first: SerialDate, count: number): [SerialDate, SerialDate] => [first, first.addDays(count)]
  const months = (first: number, count: number): [SerialDate, SerialDate] => [
    SerialDate.fromDate(year, first, 1),
    SerialDate.fromDate(year, first + count, 1),
  ]
  const sunday = day.addDays(-day.weekday)
  const quarter = month - (month % 3)
  switch (type) {
    case yesterday:
      return days(day.addDays(-1), 1)
    case today:
      return days(day, 1)
    case tomorrow:
      return days(day.addDays(1), 1)
    case lastWeek:
      return days(sunday.addDays(-7), 7)
    case thisWeek:
      return days(sunday, 7)
    case nextWeek:
      return days(sunday.addDays(7), 7)
    case lastMonth:
      return months(month - 1, 1)
    case thisMonth:
      return months(month, 1)
    case nextMonth:
      return months(month + 1, 1)
    case lastQuarter:
      return months(quarter - 3, 3)
    case thisQuarter:
      return months(quarter, 3)
    case nextQuarter:
      return months(quarter + 3, 3)
    case lastYear:
      return months(-12, 12)
    case thisYear:
      return months(0, 12)
    case nextYear:
      return months(12, 12)
    case yearToDate:
      return [SerialDate.fromDate(year, 0, 1), day.addDays(1)]
    default:
      return undefined
  }
}
