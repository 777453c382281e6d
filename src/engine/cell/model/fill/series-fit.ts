import { englishOrdinal } from '../../../word/text/numbering/spelled-numbers'
import { currentLocale, findLocaleByTag, type LocaleInfo } from '../../format/numbers/locales'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { CellValue } from '../cells/cell-value'
import { codeOf } from '../cells/typed-value'
import { FillDateUnit, findMonthSteps, stepDate } from './date-steps'

/** Continues the values of cells as series. */

/** Value of a cell as part of a series. Neighbouring cells of the same kind form a series. */
export type SeriesValue =
  | { readonly kind: 'number'; readonly number: number }
  | { readonly kind: 'date'; readonly number: number; readonly showsTime: boolean; readonly showsDay: boolean }
  /** A text with a number at one end, such as "Item 09". */
  | {
      readonly kind: 'numbered'
      readonly number: number
      readonly before: string
      readonly digits: string
      readonly after: string
      /** Whether the number is an English ordinal, such as "1st". `after` doesn't include its ending. */
      readonly isOrdinal: boolean
    }
  /** A month or weekday, with its index in each list that contains it. */
  | { readonly kind: 'name'; readonly indexes: ReadonlyMap<readonly string[], number> }

/**
 * Reads the value of a cell as part of a series. Returns undefined for empty cells, formulas, booleans, errors, and
 * texts that can't be continued.
 */
export function readSeriesValue(
  {
    valueType,
    number = 0,
    text,
    formula,
    format,
  }: Pick<CellAccess, 'valueType' | 'number' | 'text' | 'formula' | 'format'>,
  { usesNumberFormat = true } = {},
): SeriesValue | undefined {
  if (formula) return undefined
  if (valueType === CellValueType.String) return text === undefined ? undefined : (readName(text) ?? readNumbered(text))
  if (valueType !== CellValueType.Number) return undefined
  const numberFormat = NumberFormatCache.get(codeOf(format))
  if (!usesNumberFormat || !numberFormat.isDateTime()) return { kind: 'number', number }
  const showsDay = numberFormat.kind !== NumberFormatKind.Time
  return { kind: 'date', number, showsTime: numberFormat.showsTime(), showsDay }
}

/** Number of digits that a number can store exactly. */
const maxDigits = 15

function readNumbered(text: string): SeriesValue | undefined {
  const match = /^(?<before>.*?)(?<digits>\d+)$/s.exec(text) ?? /^(?<before>)(?<digits>\d+)(?<after>.*)$/s.exec(text)
  const { before = '', digits = '', after = '' } = match?.groups ?? {}
  if (digits === '' || digits.length > maxDigits) return undefined
  const number = Number(digits)
  const ending = ordinalEnding(number)
  const isOrdinal = after.startsWith(ending) && !/^\p{L}/u.test(after.slice(ending.length))
  return { kind: 'numbered', number, before, digits, after: isOrdinal ? after.slice(ending.length) : after, isOrdinal }
}

const ordinalEnding = (number: number): string => englishOrdinal(number).slice(String(number).length)

const listsByLocale = new WeakMap<LocaleInfo, readonly (readonly string[])[]>()

function readName(text: string): SeriesValue | undefined {
  const indexes = new Map<readonly string[], number>()
  for (const list of nameLists(currentLocale())) {
    const index = findInListByCase(list, text)
    if (index >= 0) indexes.set(list, index)
  }
  return indexes.size > 0 ? { kind: 'name', indexes } : undefined
}

/**
 * Returns the months and weekdays of the current language and of English. Each list is also included in lower case and
 * in upper case.
 */
function nameLists(locale: LocaleInfo): readonly (readonly string[])[] {
  const known = listsByLocale.get(locale)
  if (known) return known
  const lists = [locale, findLocaleByTag('en-US')!].flatMap(
    ({ monthNames, shortMonthNames, weekdayNames, shortWeekdayNames }) =>
      [monthNames, shortMonthNames, weekdayNames, shortWeekdayNames].flatMap(names => [
        names,
        names.map(name => name.toLowerCase()),
        names.map(name => name.toUpperCase()),
      ]),
  )
  listsByLocale.set(locale, lists)
  return lists
}

/**
 * Returns the index of a month in the year (0 to 11), or 12 plus the index of a weekday in the week. Returns undefined
 * for other texts.
 */
export function calendarIndex(text: string): number | undefined {
  const lists = nameLists(currentLocale())
  const list = lists.findIndex(names => names.includes(text))
  const isWeekday = Math.floor(list / listsOfEach) % 4 >= 2
  return list < 0 ? undefined : lists[list]!.indexOf(text) + (isWeekday ? monthsOfYear : 0)
}

const listsOfEach = 3
const monthsOfYear = 12

/** Whether `next` belongs to the same series as the value before it. */
export function isSameKind(before: SeriesValue, next: SeriesValue): boolean {
  if (before.kind === 'numbered' && next.kind === 'numbered') {
    return before.before === next.before && before.after === next.after && before.isOrdinal === next.isOrdinal
  }
  if (before.kind === 'name' && next.kind === 'name') return commonList([before, next]) !== undefined
  return before.kind === next.kind
}

type NameValue = Extract<SeriesValue, { kind: 'name' }>

function commonList([first, ...others]: readonly NameValue[]): readonly string[] | undefined {
  return first && [...first.indexes.keys()].find(list => others.every(({ indexes }) => indexes.has(list)))
}

/**
 * Returns the straight line that fits the values with the least squares. `slope` is the difference between two
 * neighbouring values, and `intercept` is the value of the line at the first of them.
 */
