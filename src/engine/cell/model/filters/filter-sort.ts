/** Sorts the data rows of filters and tables, but not their headers and totals, and stores the sort order. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFormat } from '../../format/cell-format'
import { CellRectangle } from '../cell-rectangle'
import { Range } from '../range/range'
import { refuseSort, sortKeepingBorders } from '../range/range-sort'
import type { SortDialogLevel, SortDialogSettings } from '../sort-captions'
import { replaceSheetFilter, replaceTable } from '../tables/table-changes'
import type { Worksheet } from '../worksheet'
import { cellOfButton, type FilterOwner } from './auto-filter-manager'
import { ColorFilter } from './color-filter'
import { referencesOf } from './column-totals'
import { withRowsBelow } from './current-region'
import { rangeWithNewRows } from './filter-apply'
import { readList, sortedParts } from './list-rows'
import { SortBy, SortCondition, SortState } from './sort-state'

interface SortPlace {
  /** Rows to be sorted, without headers and totals. */
  readonly range: CellRectangle
  readonly filter: FilterOwner
  readonly filterRange: CellRectangle
  readonly column: number
  readonly lastRow: number
}

/**
 * Returns the cells to be sorted by a column. `column` is the id of a filter button, an index in the filter, or an
 * empty text for `activeColumn`. Returns false if the range belongs to no filter, and null if it is only a part of the
 * sheet's own filter.
 */
export function sortRangeFor(
  sheet: Worksheet,
  column: string | number,
  selected: CellRectangle,
  displayName?: string,
  activeColumn = selected.c1,
): SortPlace | null | false {
  const { autoFilters } = sheet
  const button = typeof column === 'string' && column !== '' ? cellOfButton(column) : undefined
  const range = button ?? selected
  const named = button || !displayName ? undefined : autoFilters.findByName(displayName)
  const filter = named ?? autoFilters.findByRange(range)
  if (!filter) return false
  const isMeant = filter.table || column !== '' || range.isOneCell() || filter.ref.isEqual(range)
  if (!named && !isMeant) return null
  const byPlace = typeof column === 'number' && (named !== undefined || !filter.table)
  const line = byPlace ? filter.ref.c1 + column : button ? button.c1 : activeColumn
  const data = dataOf(sheet, filter)
  return { range: data, filter, filterRange: filter.ref, lastRow: data.r2, column: line }
}

/** Returns the rows of a filter or table that are sorted, with new rows but without totals. */
export function dataOf(sheet: Worksheet, filter: FilterOwner): CellRectangle {
  if (filter.table?.dataRange) return filter.table.dataRange
  const range = rangeWithNewRows(sheet, filter)
  const { data } = readList(sheet, withRowsBelow(sheet, range), range)
  return new CellRectangle(range.c1, Math.max(data.r1, range.r1 + 1), range.c2, Math.min(data.r2, range.r2))
}

/**
 * Sorts cells, and stores the order in the filter or table that contains them. Rows that `sortedParts` leaves out stay in
 * place. Returns `No`, or an error if nothing was sorted.
 */
export function sortWithSettings(sheet: Worksheet, settings: SortDialogSettings): ErrorId {
  const { range, areKeysColumns, levels, isCaseSensitive } = settings
  const parts = areKeysColumns ? sortedParts(sheet, range) : [range]
  if (range.height > 1 && parts.every(({ height }) => height === 1)) return c_oZylError.ID.DataRangeError
  if (areKeysColumns && haveOnlyResults(sheet, parts)) return c_oZylError.ID.DataRangeError
  for (const part of parts) {
    const refusal = refuseSort(new Range(sheet, part))
    if (refusal !== undefined) return refusal
  }
  const first = areKeysColumns ? range.c1 : range.r1
  const options = { byColumns: !areKeysColumns, isCaseSensitive, parts }
  const sorted = levels.map(({ key, isDescending = false, color }) => ({
    line: first + key,
    isDescending,
    ...(color && { matches: new ColorFilter(colorSettings(color)).createTest(sheet.workbook.theme) }),
  }))
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    sortKeepingBorders(new Range(sheet, range), sorted, options)
    rememberOrder(sheet, settings)
  })
  return c_oZylError.ID.No
}

/** Whether the rows only have results of what is beside them. After sorting, these would be beside other rows. */
function haveOnlyResults(sheet: Worksheet, parts: readonly CellRectangle[]): boolean {
  let readOwnRow = false
  const hasOthers = parts.some(part =>
    sheet.visitExistingCells(part, cell => {
      const isBeside = ({ c1, r1, c2, r2 }: CellRectangle): boolean =>
        r1 === cell.row && r2 === cell.row && (c2 < part.c1 || part.c2 < c1)
      readOwnRow ||= referencesOf(cell).some(isBeside)
      return (!cell.formula && !cell.isEmpty()) || undefined
    }),
  )
  return readOwnRow && !hasOthers
}

function rememberOrder(sheet: Worksheet, { range, areKeysColumns, levels, isCaseSensitive }: SortDialogSettings): void {
  const { c1, r1, c2, r2 } = range
  // The range of a filter can end at its headers until rows are sorted or filtered.
  const owner = sheet.autoFilters.owners.findLast(
    ({ ref }) => ref.intersects(range) || (ref.height === 1 && ref.r1 === r1 - 1 && ref.c1 === c1),
  )
  if (!owner) return
  const sortConditions = levels.map(({ key, isDescending, color }) => {
    const line = (areKeysColumns ? c1 : r1) + key
    const ref = areKeysColumns ? new CellRectangle(line, r1, line, r2) : new CellRectangle(c1, line, c2, line)
    const sortBy = color ? (color.ofText ? SortBy.fontColor : SortBy.cellColor) : undefined
    return new SortCondition({
      ref,
      descending: isDescending || undefined,
      sortBy,
      dxf: color && colorSettings(color).dxf,
    })
  })
  const sortState = new SortState({
    ref: range,
    columnSort: areKeysColumns ? undefined : true,
    caseSensitive: isCaseSensitive || undefined,
    sortConditions,
  })
  const { table, ref } = owner
  if (table) {
    if (!table.sortState?.isEqual(sortState)) replaceTable(sheet, table, Object.assign(table.copy(), { sortState }))
    return
  }
  const { autoFilter } = sheet
  if (!autoFilter) return
  // The filter is extended by the sorted rows that were added below it. If the sorted range has different columns, no
  // order is stored.
  const takesRows = c1 === ref.c1 && c2 === ref.c2 && r1 > ref.r1
  const whole = takesRows ? ref.union(range) : ref
  const next = Object.assign(autoFilter.copy(), {
    ref: whole,
    sortState: whole.contains(range) ? sortState : undefined,
  })
  if (!autoFilter.isEqual(next)) replaceSheetFilter(sheet, next)
}

/**
 * Returns the form in which filters and sort orders store a colour. A text colour is stored as the fill of a format,
 * like a background colour.
 */
export function colorSettings({ ofText, value }: NonNullable<SortDialogLevel['color']>): {
  readonly cellColor: boolean
  readonly dxf: CellFormat
} {
  const fill = new CellFill(value && { patternType: FillPattern.solid, fgColor: value })
  return { cellColor: !ofText, dxf: new CellFormat({ fill }) }
}
