/** Dates and times as people type them. */
import { platform } from '../../../common/base/platform'
import { dayUnits, hasUnit, readUnitNumbers, timeUnits } from './cjk-dates'
import { eastAsianWriting } from './cjk-numerals'
import { dateTimeCode, dayOfYearCode, monthCode, shortDateCode } from './format-codes'
import { TokenKind } from './format-tokens'
import { type LocaleInfo, neutralLocale } from './locales'
import { type NumberFormat, NumberFormatKind } from './number-format'
import { type DateSystem, DateSystemSetting, serialOfDay } from './serial-date'

/** What a typed text stands for, and how a cell without a format shows it from then on. */
export interface TypedValue {
  readonly value: number
  /** Format code. */
  readonly code: string
  readonly kind: NumberFormatKind
}

export interface TypedDateOptions {
  readonly locale: LocaleInfo
  /** That of the open workbook when left out. */
  readonly dateSystem?: DateSystem
  /** The text was asked for in this format: where it shows no day, two numbers are month and year. */
  readonly format?: NumberFormat
}

const longestDate = 80
/** Numbers and words of a day, with its weekday. */
const mostParts = 8
const secondsPerDay = 86_400
/** Years of two digits up to this one belong to the century that began in 2000. */
const lastYearOfThisCentury = 29
const largestHour = 9999

/** The text has no blanks around it. Undefined when it is neither a date nor a time. */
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

/** A number or a word, with what separates it from the one in front. */
interface Part {
  readonly separator: string
  readonly text: string
  /** Undefined for words. */
  readonly number: number | undefined
}

/**
 * Undefined when there is something in front of the first part or behind the last one, other than the point that ends dates in
 * some languages.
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

/** What a locale's names are found by: plain letters, without blanks and signs. */
interface DateWords {
  readonly months: ReadonlyMap<string, number>
  /** What may stand beside the month and says nothing more: weekdays, and words such as "de". */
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
    // "tháng 12" is a name, but 12月 is a number with its unit. Where all are, people also write English names.
    const named = months.filter(([name]) => /^\P{N}+\d*$/u.test(name))
    // In Hebrew a word stands in front of the month's name without a blank.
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

/** Small letters without accents and hamzas, which many people leave out. Turkish has an i of its own for each case. */
function plainLetters(word: string): string {
  return word
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f\u0653-\u0655]/g, '')
    .replaceAll('ı', 'i')
}

/** The place of the time, which stands behind the date; the number of parts when there is none. */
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
  const fraction = hasFraction ? Number(`0.${numbers.at(-1)!.text}`) : 0
  const clock = hasFraction ? numbers.slice(0, -1) : numbers
  const isClock = clock.every(
    (part, index) => part.number !== undefined && (index === 0 || part.separator.trim() === ':'),
  )
  // An hour alone needs its whole designator, apart from it: "5A" is no time.
  const isHour = words.length > 1 && parts[last + 1]?.separator.trim() === '' && parts[last + 1]?.separator !== ''
  if (!isClock || clock.length > 3 || (clock.length === 1 && !isHour)) return undefined
  // With parts of a second two numbers are minutes and seconds.
  const isShort = hasFraction && clock.length === 2
  const [hour = 0, minute = 0, second = 0] = [...(isShort ? [0] : []), ...clock.map(part => part.number!)]
  const value = partOfDay(hour, minute, second + fraction, designator)
  if (value === undefined) return undefined
  const clockCode = hasFraction ? 'h:mm:ss.0' : clock.length === 3 ? 'h:mm:ss' : 'h:mm'
  const blank = /\s/.test(numbers[0]!.separator) ? ' ' : ''
  const clockWithHalf = first > 0 ? `AM/PM${blank}${clockCode}` : `${clockCode} AM/PM`
  const code = value >= 1 ? '[h]:mm:ss' : isShort ? 'mm:ss.0' : designator ? clockWithHalf : clockCode
  return { value, code, kind: NumberFormatKind.Time }
}

type HalfOfDay = 'am' | 'pm'