export function fitLine(values: readonly number[]): { readonly slope: number; readonly intercept: number } {
  const count = values.length
  const middle = (count - 1) / 2
  const mean = values.reduce((sum, value) => sum + value, 0) / count
  let products = 0
  let squares = 0
  values.forEach((value, i) => {
    products += (i - middle) * (value - mean)
    squares += (i - middle) ** 2
  })
  const slope = squares === 0 ? 0 : products / squares
  return { slope, intercept: mean - slope * middle }
}

/** Removes rounding errors of decimal fractions. Values that are tiny compared to `scale` become 0. */
function tidy(value: number, scale: number): number {
  return Math.abs(value) < Math.abs(scale) * 1e-15 ? 0 : Number(value.toPrecision(maxDigits))
}

interface SeriesOptions {
  /**
   * Whether the series is filled towards the start of the sheet. Its values are then given from the last to the first.
   */
  readonly isReverse?: boolean
  readonly dateUnit?: FillDateUnit | undefined
}

/** Series that continues values of the same kind. */
export class Series {
  readonly slope: number
  readonly intercept: number
  /** Index of the value that `next` will return. The given values have the indexes before it. */
  private index: number
  private readonly showNumber: (number: number) => CellValue
  private readonly dateAt: ((index: number) => number) | undefined

  constructor(values: readonly SeriesValue[], { isReverse = false, dateUnit }: SeriesOptions = {}) {
    const [first] = values
    const numbers = numbersOf(values)
    const line = fitLine(numbers)
    const isAlone = numbers.length === 1
    this.slope = isAlone && first ? stepOf(first) * (isReverse ? -1 : 1) : line.slope
    this.intercept = line.intercept
    this.index = numbers.length
    this.showNumber = first ? shownAs(first, values) : CellValue.number
    if (first?.kind === 'date') this.dateAt = this.datesFrom(numbers, first.showsDay, { isReverse, dateUnit })
  }

  next(): CellValue {
    return this.showNumber(this.dateAt ? this.nextDate(this.dateAt) : this.numberAt(this.index++))
  }

  private numberAt(index: number): number {
    return tidy(this.slope * index + this.intercept, this.intercept)
  }

  /**
   * Returns the next date. A series that would continue before the first possible date starts again with its first
   * value.
   */
  private nextDate(dateAt: (index: number) => number): number {
    if (dateAt(this.index) < 0) this.index = 0
    return dateAt(this.index++)
  }

  private datesFrom(
    numbers: readonly number[],
    showsDay: boolean,
    { isReverse, dateUnit }: SeriesOptions,
  ): (index: number) => number {
    const steps = findMonthSteps(numbers)
    const last = numbers.at(-1)!
    if (steps && (dateUnit === undefined || dateUnit >= FillDateUnit.Month)) {
      const { months, dayOfMonth } = steps
      return index => stepDate(numbers[0]!, FillDateUnit.Month, index * months, dayOfMonth)
    }
    if (dateUnit !== undefined && dateUnit !== FillDateUnit.Day) {
      const direction = isReverse ? -1 : 1
      return index => stepDate(last, dateUnit, direction * (index + 1 - numbers.length))
    }
    if (!showsDay) return index => timeOfDay(this.numberAt(index))
    const areWhole = numbers.every(Number.isInteger)
    return index => (areWhole ? Math.round(this.numberAt(index)) : this.numberAt(index))
  }
}

/** Converts a negative time to the time of day before midnight: -0.25 becomes 0.75. */
const timeOfDay = (number: number): number => (number < 0 ? number - Math.floor(number) : number)

const hoursADay = 24

/** Returns the step of a series that has only one value. */
function stepOf(value: SeriesValue): number {
  if (value.kind === 'number') return 0
  return value.kind === 'date' && !value.showsDay ? 1 / hoursADay : 1
}

function numbersOf(values: readonly SeriesValue[]): readonly number[] {
  const names = values.filter(value => value.kind === 'name')
  const list = commonList(names)
  if (!list) return values.flatMap(value => (value.kind === 'name' ? [] : [value.number]))
  const numbers: number[] = []
  for (const { indexes } of names) {
    const index = indexes.get(list)!
    const before = numbers.at(-1)
    // The first name of the list follows the last one.
    numbers.push(before === undefined ? index : before + modulo(index - before, list.length))
  }
  return numbers
}

function shownAs(first: SeriesValue, values: readonly SeriesValue[]): (number: number) => CellValue {
  if (first.kind === 'name') {
    const list = commonList(values.filter(value => value.kind === 'name'))!
    return number => CellValue.text(list[modulo(Math.round(number), list.length)]!)
  }
  if (first.kind === 'numbered') {
    const { before, after, digits, isOrdinal } = first
    const width = digits.startsWith('0') ? digits.length : 0
    return value => {
      const number = Math.abs(Math.round(value))
      const ending = isOrdinal ? ordinalEnding(number) : ''
      return CellValue.text(before + String(number).padStart(width, '0') + ending + after)
    }
  }
  return CellValue.number
}

function modulo(value: number, count: number): number {
  return ((value % count) + count) % count
}

/**
 * Returns the index of a text in the list, or -1. A text in mixed case is searched for in the form that was probably
 * intended: "MOnday" as "MONDAY", "mONDAY" as "monday" and "MonDay" as "Monday".
 */
export function findInListByCase(list: readonly string[], text: string): number {
  return list.indexOf(caseFormOf(text))
}

function caseFormOf(text: string): string {
  const [lower, upper] = [text.toLowerCase(), text.toUpperCase()]
  if (text === lower || text === upper) return text
  const [first = ''] = text
  const start = text.slice(0, first.length + 1)
  if (first === first.toLowerCase()) return lower
  if (start === start.toUpperCase()) return upper
  return first + lower.slice(first.length)
}
