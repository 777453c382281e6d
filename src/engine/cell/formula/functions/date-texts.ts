/** Reads dates from arguments, which can be serial numbers or texts. */
import { isOnCalendar, localSerial, monthLength } from '../../format/numbers/serial-date'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { type ErrorValue, errorValue } from '../error-value'
import { singleValue } from '../function-arguments'
import { OperandType } from '../operand-types'
import type { ValueOperand } from '../value-operands'
import { number, only, type ArgumentReader } from './scalar-function'

const dateWords =
  /^(?:jan|feb|mar|apr|may|jun|jul|aug|sep|sept|oct|nov|dec|january|february|march|april|june|july|august|september|october|november|december|sun|mon|tue|wed|thu|fri|sat|sunday|monday|tuesday|wednesday|thursday|friday|saturday|am|pm|gmt|utc|t|z)$/i

const isoDate = /^\d{4}-\d\d(?:-\d\d)?(?!\d)/
const monthNames = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec']
const monthName = new RegExp(monthNames.join('|'), 'i')
/** Matches three numbers with any separators between them, and possibly a time. */
const threeNumbers = /^(\d+)[^\p{L}\d:]+(\d+)[^\p{L}\d:]+(\d+)(?![\d:])(.*)$/su

/**
 * Returns the serial number of a date text, including its time, or undefined if the text is not a date. Some texts that
 * would stay texts when typed into a cell are dates too, such as "Fri, 1 Jan 2021 10:00 GMT". A date without a time
 * zone is local, whether it has a time or not. Day, month and year as numbers are in the order of the user's language.
 */
export function readDateText(text: string): number | undefined {
  const trimmed = text.trim()
  if (!isoDate.test(trimmed) && !monthName.test(trimmed)) {
    const [, first, second, third, time] = threeNumbers.exec(trimmed) ?? []
    if (first === undefined) return undefined
    return TypedNumberParser.parseDate(`${first}/${second}/${third}${time}`)?.value
  }
  // Date.parse() ignores unknown words and reads a single number as a month: "Item 5" would be a day in May.
  if (!/\d\D+\d/.test(trimmed) || !(trimmed.match(/[^\W\d_]+/g) ?? []).every(word => dateWords.test(word)))
    return undefined
  const time = Date.parse(/^\d{4}(?:-\d\d){1,2}$/.test(trimmed) ? `${trimmed.padEnd(10, '-01')}T00:00` : trimmed)
  return Number.isNaN(time) || !hasExistingDay(trimmed, new Date(time).getFullYear()) ? undefined : localSerial(time)
}

/** Whether the month has the day that the text names. `Date.parse` turns 30 February into a day in March. */
function hasExistingDay(text: string, year: number): boolean {
  const [, isoMonth, isoDay = 1] = /^\d{4}-(\d\d)(?:-(\d\d))?/.exec(text) ?? []
  if (isoMonth !== undefined) return Number(isoDay) <= monthLength(year, Number(isoMonth) - 1)
  const [name = ''] = monthName.exec(text) ?? []
  // The day is next to the month: "30 Feb 2024" or "Feb 30, 2024". Numbers of a time are not days.
  const [before = '', after = ''] = text.split(name)
  const day = /(?<![\d:])(\d\d?)[^\d:]*$/.exec(before) ?? /^\D*(\d\d?)(?!\d)/.exec(after)
  return Number(day?.[1] ?? 1) <= monthLength(year, monthNames.indexOf(name.toLowerCase()))
}

/** Returns the value as a number. A text is read as if typed into a cell, or else as a date with an optional time. */
function dateNumber(value: ValueOperand): number | ErrorValue {
  const number = value.toNumber()
  if (number.type !== OperandType.Error) return number.value
  if (value.type !== OperandType.String) return number
  const serial = readDateText(value.value)
  return serial ?? errorValue('value')
}

const readable: ArgumentReader<number> = {
  kind: 'any',
  read: (operand, { cell }) => dateNumber(singleValue(operand, cell)),
}

/** Whether a date is not before the first day of the calendar. */
const isDay = (serial: number): serial is number => serial >= 0
/** Reads a serial number. A date before the first day of the calendar gives the #NUM! error. */
export const date = only(number, isDay)
/** Reads a serial number or a date text. A date before the first day of the calendar gives the #NUM! error. */
export const readableDate = only(readable, isDay)

export const calendarDate = only(readable, isOnCalendar)
