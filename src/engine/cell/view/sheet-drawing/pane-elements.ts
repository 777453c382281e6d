import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext } from '../text/drawing-context'
import type { SheetPane } from './sheet-layer'

/** Draws something in every part of the sheet that shows some of it, cut off at the part's edges. */
export function drawInPanes(
  view: SheetGridView,
  context: DrawingContext,
  draw: (pane: SheetPane, context: DrawingContext) => void,
): void {
  for (const pane of view.panes()) {
    const { left, top, right, bottom } = pane.clip
    context.clip(view.toCanvasX(left, right - left), top, right - left, bottom - top)
    draw(pane, context)
    context.restore()
  }
}
