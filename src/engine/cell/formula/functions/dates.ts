/** Functions for dates and times, their parts and the time between them. */
import {
  DateSystemSetting,
  isOnCalendar,
  localSerial,
  numberFormatDateParts,
  SerialDate,
} from '../../format/numbers/serial-date'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { type ErrorValue, errorValue } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { registerFunctions } from '../function-registry'
import { OperandType } from '../operand-types'
import { calendarDate, date, readableDate, readDateText } from './date-texts'
import { monthEnd, shiftMonths } from './month-steps'
import { bool, integer, number, optional, type PlainResult, scalarFunction, text, value } from './scalar-function'
import { days360Between, yearFraction } from './year-fraction'

/** Ids of built-in number formats. */
const Format = { General: 0, ShortDate: 14, Time: 18, DateTime: 22 } as const

/**
 * Years from 0 to 1899 count from 1900, so 99 is 1999 and 1899 is 3799. Months and days out of
 * range roll over in Date.UTC(): month 13 of 2021 is January 2022.
 */
function dateOf(year: number, month: number, day: number): PlainResult {
  const fullYear = year >= 0 && year < 1900 ? year + 1900 : year
  // The 1900 system has a 29 February 1900 with serial number 60, a day that does not exist.
  // Date.UTC() would turn it into 1 March, so it is handled before the conversion.
  if (fullYear === 1900 && month === 2 && day === 29 && !DateSystemSetting.uses1904) return 60
  const serial = SerialDate.fromTime(Date.UTC(fullYear, month - 1, day)).toSerial()
  return serial < 0 ? errorValue('num') : serial
}

/** First day of the week, from 0 for Sunday, and the number of that day, by the return type of WEEKDAY and WEEKNUM. */
const weekNumbering = new Map<number, readonly [firstDay: number, firstNumber: number]>([
  [1, [0, 1]],
  [2, [1, 1]],
  [3, [1, 0]],
  ...Array.from({ length: 7 }, (_day, day) => [11 + day, [(day + 1) % 7, 1]] as const),
])

/**
 * An unknown return type is reported before a negative date, so the order of the checks decides
 * which error is seen.
 */
function weekday(serial: number, returnType: number): PlainResult {
  const [firstDay, firstNumber] = weekNumbering.get(returnType) ?? []
  if (firstDay === undefined) return errorValue('num')
  if (serial < 0) return errorValue('value')
  // Adding 7 keeps the remainder from being negative. Thursday 14 February 2008 with type 16,
  // whose week begins on Saturday, gives (4 - 6 + 7) % 7 + 1 = 6.
  return ((SerialDate.fromSerial(serial).weekday - firstDay + 7) % 7) + firstNumber!
}

/** Numbers to add to the days since 1 January for ISO weeks, by the weekday of 1 January. */
const isoOffsets = [6, 7, 8, 9, 10, 4, 5]

/** Returns the week of the year. An ISO week can belong to the year before or after. */
export function weekNumberOf(
  day: SerialDate,
  offsets: readonly number[],
  isIso: boolean,
  year: number = day.year,
): number {
  const newYear = SerialDate.fromDate(year, 0, 1)
  const days = day.toSerial() - newYear.toSerial() + offsets[newYear.weekday]!
  // Here the offset is the number of days from the start of the week to 1 January, so the week of
  // 1 January is week 1. For 9 March 2012 with weeks from Monday: (68 + 6 + 7) / 7 is cut to 11.
  if (!isIso) return Math.floor((days + 7) / 7)
  const week = Math.floor(days / 7)
  // Days before the first ISO week belong to the last week of the year before, which is the week
  // of its 31 December. For 1 January 2021, (0 + 4) / 7 is cut to 0, and 31 December 2020 gives
  // (365 + 9) / 7, which is 53.
  if (week === 0) return weekNumberOf(newYear.addDays(-1), offsets, true, year - 1)
  const lastWeekday = SerialDate.fromDate(year, 11, 31).weekday
  // If the year ends on a Monday, Tuesday or Wednesday, the Thursday of that week is in the next
  // year, so its days are in week 1. 31 December 2024, a Tuesday, is such a day.
  return week === 53 && lastWeekday <= 3 ? 1 : week
}

function weekNumber(serial: number, returnType: number): PlainResult {
  const day = SerialDate.fromSerial(serial)
  if (returnType === 21) return weekNumberOf(day, isoOffsets, true)
  // The map has type 3 for WEEKDAY only, so it must be excluded here to give the #NUM! error.
  const [firstDay] = returnType === 3 ? [] : (weekNumbering.get(returnType) ?? [])
  if (firstDay === undefined) return errorValue('num')
  return weekNumberOf(
    day,
    Array.from({ length: 7 }, (_offset, newYear) => (newYear - firstDay + 7) % 7),
    false,
  )
}

/** Declares EDATE or EOMONTH. Fractions of months are cut off, and booleans are not accepted. */
function moveMonths(name: string, move: (day: SerialDate, months: number) => PlainResult): FunctionDeclaration {
  // The arguments are read as plain values because a number reader could hide that one was a
  // boolean. An error in the start is returned before one in the months.
  return scalarFunction(name, [value, value], (start, months) => {
    if (start.type === OperandType.Bool || months.type === OperandType.Bool) return errorValue('value')
    const [from, count] = [start.toNumber(), months.toNumber()]
    if (from.type === OperandType.Error) return from
    if (count.type === OperandType.Error) return count
    if (from.value < 0) return errorValue('num')
    // Truncation goes towards zero, so -1.9 months move back by one month, not by two.
    return move(SerialDate.fromSerial(Math.trunc(from.value)), Math.trunc(count.value))
  })
}

