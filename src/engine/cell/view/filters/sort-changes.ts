/** Sorts the selection, or the block of cells around it. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { listInColumns, regionToSort, trimEmptyEdges } from '../../model/filters/current-region'
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { dataOf, sortRangeFor, sortWithSettings } from '../../model/filters/filter-sort'
import { readList } from '../../model/filters/list-rows'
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
    const range = dataOf(sheet, sheetFilter)
    return range.height > 0 ? { range, hasHeaders: true, sortState: sheetFilter.filter?.sortState } : undefined
  }
  const block = listInColumns(sheet, selected) ?? regionToSort(sheet, selected)
  const list = readList(sheet, block, selected)
  const range = expands ? list.data : list.data.intersection(selected)
  const hasHeaders = list.range.r1 < list.data.r1 && range?.r1 === list.data.r1
  return range && range.height > 1 ? { range, hasHeaders } : undefined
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
