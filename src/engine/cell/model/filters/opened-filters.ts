/**
 * Adapts the filters of an opened file to the user's decimal sign. Filters store values as the cells displayed them when
 * the file was saved, so they would hide all rows if cells now show "1,5" instead of "1.5".
 */
import { currentLocale, type LocaleInfo } from '../../format/numbers/locales'
import { CellRectangle } from '../cell-rectangle'
import { registerSheetPart } from '../sheet-parts'
import type { Worksheet } from '../worksheet'
import type { AutoFilterModel } from './auto-filter'
import type { FilterColumn } from './filter-column'
import { numberOf, shownText } from './filtered-cell'

registerSheetPart({
  finishOpened(sheet) {
    if (sheet.autoFilter) sheet.autoFilter = withShownValues(sheet, sheet.autoFilter)
    sheet.tables = sheet.tables.map(table => {
      const autoFilter = table.autoFilter && withShownValues(sheet, table.autoFilter)
      return autoFilter === table.autoFilter ? table : Object.assign(table.copy(), { autoFilter }).share()
    })
  },
})

function withShownValues(sheet: Worksheet, filter: Readonly<AutoFilterModel>): Readonly<AutoFilterModel> {
  const { ref, filterColumns = [] } = filter
  if (!ref) return filter
  const columns = filterColumns.map(column => withShownNumbers(sheet, ref, column))
  const isSame = columns.every((column, i) => column === filterColumns[i])
  return isSame ? filter : Object.assign(filter.copy(), { filterColumns: columns }).share()
}

const hasSign = /\d[.,]\d/

/** Converts the values that no cell of the column shows, but that a cell would show with the other decimal sign. */
function withShownNumbers(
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
