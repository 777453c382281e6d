/** Lays out the columns and rows of a sheet, finds the visible ones and scrolls. */
import { platform } from '../../../common/base/platform'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import { getFrozenCell } from '../../model/sheet-settings'
import type { ColumnRecords, RowRecords } from './line-records'
import { ScrollUpdate } from './scroll-update'
import type { SheetGridView } from './sheet-grid-view'
import { buildColumnRecord, buildRowRecord, measureRowHeaders } from './sheet-metrics'

/**
 * Step of the scroll bars in layout pixels. Positions in steps can be fractions, so that the sheet follows a finger
 * exactly.
 */
export const scrollStep = 10

// Layout

/**
 * Brings the layout up to date. Must be called before positions of columns or rows are read. It costs nothing if
 * nothing has changed.
 */
export function refreshLayout(view: SheetGridView): void {
  const { model, outdatedColumn, outdatedRow } = view
  if (outdatedColumn === Infinity && outdatedRow === Infinity) return
  view.outdatedColumn = view.outdatedRow = Infinity
  const columns = Math.max(model.cellColumnCount, model.columns.length, view.visibleCellRange.c2 + 1)
  const rows = Math.max(model.cellRowCount, model.rows.lastRow + 1, view.visibleCellRange.r2 + 1)
  if (outdatedColumn < Infinity) layOutColumns(view, outdatedColumn, columns)
  if (outdatedRow < Infinity) layOutRows(view, outdatedRow, rows)
  updateVisibleRange(view)
  fixVisibleRangeStart(view)
}

function layOutColumns(view: SheetGridView, first: number, count: number): void {
  view.columnRecords.layOut(first, Math.min(count, lastSheetColumn + 1), column => buildColumnRecord(view, column))
}

function layOutRows(view: SheetGridView, first: number, count: number): void {
  view.rowRecords.layOut(first, Math.min(count, lastSheetRow + 1), row => buildRowRecord(view, row))
}

/** Smallest number of columns or rows that are laid out at once. */
const fewestNewLines = 32

/**
 * Lays out more columns or rows at the end until they reach the offset. Those after the last record all have the same
 * size.
 */
function extend(
  records: ColumnRecords | RowRecords,
  offset: number,
  { lineCount, defaultSize, layOut }: { lineCount: number; defaultSize: number; layOut: (count: number) => void },
): void {
  if (defaultSize <= 0 && records.count > 0) return
  while (records.count < lineCount && records.offset(records.count) < offset) {
    const missing = Math.ceil((offset - records.offset(records.count)) / Math.max(defaultSize, 1))
    layOut(Math.min(lineCount, records.count + Math.max(missing, fewestNewLines)))
  }
}

function extendColumns(view: SheetGridView, offset: number): void {
  const { columnRecords, defaultColumnSize } = view
  extend(columnRecords, offset, {
    lineCount: lastSheetColumn + 1,
    defaultSize: defaultColumnSize,
    layOut: count => layOutColumns(view, columnRecords.count, count),
  })
}

function extendRows(view: SheetGridView, offset: number): void {
  const { rowRecords, defaultRowSize } = view
  extend(rowRecords, offset, {
    lineCount: lastSheetRow + 1,
    defaultSize: defaultRowSize,
    layOut: count => layOutRows(view, rowRecords.count, count),
  })
}

// Visible cells

/** Smallest space, in layout pixels, that must remain for cells that scroll. Without it they couldn't be reached. */
const leastScrollingRoom = 64

/**
 * Updates which rows and columns are frozen in the view. If they fill the view in one direction, none are frozen in
 * that direction. While a keyboard covers a part of the view, the frozen rows stay if another row fits below them.
 */
