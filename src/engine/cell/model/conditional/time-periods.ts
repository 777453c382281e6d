import { CondFormatTimePeriod } from '../../format/format-names'
import { SerialDate } from '../../format/numbers/serial-date'

/** Whether a date, given as a serial number, lies in the period relative to today. Weeks begin on Sunday. */
export function isInPeriod(
  value: number,
  period: CondFormatTimePeriod | undefined,
  today = SerialDate.today(),
): boolean {
  const limits = period === undefined ? undefined : limitsOf(period, today)
  return limits !== undefined && value >= limits[0].toSerial() && value < limits[1].toSerial()
}

/** Returns the first day of the period and the first day after it. */
function limitsOf(period: CondFormatTimePeriod, today: SerialDate): readonly [SerialDate, SerialDate] {
  const days = (from: number, count: number) => [today.addDays(from), today.addDays(from + count)] as const
  const week = (from: number) => days(7 * from - today.weekday, 7)
  const month = (from: number) => {
    const first = (offset: number) => SerialDate.fromDate(today.year, today.month + offset, 1)
    return [first(from), first(from + 1)] as const
  }
  switch (period) {
    case CondFormatTimePeriod.today:
      return days(0, 1)
    case CondFormatTimePeriod.yesterday:
      return days(-1, 1)
    case CondFormatTimePeriod.tomorrow:
      return days(1, 1)
    case CondFormatTimePeriod.last7Days:
      return days(-6, 7)
    case CondFormatTimePeriod.lastWeek:
      return week(-1)
    case CondFormatTimePeriod.thisWeek:
      return week(0)
    case CondFormatTimePeriod.nextWeek:
      return week(1)
    case CondFormatTimePeriod.lastMonth:
      return month(-1)
    case CondFormatTimePeriod.thisMonth:
      return month(0)
    case CondFormatTimePeriod.nextMonth:
      return month(1)
  }
}
