/** Filters tables and pivot tables with the buttons of slicers. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { columnWithId } from '../../model/filters/auto-filter-manager'
import { setTableButtons } from '../../model/filters/filter-creation'
import type { AutoFilterDialogOptions, AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import { connectedTables } from '../../pivot/slicer/sliced-field'
import type { SlicerCacheInfo, SlicerInfo } from '../../pivot/slicer/slicer-records'
import { findSlicedColumn, findSlicerCache, type SlicedColumn } from '../../pivot/slicer/slicer-registry'
import { applySelection } from '../../pivot/slicer/slicer-selection'
import type { BookView } from '../book/book-view'
import { applyFilterSettings } from './filter-changes'
import { registerSlicerAnswers } from './slicer-answers'

/**
 * Shows the rows, or the items of pivot tables, whose values are marked as visible. If no value is visible, everything
 * is shown.
 */
export function applyFilterValues(
  view: BookView,
  slicer: Readonly<SlicerInfo>,
  items: readonly AutoFilterValueItem[],
): void {
  const { workbook, coEditing } = view
  // Both refusals are silent: no error event is raised and no filter changes.
  if (coEditing.isGloballyLocked || !view.editor.permits('edit')) return
  const cache = findSlicerCache(workbook, slicer.cache)
  const column = cache && findSlicedColumn(workbook, cache)
  const values = items.some(({ visible }) => visible) ? items : items.map(value => ({ ...value, visible: true }))
  // A cache that leads to a table column filters that table, and one without such a column is
  // taken to belong to pivot tables. If no cache is found, nothing happens.
  if (column) filterColumn(view, column, values)
  else if (cache) filterPivotTables(view, cache, values)
}

/**
 * Builds the same options that a filter menu would return, so that slicers and menus share the
 * path through `applyFilterSettings`.
 */
function filterColumn(
  view: BookView,
  { sheet, table, column }: SlicedColumn,
  values: readonly AutoFilterValueItem[],
): void {
  const { ref, name } = table
  if (!ref) return
  // `column` counts from the table's left edge, and `cellId` names the header cell. For a table
  // that starts at C5, column 1 gives D5.
  const options: AutoFilterDialogOptions = {
    cellId: new CellRectangle(ref.c1 + column, ref.r1).toA1(),
    values,
    filter: undefined,
    displayName: name,
    showButton: columnWithId(table.autoFilter, column)?.showButton ?? true,
    sortState: undefined,
    sortColor: undefined,
    fillColors: [],
    fontColors: [],
    pivot: undefined,
    columnKind: 'text',
    columnName: table.columns?.[column]?.name ?? '',
  }
  const { history, activeSheet } = view.workbook
  history.runAction(ActionDescription.Unnamed, () => {
    // The permission is checked here too, because the check in `applyFilterSettings` comes too
    // late to keep the buttons from being added.
    if (!table.autoFilter && !sheet.isForbidden('autoFilter')) setTableButtons(sheet, table, true)
    applyFilterSettings(view.sheetViewOf(sheet.id), options, { keepsPosition: true })
    // The slicer can be on another sheet than the table.
    history.setPointUndoSheet(activeSheet?.id)
  })
}

/** Filters the pivot tables of a slicer. The user is asked first if they would overwrite other cells. */
function filterPivotTables(
  { workbook, coEditing, bus }: BookView,
  cache: Readonly<SlicerCacheInfo>,
  values: readonly AutoFilterValueItem[],
): void {
  // Several pivot tables on one sheet yield a single entry, so each sheet is checked and locked
  // once. One protected sheet stops the change for all of them.
  const sheets = new Set(connectedTables(workbook, cache).map(({ sheet }) => sheet))
  if (Array.from(sheets).some(sheet => sheet.isForbidden('pivotTables'))) return
  const run = (isConfirmed: boolean): void => {
    const locks = Array.from(sheets, ({ id }) => ({ sheetId: id }))
    coEditing.lock(locks, isGranted => {
      // A refused lock leaves both fields undefined, so it ends here without a message.
      const { error, needsConfirmation } = (isGranted && applySelection(workbook, cache, values, { isConfirmed })) || {}
      if (error !== undefined) bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
      else if (needsConfirmation) {
        bus.trigger('zyl_onConfirmAction', 'ReplaceContentsConfirm', agrees => {
          // The second run requests the locks again and passes `isConfirmed` as true. Without
          // agreement there is no second run.
          if (agrees) run(true)
        })
      }
    })
  }
  run(false)
}

// Runs when the module is loaded and replaces the `apply` that does nothing.
registerSlicerAnswers({ apply: applyFilterValues })
