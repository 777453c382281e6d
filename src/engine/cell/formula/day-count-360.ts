/** Number of days between two dates in a year of twelve months with 30 days each. */

export interface CalendarDay {
  readonly day: number
  /** Number of the month, from 1 to 12. */
  readonly month: number
  readonly year: number
}

/**
 * Counts the days between two dates, which can be in any order. Without `usMethod`, every 31st counts as a 30th. With
 * `usMethod`, a 31st that is the later date only counts as a 30th if the earlier date is a 30th or 31st. The end of
 * February can then count as a 30th too.
 */
export function days360Count(first: CalendarDay, last: CalendarDay, usMethod: boolean): number {
  const [from, to] = orderOf(first) > orderOf(last) ? [last, first] : [first, last]
  let [firstDay, lastDay] = [from.day, to.day]
  if (!usMethod) {
    firstDay = Math.min(firstDay, 30)
    lastDay = Math.min(lastDay, 30)
  } else if (firstDay >= 30) {
    firstDay = 30
    lastDay = Math.min(lastDay, 30)
  } else if (isEndOfFebruary(from)) {
    firstDay = 30
    if (isEndOfFebruary(to)) lastDay = 30
  }
  return 360 * (to.year - from.year) + 30 * (to.month - from.month) + lastDay - firstDay
}

function orderOf({ day, month, year }: CalendarDay): number {
  return (year * 12 + month) * 31 + day
}

function isEndOfFebruary({ day, month, year }: CalendarDay): boolean {
  const isLeapYear = year % 4 === 0 && (year % 100 !== 0 || year % 400 === 0)
  return month === 2 && day === (isLeapYear ? 29 : 28)
}
