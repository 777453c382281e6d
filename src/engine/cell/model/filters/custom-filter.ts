import { bool, enumeration, list, nested, record, string } from '../../../common/base/records/records'
import { shortDateCode } from '../../format/numbers/format-codes'
import { GeneralFormatter } from '../../format/numbers/general-format'
import { currentLocale } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { compareTexts, subtractNumbers } from '../../formula/comparisons'
import { wildcardMatcher } from '../../formula/wildcard-match'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { textOfRuns } from '../cells/cell-value'
import type { ColumnKind } from './filter-dialog-values'
import type { RowTest } from './filtered-cell'

/**
 * Comparison operators. Those from 6 on are only offered to the user. Filters store them as `equal` or `notEqual` with
 * wildcards.
 */
export const FilterOperator = {
  equal: 0,
  greaterThan: 1,
  greaterThanOrEqual: 2,
  lessThan: 3,
  lessThanOrEqual: 4,
  notEqual: 5,
  beginsWith: 6,
  doesNotBeginWith: 7,
  endsWith: 8,
  doesNotEndWith: 9,
  contains: 10,
  doesNotContain: 11,
} as const
export type FilterOperator = (typeof FilterOperator)[keyof typeof FilterOperator]

const { equal, notEqual, beginsWith, doesNotBeginWith, endsWith, doesNotEndWith, contains, doesNotContain } =
  FilterOperator

/** Stored operator of each operator with wildcards, and the wildcards before and after the text. */
const patterns = new Map<FilterOperator, readonly [stored: FilterOperator, before: string, after: string]>([
  [beginsWith, [equal, '', '*']],
  [doesNotBeginWith, [notEqual, '', '*']],
  [endsWith, [equal, '*', '']],
  [doesNotEndWith, [notEqual, '*', '']],
  [contains, [equal, '*', '*']],
  [doesNotContain, [notEqual, '*', '*']],
])

/** Stored value of a `notEqual` condition that only shows cells with contents. */
const notBlank = ' '

export class CustomFilter extends record({
  operator: enumeration(FilterOperator).default(FilterOperator.equal),
  val: string,
}) {
  /**
   * Converts a condition chosen by the user to its stored form. In a column of texts, values for `equal` and `notEqual`
   * stay as typed, because "0171" isn't a number there and "12-05" isn't a date.
   */
  toStored(columnKind?: ColumnKind): CustomFilter {
    const { operator = equal, val = '' } = this
    const pattern = patterns.get(operator)
    if (pattern) return new CustomFilter({ operator: pattern[0], val: pattern[1] + val + pattern[2] })
    if (operator === notEqual && val.trim() === '') return new CustomFilter({ operator, val: notBlank })
    const isText = columnKind === 'text' && (operator === equal || operator === notEqual)
    return new CustomFilter({ operator, val: isText ? val : typedValue(val) })
  }

  /**
   * Converts a stored condition to the form that is offered to the user. If `isDate` is true, the column contains dates
   * and numbers are shown as dates.
   */
  toOffered({ isDate = false } = {}): CustomFilter {
    const { operator = equal, val = '' } = this
    const [before, after] = [val.startsWith('*'), val.endsWith('*')]
    const isPattern = val.length >= 2 && val !== '**' && (before || after)
    const text = isPattern ? val.slice(Number(before), val.length - Number(after)) : val
    const found = [...patterns].find(
      ([, pattern]) =>
        pattern[0] === (operator === notEqual ? notEqual : equal) &&
        (pattern[1] !== '') === before &&
        (pattern[2] !== '') === after,
    )
    // The text in a pattern is shown as it was typed.
    if (isPattern && found) return new CustomFilter({ operator: found[0], val: text })
    return new CustomFilter({ operator, val: (isDate && dateText(text)) || numberText(text) })
  }

  createTest(): RowTest {
    const { operator = equal, val = '' } = this
    if (operator === equal) return equalityTest(val)
    if (operator === notEqual) {
      const isEqual = equalityTest(val === notBlank ? '' : val)
      return cell => !isEqual(cell)
    }
    const { greaterThan, greaterThanOrEqual, lessThan } = FilterOperator
    const order = orderBy(val)
    return cell => {
      const difference = order(cell)
      if (difference === undefined) return false
      if (operator === greaterThan) return difference > 0
      if (operator === greaterThanOrEqual) return difference >= 0
      return operator === lessThan ? difference < 0 : difference <= 0
    }
  }
}

