import { type DateSystem, monthLength, numberFormatDateParts } from '../../../cell/format/numbers/serial-date'

/** Length of a label step that means one month, in days. */
export const daysOfMonthStep = 31
/** Length of a label step that means one year, in days. */
export const daysOfYearStep = 366

/**
 * Returns the number of days between two labels, if the first one is at `startDate`. Steps of whole months and years
 * follow the calendar. Without a date, `step` is returned unchanged. By default, the date counts in the date system of
 * the open workbook.
 */
export function dateAxisStepInDays(step: number, startDate: number | undefined, system?: DateSystem): number {
  if (!(step > 0)) return 1
  const date = startDate === undefined ? undefined : numberFormatDateParts(startDate, 1, system)
  if (!date) return step
  const { year, month, day } = date
  if (step % daysOfYearStep === 0) {
    let days = 0
    for (let passed = 1; passed <= step / daysOfYearStep; passed++) {
      days += monthLength(year + passed, 1) === 29 ? 366 : 365
    }
    return days
  }
  if (step % daysOfMonthStep !== 0) return step
  const months = step / daysOfMonthStep
  let days = 0
  for (let passed = 0; passed < months; passed++) days += monthLength(year, month - 1 + passed)
  const [startLength, endLength] = [monthLength(year, month - 1), monthLength(year, month - 1 + months)]
  if (day > endLength) return days - (day - endLength)
  return day === startLength && endLength > day ? days + endLength - day : days
}

/**
 * Returns the smaller one of the first and the last gap between ascending values. Undefined if there are fewer than two
 * values.
 */
export function axisValueGap(points: ArrayLike<number>): number | undefined {
  const { length } = points
  if (length < 2) return undefined
  const gaps = [(points[1] ?? NaN) - (points[0] ?? NaN), (points[length - 1] ?? NaN) - (points[length - 2] ?? NaN)]
  const known = gaps.filter(gap => Number.isFinite(gap))
  return known.length > 0 ? Math.min(...known) : undefined
}
