import { monthLength, SerialDate } from '../../format/numbers/serial-date'

/** In what a series of dates is counted. */
export const FillDateUnit = { Day: 0, Weekday: 1, Month: 2, Year: 3 } as const
export type FillDateUnit = (typeof FillDateUnit)[keyof typeof FillDateUnit]

const monthsAYear = 12
const weekdays = 5
const [sunday, saturday] = [0, 6]

/**
 * The date `count` units later, or earlier; the time of day stays. In a month that is too short for `dayOfMonth`, which is that
 * of the serial unless it is given, it is the last day.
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
  const wanted = Math.min(dayOfMonth ?? date.day, monthLength(date.year, month))
  return SerialDate.fromDate(date.year, month, wanted).toSerial() + serial - day
}

/** Saturdays and Sundays are passed over. */
function stepWeekdays(serial: number, count: number): number {
  const direction = Math.sign(count)
  const left = Math.abs(Math.round(count))
  let date = serial + direction * 7 * Math.floor(left / weekdays)
  for (let rest = left % weekdays; rest > 0 || isWeekend(date);) {
    date += direction || 1
    if (!isWeekend(date)) rest--
  }
  return date
}

function isWeekend(serial: number): boolean {
  const { weekday } = SerialDate.fromSerial(Math.floor(serial))
  return weekday === sunday || weekday === saturday
}

/** Whole months between dates on the same day of the month, or on the last day where a month is too short for it. */
interface MonthSteps {
  readonly months: number
  readonly dayOfMonth: number
}

/** Undefined when the dates, of which there are several, don't follow each other in this way. */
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
