/** Sorts the selection, or the block of cells around it. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { visitFormulaCells } from '../../model/cells/formula-cells'
import { findTotalRow } from '../../model/filters/column-totals'
import { listInColumns, regionToSort, trimEmptyEdges } from '../../model/filters/current-region'
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { filteredList, sortRangeFor, sortWithSettings } from '../../model/filters/filter-sort'
import { footReadsRow, withoutFoot } from '../../model/filters/list-foot'
import { hasNames, startsAnotherList } from '../../model/filters/list-names'
import { firstTitleRow, startsWithTitle, withoutTitle } from '../../model/filters/list-title'
import { withoutLookupTable } from '../../model/filters/lookup-table'
import { findCommonCells } from '../../model/filters/running-columns'
import type { SortState } from '../../model/filters/sort-state'
import { type SortDialogLevel, SortDialogSettings } from '../../model/sort-captions'
import type { Worksheet } from '../../model/worksheet'
import { checkCellRights } from '../book/cell-changes'
import { setSelection } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { pivotFilters, type PivotSortButton } from './pivot-filters'

interface SortedCells {
  readonly range: CellRectangle
  readonly hasHeaders: boolean
  readonly sortState?: Readonly<SortState> | undefined
}

/** Sorts the rows of a filter or table by the column of a filter button. */
export function sortByColumn(
  view: SheetGridView,
  button: Pick<AutoFilterDialogOptions, 'displayName'> & PivotSortButton,
  level: Omit<SortDialogLevel, 'key'>,
): void {
  if (pivotFilters.sort(view, button, level.isDescending ?? false)) return
  const { cellId, displayName } = button
  const { model } = view
  const { range, columnId } = model.autoFilters.findFilterByCellId(undefined, cellId)
  const target = range && columnId !== null && sortRangeFor(model, columnId, range, displayName)
  if (!target || target.lastRow < target.range.r1) return
  const settings = new SortDialogSettings(model, target.range, { hasHeaders: true })
  settings.levels = [{ ...level, key: target.column - target.range.c1 }]
  applySortSettings(view, settings)
}

/**
 * Selects the cells to sort, without headers and totals, and returns their settings. Returns false if there is nothing
 * to sort, which is reported.
 */
export function prepareSortSettings(view: SheetGridView, expandsToRegion: boolean): SortDialogSettings | false {
  const { model, bookView } = view
  const { activeRange, activeCell } = model.selection
  const found = cellsToSort(model, activeRange, expandsToRegion)
  if (!found) {
    bookView.bus.trigger('zyl_onError', c_oZylError.ID.DataRangeError, c_oZylError.Level.Ordinary)
    return false
  }
  const { range, hasHeaders, sortState } = found
  selectAround(view, range, activeCell)
  const settings = new SortDialogSettings(model, range, { hasHeaders, areKeysColumns: !sortState?.columnSort })
  settings.selection = activeRange
  settings.activeCell = activeCell
  settings.isCaseSensitive = sortState?.caseSensitive ?? false
  settings.levels = levelsOf(settings, sortState)
  return settings
}

function cellsToSort(sheet: Worksheet, selected: CellRectangle, expands: boolean): SortedCells | undefined {
  const tables = sheet.tables.filter(({ ref }) => ref?.intersects(selected))
  const [table] = tables
  if (table) {
    const { ref, dataRange, hasHeaderRow: hasHeaders, sortState } = table
    // No filled cells around the table may be selected.
    const isWhole = ref && selected.contains(ref) && ref.contains(trimEmptyEdges(sheet, selected))
    return tables.length === 1 && (isWhole || ref?.contains(selected)) && dataRange
      ? { range: dataRange, hasHeaders, sortState }
      : undefined
  }
  const sheetFilter = sheet.autoFilters.sheetFilter
  const filtered = sheetFilter?.ref
  if (sheetFilter && (filtered?.isEqual(selected) || (selected.isOneCell() && filtered?.contains(selected)))) {
    const { c1, r1, c2, r2 } = filteredList(sheet, sheetFilter)
    const sortState = sheetFilter.filter?.sortState
    return r1 < r2 ? { range: new CellRectangle(c1, r1 + 1, c2, r2), hasHeaders: true, sortState } : undefined
  }
  const { region, isNamed } = listToSort(sheet, selected)
  // What is above the names of the list stays in place.
  const [first, last] = [Math.max(selected.r1, region.r1), Math.min(selected.r2, region.r2)]
  const selectedPart = first < last ? new CellRectangle(selected.c1, first, selected.c2, last) : selected
  const whole = withoutFoot(sheet, trimEmptyEdges(sheet, expands ? region : selectedPart))
  const { c1, r1, c2, r2 } = whole
  const named = isNamed ? region : tableBeside(sheet, region)
  const known = filtered?.intersects(region) ? withoutTitle(sheet, filtered) : named
  const firstRow = firstDataRow(sheet, whole, region, known)
  return firstRow < r2 ? { range: new CellRectangle(c1, firstRow, c2, r2), hasHeaders: firstRow > r1 } : undefined
}

interface FoundList {
  readonly region: CellRectangle
  /** Whether the names of the columns are known to be in the first row. If false, the cells have to be looked at. */
  readonly isNamed: boolean
}

/**
 * Returns the list around the selected cells, without a title. A table that formulas directly above, below or beside it
 * read as a whole, such as a table of prices, is a list of its own.
 */
