/** Reads dates and times as users type them. */
import { platform } from '../../../common/base/platform'
import { dayUnits, hasUnit, readUnitNumbers, timeUnits } from './cjk-dates'
import { eastAsianWriting } from './cjk-numerals'
import { dateTimeCode, dayOfYearCode, monthCode, secondsCode, shortDateCode } from './format-codes'
import { TokenKind } from './format-tokens'
import { type LocaleInfo, neutralLocale } from './locales'
import { type NumberFormat, NumberFormatKind } from './number-format'
import { type DateSystem, DateSystemSetting, serialOfDay } from './serial-date'

/** Value of a typed text, and a number format for cells that have none yet. */
export interface TypedValue {
  readonly value: number
  /** Format code. */
  readonly code: string
  readonly kind: NumberFormatKind
}

export interface TypedDateOptions {
  readonly locale: LocaleInfo
  /** Date system of the result. By default, that of the open workbook. */
  readonly dateSystem?: DateSystem
  /**
   * Format that the user was asked for, such as that of a form field. If it shows no day, two numbers mean month and
   * year.
   */
  readonly format?: NumberFormat
}

const longestDate = 80
/** Largest number of numbers and words in a date, including its weekday. */
const mostParts = 8
const secondsPerDay = 86_400
/** Largest two-digit year that means a year from 2000 on: 29 is 2029, but 30 is 1930. */
const lastYearOfThisCentury = 29
const largestHour = 9999
/** Largest number of days in a month. */
const mostDays = 31

/**
 * Reads a date, a time or both. Returns undefined if the text is none of these. `text` must not begin or end with
 * spaces.
 */
export function readTypedDate(text: string, options: TypedDateOptions): TypedValue | undefined {
  if (text.length > longestDate) return undefined
  const { locale } = options
  const cjkDate = eastAsianWriting(locale.tag) && readCjkDate(text, options)
  if (cjkDate) return cjkDate
  const parts = /\d/.test(text) ? splitParts(text) : undefined
  if (!parts) return undefined
  const words = wordsOf(locale)
  const timeStart = findTime(parts, words)
  const time = timeStart < parts.length ? readTime(parts.slice(timeStart), words, locale) : undefined
  if (timeStart === 0) return time
  const day = readDay(parts.slice(0, timeStart), words, options)
  if (!day || timeStart === parts.length) return day
  const hasFullYear = parts.some((part, index) => index < timeStart && part.number !== undefined && isFullYear(part))
  const code = hasFullYear ? `${shortDateCode(locale)} h:mm` : dateTimeCode(locale)
  return /^(,?\s*|\.,?\s+)$/.test(parts[timeStart]!.separator) ? joinTime(day, time, code) : undefined
}

function joinTime(day: TypedValue, time: TypedValue | undefined, code: string): TypedValue | undefined {
  return time && time.value < 1 ? { ...day, value: day.value + time.value, code } : undefined
}

/** Number or word in a typed text. */
interface Part {
  /** Text between the previous part and this one. */
  readonly separator: string
  readonly text: string
  /** Undefined for words. */
  readonly number: number | undefined
}

/**
 * Splits a text into numbers and words. Returns undefined if there is anything before the first part or after the last
 * one, except for the point that ends dates in some languages.
 */
function splitParts(text: string): Part[] | undefined {
  const parts: Part[] = []
  let end = 0
  for (const match of text.matchAll(/([^\p{L}\d]*)(?:(\d+)|(\p{L}[\p{L}\p{M}]*))/gu)) {
    const [whole, separator = '', digits, word = ''] = match
    parts.push({
      separator,
      text: digits ?? plainLetters(word),
      number: digits === undefined ? undefined : Number(digits),
    })
    end += whole.length
  }
  const rest = text.slice(end)
  return parts[0]?.separator === '' && (rest === '' || rest === '.') ? parts : undefined
}

/** Words of a locale that occur in dates. They are in lower case, without accents, spaces and punctuation. */
interface DateWords {
  readonly months: ReadonlyMap<string, number>
  /** Words beside the month that add no information: weekdays, and words such as "de". */
  readonly fillers: ReadonlySet<string>
  readonly designators: ReadonlyMap<string, HalfOfDay>
}

const wordsByLocale = new WeakMap<LocaleInfo, DateWords>()

