/**
 * Keeps filters by numbers up to date. Filters store values as cells displayed them, so they would hide all rows if
 * cells now show "1,5" or "1.50" instead of "1.5".
 */
import { groupBy } from '../../../common/base/groups'
import type { CellFormat } from '../../format/cell-format'
import { maxDigits } from '../../format/numbers/decimal-digits'
import { currentLocale, type LocaleInfo } from '../../format/numbers/locales'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { TypedNumberParser } from '../../format/numbers/typed-numbers'
import { CellRectangle } from '../cell-rectangle'
import { codeOf } from '../cells/typed-value'
import { registerSheetPart } from '../sheet-parts'
import type { Worksheet } from '../worksheet'
import type { AutoFilterModel } from './auto-filter'
import type { FilterColumn } from './filter-column'
import { isDateCell, numberOf, shownText } from './filtered-cell'

registerSheetPart({
  finishOpened(sheet) {
    if (sheet.autoFilter) sheet.autoFilter = changeColumns(sheet, sheet.autoFilter, withOwnSigns)
    sheet.tables = sheet.tables.map(table => {
      const autoFilter = table.autoFilter && changeColumns(sheet, table.autoFilter, withOwnSigns)
      return autoFilter === table.autoFilter ? table : Object.assign(table.copy(), { autoFilter }).share()
    })
  },
})

type ColumnChange = (sheet: Worksheet, ref: CellRectangle, column: Readonly<FilterColumn>) => Readonly<FilterColumn>

function changeColumns(
  sheet: Worksheet,
  filter: Readonly<AutoFilterModel>,
  change: ColumnChange,
): Readonly<AutoFilterModel> {
  const { ref, filterColumns = [] } = filter
  if (!ref) return filter
  const columns = filterColumns.map(column => change(sheet, ref, column))
  const isSame = columns.every((column, i) => column === filterColumns[i])
  return isSame ? filter : Object.assign(filter.copy(), { filterColumns: columns }).share()
}

const hasSign = /\d[.,]\d/

/** Converts the values that no cell of the column shows, but that a cell would show with the other decimal sign. */
function withOwnSigns(
  sheet: Worksheet,
  { c1, r1, r2 }: CellRectangle,
  column: Readonly<FilterColumn>,
): Readonly<FilterColumn> {
  const { filters, colId = 0 } = column
  const missing = new Set(filters?.values?.filter(value => hasSign.test(value)))
  if (!filters || missing.size === 0) return column
  const shownTexts = new Map<string, string>()
  const locale = currentLocale()
  sheet.visitExistingByColumn(new CellRectangle(c1 + colId, r1 + 1, c1 + colId, r2), cell => {
    const text = shownText(cell)
    missing.delete(text)
    const other = numberOf(cell) === undefined ? text : withOtherSigns(text, locale)
    if (missing.has(other)) shownTexts.set(other, text)
    return missing.size === 0 || undefined
  })
  if (![...missing].some(value => shownTexts.has(value))) return column
  const values = filters.values?.map(value => (missing.has(value) && shownTexts.get(value)) || value)
  return Object.assign(column.copy(), { filters: Object.assign(filters.copy(), { values }) }).share()
}

function withOtherSigns(text: string, { decimalSeparator, groupSeparator }: LocaleInfo): string {
  const [decimal, group] = decimalSeparator === ',' ? ['.', ','] : [',', '.']
  return text.replaceAll(/\D/g, sign => {
    if (sign === decimalSeparator) return decimal
    return sign === groupSeparator ? group : sign
  })
}

/**
 * Returns the filter with the texts that its numbers show now. They differ from the stored ones if the user has given
 * the visible cells another number format.
 */
export function withCurrentTexts(sheet: Worksheet, filter: Readonly<AutoFilterModel>): Readonly<AutoFilterModel> {
  return changeColumns(sheet, filter, withNewTexts)
}

function withNewTexts(
  sheet: Worksheet,
  { c1, r1, r2 }: CellRectangle,
  column: Readonly<FilterColumn>,
): Readonly<FilterColumn> {
  const { filters, colId = 0 } = column
  const values = filters?.values ?? []
  const numbers = groupBy(
    values.flatMap(value => readRounded(value) ?? []),
    ({ decimals }) => decimals,
  )
  if (!filters || numbers.size === 0) return column
  const rounded = [...numbers].map(([decimals, group]) => [decimals, new Set(group.map(({ value }) => value))] as const)
  const texts = new Set(values.map(value => value.toLowerCase()))
  const added = new Set<string>()
  /** Whether the filter has the number. Another number format may have rounded it, but "General" shows all digits. */
  const isChosen = (number: number, format: CellFormat | undefined): boolean => {
    const isExact = NumberFormatCache.get(codeOf(format)).isGeneral()
    return rounded.some(([decimals, group]) =>
      group.has(Number(isExact ? number.toPrecision(maxDigits) : number.toFixed(decimals))),
    )
  }
  // Long lists repeat the same numbers.
  const seen = new Map<number, Set<number>>()
  sheet.visitExistingByColumn(
    new CellRectangle(c1 + colId, r1 + 1, c1 + colId, r2),
    cell => {
      const number = numberOf(cell)
      const ofFormat = seen.get(cell.formatId) ?? new Set()
      if (number === undefined || ofFormat.has(number)) return
      seen.set(cell.formatId, ofFormat.add(number))
      if (!isChosen(number, cell.format) || isDateCell(cell)) return
      const text = shownText(cell)
      if (!texts.has(text.toLowerCase())) added.add(text)
    },
    { skipHiddenRows: true },
  )
  if (added.size === 0) return column
  return Object.assign(column.copy(), {
    filters: Object.assign(filters.copy(), { values: [...values, ...added] }),
  }).share()
}

/** Returns the number that a text shows, and to how many decimals it is rounded. */
function readRounded(text: string): { readonly value: number; readonly decimals: number } | undefined {
  const typed = TypedNumberParser.parse(text)
  if (!typed) return undefined
  const [, fraction = ''] = text.split(currentLocale().decimalSeparator)
  const decimals = fraction.replaceAll(/\D/g, '').length + (text.includes('%') ? 2 : 0)
  return { value: typed.value, decimals: Math.min(decimals, 15) }
}
