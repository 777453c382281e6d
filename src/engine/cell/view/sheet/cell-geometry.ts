/** Calculates the positions of cells on the canvas. */
import { devicePixelsToLayout } from '../../../common/base/platform'
import { CellRectangle } from '../../model/cell-rectangle'
import type { VisibleCell } from '../../model/comments/commentator'
import type { SheetPane } from '../sheet-painting/sheet-layer'
import type { DrawingContext, PixelArea } from '../text/drawing-context'
import type { SheetGridView } from './sheet-grid-view'

// Edges

/**
 * Returns the left edge of a column as if the sheet weren't scrolled, including the width of the headers. In a
 * right-to-left sheet, x is measured from the right edge of the canvas, unless `keepMirror` asks for the left edge on
 * the screen.
 */
export function columnLeft(
  view: SheetGridView,
  column: number,
  keepMirror = false,
  context: DrawingContext = view.cellCanvas,
): number {
  const { columnRecords, cellsLeft, defaultColumnSize } = view
  const beyond = Math.max(0, column - columnRecords.count)
  // Columns without a record have no width if they are hidden.
  const left = cellsLeft + columnRecords.left(column) + beyond * defaultColumnSize
  if (!keepMirror || !view.isRightToLeft) return left
  const width = column < columnRecords.count ? columnRecords.width(column) : defaultColumnSize
  return context.width - left - width
}

export function rowTop({ rowRecords, cellsTop, defaultRowSize }: SheetGridView, row: number): number {
  return cellsTop + rowRecords.top(row) + Math.max(0, row - rowRecords.count) * defaultRowSize
}

// Panes

/**
 * Returns the panes of a sheet that scroll separately, beginning with the one that scrolls in both directions. Panes
 * without any room are left out.
 */
export function sheetPanes(view: SheetGridView): readonly SheetPane[] {
  const { cellsLeft, cellsTop, cellCanvas, columnRecords, rowRecords, frozenColumns, frozenRows } = view
  const { c1, r1, c2, r2 } = view.visibleCellRange
  const frozenRight = cellsLeft + columnRecords.left(frozenColumns)
  const frozenBottom = cellsTop + rowRecords.top(frozenRows)
  const columns = [
    {
      first: c1,
      last: c2,
      isFrozen: false,
      start: frozenRight,
      end: cellCanvas.width,
      offset: view.horizontalOffset(c1) - (frozenRight - cellsLeft),
    },
    { first: 0, last: frozenColumns - 1, isFrozen: true, start: cellsLeft, end: frozenRight, offset: 0 },
  ]
  const rows = [
    {
      first: r1,
      last: r2,
      isFrozen: false,
      start: frozenBottom,
      end: cellCanvas.height,
      offset: view.verticalOffset(r1) - (frozenBottom - cellsTop),
    },
    { first: 0, last: frozenRows - 1, isFrozen: true, start: cellsTop, end: frozenBottom, offset: 0 },
  ]
  return rows.flatMap(vertical =>
    columns.flatMap(horizontal => {
      const clip = {
        left: horizontal.start,
        top: vertical.start,
        right: Math.min(horizontal.end, cellCanvas.width),
        bottom: Math.min(vertical.end, cellCanvas.height),
      }
      if (clip.right <= clip.left || clip.bottom <= clip.top) return []
      return {
        range: new CellRectangle(horizontal.first, vertical.first, horizontal.last, vertical.last),
        offsetX: horizontal.offset,
        offsetY: vertical.offset,
        clip,
        hasFrozenColumns: horizontal.isFrozen,
        hasFrozenRows: vertical.isFrozen,
      }
    }),
  )
}

/** Returns the pane at a point of the canvas. In a right-to-left sheet, x is measured from the right edge. */
export function paneAtPoint(view: SheetGridView, x: number, y: number): SheetPane | undefined {
  return view.panes().find(({ clip }) => x >= clip.left && x < clip.right && y >= clip.top && y < clip.bottom)
}

export interface CellPane {
  readonly range: CellRectangle
  /** Amount to subtract from `columnLeft` for the position on the canvas. */
  readonly offsetX: number
  /** Amount to subtract from `rowTop` for the position on the canvas. */
  readonly offsetY: number
}