function wordsOf(locale: LocaleInfo): DateWords {
  let words = wordsByLocale.get(locale)
  if (!words) {
    const { monthNames, monthNamesBesideDay, shortMonthNames, shortMonthNamesBesideDay } = locale
    const english = eastAsianWriting(locale.tag) ? [neutralLocale.monthNames, neutralLocale.shortMonthNames] : []
    const lists = [monthNames, monthNamesBesideDay, shortMonthNames, shortMonthNamesBesideDay, ...english]
    const months = lists.flatMap(names => names.map((name, index) => [name, index + 1] as const))
    // "tháng 12" is a name, but "12月" is a number with its unit. Languages that have only such numbers also use English
    // names.
    const named = months.filter(([name]) => /^\P{N}+\d*$/u.test(name))
    // In Hebrew, a word is written directly before the name of the month, without a space.
    const prefix = /(\p{L}+)"mmmm/u.exec(locale.longDateCode)?.[1] ?? ''
    const quotedTexts = locale.longDateCode.match(/"[^"]*"/g) ?? []
    const fillers = [...locale.weekdayNames, ...locale.shortWeekdayNames, ...quotedTexts].join(' ')
    words = {
      months: new Map([
        ['sept', 9],
        ['mrz', 3],
        ...named.flatMap(([name, month]) => ['', prefix].map(start => [start + keyOf(name), month] as const)),
      ]),
      fillers: new Set(fillers.match(/\p{L}[\p{L}\p{M}]*/gu)?.map(plainLetters)),
      designators: new Map([
        ['a', 'am'],
        ['am', 'am'],
        ['p', 'pm'],
        ['pm', 'pm'],
        [keyOf(locale.amDesignator), 'am'],
        [keyOf(locale.pmDesignator), 'pm'],
      ]),
    }
    wordsByLocale.set(locale, words)
  }
  return words
}

function keyOf(text: string): string {
  return plainLetters(text).replace(/[^\p{L}\p{M}\d]/gu, '')
}

/**
 * Returns a word in lower case, without accents and hamzas, because many users leave them out. The Turkish "ı" becomes
 * "i".
 */
function plainLetters(word: string): string {
  return word
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f\u0653-\u0655]/g, '')
    .replaceAll('ı', 'i')
}

/**
 * Returns the index of the part where the time begins, which is after the date. Returns the number of parts if there is
 * no time.
 */
function findTime(parts: readonly Part[], { designators }: DateWords): number {
  const isDesignator = (part: Part | undefined): boolean => part !== undefined && designators.has(part.text)
  const minute = parts.findIndex(part => part.separator.trim() === ':')
  if (minute > 0) return isDesignator(parts[minute - 2]) ? minute - 2 : minute - 1
  const lastNumber = parts.findLastIndex(part => part.number !== undefined)
  const ending = parts.slice(lastNumber + 1).map(part => part.text)
  return lastNumber >= 0 && ending.length > 0 && designators.has(ending.join('')) ? lastNumber : parts.length
}

function readTime(parts: readonly Part[], { designators }: DateWords, locale: LocaleInfo): TypedValue | undefined {
  const first = parts.findIndex(part => part.number !== undefined)
  const last = parts.findLastIndex(part => part.number !== undefined)
  const words = [...parts.slice(0, first), ...parts.slice(last + 1)].map(part => part.text).join('')
  const designator = words === '' ? undefined : designators.get(words)
  const numbers = parts.slice(first, last + 1)
  if (first < 0 || numbers.length > 4 || (words !== '' && !designator)) return undefined

  const hasFraction = numbers.length > 2 && numbers.at(-1)!.separator === locale.decimalSeparator
  const decimals = hasFraction ? numbers.at(-1)!.text : ''
  const fraction = Number(`0.${decimals}`)
  const clock = hasFraction ? numbers.slice(0, -1) : numbers
  const isClock = clock.every(
    (part, index) => part.number !== undefined && (index === 0 || part.separator.trim() === ':'),
  )
  // An hour alone needs its whole designator after a space: "5A" is not a time.
  const isHour = words.length > 1 && parts[last + 1]?.separator.trim() === '' && parts[last + 1]?.separator !== ''
  if (!isClock || clock.length > 3 || (clock.length === 1 && !isHour)) return undefined
  // With a fraction of a second, two numbers are minutes and seconds.
  const isShort = hasFraction && clock.length === 2
  const [hour = 0, minute = 0, second = 0] = [...(isShort ? [0] : []), ...clock.map(part => part.number!)]
  const value = partOfDay(hour, minute, second + fraction, designator)
  if (value === undefined) return undefined
  const seconds = secondsCode(decimals.length)
  const clockCode = hasFraction || clock.length === 3 ? `h:mm:${seconds}` : 'h:mm'
  const blank = /\s/.test(numbers[0]!.separator) ? ' ' : ''
  const clockWithHalf = first > 0 ? `AM/PM${blank}${clockCode}` : `${clockCode} AM/PM`
  const code = value >= 1 ? `[h]:mm:${seconds}` : isShort ? `mm:${seconds}` : designator ? clockWithHalf : clockCode
  return { value, code, kind: NumberFormatKind.Time }
}

