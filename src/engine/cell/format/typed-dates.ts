/** Dates and times as people type them. */
import { platform } from '../../common/base/platform'
import { eastAsianWriting, readCjkNumber } from './cjk-numerals'
import { dateTimeCode, shortDateCode } from './format-codes'
import { TokenKind } from './format-tokens'
import type { LocaleInfo } from './locales'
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
const secondsPerDay = 86_400
/** Years of two digits up to this one belong to the century that began in 2000. */
const lastYearOfThisCentury = 29
const largestHour = 9999

/** The text has no blanks around it. Undefined when it is neither a date nor a time. */
export function readTypedDate(text: string, options: TypedDateOptions): TypedValue | undefined {
  if (text.length > longestDate) return undefined
  const { locale } = options
  if (marked.test(text) && eastAsianWriting(locale.tag)) return readMarkedDate(text, options)
  const parts = splitParts(text)
  if (!parts) return undefined
  const words = wordsOf(locale)
  const timeStart = findTime(parts, words)
  const time = timeStart < parts.length ? readTime(parts.slice(timeStart), words, locale) : undefined
  if (timeStart === 0) return time
  const day = readDay(parts.slice(0, timeStart), words, options)
  if (!day || timeStart === parts.length) return day
  const isTimeOfDay = time !== undefined && time.value < 1 && parts[timeStart]!.separator.trim() === ''
  return isTimeOfDay
    ? { value: day.value + time.value, code: dateTimeCode(locale), kind: NumberFormatKind.Date }
    : undefined
}

/** A number or a word, with what separates it from the one in front. */
interface Part {
  readonly separator: string
  readonly text: string
  /** Undefined for words. */
  readonly number: number | undefined
}

/** Undefined when there is something in front of the first part or behind the last one, other than the point that ends dates in some languages. */
function splitParts(text: string): Part[] | undefined {
  const parts: Part[] = []
  let end = 0
  for (const match of text.matchAll(/([^\p{L}\d]*)(?:(\d+)|(\p{L}[\p{L}\p{M}]*))/gu)) {
    const [whole, separator = '', digits, word = ''] = match
    parts.push({
      separator,
      text: digits ?? word.toLowerCase(),
      number: digits === undefined ? undefined : Number(digits),
    })
    end += whole.length
  }
  const rest = text.slice(end)
  return parts[0]?.separator === '' && (rest === '' || rest === '.') ? parts : undefined
}

/** What a locale's names are found by: in lower case, letters alone. */
interface DateWords {
  readonly months: ReadonlyMap<string, number>
  readonly weekdays: ReadonlySet<string>
  readonly designators: ReadonlyMap<string, 'am' | 'pm'>
}

const wordsByLocale = new WeakMap<LocaleInfo, DateWords>()

function wordsOf(locale: LocaleInfo): DateWords {
  let words = wordsByLocale.get(locale)
  if (!words) {
    const { monthNames, monthNamesBesideDay, shortMonthNames, shortMonthNamesBesideDay } = locale
    const lists = [monthNames, monthNamesBesideDay, shortMonthNames, shortMonthNamesBesideDay]
    const months = lists.flatMap(names => names.map((name, index) => [lastWord(name), index + 1] as const))
    const weekdays = [...locale.weekdayNames, ...locale.shortWeekdayNames].map(lastWord)
    words = {
      months: new Map(months.filter(([name]) => name !== '')),
      weekdays: new Set(weekdays),
      designators: new Map([
        ['a', 'am'],
        ['am', 'am'],
        ['p', 'pm'],
        ['pm', 'pm'],
        [lettersOf(locale.amDesignator), 'am'],
        [lettersOf(locale.pmDesignator), 'pm'],
      ]),
    }
    wordsByLocale.set(locale, words)
  }
  return words
}

function lettersOf(text: string): string {
  return text.toLowerCase().replace(/[^\p{L}\p{M}]/gu, '')
}