/**
 * Returns the pane of a cell, as if its first column and row were completely visible. Null if the cell is scrolled out
 * of view.
 */
export function paneOfCell(view: SheetGridView, column: number, row: number): CellPane | null {
  const { frozenColumns, frozenRows, visibleCellRange } = view
  const frozen = view.frozenOffsets()
  const isInColumns = column < frozenColumns
  const isInRows = row < frozenRows
  const range = new CellRectangle(
    isInColumns ? 0 : visibleCellRange.c1,
    isInRows ? 0 : visibleCellRange.r1,
    isInColumns ? frozenColumns - 1 : visibleCellRange.c2,
    isInRows ? frozenRows - 1 : visibleCellRange.r2,
  )
  if (!range.containsCell(row, column)) return null
  return {
    range,
    offsetX: view.horizontalOffset(range.c1, true) - (isInColumns ? 0 : frozen.offsetX),
    offsetY: view.verticalOffset(range.r1, true) - (isInRows ? 0 : frozen.offsetY),
  }
}

// Rectangles

/** Position of a cell in layout pixels. In a right-to-left sheet, x is the right edge and the width is negative. */
export interface CellBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** Returns the position of a cell on the canvas, even if it is scrolled out of view. */
export function cellRect(view: SheetGridView, column: number, row: number): CellBox {
  const { visibleCellRange, frozenColumns, frozenRows, cellCanvas, isRightToLeft } = view
  const frozen = view.frozenOffsets()
  const isInColumns = column < frozenColumns
  const isInRows = row < frozenRows
  const left =
    view.columnLeft(column) -
    (isInColumns ? view.horizontalOffset(0, true) : view.horizontalOffset(visibleCellRange.c1) - frozen.offsetX)
  const top =
    view.rowTop(row) -
    (isInRows ? view.verticalOffset(0, true) : view.verticalOffset(visibleCellRange.r1) - frozen.offsetY)
  const width = view.columnWidth(column)
  return {
    x: devicePixelsToLayout(isRightToLeft ? cellCanvas.width - left : left),
    y: devicePixelsToLayout(top),
    width: devicePixelsToLayout(isRightToLeft ? -width : width),
    height: devicePixelsToLayout(view.rowHeight(row)),
  }
}

/** Returns the area of a range in a pane, in pixels. It can extend beyond the pane. */
export function rangeArea(
  view: SheetGridView,
  { c1, r1, c2, r2 }: CellRectangle,
  { offsetX, offsetY }: Pick<SheetPane, 'offsetX' | 'offsetY'>,
): PixelArea {
  return {
    left: view.columnLeft(c1) - offsetX,
    top: view.rowTop(r1) - offsetY,
    right: view.columnLeft(c2 + 1) - offsetX,
    bottom: view.rowTop(r2 + 1) - offsetY,
  }
}

/** Returns the position of a cell, or undefined if it is hidden or scrolled out of view. */
export function getVisibleCell(view: SheetGridView, column: number, row: number): VisibleCell | undefined {
  return getVisibleParts(view, new CellRectangle(column, row))[0]
}

/** Returns the position of the cells in each pane that shows some of them. */
export function getVisibleParts(view: SheetGridView, cells: CellRectangle): readonly VisibleCell[] {
  return view.panes().flatMap(pane => cellsInPane(view, cells, pane) ?? [])
}

function cellsInPane(view: SheetGridView, cells: CellRectangle, pane: SheetPane): VisibleCell | undefined {
  if (!pane.range.intersects(cells)) return undefined
  const { left, top, right, bottom } = rangeArea(view, cells, pane)
  const [width, height] = [right - left, bottom - top]
  if (width <= 0 || height <= 0) return undefined
  const clipLeft = view.toCanvasX(pane.clip.left, pane.clip.right - pane.clip.left)
  const clip = { ...pane.clip, left: clipLeft, right: clipLeft + pane.clip.right - pane.clip.left }
  return { left: view.toCanvasX(left, width), top, width, height, clip }
}
