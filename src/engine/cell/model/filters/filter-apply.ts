/** Changes the conditions by which columns are filtered. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../cell-rectangle'
import { ZylCH } from '../history/change-kinds'
import { NamedSheetViewFilter, NsvColumnFilter, type NamedSheetView } from '../sheet-views/named-sheet-view'
import { replaceNamedSheetView } from '../sheet-views/view-changes'
import { replaceTable } from '../tables/table-changes'
import type { Worksheet } from '../worksheet'
import type { AutoFilterModel } from './auto-filter'
import { activeView, cellOfButton, columnWithId, type FilterOwner, isSameName } from './auto-filter-manager'
import { withRowsBelow } from './current-region'
import { withCurrentTexts } from './current-values'
import type { FilterStep } from './filter-change'
import { FilterColumn, type FilterSettings } from './filter-column'
import { applyFilter, type FilterSummary, withCurrentLimits } from './filter-rows'
import { readTotals } from './list-rows'

export interface AppliedFilter extends FilterSummary {
  /** Filtered cells, including the header row. */
  readonly range: CellRectangle
}

/**
 * Returns the cells of the filter. As long as nothing is filtered, the filter of the sheet includes rows that were added
 * below it, but neither a total nor what is below that.
 */
export function rangeWithNewRows(sheet: Worksheet, { ref, table, filter }: FilterOwner): CellRectangle {
  if (table || filter?.isApplied()) return ref
  const { c1, r1, c2, r2 } = withRowsBelow(sheet, ref)
  if (r2 === ref.r2) return ref
  const { totalRows } = readTotals(sheet, new CellRectangle(c1, r1, c2, r2))
  let last = ref.r2
  while (last < r2 && !totalRows.has(last + 1)) last++
  return new CellRectangle(c1, r1, c2, last)
}

/** Filters the column whose button has the id `cellId`. Returns undefined if the filter has no such button. */
export function applyToColumn(
  sheet: Worksheet,
  displayName: string | undefined,
  cellId: string,
  settings: FilterSettings,
): AppliedFilter | undefined {
  const found = findColumn(sheet, displayName, cellId)
  if (!found) return undefined
  const { owner, filter, columnId } = found
  const ref = owner.table ? filter.ref : rangeWithNewRows(sheet, owner)
  const next = Object.assign(filter.copy(), { ref })
  const column = (columnWithId(filter, columnId) ?? new FilterColumn({ colId: columnId })).copy()
  column.setFilter(settings)
  next.filterColumns = withColumn(filter, withCurrentLimits(sheet, next, column))
  return change(sheet, owner, next, { kind: ZylCH.AutoFilter.FilterApplied, cellId })
}

/**
 * Removes the conditions of a column and shows the rows that nothing else hides. Returns undefined if the column isn't
 * filtered.
 */
export function clearColumnFilter(
  sheet: Worksheet,
  cellId: string,
  displayName: string | undefined,
): AppliedFilter | undefined {
  const found = findColumn(sheet, displayName, cellId)
  if (!found) return undefined
  const { owner, filter, columnId } = found
  const column = columnWithId(filter, columnId)
  if (!column || column.isFree) return undefined
  const next = Object.assign(filter.copy(), { filterColumns: withColumn(filter, column.withoutFilter()) })
  return change(sheet, owner, next, { kind: ZylCH.AutoFilter.ColumnFilterCleared, cellId })
}

/** Removes the conditions of all columns and the stored sort order. */
export function clearFilterColumns(sheet: Worksheet, owner: FilterOwner): AppliedFilter {
  const { filter, table, ref } = owner
  const unchanged = { range: ref, shownRows: 0, dataRows: 0, firstChanged: undefined }
  if (!filter) return unchanged
  return sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (table?.sortState) replaceTable(sheet, table, Object.assign(table.copy(), { sortState: undefined }))
    if (!filter.isApplied() && !filter.sortState) return unchanged
    const keptColumns = filter.filterColumns?.map(column => column.withoutFilter()).filter(isWorthKeeping) ?? []
    const filterColumns = keptColumns.length > 0 ? keptColumns : undefined
    const next = Object.assign(filter.copy(), { filterColumns, sortState: undefined })
    return change(sheet, owner, next, { kind: ZylCH.AutoFilter.FiltersCleared })
  })
}

function findColumn(sheet: Worksheet, displayName: string | undefined, cellId: string) {
  const { autoFilters } = sheet
  const owner = autoFilters.findByName(displayName)
  const cell = cellOfButton(cellId)
  const { filter } = owner ?? {}
  if (!owner || !filter || !cell || !owner.ref.contains(cell)) return undefined
  const columnId = autoFilters.filterColumnFor(owner, cell.c1 - owner.ref.c1, true)
  return columnId === null ? undefined : { owner, filter: withCurrentTexts(sheet, filter), columnId }
}

/** Whether the settings of a column have to be stored, because it has conditions or its button is hidden. */
function isWorthKeeping(column: Readonly<FilterColumn>): boolean {
  return !column.isFree || column.showButton === false
}

function withColumn(
  { filterColumns = [] }: Readonly<AutoFilterModel>,
  column: Readonly<FilterColumn>,
): readonly Readonly<FilterColumn>[] | undefined {
  const at = filterColumns.findIndex(({ colId }) => colId === column.colId)
  const added = isWorthKeeping(column) ? [column] : []
  const columns = at < 0 ? [...filterColumns, ...added] : filterColumns.toSpliced(at, 1, ...added)
  return columns.length > 0 ? columns : undefined
}

function change(
  sheet: Worksheet,
  { table, filter, ref }: FilterOwner,
  next: AutoFilterModel,
  how: Pick<FilterStep, 'kind' | 'cellId'>,
): AppliedFilter {
  const to = next.share()
  const range = to.ref ?? ref
  const view = activeView(sheet)
  if (view) {
    filterInView(sheet, view, table?.name, to)
    const dataRows = range.height - 1
    const shownRows = dataRows - sheet.countHiddenRows(range.r1 + 1, range.r2 + 1)
    return { range, dataRows, shownRows, firstChanged: range.r1 + 1 }
  }
  const summary = applyFilter(sheet, to, undefined, { ...how, tableName: table?.name, from: filter, to })
  return { ...summary, range }
}

/** Sets a filter in a named view instead of the filter of the sheet or table itself. */
function filterInView(
  sheet: Worksheet,
  view: Readonly<NamedSheetView>,
  tableName: string | undefined,
  { ref, filterColumns = [] }: Readonly<AutoFilterModel>,
): void {
  const columnFilters = filterColumns.map(filter => new NsvColumnFilter({ colId: filter.colId, filter }))
  const known = view.filters?.find(each => isSameName(each.tableName, tableName))
  const changed = Object.assign(known?.copy() ?? new NamedSheetViewFilter({ tableName }), { ref, columnFilters })
  const others = (view.filters ?? []).filter(each => each !== known)
  replaceNamedSheetView(sheet, view, Object.assign(view.copy(), { filters: [...others, changed] }).share())
}
