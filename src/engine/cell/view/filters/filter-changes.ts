/** What users do to filters. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../../model/cell-rectangle'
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
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { pivotFilters } from './pivot-filters'

/** Filters a column as the menu says. The user hears how many rows are left, unless all are. */
export function applyFilterSettings(view: SheetGridView, settings: AutoFilterDialogOptions): void {
  if (pivotFilters.apply(view, settings)) return
  const { model, bookView } = view
  const { displayName, cellId } = settings
  const owner = model.autoFilters.findByName(displayName)
  if (!owner || !mayFilter(view, owner.ref)) return
  changeFilters(view, c_oZylError.ID.LockRefusedError, () => {
    const applied = applyToColumn(model, displayName, cellId, settingsOf(settings))
    if (applied && applied.shownRows !== applied.dataRows) {
      bookView.bus.trigger('zyl_onFilterInfo', applied.shownRows, applied.dataRows)
    }
    return applied
  })
}

/** All columns of the filter around the active range show everything again. */
export function clearFilters(view: SheetGridView): void {
  if (pivotFilters.clearAll(view)) return
  const { model } = view
  const owner = model.autoFilters.findByRange(model.selection.activeRange)
  if (!owner || !mayFilter(view, owner.ref)) return
  changeFilters(view, undefined, () => clearFilterColumns(model, owner))
}

/** The same for the column of a button. */
export function dropColumnFilter(view: SheetGridView, cellId: string, displayName: string | undefined): void {
  if (pivotFilters.clear(view, cellId)) return
  const { model } = view
  const owner = model.autoFilters.findByName(displayName)
  if (!owner || !cellOfButton(cellId) || !mayFilter(view, owner.ref)) return
  changeFilters(view, c_oZylError.ID.LockRefusedError, () => clearColumnFilter(model, cellId, displayName))
}

/**
 * The buttons in header cells come or go. Inside of a table these are its own; elsewhere the sheet has one filter. Before they go, all
 * rows show again.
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
  // Two filters never share cells.
  if (target && (isEmpty(model, target.range) || model.tables.some(({ ref }) => ref?.intersects(target.range)))) {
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

function isEmpty(sheet: Worksheet, range: CellRectangle): boolean {
  return sheet.visitExistingByColumn(range, cell => !cell.isEmpty() || undefined) !== true
}

/** What the sheet's protection forbids is not reported; the user sees that. */
function mayFilter({ model, bookView }: SheetGridView, range: CellRectangle): boolean {
  if (model.isForbidden('autoFilter')) return false
  if (!model.touchesDeniedUserRange(range)) return true
  bookView.bus.trigger('zyl_onError', c_oZylError.ID.UserRangeDeniedError, c_oZylError.Level.Ordinary)
  return false
}

/**
 * One step of undo. Where filters are not shared, others don't get it, and nobody is asked. A named view is the user's own: a refused
 * lock does not keep him from filtering there.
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
      history.runAction(ActionDescription.Unnamed, change)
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
