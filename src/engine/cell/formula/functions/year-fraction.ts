/** Counts the days and years between two dates by different conventions. */
import { SerialDate } from '../../format/numbers/serial-date'
import { type CalendarDay, days360Count } from '../day-count-360'
import { type ErrorValue, errorValue } from '../error-value'
import { NumberOperand } from '../value-operands'

/**
 * Conventions for counting days: months of 30 days and years of 360 days, as in the United States or in Europe, or the
 * actual days in a year of a certain length.
 */
export const DayCountBasis = {
  American360: 0,
  ActualActual: 1,
  Actual360: 2,
  Actual365: 3,
  European360: 4,
} as const
export type DayCountBasis = (typeof DayCountBasis)[keyof typeof DayCountBasis]

export function calendarDayOf({ year, month, day }: SerialDate): CalendarDay {
  return { year, month: month + 1, day }
}

function count360(start: SerialDate, end: SerialDate, isAmerican: boolean): number {
  return days360Count(calendarDayOf(start), calendarDayOf(end), isAmerican)
}

function daysBetween(start: SerialDate, end: SerialDate): number {
  return end.toSerialWithTime() - start.toSerialWithTime()
}

/** Returns the mean length in days of the years from `firstYear` to `lastYear`, including both. */
function meanYearLength(firstYear: number, lastYear: number): number {
  const newYear = (year: number) => SerialDate.fromDate(year, 0, 1).toSerial()
  return (newYear(lastYear + 1) - newYear(firstYear)) / (lastYear - firstYear + 1)
}

/** Returns the time between two dates in years, which is never negative. An unknown `basis` gives the #NUM! error. */
export function yearFraction(start: SerialDate, end: SerialDate, basis: number): NumberOperand | ErrorValue {
  const [from, to] = [start.truncate(), end.truncate()]
  const days = Math.abs(daysBetween(from, to))
  switch (basis) {
    case DayCountBasis.American360:
    case DayCountBasis.European360:
      return new NumberOperand(Math.abs(count360(from, to, basis === DayCountBasis.American360)) / 360)
    case DayCountBasis.ActualActual: {
      const years = [from.year, to.year]
      return new NumberOperand(days / meanYearLength(Math.min(...years), Math.max(...years)))
    }
    case DayCountBasis.Actual360:
      return new NumberOperand(days / 360)
    case DayCountBasis.Actual365:
      return new NumberOperand(days / 365)
    default:
      return errorValue('num')
  }
}

/**
 * Returns the days between two dates. Actual days include fractions if the dates have times. An unknown `basis` gives
 * the #NUM! error.
 */
export function dayCountByBasis(start: SerialDate, end: SerialDate, basis: number): NumberOperand | ErrorValue {
  switch (basis) {
    case DayCountBasis.American360:
    case DayCountBasis.European360:
      return new NumberOperand(count360(start, end, basis === DayCountBasis.American360))
    case DayCountBasis.ActualActual:
    case DayCountBasis.Actual360:
    case DayCountBasis.Actual365:
      return new NumberOperand(daysBetween(start, end))
    default:
      return errorValue('num')
  }
}

/** Returns the days between two dates in years of 360 days. The number is negative if `end` is before `start`. */
export function days360Between(start: SerialDate, end: SerialDate, isEuropean: boolean): number {
  let firstDay = Math.min(start.day, 30)
  const isFebruary = start.month === 1
  if (!isEuropean && isFebruary && firstDay === (start.isLeapYear() ? 29 : 28)) firstDay = 30
  const lastDay = end.day === 31 && (isEuropean || firstDay === 30) ? 30 : end.day
  return lastDay - firstDay + 30 * (end.month - start.month) + 360 * (end.year - start.year)
}