function differenceIn(start: number, end: number, unit: string): number | ErrorValue {
  // Times are dropped first, so that only whole days are compared and subtracted.
  const [from, to] = [Math.floor(start), Math.floor(end)]
  if (from > to) return errorValue('num')
  const [first, last] = [SerialDate.fromSerial(from), SerialDate.fromSerial(to)]
  const monthDifference = 12 * (last.year - first.year) + last.month - first.month
  // A last month that is not complete does not count. From 31 January to 1 March 2001 the months
  // differ by 2, but 1 is less than 31, so one month has passed.
  const months = monthDifference - (last.day < first.day ? 1 : 0)
  const years = Math.floor(months / 12)
  switch (unit.toUpperCase()) {
    case 'Y':
      return years
    case 'M':
      return months
    case 'D':
      return to - from
    case 'YM':
      return months - 12 * years
    case 'MD':
      // Counts from the start moved by the complete months. 31 January 2001 plus one month is 28
      // February, so 1 day is left until 1 March.
      return to - shiftMonths(first, months).toSerial()
    case 'YD':
      // Only whole years are moved. From 1 June 2001 to 15 August 2002 the count begins at 1 June
      // 2002 and gives 75 days.
      return to - shiftMonths(first, 12 * years).toSerial()
    default:
      return errorValue('num')
  }
}

function partOfDate(name: string, pick: (day: SerialDate) => number): FunctionDeclaration {
  // Serial numbers below 1 are treated as day 1.
  return scalarFunction(name, [readableDate], serial => pick(SerialDate.fromSerial(serial < 1 ? 1 : serial)), {
    resultFormat: Format.General,
  })
}

/** Declares a function that returns a part of the time, rounded to a whole second. */
function partOfTime(name: string, part: 'hour' | 'minute' | 'second'): FunctionDeclaration {
  // Rounding can reach midnight: a moment just before the end of the day, such as 1-1E-9, has hour
  // 0, not 24.
  return scalarFunction(name, [calendarDate], serial => numberFormatDateParts(serial % 1, 1000)?.[part] ?? 0, {
    resultFormat: Format.General,
  })
}

/**
 * Returns the serial number of a date text, including its time, or undefined if the text is not a date. A number alone
 * is not a date.
 */
function typedMoment(written: string): number | undefined {
  // The parser for typed values goes first. The more lenient reader is tried only if that finds no
  // date.
  const serial = TypedNumberParser.parseDate(written)?.value ?? readDateText(written)
  return serial !== undefined && isOnCalendar(serial) ? serial : undefined
}

// The reader of an argument decides what is accepted: `date` uses the plain number reader,
// `readableDate` also takes date texts, and `calendarDate` takes both but checks isOnCalendar()
// instead of only the lower limit.
registerFunctions('DateAndTime', [
  scalarFunction('DATE', [integer, integer, integer], dateOf, { resultFormat: Format.ShortDate }),
  scalarFunction('DATEDIF', [calendarDate, calendarDate, text], differenceIn),
  scalarFunction('DATEVALUE', [text], written => {
    const moment = typedMoment(written)
    return moment === undefined ? errorValue('value') : Math.floor(moment)
  }),
  scalarFunction('TIMEVALUE', [text], written => {
    const moment = typedMoment(written)
    return moment === undefined ? errorValue('value') : moment - Math.floor(moment)
  }),
  scalarFunction('DAY', [calendarDate], serial => SerialDate.fromSerial(serial).day, { resultFormat: Format.General }),
  partOfDate('MONTH', day => day.month + 1),
  partOfDate('YEAR', day => day.year),
  partOfTime('HOUR', 'hour'),
  partOfTime('MINUTE', 'minute'),
  partOfTime('SECOND', 'second'),
  scalarFunction('DAYS', [readableDate, readableDate], (end, start) => Math.floor(end) - Math.floor(start), {
    isNewer: true,
  }),
  scalarFunction('DAYS360', [date, date, optional(bool, false)], (start, end, isEuropean) =>
    days360Between(SerialDate.fromSerial(start), SerialDate.fromSerial(end), isEuropean),
  ),
  moveMonths('EDATE', (day, months) => {
    const serial = shiftMonths(day, months).toSerial()
    return serial < 0 ? errorValue('num') : serial
  }),
  moveMonths('EOMONTH', (day, months) => {
    const serial = monthEnd(day, months).toSerial()
    // Checks both ends of the calendar: one month after serial number 2958465 gives #NUM!.
    return isOnCalendar(serial) ? serial : errorValue('num')
  }),
  scalarFunction(
    'ISOWEEKNUM',
    [calendarDate],
    serial => weekNumberOf(SerialDate.fromSerial(serial), isoOffsets, true),
    {
      isNewer: true,
    },
  ),
  scalarFunction('NOW', [], () => localSerial(), { resultFormat: Format.DateTime }),
  scalarFunction('TODAY', [], () => Math.floor(localSerial()), { resultFormat: Format.ShortDate }),
  scalarFunction(
    'TIME',
    [integer, integer, integer],
    (hour, minute, second) => {
      const seconds = 3600 * hour + 60 * minute + second
      // Only the total must not be negative, so a negative minute can be offset by the hours.
      // Whole days are dropped: 25 hours are 90000 seconds, which leaves 3600 / 86400 = 1/24.
      return seconds < 0 ? errorValue('num') : (seconds % 86_400) / 86_400
    },
    { resultFormat: Format.Time },
  ),
  scalarFunction('WEEKDAY', [number, optional(number, 1)], weekday),
  scalarFunction('WEEKNUM', [date, optional(number, 1)], weekNumber),
  scalarFunction('YEARFRAC', [date, date, optional(number, 0)], (start, end, basis) =>
    yearFraction(SerialDate.fromSerial(start), SerialDate.fromSerial(end), basis),
  ),
])
