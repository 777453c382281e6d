/** Draws frames around ranges of cells on the overlay. */
import { CellRectangle } from '../../model/cell-rectangle'
import { paneAtPoint, rangeArea } from '../sheet/cell-geometry'
import { withMerges } from '../sheet/merge-expansion'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext, PixelArea } from '../text/drawing-context'
import { drawInPanes } from './pane-elements'
import type { SheetPane } from './sheet-layer'

/** Flags for the parts of an outline, which can be added. */
export const OutlinePart = {
  /** A frame and a transparent tint. */
  Selection: 1,
  /** The active cell isn't tinted. */
  ActiveCellMark: 2,
  /** The fill handle at the end corner. */
  SingleRangeMark: 4,
  /** A grey frame, for a range that is being dragged. */
  DragOutline: 8,
  Dashed: 16,
  /** A frame without a tint. */
  PrintRange: 32,
  /** Square handles on the corners. */
  ResizeHandles: 64,
} as const

const tintAlpha = 30
const dragColor = 0x808080
const white = 0xffffff
/** Thickness of a frame, in layout pixels. */
const frameWidth = 2
/** Side length of a handle, in layout pixels. */
const handleSize = 7
/** Length of a dash and of a gap, in layout pixels. */
const dashLength = 4

/** Draws an outline in every pane that shows a part of the range. The colour is 0xRRGGBB. */
export function outlineRange(view: SheetGridView, range: CellRectangle, parts: number, color: number): void {
  const { overlayCanvas } = view
  if (!overlayCanvas) return
  drawInPanes(view, overlayCanvas, (pane, context) => {
    if (pane.range.intersects(range)) outlineInPane(view, pane, context, range, parts, color)
  })
}

/** Draws the part of an outline that is in one pane. The context must already be clipped to the pane. */
export function outlineInPane(
  view: SheetGridView,
  pane: SheetPane,
  context: DrawingContext,
  range: CellRectangle,
  parts: number,
  color: number,
): void {
  const { Selection, ActiveCellMark, SingleRangeMark, DragOutline, Dashed, ResizeHandles } = OutlinePart
  const fill = (left: number, top: number, right: number, bottom: number): void => {
    const from = Math.max(left, pane.clip.left)
    const to = Math.min(right, pane.clip.right)
    if (to > from && bottom > top) context.fillRect(view.toCanvasX(from, to - from), top, to - from, bottom - top)
  }
  if (parts & Selection) {
    context.setFillColor(color, tintAlpha)
    const { row, column } = view.model.selection.activeCell
    const active = parts & ActiveCellMark ? withMerges(view.model, new CellRectangle(column, row)) : undefined
    for (const piece of active ? range.difference(active) : [range]) {
      const { left, top, right, bottom } = rangeArea(view, piece, pane)
      fill(left, top, right, bottom)
    }
  }
  const area = rangeArea(view, range, pane)
  context.setFillColor(parts & DragOutline ? dragColor : color)
  drawFrame(
    area,
    sidesIn(pane.range, range),
    context.lineWidth(frameWidth),
    parts & Dashed ? context.lineWidth(dashLength) : Infinity,
    fill,
  )

  const size = context.lineWidth(handleSize)
  const handle = (x: number, y: number): void => {
    const [left, top] = [Math.round(x - size / 2), Math.round(y - size / 2)]
    const rim = context.lineWidth(1)
    context.setFillColor(white)
    fill(left - rim, top - rim, left + size + rim, top + size + rim)
    context.setFillColor(color)
    fill(left, top, left + size, top + size)
  }
  if (parts & ResizeHandles) {
    for (const x of [area.left, area.right]) for (const y of [area.top, area.bottom]) handle(x, y)
  } else if (parts & SingleRangeMark) {
    handle(area.right, area.bottom)
  }
}

/** Returns which sides of the range are in the pane. Where the range continues outside the pane, there is no line. */
function sidesIn(pane: CellRectangle, range: CellRectangle) {
  return {
    left: range.c1 >= pane.c1,
    top: range.r1 >= pane.r1,
    right: range.c2 <= pane.c2,
    bottom: range.r2 <= pane.r2,
  }
}

/**
 * Draws a frame inside the edges of a range, so that it is completely visible even if the range ends at the edge of a
 * pane.
 */
function drawFrame(
  { left, top, right, bottom }: PixelArea,
  sides: ReturnType<typeof sidesIn>,
  width: number,
  dash: number,
  fill: (left: number, top: number, right: number, bottom: number) => void,
): void {
  const longest = 1e5
  const across = (y: number): void => {
    const [from, to] = [Math.max(left, -longest), Math.min(right, longest)]
    for (let x = from; x < to; x += 2 * dash) fill(x, y, Math.min(x + dash, to), y + width)
  }
  const down = (x: number): void => {
    const [from, to] = [Math.max(top, -longest), Math.min(bottom, longest)]
    for (let y = from; y < to; y += 2 * dash) fill(x, y, x + width, Math.min(y + dash, to))
  }
  if (sides.top) across(top)
  if (sides.bottom) across(bottom - width)
  if (sides.left) down(left)
  if (sides.right) down(right - width)
}

// Grabbing an outline

export interface OutlineEdge {
  /** CSS cursor for the edge. */
  readonly cursor: string
  /** Column of the cell at the edge, inside the range. */
  readonly column: number
  /** Row of the cell at the edge, inside the range. */
  readonly row: number
}

/** Largest distance on both sides of a line at which it can still be grabbed, in layout pixels. */
const edgeMargin = 3

/**
 * Returns the edge of a range at a point of the canvas, or undefined if there is none. With `ResizeHandles`, the cursor
 * shows that a corner can be dragged in both directions.
 */
export function outlineEdgeAt(
  view: SheetGridView,
  range: CellRectangle,
  parts: number,
  x: number,
  y: number,
): OutlineEdge | undefined {
  const canvasX = view.toCanvasX(x)
  const pane = paneAtPoint(view, canvasX, y)
  if (!pane?.range.intersects(range)) return undefined
  const { left, top, right, bottom } = rangeArea(view, range, pane)
  const margin = edgeMargin * view.pixelRatio
  const isNear = (value: number, edge: number): boolean => Math.abs(value - edge) <= margin
  if (canvasX < left - margin || canvasX > right + margin || y < top - margin || y > bottom + margin) return undefined
  const [atLeft, atRight, atTop, atBottom] = [
    isNear(canvasX, left),
    isNear(canvasX, right),
    isNear(y, top),
    isNear(y, bottom),
  ]
  if (!atLeft && !atRight && !atTop && !atBottom) return undefined
  const isCorner = (atLeft || atRight) && (atTop || atBottom)
  const isFalling = (atLeft === atTop) !== view.isRightToLeft
  const cursor =
    isCorner && parts & OutlinePart.ResizeHandles
      ? isFalling
        ? 'nwse-resize'
        : 'nesw-resize'
      : atLeft || atRight
        ? 'ew-resize'
        : 'ns-resize'
  return { cursor, column: atLeft ? range.c1 : range.c2, row: atTop ? range.r1 : range.r2 }
}
