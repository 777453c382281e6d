/** Buttons in header cells that open the filter menu of their column. */
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { collectMenuOptions } from '../../model/filters/menu-values'
import { SlicedWork } from '../../../common/base/sliced-work'
import { registerSheetLayer, SheetLayerLevel, type SheetPane } from '../sheet-painting/sheet-layer'
import { type FilterButton, filterButtonArea, filterButtons } from '../sheet-painting/table-marks'
import type { CellBox } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised when the user opens the filter menu of a column. `rect` is the position of the header cell, in layout
     * pixels of the view.
     */
    zyl_onFilterMenu: [options: AutoFilterDialogOptions, rect: CellBox]
  }
}

/** Returns the filter button at a point of the canvas, or undefined if the pane has none there. */
function filterButtonAtPoint(view: SheetGridView, pane: SheetPane, x: number, y: number): FilterButton | undefined {
  const canvasX = view.toCanvasX(x)
  return filterButtons(view, pane.range).find(button => {
    const { left, top, right, bottom } = filterButtonArea(view, button, pane)
    return canvasX >= left && canvasX <= right && y >= top && y <= bottom
  })
}

/** Collects the options of a filter menu. Only one menu can be opened at a time. */
const collecting = new SlicedWork()

function openFilterMenu(view: SheetGridView, { owner, row, column }: FilterButton): void {
  collecting.start(collectMenuOptions(view.model, owner, column - owner.ref.c1), options => {
    if (options) view.bookView.bus.trigger('zyl_onFilterMenu', options, view.cellRect(column, row))
  })
}

function mayOpenMenu({ model, bookView }: SheetGridView): boolean {
  return !model.isForbidden('autoFilter') && bookView.bus.trigger('canEdit') !== false
}

/**
 * Opens the filter menu of the active header cell. Called when the user presses keys for it. Returns false if the cell
 * has no filter button, or if the user may not filter.
 */
export function openFilterMenuAtCursor(view: SheetGridView): boolean {
  if (!mayOpenMenu(view)) return false
  const { model } = view
  const { row, column } = model.selection.activeCell
  const cells = model.getMergedArea(row, column)
  const range = cells ?? model.getRangeByIndexes(row, column).rectangle
  // The last one of several merged header cells has the button.
  const button = filterButtons(view, range).at(-1)
  if (button) openFilterMenu(view, button)
  return button !== undefined
}

registerSheetLayer({
  level: SheetLayerLevel.Cells,

  /** The buttons can't be hit if the user may not filter, so that a touch selects the cell. */
  hitTest(view, pane, x, y) {
    if (!mayOpenMenu(view)) return undefined
    const target = filterButtonAtPoint(view, pane, x, y)
    return target && { cursor: 'pointer', target }
  },

  press(view, target) {
    if (isButton(target)) openFilterMenu(view, target)
  },
})

function isButton(target: unknown): target is FilterButton {
  return typeof target === 'object' && target !== null && 'owner' in target
}
