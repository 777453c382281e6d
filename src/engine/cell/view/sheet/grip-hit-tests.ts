/** What can be dragged at a point of the canvas: frozen lines, edges of pages, corners and headers of tables. */
import type { CellRectangle } from '../../model/cell-rectangle'
import { SheetViewKind } from '../../model/sheet-view-record'
import { type OutlineEdge, outlineEdgeAt, OutlinePart } from '../sheet-drawing/range-outlines'
import { tableCornerSize } from '../sheet-drawing/table-marks'
import type { SheetGridView } from './sheet-grid-view'

export type HitTarget =
  | 'FrozenColumnsLine'
  | 'FrozenRowsLine'
  | 'PageLayoutEdge'
  | 'TableResizeCorner'
  | 'TableHeaderZone'
  | 'ColumnResize'
  | 'RowResize'

/** CSS cursors; those of table headers point at what a press selects. */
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

/** In pixels. */
const gripMargin = 2

/** The ends of the frozen lines in the headers; without frozen cells, the edges of the corner. */
export function frozenLineGripAt(view: SheetGridView, x: number, y: number): FrozenLineGrip {
  const { headersLeft, headersTop, headersWidth, headersHeight, frozenColumns, frozenRows } = view
  let name: FrozenLineGrip['name'] = ''
  if (view.hasHeaders) {
    const place = view.toCanvasX(x)
    const isNear = (value: number, from: number, to: number) => value >= from - gripMargin && value <= to + gripMargin
    const lineX = view.columnLeft(frozenColumns) - 0.5
    const lineY = view.rowTop(frozenRows) - 0.5
    if (isNear(place, lineX, lineX) && isNear(y, headersTop, headersTop + headersHeight)) name = 'FrozenColumnsLine'
    if (isNear(y, lineY, lineY) && isNear(place, headersLeft, headersLeft + headersWidth - 0.5)) name = 'FrozenRowsLine'
  }
  return { result: name !== '', cursor: GridCursor.Move, name }
}

// Pages

/** The pages of a sheet, as the page break preview shows them. */
export interface PageLayout {
  readonly printRanges: readonly CellRectangle[]
  readonly pages: readonly CellRectangle[]
}

export interface PageEdgeHit extends OutlineEdge {
  readonly target: 'PageLayoutEdge'
  /** An edge of a print range, or of a page inside of one. */
  readonly kind: 'printRange' | 'page' | undefined
  readonly range: CellRectangle | undefined
}

/** Edges of print ranges come before those of pages. */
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
  /** The table's place on the sheet. */
  readonly tableIndex: number
}

interface TableCornerHit extends TableHit {
  readonly target: 'TableResizeCorner'
}

/** The point is one of the canvas; in a sheet from right to left x counts from the right edge. `reach`: how far around it counts. */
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

/** What a press in the header zone of a table selects. */
export type TablePart = 'data' | 'column' | 'row'

export interface TableHeaderHit extends TableHit {
  readonly target: 'TableHeaderZone'
  readonly kind: TablePart
}

/** Shares of the cell, and the most that they are in pixels. */
const leftBand = { share: 0.25, most: 24 }
const topBand = { share: 0.3, most: 27 }

/** The left edge of a table's first column, and the upper edge of its first row. The point counts without scrolling. */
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