/** One or two conditions for the values of a column. */
export class CustomFilters extends record({
  /** Whether all conditions have to be met. Otherwise one is enough. */
  and: bool.default(false),
  customFilters: list(nested(CustomFilter)),
}) {
  toStored(columnKind?: ColumnKind): CustomFilters {
    const stored = this.copy()
    stored.customFilters = this.customFilters?.map(condition => condition.toStored(columnKind))
    return stored
  }

  createTest(): RowTest {
    const tests = (this.customFilters ?? []).map(condition => condition.createTest())
    return this.and ? cell => tests.every(test => test(cell)) : cell => tests.some(test => test(cell))
  }
}

/** Converts a typed number to the form that filters store. Other texts are returned unchanged. */
function typedValue(text: string): string {
  const typed = TypedNumberParser.parse(text)
  return typed ? String(typed.value) : text
}

/**
 * Returns a date as the user would type it, including its time if it has one. Returns undefined if the text isn't a
 * date.
 */
function dateText(text: string): string | undefined {
  const value = numberOfText(text) ?? TypedNumberParser.parseDate(text)?.value
  if (value === undefined) return undefined
  const code = shortDateCode(currentLocale()) + (value % 1 === 0 ? '' : ' h:mm:ss')
  const shown = NumberFormatCache.get(code).formatToText(value)
  return TypedNumberParser.parseDate(shown) && shown
}

/** Returns a number as the user would type it, without loss of digits. Other texts are returned unchanged. */
function numberText(text: string): string {
  const number = numberOfText(text)
  return number !== undefined && String(number) === text ? GeneralFormatter.formatExactly(number) : text
}

function numberOfText(text: string): number | undefined {
  const number = text.trim() === '' ? NaN : Number(text)
  return Number.isFinite(number) ? number : undefined
}

/** Returns the value of a cell without its number format, or undefined if it is a number. */
function rawText(cell: CellAccess | undefined): string | undefined {
  if (!cell) return ''
  const { valueType, number, text, runs } = cell
  if (valueType === CellValueType.Number) return undefined
  if (valueType === CellValueType.Bool) return number ? 'TRUE' : 'FALSE'
  return text ?? (runs ? textOfRuns(runs) : '')
}

/**
 * Returns a test for cells that are equal to `val`. Texts may match with wildcards. If `val` is empty, only cells that
 * show nothing match.
 */
function equalityTest(val: string): RowTest {
  if (val === '') return cell => rawText(cell)?.trim() === ''
  const number = numberOfText(val) ?? TypedNumberParser.parse(val)?.value
  const matches = wildcardMatcher(val)
  return cell => {
    const text = rawText(cell)
    if (text !== undefined) return text !== '' && matches(text)
    return number !== undefined && subtractNumbers(cell?.number ?? 0, number) === 0
  }
}

/**
 * Returns a function that compares a cell with `val`. Its result is negative if the cell is smaller, and undefined if
 * the cell is blank or only one of the two is a number.
 */
function orderBy(val: string): (cell: CellAccess | undefined) => number | undefined {
  const limit = numberOfText(val)
  return cell => {
    const text = rawText(cell)
    if (limit !== undefined) return text === undefined ? subtractNumbers(cell?.number ?? 0, limit) : undefined
    return text === undefined || text === '' ? undefined : compareTexts(text, val)
  }
}
