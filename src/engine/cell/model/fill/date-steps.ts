import { monthLength, SerialDate } from '../../format/numbers/serial-date'

/** Unit in which a series of dates advances. */
export const FillDateUnit = { Day: 0, Weekday: 1, Month: 2, Year: 3 } as const
export type FillDateUnit = (typeof FillDateUnit)[keyof typeof FillDateUnit]

const monthsAYear = 12
const weekdays = 5
const sunday = 0
const saturday = 6

/**
 * Returns the date `count` units later, or earlier if `count` is negative. The time of day stays. Months and years lead
 * to the day `dayOfMonth`, by default that of `serial`, or to the last day of a shorter month.
 */
export function stepDate(serial: number, unit: FillDateUnit, count: number, dayOfMonth?: number): number {
  switch (unit) {
    case FillDateUnit.Day:
      return serial + count
    case FillDateUnit.Weekday:
      return stepWeekdays(serial, count)
    case FillDateUnit.Month:
      return stepMonths(serial, count, dayOfMonth)
    case FillDateUnit.Year:
      return stepMonths(serial, count * monthsAYear, dayOfMonth)
  }
}

function stepMonths(serial: number, count: number, dayOfMonth?: number): number {
  const day = Math.floor(serial)
  const date = SerialDate.fromSerial(day)
  const month = date.month + Math.round(count)
  const dayInMonth = Math.min(dayOfMonth ?? date.day, monthLength(date.year, month))
  return SerialDate.fromDate(date.year, month, dayInMonth).toSerial() + serial - day
}

/** Returns the date `count` weekdays later, or earlier if `count` is negative. Saturdays and Sundays aren't counted. */
function stepWeekdays(serial: number, count: number): number {
  const direction = Math.sign(count)
  const dayCount = Math.abs(Math.round(count))
  let date = serial + direction * 7 * Math.floor(dayCount / weekdays)
  // A number this large isn't a date, and adding a day wouldn't change it.
  if (!Number.isSafeInteger(Math.floor(date))) return date
  for (let rest = dayCount % weekdays; rest > 0 || isWeekend(date);) {
    date += direction || 1
    if (!isWeekend(date)) rest--
  }
  return date
}

function isWeekend(serial: number): boolean {
  const { weekday } = SerialDate.fromSerial(Math.floor(serial))
  return weekday === sunday || weekday === saturday
}

/**
 * Regular distance between dates, in whole months. All dates have the same day of the month, or the last day of a
 * shorter month.
 */
interface MonthSteps {
  readonly months: number
  readonly dayOfMonth: number
}

/**
 * Returns the distance between the dates in whole months. Returns undefined if it isn't regular or is 0, or if there
 * are fewer than two dates.
 */
export function findMonthSteps(serials: readonly number[]): MonthSteps | undefined {
  const dates = serials.map(serial => SerialDate.fromSerial(Math.floor(serial)))
  const [first, second] = dates
  if (!first || !second) return undefined
  const monthOf = ({ year, month }: SerialDate): number => year * monthsAYear + month
  const months = monthOf(second) - monthOf(first)
  const dayOfMonth = dates.reduce((latest, { day }) => Math.max(latest, day), 0)
  const isRegular = serials.every((serial, i) => {
    const expected = stepDate(serials[0]!, FillDateUnit.Month, i * months, dayOfMonth)
    return Math.floor(expected) === Math.floor(serial) && serial % 1 === serials[0]! % 1
  })
  return months !== 0 && isRegular ? { months, dayOfMonth } : undefined
}