type HalfOfDay = 'am' | 'pm'

/** Returns a time in days, or undefined if the numbers are not a time. */
export function partOfDay(
  hour: number,
  minute: number,
  second: number,
  half: HalfOfDay | undefined,
): number | undefined {
  if (hour > (half ? 12 : largestHour) || minute >= 60 || second >= 60) return undefined
  const hours = half ? (hour % 12) + (half === 'pm' ? 12 : 0) : hour
  return (hours * 3600 + minute * 60 + second) / secondsPerDay
}

function readDay(parts: readonly Part[], words: DateWords, options: TypedDateOptions): TypedValue | undefined {
  if (parts.length > mostParts) return undefined
  // In some languages, the word for "year" follows the date.
  const numeric = parts.filter((part, index) => index < 3 || !words.fillers.has(part.text))
  if (numeric.every(part => part.number !== undefined)) return readNumericDay(numeric, options)
  const name = findMonth(parts, words.months)
  if (!name) return undefined
  const { month, start, end } = name
  // Only the first word of the month's name is kept, to check its separator.
  const fields = parts.filter(
    (part, index) => index === start || ((index < start || index >= end) && !words.fillers.has(part.text)),
  )
  const numbers = fields.filter(part => part.number !== undefined)
  // Names such as "SEPT2" are not dates, and "5.5" beside a month is not a day with its year.
  const areApart = fields.slice(1).every((part, index) => {
    const areNumbers = part.number !== undefined && fields[index]!.number !== undefined
    return areNumbers ? /^(,|,?\s+)$/.test(part.separator) : /^[\s,،./’׳॰-]+$/.test(part.separator)
  })
  if (numbers.length !== fields.length - 1 || !areApart) return undefined
  if (numbers.length !== 1) return readNamedDay(month, numbers, options)
  const [number] = numbers
  return (wantsDay(options) ? readDayOfYear(month, number!, options) : undefined) ?? readMonth(month, number!, options)
}

/** Whether a number beside a month can be a day. */
const wantsDay = ({ format }: TypedDateOptions): boolean =>
  !format || format.positive.tokens.some(token => token.kind === TokenKind.Day)

interface MonthName {
  readonly month: number
  /** Index of the first word of the name. */
  readonly start: number
  /** Index of the part after the last word of the name. */
  readonly end: number
}

/** Returns the last month that is named, with all words of its name. */
function findMonth(parts: readonly Part[], months: DateWords['months']): MonthName | undefined {
  for (let end = parts.length; end > 0; end--) {
    let found: MonthName | undefined
    let name = ''
    // Only the last word of a name can be a number.
    for (let start = end - 1; start >= 0 && (start === end - 1 || parts[start]!.number === undefined); start--) {
      name = parts[start]!.text + name
      const month = months.get(name)
      if (month !== undefined) found = { month, start, end }
    }
    if (found) return found
  }
  return undefined
}

function readNamedDay(month: number, numbers: readonly Part[], options: TypedDateOptions): TypedValue | undefined {
  if (numbers.length !== 2) return undefined
  const [day, year] = isFullYear(numbers[0]!) ? numbers.toReversed() : numbers
  return typedDay(fullYear(year!), month, day!.number!, 'd-mmm-yy', options)
}

