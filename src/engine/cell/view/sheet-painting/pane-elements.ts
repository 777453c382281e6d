/** Draws and finds what lies over the cells, in each pane of a sheet. */
import type { CellRectangle } from '../../model/cell-rectangle'
import { paneAtPoint } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext } from '../text/drawing-context'
import { sheetLayers, type SheetLayerHit, type SheetPane } from './sheet-layer'

/** Calls `draw` for every pane of the sheet. Everything drawn there is clipped to the pane. */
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

/**
 * Returns what lies over the cells at a point of the canvas. Higher layers take priority, unless the point is only
 * beside their target.
 */
export function layerAtPoint(view: SheetGridView, x: number, y: number): SheetLayerHit | undefined {
  const pane = paneAtPoint(view, view.toCanvasX(x), y)
  if (!pane) return undefined
  let beside: SheetLayerHit | undefined
  for (const layer of sheetLayers.toReversed()) {
    const hit = layer.hitTest?.(view, pane, x, y)
    if (hit && !hit.isBeside) return { ...hit, layer }
    if (hit) beside ??= { ...hit, layer }
  }
  return beside
}

/** Presses what lies over the cells at a point. Returns false if nothing there reacts to it. */
export function pressLayer(view: SheetGridView, x: number, y: number): boolean {
  const hit = layerAtPoint(view, x, y)
  if (!hit?.layer.press) return false
  hit.layer.press(view, hit.target)
  return true
}

/**
 * Clips all following drawing to the pane that shows the first cell of the range. Returns false if no pane shows it;
 * then the context must not be restored.
 */
export function clipToPaneOf(view: SheetGridView, context: DrawingContext, { r1, c1 }: CellRectangle): boolean {
  const pane = view.panes().find(({ range }) => range.containsCell(r1, c1))
  if (pane) clipToPane(view, context, pane)
  return pane !== undefined
}

function clipToPane(view: SheetGridView, context: DrawingContext, { clip }: SheetPane): void {
  const { left, top, right, bottom } = clip
  context.clip(view.toCanvasX(left, right - left), top, right - left, bottom - top)
}
