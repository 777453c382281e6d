/** Updates a sheet's view after changes to the sheet or the screen. The caller repaints the view afterwards. */
import { type ChangeKind, ZylCH } from '../../model/history/change-kinds'
import { eraseSelectionMarks } from '../sheet-painting/selection-marks'
import { moveLayerLines } from '../sheet-painting/sheet-layer'
import { frozenCellChanged } from './freeze-panes'
import type { SheetGridView } from './sheet-grid-view'
import { initMetrics, measureColumnHeaders, refreshDefaultSizes } from './sheet-metrics'
import { fixVisibleRangeStart, refreshLayout, scrollCellIntoView, updateVisibleRange } from './visible-range'

/**
 * Called when rows or columns were inserted, deleted, resized, hidden or shown. `row` and `column` are the first ones
 * affected.
 */
export function linesChanged(
  view: SheetGridView,
  { row, column }: { readonly row?: number; readonly column?: number },
): void {
  view.cellCache.clear()
  view.outline.outdate()
  refreshDefaultSizes(view)
  measureColumnHeaders(view)
  view.outdateLayout({ row: row ?? Infinity, column: column ?? Infinity })
  if (row !== undefined) moveLayerLines(view, { areRows: true, first: row })
  if (column !== undefined) moveLayerLines(view, { areRows: false, first: column })
}

/** Called when a view setting of the sheet has changed, also in undo. */
export function viewSettingChanged(view: SheetGridView, kind: ChangeKind): void {
  if (kind === ZylCH.Sheet.FrozenCellChanged) {
    frozenCellChanged(view, { noDraw: true })
  } else {
    view.cellCache.clear()
    measureColumnHeaders(view)
    refreshLayout(view)
    updateVisibleRange(view)
  }
}

/**
 * Adapts the view to a new zoom of the canvases and scrolls to the active cell. If the sheet isn't shown, this is
 * postponed until it is. With `keepPosition`, the view is always adapted at once, and doesn't scroll to the active
 * cell.
 */
export function changeZoom(view: SheetGridView, isActive: boolean, keepPosition = false): SheetGridView {
  view.scrolledX = view.scrolledY = 0
  if (!isActive && !keepPosition) {
    view.needsZoomUpdate = true
    return view
  }
  const { bookView, model } = view
  eraseSelectionMarks(view)
  initMetrics(view)
  refreshLayout(view)
  fixVisibleRangeStart(view)
  updateVisibleRange(view)
  if (!keepPosition) scrollCellIntoView(view, model.selection.activeCell.row, model.selection.activeCell.column)
  bookView.bus.trigger('toggleAutoCorrectOptions')
  bookView.bus.trigger('onDocumentPlaceChanged')
  view.needsZoomUpdate = false
  return view
}
