/**
 * Finds what can be dragged at a point of the canvas: frozen lines, edges of pages, and corners and headers of tables.
 */
import type { CellRectangle } from '../../model/cell-rectangle'
import { SheetViewKind } from '../../model/sheet-view-record'
import { type OutlineEdge, outlineEdgeAt, OutlinePart } from '../sheet-painting/range-outlines'
import { tableCornerSize } from '../sheet-painting/table-marks'
import type { SheetGridView } from './sheet-grid-view'

export type HitTarget =
  | 'FrozenColumnsLine'
  | 'FrozenRowsLine'
  | 'PageLayoutEdge'
  | 'TableResizeCorner'
  | 'TableHeaderZone'
  | 'ColumnResize'
  | 'RowResize'

/** CSS cursors. Those of table headers point to what a press selects. */
const GridCursor = {
  Move: 'move',
  ResizeCorner: 'se-resize',
  SelectTable: 'nw-resize',
  SelectColumn: 's-resize',
  SelectRow: 'e-resize',
} as const
type GridCursor = (typeof GridCursor)[keyof typeof GridCursor]

// Frozen lines

interface FrozenLineGrip {
  readonly result: boolean
  readonly cursor: typeof GridCursor.Move
  readonly name: 'FrozenColumnsLine' | 'FrozenRowsLine' | ''
}

/** Largest distance from a frozen line at which it can still be grabbed, in pixels. */
const gripMargin = 2

/**
 * Returns the line of the frozen columns or rows whose end in the headers is at the point. Without frozen cells, the
 * edges of the headers' corner count as these lines.
 */
export function frozenLineGripAt(view: SheetGridView, x: number, y: number): FrozenLineGrip {
  const { headersLeft, headersTop, headersWidth, headersHeight, frozenColumns, frozenRows } = view
  let name: FrozenLineGrip['name'] = ''
  if (view.hasHeaders) {
    const canvasX = view.toCanvasX(x)
    const isNear = (value: number, from: number, to: number) => value >= from - gripMargin && value <= to + gripMargin
    const lineX = view.columnLeft(frozenColumns) - 0.5
    const lineY = view.rowTop(frozenRows) - 0.5
    if (isNear(canvasX, lineX, lineX) && isNear(y, headersTop, headersTop + headersHeight)) name = 'FrozenColumnsLine'
    if (isNear(y, lineY, lineY) && isNear(canvasX, headersLeft, headersLeft + headersWidth - 0.5))
      name = 'FrozenRowsLine'
  }
  return { result: name !== '', cursor: GridCursor.Move, name }
}

// Pages

/** Pages and print ranges of a sheet, as the page break preview shows them. */
export interface PageLayout {
  readonly printRanges: readonly CellRectangle[]
  readonly pages: readonly CellRectangle[]
}

export interface PageEdgeHit extends OutlineEdge {
  readonly target: 'PageLayoutEdge'
  /**
   * Whether the edge belongs to a print range or to a page inside one. Undefined for a page outside all print ranges.
   */
  readonly kind: 'printRange' | 'page' | undefined
  /** The print range that the edge or its page belongs to. */
  readonly range: CellRectangle | undefined
}

/** Returns the edge of a print range or page at the point. Edges of print ranges take priority. */
export function pageLayoutEdgeAt(view: SheetGridView, x: number, y: number): PageEdgeHit | null {
  const { pageLayout, model } = view
  if (!pageLayout || model.view.view !== SheetViewKind.pageBreakPreview) return null
  const target = 'PageLayoutEdge'
  for (const range of pageLayout.printRanges) {
    const edge = outlineEdgeAt(view, range, OutlinePart.ResizeHandles, x, y)
    if (edge) return { ...edge, target, kind: 'printRange', range }
  }
  for (const page of pageLayout.pages) {
    const edge = outlineEdgeAt(view, page, OutlinePart.PrintRange, x, y)
    const range = edge && pageLayout.printRanges.find(printRange => printRange.intersects(page))
    if (edge) return { ...edge, target, kind: range && 'page', range }
  }
  return null
}

// Tables

interface TableHit {
  readonly cursor: GridCursor
  readonly column: number
  readonly row: number
  /** Index of the table on its sheet. */
  readonly tableIndex: number
}

interface TableCornerHit extends TableHit {
  readonly target: 'TableResizeCorner'
}

/**
 * Returns the table whose resize corner is at a point of the canvas. In a right-to-left sheet, x is measured from the
 * right edge. `reach` is how far around the corner a point still hits it.
 */
export function tableResizeCornerAt(
  view: SheetGridView,
  pane: CellRectangle,
  x: number,
  y: number,
  offsetX: number,
  offsetY: number,
  reach = 0,
): TableCornerHit | null {
  const size = Math.max(tableCornerSize(view), reach)
  const tableIndex = view.model.tables.findIndex(({ ref }) => {
    if (!ref || !pane.containsCell(ref.r2, ref.c2)) return false
    const right = view.columnLeft(ref.c2 + 1) - offsetX
    const bottom = view.rowTop(ref.r2 + 1) - offsetY
    return x >= right - size && x <= right + reach && y >= bottom - size && y <= bottom + reach
  })
  const ref = view.model.tables[tableIndex]?.ref
  if (!ref) return null
  return { cursor: GridCursor.ResizeCorner, target: 'TableResizeCorner', column: ref.c2, row: ref.r2, tableIndex }
}

/** The part of a table that a press in its header zone selects. */
export type TablePart = 'data' | 'column' | 'row'

export interface TableHeaderHit extends TableHit {
  readonly target: 'TableHeaderZone'
  readonly kind: TablePart
}

/** Width of the header zone at the left edge of a table, as a share of the cell's width and at most `most` pixels. */
const leftBand = { share: 0.25, most: 24 }
/**
 * Height of the header zone at the upper edge of a table, as a share of the cell's height and at most `most` pixels.
 */
const topBand = { share: 0.3, most: 27 }

/**
 * Returns the header zone at a point: the left edge of a table's first column or the upper edge of its first row. `x`
 * and `y` are positions on the unscrolled sheet, in pixels, in the cell given by `row` and `column`.
 */
export function tableHeaderZoneAt(
  view: SheetGridView,
  x: number,
  y: number,
  row: number,
  column: number,
): TableHeaderHit | null {
  const left = view.columnLeft(column)
  const top = view.rowTop(row)
  const isLeft = x >= left && x <= left + Math.min(leftBand.share * view.columnWidth(column), leftBand.most)
  const isTop = y >= top && y <= top + Math.min(topBand.share * view.rowHeight(row), topBand.most)
  for (const [tableIndex, { ref }] of view.model.tables.entries()) {
    if (!ref?.containsCell(row, column)) continue
    const atLeft = isLeft && column === ref.c1
    const atTop = isTop && row === ref.r1
    if (!atLeft && !atTop) continue
    const kind = atLeft && atTop ? 'data' : atTop ? 'column' : 'row'
    const cursor = { data: GridCursor.SelectTable, column: GridCursor.SelectColumn, row: GridCursor.SelectRow }[kind]
    return { cursor, target: 'TableHeaderZone', kind, row, column, tableIndex }
  }
  return null
}
