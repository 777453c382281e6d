import type { Point } from '../../../common/graphics/matrix-2d'
import type { PageArea } from '../../../common/graphics/renderer-base'
import { mirroredCorner } from '../../model/drawings/cell-places'
import { paneAtPoint } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { SheetPane } from '../sheet-painting/sheet-layer'

/**
 * A pane in which a sheet is shown, with the coordinates of its drawings. These are in mm from the corner of cell A1.
 * On a right-to-left sheet, the right edge of cell A1 is at `mirroredCorner`. Points of the canvas are in device
 * pixels.
 */
export class SheetDrawingArea {
  readonly pane: SheetPane
  /** Point of the canvas at which the sheet's point (0, 0) would be. */
  readonly origin: Point
  readonly pixelsPerMillimetre: number
  /** Part of the canvas in which the pane is drawn. */
  readonly clip: PageArea

  constructor(view: SheetGridView, pane: SheetPane) {
    const { cellCanvas, cellsLeft, cellsTop, isRightToLeft } = view
    const { offsetX, offsetY, clip } = pane
    this.pane = pane
    this.pixelsPerMillimetre = 1 / cellCanvas.millimetresPerPixelX
    const x = isRightToLeft
      ? cellCanvas.width - cellsLeft + offsetX - mirroredCorner * this.pixelsPerMillimetre
      : cellsLeft - offsetX
    this.origin = { x, y: cellsTop - offsetY }
    const left = view.toCanvasX(clip.left, clip.right - clip.left)
    this.clip = { left, top: clip.top, right: left + clip.right - clip.left, bottom: clip.bottom }
  }

  toSheet({ x, y }: Point): Point {
    const { origin, pixelsPerMillimetre: scale } = this
    return { x: (x - origin.x) / scale, y: (y - origin.y) / scale }
  }

  toCanvas({ x, y }: Point): Point {
    const { origin, pixelsPerMillimetre: scale } = this
    return { x: origin.x + x * scale, y: origin.y + y * scale }
  }

  /** Part of the sheet that is visible in the pane, in mm. */
  get visibleArea(): PageArea {
    const { left, top, right, bottom } = this.clip
    const [start, end] = [this.toSheet({ x: left, y: top }), this.toSheet({ x: right, y: bottom })]
    return { left: start.x, top: start.y, right: end.x, bottom: end.y }
  }
}

export function drawingAreas(view: SheetGridView): readonly SheetDrawingArea[] {
  return view.panes().map(pane => new SheetDrawingArea(view, pane))
}

/** Returns the pane at a point of the canvas, or undefined on headers. */
export function drawingAreaAt(view: SheetGridView, { x, y }: Point): SheetDrawingArea | undefined {
  const pane = paneAtPoint(view, view.toCanvasX(x), y)
  return pane && new SheetDrawingArea(view, pane)
}

/** Returns the same pane with its current scroll position, or the first pane if that one no longer exists. */
export function drawingAreaNow(view: SheetGridView, { pane }: SheetDrawingArea): SheetDrawingArea {
  const areas = drawingAreas(view)
  const isSame = (other: SheetPane): boolean =>
    other.hasFrozenColumns === pane.hasFrozenColumns && other.hasFrozenRows === pane.hasFrozenRows
  return areas.find(area => isSame(area.pane)) ?? areas[0] ?? new SheetDrawingArea(view, pane)
}