export function updateFrozenCell(view: SheetGridView): void {
  const { model, cellCanvas, columnRecords, rowRecords, cellsLeft, cellsTop, pixelRatio } = view
  const { c1, r1 } = getFrozenCell(model)
  const { width, height, canvasHeight } = cellCanvas
  const isFitting = (records: ColumnRecords | RowRecords, line: number, room: number): boolean =>
    room - records.offset(line) >= leastScrollingRoom * pixelRatio
  if (c1 > 0) extendColumns(view, width)
  if (r1 > 0) extendRows(view, canvasHeight)
  // Without a canvas nothing scrolls, so all frozen rows and columns count.
  const column = width === 0 || isFitting(columnRecords, c1, width - cellsLeft) ? c1 : 0
  const hasRoomForRow = height - cellsTop - rowRecords.offset(r1) >= view.visibleRowSize
  const areRowsFitting = hasRoomForRow && isFitting(rowRecords, r1, canvasHeight - cellsTop)
  const row = canvasHeight === 0 || areRowsFitting ? r1 : 0
  const { frozenColumns, frozenRows } = view
  if (column === frozenColumns && row === frozenRows) return
  view.frozenCell = column + row > 0 ? new CellRectangle(column, row) : null
  keepStart(view, frozenColumns, frozenRows)
  view.scrollUpdateFlags |= ScrollUpdate.Vertical | ScrollUpdate.Horizontal
}

/**
 * Adapts the scroll position to the frozen columns and rows after their numbers have changed from `frozenColumns` and
 * `frozenRows`. A sheet that is at its beginning stays there, so that its titles don't vanish if the view is too small to
 * freeze them.
 */
function keepStart(view: SheetGridView, frozenColumns: number, frozenRows: number): void {
  const { columnRecords, rowRecords } = view
  let { c1, r1 } = view.visibleCellRange
  // The first lines that scroll can be hidden, for example by a filter.
  if (c1 < view.frozenColumns || (c1 <= columnRecords.nextShown(frozenColumns) && view.scrolledX === 0)) {
    c1 = view.frozenColumns
    view.scrolledX = 0
  }
  if (r1 < view.frozenRows || (r1 <= rowRecords.nextShown(frozenRows) && view.scrolledY === 0)) {
    r1 = view.frozenRows
    view.scrolledY = 0
  }
  view.visibleCellRange = new CellRectangle(c1, r1)
}

/** Finds the last visible column and row. It also lays out one more screen after them. */
export function updateVisibleRange(view: SheetGridView): void {
  updateFrozenCell(view)
  const { cellCanvas, columnRecords, rowRecords, frozenColumns, frozenRows } = view
  const r1 = Math.min(Math.max(view.visibleCellRange.r1, frozenRows), lastSheetRow)
  const c1 = Math.min(Math.max(view.visibleCellRange.c1, frozenColumns), lastSheetColumn)

  layOutRows(view, rowRecords.count, Math.max(rowRecords.count, r1 + 1))
  layOutColumns(view, columnRecords.count, Math.max(columnRecords.count, c1 + 1))
  extendRows(view, rowRecords.top(r1) + 2 * cellCanvas.height)
  view.scrolledY = Math.min(view.scrolledY, Math.max(0, rowRecords.height(r1) - 1))
  const room = cellCanvas.height - view.cellsTop - rowRecords.top(frozenRows)
  const r2 = lastLine(rowRecords, r1, view.scrolledY + room)
  view.visibleCellRange = new CellRectangle(c1, r1, c1, r2)
  // The visible row numbers can need wider headers.
  if (measureRowHeaders(view)) view.scrollUpdateFlags |= ScrollUpdate.Horizontal

  extendColumns(view, columnRecords.left(c1) + 2 * cellCanvas.width)
  view.scrolledX = Math.min(view.scrolledX, Math.max(0, columnRecords.width(c1) - 1))
  const width = cellCanvas.width - view.cellsLeft - columnRecords.left(frozenColumns)
  view.visibleCellRange = new CellRectangle(c1, r1, lastLine(columnRecords, c1, view.scrolledX + width), r2)
}

/**
 * Returns the last line that begins within a number of pixels from the first one, or the first one if there is no room.
 */
function lastLine(records: ColumnRecords | RowRecords, first: number, room: number): number {
  const end = records.lineAt(records.offset(first) + Math.max(0, room - 1))
  return Math.min(Math.max(first, end), Math.max(first, records.count - 1))
}

