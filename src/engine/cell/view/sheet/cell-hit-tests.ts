/** Finds the cell, column or row at a point. */
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { ColumnRecords, RowRecords } from './line-records'
import type { SheetGridView } from './sheet-grid-view'
import { refreshLayout } from './visible-range'

/** A point in a cell. A column or row that wasn't asked for is null. Offsets are in pixels from the cell's corner. */
interface AnchorMarker {
  readonly column: number | null
  readonly columnOffset: number
  readonly row: number | null
  readonly rowOffset: number
}

/**
 * Returns the cell at a point, which is measured from the corner of cell A1 without scrolling. In a right-to-left
 * sheet, x is the width of the canvas minus the distance from that corner.
 */
export function cellAtPoint(
  view: SheetGridView,
  x: number,
  y: number,
  { skipColumns = false, skipRows = false } = {},
): AnchorMarker {
  refreshLayout(view)
  const { cellCanvas, isRightToLeft, columnRecords, rowRecords } = view
  const left = isRightToLeft ? cellCanvas.width - x : x
  const column = skipColumns ? undefined : lineAtOffset(columnRecords, left, view.defaultColumnSize, lastSheetColumn)
  const row = skipRows ? undefined : lineAtOffset(rowRecords, y, view.defaultRowSize, lastSheetRow)
  return {
    column: column?.line ?? null,
    columnOffset: column?.offset ?? 0,
    row: row?.line ?? null,
    rowOffset: row?.offset ?? 0,
  }
}

/**
 * Returns the column or row at an offset. Lines after those that are laid out have the default size, which is 0 if they
 * are hidden.
 */
function lineAtOffset(
  records: ColumnRecords | RowRecords,
  offset: number,
  defaultSize: number,
  last: number,
): { readonly line: number; readonly offset: number } {
  const end = records.offset(records.count)
  if (offset < end) {
    const line = records.lineAt(Math.max(0, offset))
    return { line, offset: offset - records.offset(line) }
  }
  const beyond = defaultSize > 0 ? Math.trunc((offset - end) / defaultSize) : 0
  const line = Math.min(records.count + beyond, last)
  return { line, offset: offset - end - (line - records.count) * defaultSize }
}

/**
 * A column at a point. Its edges are in canvas pixels and, in a right-to-left sheet, measured from the right edge of
 * the canvas.
 */
interface ColumnHit {
  readonly column: number
  readonly left: number
  readonly right: number
}

interface RowHit {
  readonly row: number
  readonly top: number
  readonly bottom: number
}

interface LineHitOptions {
  /** Whether null is returned if there is no column or row at the point, instead of the nearest one. */
  readonly noExtrapolation?: boolean
  /** Whether columns and rows begin at their middle, as seen from the active cell, so that the nearest edge counts. */
  readonly snapToAnchor?: boolean
}

/**
 * Returns the column at an x position on the canvas. Unless `noExtrapolation` is set, a point in front of the cells or
 * after them also has a column, because a drag can go there.
 */
export function columnAtX(
  view: SheetGridView,
  x: number,
  { noMirror = false, ...options }: LineHitOptions & { readonly noMirror?: boolean } = {},
): ColumnHit | null {
  refreshLayout(view)
  const { columnRecords, cellsLeft, frozenColumns, visibleCellRange, model } = view
  const hit = findLine(noMirror ? x : view.toCanvasX(x), options, {
    records: columnRecords,
    start: cellsLeft,
    frozen: frozenColumns,
    first: visibleCellRange.c1,
    correction: view.scrollCorrectionX(),
    anchor: model.selection.activeCell.column,
  })
  return hit && { column: hit.line, left: hit.start, right: hit.start + columnRecords.width(hit.line) }
}

export function rowAtY(view: SheetGridView, y: number, options: LineHitOptions = {}): RowHit | null {
  refreshLayout(view)
  const { rowRecords, cellsTop, frozenRows, visibleCellRange, model } = view
  const hit = findLine(y, options, {
    records: rowRecords,
    start: cellsTop,
    frozen: frozenRows,
    first: visibleCellRange.r1,
    correction: view.scrollCorrectionY(),
    anchor: model.selection.activeCell.row,
  })
  return hit && { row: hit.line, top: hit.start, bottom: hit.start + rowRecords.height(hit.line) }
}

interface VisibleLines {
  readonly records: ColumnRecords | RowRecords
  /** Position on the canvas where the cells begin. */
  readonly start: number
  readonly frozen: number
  /** First visible column or row of those that scroll. */
  readonly first: number
  /** Number of pixels of the first visible column or row that are scrolled away. */
  readonly correction: number
  readonly anchor: number
}

interface LineHit {
  readonly line: number
  readonly start: number
}

function findLine(
  position: number,
  { noExtrapolation = false, snapToAnchor = false }: LineHitOptions,
  lines: VisibleLines,
): LineHit | null {
  const { records, start, frozen, first, correction } = lines
  if (position < start) return findBefore(position, noExtrapolation, lines)
  const frozenEnd = start + records.offset(frozen)
  const isFrozen = position < frozenEnd
  const from = isFrozen ? 0 : first
  /** Distance between the offset of a column or row in the sheet and its position on the canvas. */
  const shift = isFrozen ? start : frozenEnd - correction - records.offset(first)
  const hitOf = (line: number): LineHit => ({ line, start: records.offset(line) + shift })

  const line = snapToAnchor ? snappedLine(position, from, lines, shift) : records.lineAt(position - shift)
  if (line !== undefined && line >= from && line < records.count) return hitOf(line)
  return noExtrapolation || records.count === 0 ? null : hitOf(records.count - 1)
}

/**
 * Returns the column or row at a position, after moving each by half of its size away from the anchor. A position in
 * front of a moved one belongs to the one before it.
 */
function snappedLine(
  position: number,
  from: number,
  { records, anchor }: VisibleLines,
  shift: number,
): number | undefined {
  let before: number | undefined
  for (let line = records.nextShown(from); line < records.count; line = records.nextShown(line + 1)) {
    const half = records.size(line) / 2
    const start = records.offset(line) + shift + (line > anchor ? half : line < anchor ? -half : 0)
    if (position < start) return before
    if (position < start + 2 * half) return line
    before = line
  }
  return undefined
}

/**
 * Returns the column or row in front of the visible cells that would be at the position if it weren't scrolled away. In
 * front of the whole sheet it returns the first column or row, or null with `noExtrapolation`.
 */
function findBefore(
  position: number,
  noExtrapolation: boolean,
  { records, start, frozen, first, correction }: VisibleLines,
): LineHit | null {
  const shift = frozen > 0 ? start : start - correction - records.offset(first)
  if (position >= shift && records.count > 0) {
    const line = records.lineAt(position - shift)
    return { line, start: records.offset(line) + shift }
  }
  return noExtrapolation ? null : { line: 0, start: shift }
}
