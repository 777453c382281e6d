/** Functions for working days. They count whole weeks at once, so that distant dates take no longer. */
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { DateSystemSetting, isOnCalendar, millisecondsPerDay, SerialDate } from '../../format/numbers/serial-date'
import { ErrorValue, errorValue } from '../error-value'
import type { FunctionDeclaration } from '../formula-function'
import { isReference } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { emptyOperand, type ValueOperand } from '../value-operands'
import { visitAreaValues } from './area-values'
import { calendarDate, date, readDateText } from './date-texts'
import {
  type FunctionOptions,
  number,
  operand,
  orEmpty,
  scalarFunction,
  type ArgumentReader,
  value,
} from './scalar-function'

/** Flags from Sunday to Saturday. A day off is true. */
type WeekendMask = readonly boolean[]

const usualWeekend: WeekendMask = maskOf(0, 6)

function maskOf(...days: readonly number[]): WeekendMask {
  return Array.from({ length: 7 }, (_flag, day) => days.includes(day))
}

/** Reads a weekend: a code, or seven characters from Monday to Sunday, of which "1" is a day off. */
function weekendMask(weekend: ValueOperand): WeekendMask | ErrorValue {
  if (weekend.type === OperandType.Empty) return usualWeekend
  if (weekend.type === OperandType.String) {
    if (!/^[01]{7}$/.test(weekend.value)) return errorValue('value')
    return Array.from({ length: 7 }, (_flag, day) => weekend.value[(day + 6) % 7] === '1')
  }
  const code = weekend.type === OperandType.Number ? weekend.value : 0
  if (!Number.isInteger(code)) return errorValue('num')
  if (code >= 1 && code <= 7) return maskOf((code + 5) % 7, (code + 6) % 7)
  return code >= 11 && code <= 17 ? maskOf(code - 11) : errorValue('num')
}

/** Returns the number of days since 1970 in the real calendar. */
function dayOf(serial: number): number {
  return Math.floor(SerialDate.fromSerial(serial).time / millisecondsPerDay)
}

/** Returns the holidays in cells, an array or a single value, as days since 1970. */
function holidayList(holidays: Operand): readonly number[] | ErrorValue {
  const serials: number[] = []
  if (holidays.type === OperandType.Array) {
    const error = holidays.visitElements(element => {
      const serial = element.type === OperandType.String ? readHoliday(element) : element
      if (typeof serial === 'number') serials.push(serial)
      else if (serial.type === OperandType.Number) serials.push(serial.value)
      else if (element.type === OperandType.String) return errorValue('value')
      return undefined
    })
    if (error) return error
  } else if (isReference(holidays)) {
    visitAreaValues(holidays, {
      number(serial) {
        if (serial >= 0) serials.push(serial)
      },
    })
  } else if (holidays.type !== OperandType.Empty) {
    const serial = holidays.toNumber()
    if (serial.type === OperandType.Error) return serial
    serials.push(serial.value)
  }
  return serials.map(dayOf)
}

function readHoliday(text: ValueOperand): number | ErrorValue {
  const typed = text.toNumber()
  const written = String(text.value)
  const serial =
    typed.type === OperandType.Error
      ? (readDateText(written) ?? TypedNumberParser.parseDate(written)?.value ?? 0)
      : typed.value
  return serial > 0 ? Math.trunc(serial) : errorValue('value')
}

/** Returns the weekday of a day since 1970, from 0 for Sunday. */
function weekdayOf(day: number): number {
  return (((day + 4) % 7) + 7) % 7
}

function workingHolidays(holidays: readonly number[], isOff: (day: number) => boolean): readonly number[] {
  return [...new Set(holidays)].filter(day => !isOff(day))
}

/**
 * Returns the number of working days from `start` to `end`, including both. It is negative if `end` is before `start`.
 */
export function countWorkingDays(
  start: number,
  end: number,
  weekend: WeekendMask,
  holidays: readonly number[],
): number {
  const [first, last] = start <= end ? [start, end] : [end, start]
  const isOff = (day: number): boolean => weekend[weekdayOf(day)]!
  const days = last - first + 1
  const weeks = Math.floor(days / 7)
  let count = weeks * weekend.filter(flag => !flag).length
  for (let rest = days % 7; rest > 0; rest--) if (!isOff(last + 1 - rest)) count++
  count -= workingHolidays(holidays, isOff).filter(day => day >= first && day <= last).length
  return start <= end ? count : -count
}