/**
 * Scrolls back if there is empty space after the last columns or rows, for example after zooming out, or if all rows
 * from the first visible one on were hidden.
 */
export function fixVisibleRangeStart(view: SheetGridView): void {
  const { cellCanvas, columnRecords, rowRecords, frozenColumns, frozenRows } = view
  const { c1, r1, c2, r2 } = view.visibleCellRange
  const fixed = (records: ColumnRecords | RowRecords, first: number, last: number, frozen: number, room: number) => {
    const free = room - records.offset(frozen)
    if (records.offset(last + 1) - records.offset(first) >= free) return first
    let start = first
    while (start > frozen && records.offset(last + 1) - records.offset(start - 1) <= free) start--
    return Math.max(Math.min(start, last - 1), frozen)
  }
  const column = fixed(columnRecords, c1, c2, frozenColumns, cellCanvas.width - view.cellsLeft)
  const row = fixed(rowRecords, r1, r2, frozenRows, cellCanvas.height - view.cellsTop)
  if (column === c1 && row === r1) return
  if (column !== c1) view.scrolledX = 0
  if (row !== r1) view.scrolledY = 0
  view.visibleCellRange = new CellRectangle(column, row)
  updateVisibleRange(view)
}

// Scrolling

export function scrollStepOf({ pixelRatio }: SheetGridView): number {
  return Math.round(scrollStep * pixelRatio)
}

/**
 * Returns how far the sheet can scroll down, in steps. With `wholeRows`, the last screen doesn't begin in the middle of
 * a row.
 */
export function verticalScrollRange(view: SheetGridView, wholeRows = false): number {
  refreshLayout(view)
  const { cellCanvas, cellsTop, rowRecords, frozenRows } = view
  const frozen = rowRecords.top(frozenRows)
  const first = firstOfLastScreen(rowRecords, cellCanvas.height - frozen - cellsTop, wholeRows)
  return stepsTo(view, rowRecords.top(first) - frozen, view.scrollCorrectionY())
}

export function horizontalScrollRange(view: SheetGridView): number {
  refreshLayout(view)
  const { cellCanvas, cellsLeft, columnRecords, frozenColumns } = view
  const frozen = columnRecords.left(frozenColumns)
  const first = firstOfLastScreen(columnRecords, cellCanvas.width - frozen - cellsLeft, false)
  return stepsTo(view, columnRecords.left(first) - frozen, view.scrollCorrectionX())
}

/** Returns the last line from which the remaining ones still fill the room. */
function firstOfLastScreen(records: ColumnRecords | RowRecords, room: number, wholeLines: boolean): number {
  const start = records.offset(records.count) - Math.max(0, room)
  if (start <= 0) return 0
  const line = records.lineAt(start)
  return wholeLines && records.offset(line) < start ? line + 1 : line
}

function stepsTo(view: SheetGridView, pixels: number, correction: number): number {
  const step = scrollStepOf(view)
  const hasCorrection = platform.screen.isTouch || (view.scrollUpdateFlags & ScrollUpdate.WithCorrection) !== 0
  return step === 0 ? 0 : Math.max(0, pixels + (hasCorrection ? correction : 0)) / step
}

interface ScrollPosition {
  /** Horizontal position in steps of the scroll bars, which can be a fraction. */
  readonly horizontal: number
  /** Vertical position in steps of the scroll bars, which can be a fraction. */
  readonly vertical: number
}

export function scrollPosition(view: SheetGridView): ScrollPosition {
  refreshLayout(view)
  const { columnRecords, rowRecords, visibleCellRange, frozenColumns, frozenRows } = view
  const step = scrollStepOf(view)
  return {
    horizontal: (columnRecords.left(visibleCellRange.c1) - columnRecords.left(frozenColumns) + view.scrolledX) / step,
    vertical: (rowRecords.top(visibleCellRange.r1) - rowRecords.top(frozenRows) + view.scrolledY) / step,
  }
}

