/** The buttons in header cells open the menu of their column. */
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { collectMenuOptions } from '../../model/filters/menu-values'
import { SlicedWork } from '../../../common/base/sliced-work'
import { registerSheetLayer, SheetLayerLevel, type SheetPane } from '../sheet-drawing/sheet-layer'
import { type FilterButton, filterButtonArea, filterButtons } from '../sheet-drawing/table-marks'
import type { CellBox } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** The user wants to filter a column. The place of the header cell is in layout pixels of the view. */
    zyl_onFilterMenu: [options: AutoFilterDialogOptions, rect: CellBox]
  }
}

/** Undefined when the point of the canvas lies beside all buttons of the pane. */
function filterButtonAtPoint(view: SheetGridView, pane: SheetPane, x: number, y: number): FilterButton | undefined {
  const place = view.toCanvasX(x)
  return filterButtons(view, pane.range).find(button => {
    const { left, top, right, bottom } = filterButtonArea(view, button, pane)
    return place >= left && place <= right && y >= top && y <= bottom
  })
}

/** One menu at a time. */
const collecting = new SlicedWork()

function openFilterMenu(view: SheetGridView, { owner, row, column }: FilterButton): void {
  collecting.start(collectMenuOptions(view.model, owner, column - owner.ref.c1), options => {
    if (options) view.bookView.bus.trigger('zyl_onFilterMenu', options, view.cellRect(column, row))
  })
}

function mayOpenMenu({ model, bookView }: SheetGridView): boolean {
  return !model.isForbidden('autoFilter') && bookView.bus.trigger('canEdit') !== false
}

/** For keys: the menu of the active header cell. False where there is none. */
export function openFilterMenuAtCursor(view: SheetGridView): boolean {
  if (!mayOpenMenu(view)) return false
  const { model } = view
  const { row, column } = model.selection.activeCell
  const cells = model.getMergedArea(row, column)
  const range = cells ?? model.getRangeByIndexes(row, column).rectangle
  // Of merged header cells, the last one has the button.
  const button = filterButtons(view, range).at(-1)
  if (button) openFilterMenu(view, button)
  return button !== undefined
}

registerSheetLayer({
  level: SheetLayerLevel.Cells,

  /** Where the user may not filter, a touch means the cell. */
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
