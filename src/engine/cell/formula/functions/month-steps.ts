import { monthLength, SerialDate } from '../../format/numbers/serial-date'

/**
 * Returns the same day `months` months later, or earlier if `months` is negative. If that month is too short, returns
 * its last day.
 */
export function shiftMonths(date: SerialDate, months: number): SerialDate {
  const { year, month, day } = date
  return SerialDate.fromDate(year, month + months, Math.min(day, monthLength(year, month + months)))
}

export function monthEnd(date: SerialDate, months = 0): SerialDate {
  return SerialDate.fromDate(date.year, date.month + months + 1, 1).addDays(-1)
}

export function isMonthEnd(date: SerialDate): boolean {
  return date.day === monthLength(date.year, date.month)
}