/** Some languages put a preposition in front of a month. */
function lastWord(name: string): string {
  return lettersOf(name.split(/[\s\u00a0’]/).at(-1)!)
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
  if (hour > (designator ? 12 : largestHour) || minute > 59 || second > 59) return undefined
  const hours = designator ? (hour % 12) + (designator === 'pm' ? 12 : 0) : hour
  const value = (hours * 3600 + minute * 60 + second + fraction) / secondsPerDay
  const clockCode = hasFraction ? 'h:mm:ss.0' : clock.length === 3 ? 'h:mm:ss' : 'h:mm'
  const code = hours > 23 ? '[h]:mm:ss' : isShort ? 'mm:ss.0' : designator ? `${clockCode} AM/PM` : clockCode
  return { value, code, kind: NumberFormatKind.Time }
}

function readDay(parts: readonly Part[], words: DateWords, options: TypedDateOptions): TypedValue | undefined {
  const [first, ...rest] = parts
  if (rest.length > 1 && words.weekdays.has(first!.text)) return readDay(rest, words, options)
  const names = parts.filter(part => part.number === undefined)
  const numbers = parts.filter(part => part.number !== undefined)
  if (names.length === 0) return readNumericDay(numbers, options)
  const month = names.length === 1 ? words.months.get(names[0]!.text) : undefined
  // Names like SEPT2 are no dates, and "5.5" in one is no day with its year.
  const areApart = rest.every((part, index) => {
    const areNumbers = part.number !== undefined && parts[index]!.number !== undefined
    return areNumbers ? /^(,|,?\s+)$/.test(part.separator) : /^[\s,./-]+$/.test(part.separator)
  })
  if (month === undefined || !areApart) return undefined
  return numbers.length === 1
    ? (readDayOfYear(month, numbers[0]!, options) ?? readMonth(month, numbers[0]!, options))
    : readNamedDay(month, numbers, options)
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
  const year = part.number!
  if (isFullYear(part)) return year
  return year <= lastYearOfThisCentury ? 2000 + year : 1900 + year
}

function readDayOfYear(month: number, day: Part, options: TypedDateOptions): TypedValue | undefined {
  return isFullYear(day) ? undefined : typedDay(thisYear(), month, day.number!, 'd-mmm', options)
}

function readMonth(month: number, year: Part, options: TypedDateOptions): TypedValue | undefined {
  return typedDay(fullYear(year), month, 1, 'mmm-yy', options)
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

/** The characters of East Asia that stand behind the numbers of a date or time, and the code of each number. */
const markers = [
  { characters: '年년', code: 'yyyy' },
  { characters: '月월', code: 'm' },
  { characters: '日号號일', code: 'd' },
  { characters: '时時시', code: 'h' },
  { characters: '分분', code: 'mm' },
  { characters: '秒초', code: 'ss' },
]
const firstTimeField = 3
const marked = new RegExp(`[${markers.map(marker => marker.characters).join('')}]`)
const markedNumber = new RegExp(`\\s*(\\S+?)\\s*(${marked.source})`, 'y')

/** "2020年1月2日 13时30分", with digits or numerals. */
function readMarkedDate(text: string, options: TypedDateOptions): TypedValue | undefined {
  const fields: (number | undefined)[] = []
  let code = ''
  for (let position = 0; position < text.length; position = markedNumber.lastIndex) {
    markedNumber.lastIndex = position
    const [, numeral = '', marker = ''] = markedNumber.exec(text) ?? []
    const field = markers.findIndex(({ characters }) => marker !== '' && characters.includes(marker))
    const number = readCjkNumber(numeral, field === 0)
    if (number === undefined || field < fields.length) return undefined
    fields[field] = field === 0 ? fullYear({ separator: '', text: numeral, number }) : number
    code += `${field === firstTimeField && code !== '' ? ' ' : ''}${markers[field]!.code}"${marker}"`
  }

  const [year, month, day, hour, minute, second = 0] = fields
  const hasTime = fields.length > firstTimeField
  const isTime = hour !== undefined && minute !== undefined && hour < 24 && minute < 60 && second < 60
  if (hasTime && !isTime) return undefined
  const time = isTime ? (hour * 3600 + minute * 60 + second) / secondsPerDay : 0
  if (hasTime && [year, month, day].every(field => field === undefined)) {
    return { value: time, code, kind: NumberFormatKind.Time }
  }
  if (month === undefined || (year === undefined && day === undefined)) return undefined
  const date = typedDay(year ?? thisYear(), month, day ?? 1, code, options)
  return date && { ...date, value: date.value + time }
}