/**
 * Returns the day that is `count` working days after `start`, or before it if `count` is negative. `weekdayShift` is -1
 * for dates before March 1900, because the weekdays in workbooks differ from the calendar there.
 */
export function moveWorkingDays(
  start: number,
  count: number,
  weekend: WeekendMask,
  holidays: readonly number[],
  weekdayShift = 0,
): number {
  if (count === 0) return start
  const direction = Math.sign(count)
  const isOff = (day: number): boolean => weekend[weekdayOf(day + weekdayShift)]!
  const daysInWeek = weekend.filter(flag => !flag).length
  const moveWithoutHolidays = (steps: number): number => {
    const weeks = Math.ceil(steps / daysInWeek) - 1
    let day = start + direction * 7 * weeks
    for (let rest = steps - weeks * daysInWeek; rest > 0;) {
      day += direction
      if (!isOff(day)) rest--
    }
    return day
  }
  let steps = Math.abs(count)
  let day = moveWithoutHolidays(steps)
  const passed = workingHolidays(holidays, isOff).filter(holiday => (holiday - start) * direction > 0)
  for (const holiday of passed.toSorted((a, b) => (a - b) * direction)) {
    if ((day - holiday) * direction < 0) break
    day = moveWithoutHolidays(++steps)
  }
  return day
}

function networkDays(name: string, dates: ArgumentReader<number>, options: FunctionOptions = {}): FunctionDeclaration {
  const count = (start: number, end: number, weekend: ValueOperand, holidays: Operand) => {
    const mask = weekendMask(weekend)
    if (mask instanceof ErrorValue) return mask
    const days = holidayList(holidays)
    return days instanceof ErrorValue ? days : countWorkingDays(dayOf(start), dayOf(end), mask, days)
  }
  return name.endsWith('.INTL')
    ? scalarFunction(name, [dates, dates, orEmpty(value, emptyOperand), orEmpty(operand, emptyOperand)], count, options)
    : scalarFunction(name, [dates, dates, orEmpty(operand, emptyOperand)], (start, end, holidays) =>
        count(start, end, emptyOperand, holidays),
      )
}

const shortDateFormat = 14
/** Largest day number and largest distance in days. Beyond it, days can't be counted one by one. */
const lastCountedDay = 1e15
/** Serial number of 29 February 1900, which never existed. Weekdays before it differ from the calendar by one day. */
const firstRealWeekday = 60

function workday(start: number, days: number, weekend: ValueOperand, holidays: Operand): number | ErrorValue {
  const mask = weekendMask(weekend)
  if (mask instanceof ErrorValue) return mask
  if (mask.every(Boolean)) return errorValue('value')
  const free = holidayList(holidays)
  if (free instanceof ErrorValue) return free
  if (start > lastCountedDay || Math.abs(days) > lastCountedDay) return errorValue('num')
  const shift = start < firstRealWeekday && !DateSystemSetting.uses1904 ? -1 : 0
  const day = moveWorkingDays(dayOf(start), Math.floor(days), mask, free, shift)
  if (day === dayOf(start)) return Math.floor(start)
  const serial = SerialDate.fromTime(day * millisecondsPerDay).toSerial()
  return serial < 0 ? errorValue('num') : serial
}

registerFunctions('DateAndTime', [
  networkDays('NETWORKDAYS', calendarDate),
  networkDays('NETWORKDAYS.INTL', date),
  scalarFunction(
    'WORKDAY',
    [date, number, orEmpty(operand, emptyOperand)],
    (start, days, holidays) => workday(start, days, emptyOperand, holidays),
    { resultFormat: shortDateFormat },
  ),
  scalarFunction(
    'WORKDAY.INTL',
    [calendarDate, number, orEmpty(value, emptyOperand), orEmpty(operand, emptyOperand)],
    (start, days, weekend, holidays) => {
      const serial = workday(start, Math.trunc(days), weekend, holidays)
      return typeof serial !== 'number' || isOnCalendar(serial) ? serial : errorValue('num')
    },
    { resultFormat: shortDateFormat },
  ),
])
