import {
  type DateSystem,
  monthLength,
  numberFormatDateParts,
  serialOfDay,
} from '../../../cell/format/numbers/serial-date'

/** Length of a label step that means one month, in days. */
export const daysOfMonthStep = 31
/** Length of a label step that means one year, in days. */
export const daysOfYearStep = 366

/**
 * Returns the number of days between two labels, if the first one is at `startDate`. Steps of whole months and years
 * lead to the same day of a later month, and from the last day of a month to the last day of a later one. Without a
 * date, `step` is returned unchanged. Without `system`, the date is in the date system of the open workbook.
 */
export function dateAxisStepInDays(step: number, startDate: number | undefined, system?: DateSystem): number {
  if (!(step > 0)) return 1
  const date = startDate === undefined ? undefined : numberFormatDateParts(startDate, 1, system)
  if (!date) return step
  const years = step / daysOfYearStep
  const months = Number.isInteger(years) ? 12 * years : step / daysOfMonthStep
  if (!Number.isInteger(months)) return step
  const { year, month, day } = date
  const [endYear, endMonth] = [year + Math.floor((month - 1 + months) / 12), (month - 1 + months) % 12]
  const endLength = monthLength(endYear, endMonth)
  const isLastDay = day === monthLength(year, month - 1)
  const end = serialOfDay(endYear, endMonth + 1, isLastDay ? endLength : Math.min(day, endLength), system)
  return end === undefined ? step : end - Math.floor(startDate ?? 0)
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
