/** Changes of filters by the user. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { cellOfButton } from '../../model/filters/auto-filter-manager'
import {
  type AppliedFilter,
  applyToColumn,
  clearColumnFilter,
  clearFilterColumns,
} from '../../model/filters/filter-apply'
import { addFilterOrTable, rangeForAdd, rangeForAddDialog, setTableButtons } from '../../model/filters/filter-creation'
import { type AutoFilterDialogOptions, settingsOf } from '../../model/filters/filter-dialog-values'
import { removeFilter } from '../../model/filters/filter-removal'
import { sharedFilteringMode } from '../../model/filters/filtering-mode'
import { leaveHiddenCells, setSelection } from '../selection/change-selection'
import { shownRow } from '../selection/reachable-lines'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { refreshLayout } from '../sheet/visible-range'
import { pivotFilters } from './pivot-filters'

/**
 * Filters a column with the settings of its menu. Raises an event with the number of visible rows if some are hidden.
 * Slicers set `keepsPosition`, because they can be beside the list or on another sheet.
 */
export function applyFilterSettings(
  view: SheetGridView,
  settings: AutoFilterDialogOptions,
  { keepsPosition = false } = {},
): void {
  if (pivotFilters.apply(view, settings)) return
  const { model, bookView } = view
  const { displayName, cellId } = settings
  const owner = model.autoFilters.findByName(displayName)
  if (!owner || !mayFilter(view, owner.ref)) return
  changeFilters(view, c_oZylError.ID.LockRefusedError, () => {
    const applied = applyToColumn(model, displayName, cellId, settingsOf(settings))
    if (applied && applied.shownRows !== applied.dataRows) {
      leaveHiddenCells(view)
      const { ref } = model.autoFilters.findByName(displayName) ?? owner
      if (!keepsPosition) returnToList(view, ref, cellOfButton(cellId)?.c1 ?? ref.c1)
      bookView.bus.trigger('zyl_onFilterInfo', applied.shownRows, applied.dataRows)
    }
    return applied
  })
}

/**
 * Selects the first visible cell of a filtered column if rows that the filter shows are above the screen, although
 * there is room for them. This happens if the header is frozen and the user has scrolled down before filtering.
 */
function returnToList(view: SheetGridView, list: CellRectangle, column: number): void {
  // Hidden rows would otherwise count until the end of the undo step.
  view.outdateLayout({ row: list.r1, column: Infinity })
  refreshLayout(view)
  const { r1, r2 } = view.visibleCellRange
  const [first, last] = shownRowsOf(view, list)
  if (first < r1 && last < r2) setSelection(view, new CellRectangle(column, first))
}

/**
 * Returns the first and the last row of a list that are not hidden, without its header and frozen rows. Both are
 * Infinity if there are none.
 */
function shownRowsOf({ model, frozenRows }: SheetGridView, { r1, r2 }: CellRectangle): readonly [number, number] {
  const first = shownRow(model, Math.max(r1 + 1, frozenRows), 1)
  const last = shownRow(model, r2, -1)
  return first === undefined || last === undefined || first > last ? [Infinity, Infinity] : [first, last]
}

/** Name of undo steps that change the conditions of filters. */
const filterAction = 13_800

/**
 * Returns the first row to show of the list around the active cell if all its rows are above the screen after a filter
 * was undone or redone. Otherwise returns undefined. `action` is the name of the undo step. The rows can only be there if
 * the header is frozen, because undo always shows the active cell.
 */
export function rowOfUnseenList(view: SheetGridView, action: number | undefined): number | undefined {
  const { model } = view
  const list = action === filterAction ? model.autoFilters.findByRange(model.selection.activeRange)?.ref : undefined
  if (!list) return undefined
  refreshLayout(view)
  const [first, last] = shownRowsOf(view, list)
  return last < view.visibleCellRange.r1 ? first : undefined
}