/** Scrolls to a position. A missing direction doesn't change. Returns true if the sheet must be repainted. */
export function scrollTo(
  view: SheetGridView,
  { horizontal, vertical }: { readonly [Side in keyof ScrollPosition]?: number | undefined },
): boolean {
  const before = scrollPosition(view)
  const { columnRecords, rowRecords, frozenColumns, frozenRows, cellCanvas } = view
  const step = scrollStepOf(view)
  let { c1, r1 } = view.visibleCellRange
  if (horizontal !== undefined) {
    const offset = columnRecords.left(frozenColumns) + Math.max(0, Math.round(horizontal * step))
    extendColumns(view, offset + cellCanvas.width)
    c1 = Math.max(frozenColumns, Math.min(columnRecords.lineAt(offset), columnRecords.count - 1))
    view.scrolledX = Math.max(0, offset - columnRecords.left(c1))
  }
  if (vertical !== undefined) {
    const offset = rowRecords.top(frozenRows) + Math.max(0, Math.round(vertical * step))
    extendRows(view, offset + cellCanvas.height)
    r1 = Math.max(frozenRows, Math.min(rowRecords.lineAt(offset), rowRecords.count - 1))
    view.scrolledY = Math.max(0, offset - rowRecords.top(r1))
  }
  view.visibleCellRange = new CellRectangle(c1, r1)
  updateVisibleRange(view)
  const after = scrollPosition(view)
  return after.horizontal !== before.horizontal || after.vertical !== before.vertical
}

/** Returns the room for cells that scroll, in canvas pixels. It doesn't include what a panel covers. */
function scrollingRoom(view: SheetGridView): { readonly width: number; readonly height: number } {
  const { cellCanvas, columnRecords, rowRecords, frozenColumns, frozenRows } = view
  const { coveredHeight = 0, coveredWidth = 0 } = view.bookView
  return {
    width: cellCanvas.width - coveredWidth - view.cellsLeft - columnRecords.left(frozenColumns),
    height: cellCanvas.height - coveredHeight - view.cellsTop - rowRecords.top(frozenRows),
  }
}

/** Whether a cell can be completely visible. */
export function fitsIntoView(view: SheetGridView, { row, column }: CellPosition): boolean {
  refreshLayout(view)
  const { columnRecords, rowRecords, frozenColumns, frozenRows } = view
  const { width, height } = scrollingRoom(view)
  const hasWidth = column < frozenColumns || columnRecords.width(column) <= width
  return hasWidth && (row < frozenRows || rowRecords.height(row) <= height)
}

/**
 * Scrolls no further than necessary to show a cell. Without a row or a column, the sheet doesn't scroll in that
 * direction. Returns true if the sheet must be repainted.
 */
export function scrollCellIntoView(view: SheetGridView, row: number | undefined, column: number | undefined): boolean {
  refreshLayout(view)
  layOutRows(view, view.rowRecords.count, Math.max(view.rowRecords.count, (row ?? 0) + 1))
  layOutColumns(view, view.columnRecords.count, Math.max(view.columnRecords.count, (column ?? 0) + 1))
  const { columnRecords, rowRecords, frozenColumns, frozenRows } = view
  const step = scrollStepOf(view)
  const target = (
    records: ColumnRecords | RowRecords,
    line: number | undefined,
    frozen: number,
    position: number,
    room: number,
  ): number | undefined => {
    if (line === undefined || line < frozen) return undefined
    const start = records.offset(line) - records.offset(frozen)
    const end = start + records.size(line) - room
    // If the column or row is larger than the view, its beginning is shown.
    if (position * step > start || end > start) return start / step
    return position * step < end ? end / step : undefined
  }
  const { horizontal, vertical } = scrollPosition(view)
  const hasMovedDown = scrollTo(view, {
    vertical: target(rowRecords, row, frozenRows, vertical, scrollingRoom(view).height),
  })
  // Scrolling down comes first, because longer row numbers leave less room for columns.
  const hasMovedAside = scrollTo(view, {
    horizontal: target(columnRecords, column, frozenColumns, horizontal, scrollingRoom(view).width),
  })
  return hasMovedDown || hasMovedAside
}
