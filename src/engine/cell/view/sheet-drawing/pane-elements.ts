/** What lies over the cells is drawn in each pane of a sheet, and found there. */
import type { CellRectangle } from '../../model/cell-rectangle'
import { paneAtPoint } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext } from '../text/drawing-context'
import { sheetLayers, type SheetLayerHit, type SheetPane } from './sheet-layer'

/** Draws something in every part of the sheet that shows some of it, cut off at the part's edges. */
export function drawInPanes(
  view: SheetGridView,
  context: DrawingContext,
  draw: (pane: SheetPane, context: DrawingContext) => void,
): void {
  for (const pane of view.panes()) {
    clipToPane(view, context, pane)
    draw(pane, context)
    context.restore()
  }
}

/** What lies over the cells at a point of the canvas; the highest layer answers first. */
export function layerAtPoint(view: SheetGridView, x: number, y: number): SheetLayerHit | undefined {
  const pane = paneAtPoint(view, view.toCanvasX(x), y)
  if (!pane) return undefined
  for (const layer of sheetLayers.toReversed()) {
    const hit = layer.hitTest?.(view, pane, x, y)
    if (hit) return { ...hit, layer }
  }
  return undefined
}

/** True when something at the point has taken the touch. */
export function pressLayer(view: SheetGridView, x: number, y: number): boolean {
  const hit = layerAtPoint(view, x, y)
  if (!hit?.layer.press) return false
  hit.layer.press(view, hit.target)
  return true
}

/** Cuts what is drawn next off at the pane that has the range's first cell. False when none shows it: nothing is to be restored. */
export function clipToPaneOf(view: SheetGridView, context: DrawingContext, { r1, c1 }: CellRectangle): boolean {
  const pane = view.panes().find(({ range }) => range.containsCell(r1, c1))
  if (pane) clipToPane(view, context, pane)
  return pane !== undefined
}

function clipToPane(view: SheetGridView, context: DrawingContext, { clip }: SheetPane): void {
  const { left, top, right, bottom } = clip
  context.clip(view.toCanvasX(left, right - left), top, right - left, bottom - top)
}