/** Removes the conditions of all columns from the filter around the active range. */
export function clearFilters(view: SheetGridView): void {
  if (pivotFilters.clearAll(view)) return
  const { model } = view
  const owner = model.autoFilters.findByRange(model.selection.activeRange)
  if (!owner || !mayFilter(view, owner.ref)) return
  changeFilters(view, undefined, () => clearFilterColumns(model, owner))
}

/** Removes the conditions of the column whose filter button is in the cell `cellId`. */
export function dropColumnFilter(view: SheetGridView, cellId: string, displayName: string | undefined): void {
  if (pivotFilters.clear(view, cellId)) return
  const { model } = view
  const owner = model.autoFilters.findByName(displayName)
  if (!owner || !cellOfButton(cellId) || !mayFilter(view, owner.ref)) return
  changeFilters(view, c_oZylError.ID.LockRefusedError, () => clearColumnFilter(model, cellId, displayName))
}

/**
 * Adds or removes filter buttons in header cells. Within a table they belong to the table; outside of tables, the sheet
 * has a single filter. Removing them shows all rows again.
 */
export function setFilterOn(view: SheetGridView, isOn: boolean): void {
  const { model, bookView } = view
  const { activeRange } = model.selection
  const table = model.tables.find(({ ref }) => ref?.contains(activeRange))
  if (!table && isOn === (model.autoFilter !== undefined)) return
  const dialog = isOn && !table && rangeForAddDialog(model, activeRange)
  const target = dialog ? rangeForAdd(model, activeRange, { ...dialog, hasHeader: true }) : undefined
  const range = table?.ref ?? target?.range ?? model.autoFilter?.ref
  if (!range || !mayFilter(view, range)) return
  // Two filters can't have cells in common.
  if (target && (!model.hasContents(target.range) || model.tables.some(({ ref }) => ref?.intersects(target.range)))) {
    bookView.bus.trigger('zyl_onError', c_oZylError.ID.DataRangeError, c_oZylError.Level.Ordinary)
    return
  }
  bookView.coEditing.lock([{ sheetId: model.id }], isGranted => {
    if (!isGranted) return
    model.workbook.history.runAction(ActionDescription.Unnamed, () => {
      const owner = model.autoFilters.sheetFilter
      if (target) addFilterOrTable(model, target.range)
      else if (table) setTableButtons(model, table, isOn)
      else if (owner) removeFilter(model, owner)
    })
  })
}

/**
 * Whether the user may filter the range. Ranges of other users are reported as an error, but a missing permission of
 * the protected sheet is not, because the user can see it.
 */
function mayFilter({ model, bookView }: SheetGridView, range: CellRectangle): boolean {
  if (model.isForbidden('autoFilter')) return false
  if (!model.touchesDeniedUserRange(range)) return true
  bookView.bus.trigger('zyl_onError', c_oZylError.ID.UserRangeDeniedError, c_oZylError.Level.Ordinary)
  return false
}

/**
 * Changes filters in one undo step. If filters are not shared, the change isn't sent to other users and needs no lock.
 * A named view belongs to the user, so it can be filtered even if the lock is refused.
 */
function changeFilters(
  { model, bookView }: SheetGridView,
  refusal: ErrorId | undefined,
  change: () => AppliedFilter | undefined,
): void {
  const { workbook, activeNamedViewId } = model
  const { history } = workbook
  const run = (isLocal: boolean): void => {
    const { localOnlyMode } = history
    history.localOnlyMode ||= isLocal
    try {
      history.runAction(filterAction, change)
    } finally {
      history.localOnlyMode = localOnlyMode
    }
  }
  if (!sharedFilteringMode.isOn && activeNamedViewId === undefined) return run(true)
  bookView.coEditing.lock([{ sheetId: model.id }], isGranted => {
    if (isGranted || activeNamedViewId !== undefined) run(false)
    else if (refusal !== undefined) bookView.bus.trigger('zyl_onError', refusal, c_oZylError.Level.Ordinary)
  })
}
