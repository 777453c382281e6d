import { monthLength, SerialDate } from '../../format/numbers/serial-date'

/** The same day some months later, or earlier; the last one of a month that has no such day. */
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
