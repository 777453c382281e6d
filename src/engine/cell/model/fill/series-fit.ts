import { currentLocale, findLocaleByTag, type LocaleInfo } from '../../format/numbers/locales'
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { CellValue } from '../cells/cell-value'
import { codeOf } from '../cells/typed-value'
import { FillDateUnit, findMonthSteps, stepDate } from './date-steps'

/** How values go on as a series. */

/** What a cell contributes to a series. Cells of one kind that follow each other make one. */
export type SeriesValue =
  | { readonly kind: 'number'; readonly number: number }
  | { readonly kind: 'date'; readonly number: number; readonly showsTime: boolean; readonly showsDay: boolean }
  /** A text with a number at one end: "Item 09". */
  | {
      readonly kind: 'numbered'
      readonly number: number
      readonly before: string
      readonly digits: string
      readonly after: string
    }
  /** A month or a weekday, with its place in each list that has it. */
  | { readonly kind: 'name'; readonly places: ReadonlyMap<readonly string[], number> }

/** Undefined for cells that stand in no series: formulas, truth values and other texts. */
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

/** More digits than a number keeps exactly. */
const maxDigits = 15

function readNumbered(text: string): SeriesValue | undefined {
  const match = /^(?<before>.*?)(?<digits>\d+)$/s.exec(text) ?? /^(?<before>)(?<digits>\d+)(?<after>.*)$/s.exec(text)
  const { before = '', digits = '', after = '' } = match?.groups ?? {}
  if (digits === '' || digits.length > maxDigits) return undefined
  return { kind: 'numbered', number: Number(digits), before, digits, after }
}

const listsByLocale = new WeakMap<LocaleInfo, readonly (readonly string[])[]>()

function readName(text: string): SeriesValue | undefined {
  const places = new Map<readonly string[], number>()
  for (const list of nameLists(currentLocale())) {
    const place = findInListByCase(list, text)
    if (place >= 0) places.set(list, place)
  }
  return places.size > 0 ? { kind: 'name', places } : undefined
}

/** Months and weekdays of the language and of English, each list also in small letters and in capitals. */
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

/** Where a month or weekday stands in its year or week, months before weekdays; undefined for other texts. */
export function calendarPlace(text: string): number | undefined {
  const lists = nameLists(currentLocale())
  const list = lists.findIndex(names => names.includes(text))
  const isWeekday = Math.floor(list / listsOfEach) % 4 >= 2
  return list < 0 ? undefined : lists[list]!.indexOf(text) + (isWeekday ? monthsOfYear : 0)
}

const listsOfEach = 3
const monthsOfYear = 12

/** Whether the value goes on with those in front of it. */
export function isSameKind(before: SeriesValue, next: SeriesValue): boolean {
  if (before.kind === 'numbered' && next.kind === 'numbered') {
    return before.before === next.before && before.after === next.after
  }
  if (before.kind === 'name' && next.kind === 'name') return commonList([before, next]) !== undefined
  return before.kind === next.kind
}

type NameValue = Extract<SeriesValue, { kind: 'name' }>

function commonList([first, ...others]: readonly NameValue[]): readonly string[] | undefined {
  return first && [...first.places.keys()].find(list => others.every(({ places }) => places.has(list)))
}

/** The straight line with the least squares of distances: `slope` for each step, `intercept` at the first value. */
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

/** Without the rounding errors of decimal fractions. */
function tidy(value: number, scale: number): number {
  return Math.abs(value) < Math.abs(scale) * 1e-15 ? 0 : Number(value.toPrecision(maxDigits))
}

interface SeriesOptions {
  /** The series is filled towards the start of the sheet: its values come from the last to the first. */
  readonly isReverse?: boolean
  readonly dateUnit?: FillDateUnit | undefined
}

/** Values of one kind, and those that follow them. */
export class Series {
  readonly slope: number
  readonly intercept: number
  /** Of the value that `next` gives; the series' own values have the first ones. */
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

  /** In front of the first date of all, the series begins anew. */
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

/** In front of midnight, the day before ends. */
const timeOfDay = (number: number): number => (number < 0 ? number - Math.floor(number) : number)

const hoursADay = 24

/** How a value goes on that stands alone. */
function stepOf(value: SeriesValue): number {
  if (value.kind === 'number') return 0
  return value.kind === 'date' && !value.showsDay ? 1 / hoursADay : 1
}

function numbersOf(values: readonly SeriesValue[]): readonly number[] {
  const names = values.filter(value => value.kind === 'name')
  const list = commonList(names)
  if (!list) return values.flatMap(value => (value.kind === 'name' ? [] : [value.number]))
  const numbers: number[] = []
  for (const { places } of names) {
    const place = places.get(list)!
    const before = numbers.at(-1)
    // After the last name comes the first one again.
    numbers.push(before === undefined ? place : before + modulo(place - before, list.length))
  }
  return numbers
}

function shownAs(first: SeriesValue, values: readonly SeriesValue[]): (number: number) => CellValue {
  if (first.kind === 'name') {
    const list = commonList(values.filter(value => value.kind === 'name'))!
    return number => CellValue.text(list[modulo(Math.round(number), list.length)]!)
  }
  if (first.kind === 'numbered') {
    const { before, after, digits } = first
    const width = digits.startsWith('0') ? digits.length : 0
    return number => CellValue.text(`${before}${String(Math.abs(Math.round(number))).padStart(width, '0')}${after}`)
  }
  return CellValue.number
}

function modulo(value: number, count: number): number {
  return ((value % count) + count) % count
}

/**
 * The place of a text in a list, or -1. A text of mixed letters is looked up in the form that it was probably meant to have:
 * "MOnday" as "MONDAY", "mONDAY" as "monday", "MonDay" as "Monday".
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