function readNumericDay(parts: readonly Part[], options: TypedDateOptions): TypedValue | undefined {
  const { locale } = options
  const [first, second, third] = parts
  const separator = second?.separator.trim()
  const isDate =
    parts.length <= 3 &&
    first?.separator === '' &&
    (separator === '/' || separator === '-' || (separator !== '' && separator === locale.dateSeparator.trim())) &&
    parts.every((part, index) => index === 0 || part.separator.trim() === separator)
  if (!isDate) return undefined
  // The digits of `shortDateOrder` mean day, month and year, two for each.
  const order = Array.from(locale.shortDateOrder, digit => Math.floor(Number(digit) / 2))
  if (third) {
    const fieldOrder = isFullYear(first) ? [2, 1, 0] : order
    const [day, month, year] = [0, 1, 2].map(field => parts[fieldOrder.indexOf(field)])
    if (!day || !month || !year || isFullYear(day) || isFullYear(month)) return undefined
    return typedDay(fullYear(year), month.number!, day.number!, shortDateCode(locale), options)
  }
  const isMonthFirst = order.indexOf(1) < order.indexOf(0)
  const [month, day] = isMonthFirst ? [first, second!] : [second!, first]
  const dayOfYear = wantsDay(options) && !isFullYear(month) ? readDayOfYear(month.number!, day, options) : undefined
  return (
    dayOfYear ??
    (isFullYear(first) ? readMonth(second!.number!, first, options) : readMonth(first.number!, second!, options))
  )
}

function isFullYear(part: Part): boolean {
  return part.text.length > 2
}

function fullYear(part: Part): number {
  return isFullYear(part) ? part.number! : yearOfTwoDigits(part.number!)
}

/** Returns the full year that users mean by two digits. */
export function yearOfTwoDigits(year: number): number {
  return year <= lastYearOfThisCentury ? 2000 + year : 1900 + year
}

function readDayOfYear(month: number, day: Part, options: TypedDateOptions): TypedValue | undefined {
  return isFullYear(day) ? undefined : typedDay(thisYear(), month, day.number!, dayOfYearCode(options.locale), options)
}

function readMonth(month: number, year: Part, options: TypedDateOptions): TypedValue | undefined {
  // Where a day is requested, "2/30" is a mistake and not February 2030, but "5/45" can only be May 1945.
  if (options.format && wantsDay(options) && year.number! <= mostDays) return undefined
  return typedDay(fullYear(year), month, 1, monthCode(options.locale), options)
}

function thisYear(): number {
  return new Date(platform.now()).getFullYear()
}

function typedDay(
  year: number,
  month: number,
  day: number,
  code: string,
  { dateSystem = DateSystemSetting.system }: TypedDateOptions,
): TypedValue | undefined {
  const value = serialOfDay(year, month, day, dateSystem)
  return value === undefined ? undefined : { value, code, kind: NumberFormatKind.Date }
}

/** Reads a date, a time or both, in which a unit follows each number. A time with colons can follow such a date. */
function readCjkDate(text: string, options: TypedDateOptions): TypedValue | undefined {
  const { locale } = options
  // "R2.5.1" is a day in the second year of an era.
  const eraDay = text.replace(/^([A-Z]\d+)[./](\d+)[./](\d+)$/, '$1年$2月$3日')
  if (!hasUnit(eraDay)) return undefined
  const { numbers, code, rest } = readUnitNumbers(eraDay, dayUnits, locale.tag)
  const weekday = locale.weekdayNames.find(name => rest.startsWith(name)) ?? ''
  const timeText = rest.slice(weekday.length).trim()
  if (code === '') return readCjkTime(timeText, locale)

  const [year = thisYear(), month, day = 1] = numbers
  const isDay = month !== undefined && (numbers[0] !== undefined || numbers[2] !== undefined)
  const date = isDay ? typedDay(year < 100 ? yearOfTwoDigits(year) : year, month, day, code, options) : undefined
  if (timeText === '' || !date) return date
  const time = readCjkTime(timeText, locale) ?? readTime(splitParts(timeText) ?? [], wordsOf(locale), locale)
  return joinTime(date, time, `${code} ${time?.code}`)
}

function readCjkTime(text: string, { amDesignator, pmDesignator, tag }: LocaleInfo): TypedValue | undefined {
  const halves = [['am', amDesignator] as const, ['pm', pmDesignator] as const]
  const [half, designator = ''] = halves.find(([, name]) => text.startsWith(name)) ?? []
  const { numbers, code, rest } = readUnitNumbers(text.slice(designator.length), timeUnits, tag)
  const [hour, minute, second = 0] = numbers
  if (hour === undefined || rest !== '' || (minute === undefined && !half)) return undefined
  const value = partOfDay(hour, minute ?? 0, second, half)
  if (value === undefined || value >= 1) return undefined
  return { value, code: half ? `AM/PM${code}` : code, kind: NumberFormatKind.Time }
}
