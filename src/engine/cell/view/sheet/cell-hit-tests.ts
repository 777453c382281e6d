/** Which cell, column or row lies at a place. */
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { ColumnRecords, RowRecords } from './line-records'
import type { SheetGridView } from './sheet-grid-view'
import { refreshLayout } from './visible-range'

/** A place in a cell. Columns and rows that were not asked for are null; offsets are pixels from the cell's corner. */
interface AnchorMarker {
  readonly column: number | null
  readonly columnOffset: number
  readonly row: number | null
  readonly rowOffset: number
}

/**
 * The point counts from the corner of cell A1, without scrolling. In a sheet from right to left, x is what the distance from there
 * leaves of the canvas' width.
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

/** Behind the lines that are laid out, all have the default size; a size of 0 stands for hidden ones. */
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

/** Edges are pixels of the canvas; in a sheet from right to left they count from its right edge. */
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
  /** Null where no line is, in place of the nearest one. */
  readonly noExtrapolation?: boolean
  /** A line counts from its middle on, as seen from the active cell. */
  readonly snapToAnchor?: boolean
}

/** The column at an x of the canvas, also in front of the cells and behind the last one, as a drag reaches there. */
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
  /** Where the cells begin on the canvas. */
  readonly start: number
  readonly frozen: number
  /** The first one that shows of those that scroll, and what is scrolled away of it. */
  readonly first: number
  readonly correction: number
  readonly anchor: number
}

interface LineHit {
  readonly line: number
  readonly start: number
}

function findLine(
  place: number,
  { noExtrapolation = false, snapToAnchor = false }: LineHitOptions,
  lines: VisibleLines,
): LineHit | null {
  const { records, start, frozen, first, correction } = lines
  if (place < start) return findBefore(place, noExtrapolation, lines)
  const frozenEnd = start + records.offset(frozen)
  const isFrozen = place < frozenEnd
  const from = isFrozen ? 0 : first
  /** From the place of a line without scrolling to that on the canvas. */
  const shift = isFrozen ? start : frozenEnd - correction - records.offset(first)
  const hitOf = (line: number): LineHit => ({ line, start: records.offset(line) + shift })

  const line = snapToAnchor ? snappedLine(place, from, lines, shift) : records.lineAt(place - shift)
  if (line !== undefined && line >= from && line < records.count) return hitOf(line)
  return noExtrapolation || records.count === 0 ? null : hitOf(records.count - 1)
}

/** Each line is moved by half of its size away from the anchor. A place in front of a moved line belongs to the one before it. */
function snappedLine(
  place: number,
  from: number,
  { records, anchor }: VisibleLines,
  shift: number,
): number | undefined {
  let before: number | undefined
  for (let line = records.nextShown(from); line < records.count; line = records.nextShown(line + 1)) {
    const half = records.size(line) / 2
    const start = records.offset(line) + shift + (line > anchor ? half : line < anchor ? -half : 0)
    if (place < start) return before
    if (place < start + 2 * half) return line
    before = line
  }
  return undefined
}

/** What is scrolled away in front of the cells. */
function findBefore(
  place: number,
  noExtrapolation: boolean,
  { records, start, frozen, first, correction }: VisibleLines,
): LineHit | null {
  const shift = frozen > 0 ? start : start - correction - records.offset(first)
  if (place >= shift && records.count > 0) {
    const line = records.lineAt(place - shift)
    return { line, start: records.offset(line) + shift }
  }
  return noExtrapolation ? null : { line: 0, start: shift }
}