/** A time in days. Undefined when there is none with these numbers. */
function partOfDay(hour: number, minute: number, second: number, half: HalfOfDay | undefined): number | undefined {
  if (hour > (half ? 12 : largestHour) || minute >= 60 || second >= 60) return undefined
  const hours = half ? (hour % 12) + (half === 'pm' ? 12 : 0) : hour
  return (hours * 3600 + minute * 60 + second) / secondsPerDay
}

function readDay(parts: readonly Part[], words: DateWords, options: TypedDateOptions): TypedValue | undefined {
  if (parts.length > mostParts) return undefined
  // In some languages the word for "year" follows a whole date.
  const numeric = parts.filter((part, index) => index < 3 || !words.fillers.has(part.text))
  if (numeric.every(part => part.number !== undefined)) return readNumericDay(numeric, options)
  const name = findMonth(parts, words.months)
  if (!name) return undefined
  const { month, start, end } = name
  // Of the month's name its first word stays, to tell what separates it.
  const fields = parts.filter(
    (part, index) => index === start || ((index < start || index >= end) && !words.fillers.has(part.text)),
  )
  const numbers = fields.filter(part => part.number !== undefined)
  // Names like SEPT2 are no dates, and "5.5" in one is no day with its year.
  const areApart = fields.slice(1).every((part, index) => {
    const areNumbers = part.number !== undefined && fields[index]!.number !== undefined
    return areNumbers ? /^(,|,?\s+)$/.test(part.separator) : /^[\s,،./’׳॰-]+$/.test(part.separator)
  })
  if (numbers.length !== fields.length - 1 || !areApart) return undefined
  return numbers.length === 1
    ? (readDayOfYear(month, numbers[0]!, options) ?? readMonth(month, numbers[0]!, options))
    : readNamedDay(month, numbers, options)
}

interface MonthName {
  readonly month: number
  /** Its words: `end` is the part behind the last one. */
  readonly start: number
  readonly end: number
}

/** The last month that is named, with as many words as belong to its name. */
function findMonth(parts: readonly Part[], months: DateWords['months']): MonthName | undefined {
  for (let end = parts.length; end > 0; end--) {
    let found: MonthName | undefined
    let name = ''
    // Only the last part of a name can be a number.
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
  const { locale, format } = options
  const [first, second, third] = parts
  const separator = second?.separator.trim()
  const isDate =
    parts.length <= 3 &&
    first?.separator === '' &&
    (separator === '/' || separator === '-' || (separator !== '' && separator === locale.dateSeparator.trim())) &&
    parts.every((part, index) => index === 0 || part.separator.trim() === separator)
  if (!isDate) return undefined
  // The digits of the order stand for day, month and year, two for each.
  const order = Array.from(locale.shortDateOrder, digit => Math.floor(Number(digit) / 2))
  if (third) {
    const places = isFullYear(first) ? [2, 1, 0] : order
    const [day, month, year] = [0, 1, 2].map(field => parts[places.indexOf(field)])
    if (!day || !month || !year || isFullYear(day) || isFullYear(month)) return undefined
    return typedDay(fullYear(year), month.number!, day.number!, shortDateCode(locale), options)
  }
  const isMonthFirst = order.indexOf(1) < order.indexOf(0)
  const [month, day] = isMonthFirst ? [first, second!] : [second!, first]
  const wantsDay = !format || format.positive.tokens.some(token => token.kind === TokenKind.Day)
  const dayOfYear = wantsDay && !isFullYear(month) ? readDayOfYear(month.number!, day, options) : undefined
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

function yearOfTwoDigits(year: number): number {
  return year <= lastYearOfThisCentury ? 2000 + year : 1900 + year
}

function readDayOfYear(month: number, day: Part, options: TypedDateOptions): TypedValue | undefined {
  return isFullYear(day) ? undefined : typedDay(thisYear(), month, day.number!, dayOfYearCode(options.locale), options)
}

function readMonth(month: number, year: Part, options: TypedDateOptions): TypedValue | undefined {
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

/** A date, a time or both, where numbers have their unit behind them. A clock can follow such a date. */
function readCjkDate(text: string, options: TypedDateOptions): TypedValue | undefined {
  const { locale } = options
  // R2.5.1 is a day in the second year of an era.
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