function listToSort(sheet: Worksheet, selected: CellRectangle): FoundList {
  const inColumns = listInColumns(sheet, selected)
  const region = withoutLookupTable(sheet, inColumns ?? regionToSort(sheet, selected), selected)
  if (inColumns) return { region, isNamed: false }
  const { c1, r1, c2, r2 } = region
  let [start, end] = [r1, r2]
  for (const { range } of findCommonCells(sheet, region)) {
    if (range.height === 1) continue
    const above = new CellRectangle(c1, range.r1 - 1, c2, range.r1 - 1)
    const isNamed = above.r1 >= r1 && !visitFormulaCells(sheet, above, () => true)
    // If the formulas read the names, too, the row above has a title.
    const table = isNamed
      ? withoutTitle(sheet, new CellRectangle(c1, above.r1, c2, range.r2))
      : new CellRectangle(c1, range.r1, c2, range.r2)
    // Its titles can be selected, too.
    const first = firstTitleRow(sheet, region, table.r1)
    if (first <= selected.r1 && selected.r2 <= table.r2) return { region: table, isNamed }
    if (first > selected.r2) end = Math.min(end, first - 1)
    if (table.r2 < selected.r1) start = Math.max(start, table.r2 + 1)
  }
  if (start > r1) {
    // Totals of groups can have names of their own below the list that they read, and below its total.
    while (findTotalRow(sheet, new CellRectangle(c1, start, c2, start), r1) !== undefined) start++
    const below = start <= selected.r1 && withoutTitle(sheet, new CellRectangle(c1, start, c2, r2))
    if (below && hasNames(sheet, below)) return { region: below, isNamed: false }
  }
  const list = withoutTitle(sheet, region)
  // Totals of groups can be above the names of the list that they read.
  const isAbove = selected.r2 < list.r1 && selected.r2 < end && end < r2
  return { region: isAbove ? withoutTitle(sheet, new CellRectangle(c1, r1, c2, end)) : list, isNamed: false }
}

/** Returns the range of a table beside the cells whose headers are in one of their rows. */
function tableBeside({ tables }: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle | undefined {
  const wider = new CellRectangle(c1 - 1, r1, c2 + 1, r2)
  return tables.find(({ ref, hasHeaderRow }) => hasHeaderRow && ref?.intersects(wider) && ref.r1 >= r1)?.ref
}

/**
 * Returns the first row to sort, which is the one below the header. `region` is the whole list around the cells. `known`
 * is the filter range or table to which the cells or their neighbours belong. Its first row is the header, and the rows
 * above it stay in place.
 */
function firstDataRow(
  sheet: Worksheet,
  cells: CellRectangle,
  region: CellRectangle,
  known: CellRectangle | undefined,
): number {
  const { r1, r2 } = cells
  if (known && r1 <= known.r2 && known.r1 <= r2) return Math.max(r1, known.r1 + 1)
  return startsWithHeader(sheet, cells, region) ? r1 + 1 : r1
}

/**
 * Whether the first of the cells are names of columns, or a title. The whole list around them is looked at, because a
 * column of texts alone doesn't show whether it has a name.
 */
function startsWithHeader(sheet: Worksheet, cells: CellRectangle, region: CellRectangle): boolean {
  // In a list of texts, only the totals below it can show that the first row has names, unless they include that row.
  const data = withoutFoot(sheet, region)
  const isRead = footReadsRow(sheet, region, data.r2, region.r1)
  const isNamed = hasNames(sheet, data) || (!isRead && hasNames(sheet, region))
  if (cells.r1 === region.r1) return isNamed || (!isRead && startsWithTitle(sheet, data))
  // Below the names, texts above numbers are names only if another list begins there. Otherwise, numbers are missing.
  return isNamed ? startsAnotherList(sheet, region, cells) : hasNames(sheet, cells)
}

/** Returns the levels by which the cells were last sorted, as far as they are still in the range. */
function levelsOf(
  { range, areKeysColumns }: SortDialogSettings,
  state: Readonly<SortState> | undefined,
): SortDialogLevel[] {
  return (state?.sortConditions ?? []).flatMap(({ ref, descending: isDescending = false }) => {
    const key = ref ? (areKeysColumns ? ref.c1 - range.c1 : ref.r1 - range.r1) : -1
    const isInside = key >= 0 && key < (areKeysColumns ? range.width : range.height)
    return isInside ? [{ key, isDescending }] : []
  })
}

function selectAround(
  view: SheetGridView,
  range: CellRectangle,
  { row, column }: { row: number; column: number },
): void {
  setSelection(view, range)
  const { selection } = view.model
  if (selection.activeRange.containsCell(row, column)) selection.activeCell = { row, column }
}

/**
 * Restores the previous selection, and sorts by the levels. If `restoresOnly` is true, because the user has cancelled,
 * nothing is sorted.
 */
export function applySortSettings(view: SheetGridView, settings: SortDialogSettings, restoresOnly = false): void {
  const { model, bookView } = view
  const { range, selection, activeCell } = settings
  const restore = (): void => {
    if (!selection || !activeCell) return
    selectAround(view, selection, activeCell)
    // Sorting may have changed the contents of the active cell.
    bookView.bus.trigger('selectionChanged')
  }
  if (restoresOnly || model.isForbidden('sort')) return restore()
  checkCellRights(view, [range], undefined, isAllowed => {
    if (!isAllowed) return restore()
    bookView.coEditing.lock([{ sheetId: model.id }], isGranted => {
      // Undo restores the selection that it finds here.
      restore()
      if (!isGranted) return
      const error = model.workbook.history.runAction(ActionDescription.Unnamed, () => sortWithSettings(model, settings))
      if (error) bookView.bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
      restore()
    })
  })
}
