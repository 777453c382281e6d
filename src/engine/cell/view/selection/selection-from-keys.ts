/** Calculates where keys move the active cell or an edge of the selection. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { expandOverMerges, withMerges } from '../sheet/merge-expansion'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { columnAway, type Direction, rowAway } from './reachable-lines'

/**
 * Returns the next cell that isn't hidden, or undefined at the end of the sheet. A step from a merged area leaves the
 * whole area.
 */
export function cellAway(
  { model }: SheetGridView,
  { row, column }: CellPosition,
  columns: number,
  rows: number,
): CellPosition | undefined {
  const { c1, r1, c2, r2 } = model.getMergedArea(row, column) ?? new CellRectangle(column, row)
  const toColumn = columnAway(model, column, stepOut(columns, column, c1, c2))
  const toRow = rowAway(model, row, stepOut(rows, row, r1, r2))
  return toColumn === undefined || toRow === undefined ? undefined : { row: toRow, column: toColumn }
}

/** Lengthens a step that would end inside a merged area, so that it reaches the first column or row after it. */
function stepOut(step: number, from: number, first: number, last: number): number {
  if (step > 0) return Math.max(step, last + 1 - from)
  return step < 0 ? Math.min(step, first - 1 - from) : 0
}

/**
 * Returns the active range after its moving end has gone a number of columns and rows. The selection itself doesn't
 * change.
 */
export function extendByKeys(
  view: SheetGridView,
  columns: number,
  rows: number,
  selection: SheetSelection = view.model.selection,
): CellRectangle {
  const { model } = view
  const { activeRange: active, activeCell } = selection
  const anchor = withMerges(model, new CellRectangle(activeCell.column, activeCell.row))
  const [fixedColumn, startColumn] = edges(active.c1, active.c2, anchor.c1, anchor.c2, columns)
  const [fixedRow, startRow] = edges(active.r1, active.r2, anchor.r1, anchor.r2, rows)
  let [column, row] = [startColumn, startRow]
  // If only the active cell is selected, the step is counted from its first column and row, even if the cell is merged.
  const isOneColumn = active.c1 === anchor.c1 && active.c2 === anchor.c2
  const isOneRow = active.r1 === anchor.r1 && active.r2 === anchor.r2
  let columnStep = columns > 0 && isOneColumn ? Math.max(1, columns - anchor.width + 1) : columns
  let rowStep = rows > 0 && isOneRow ? Math.max(1, rows - anchor.height + 1) : rows
  for (;;) {
    const nextColumn = columnAway(model, column, columnStep) ?? column
    const nextRow = rowAway(model, row, rowStep) ?? row
    if (nextColumn === column && nextRow === row) return active
    column = nextColumn
    row = nextRow
    const range = new CellRectangle(fixedColumn, fixedRow, column, row).normalise()
    const expanded = expandOverMerges(view, range, true, selection)
    if (!expanded.isEqual(active)) return expanded
    columnStep = Math.sign(columns)
    rowStep = Math.sign(rows)
  }
}

/**
 * Returns the edge of the range that stays, next to the active cell, and the one that moves. If only that cell is
 * selected, the edge in the direction of the step moves.
 */
function edges(first: number, last: number, low: number, high: number, step: number): [fixed: number, moving: number] {
  if (last > high && (first === low || step >= 0)) return [first, last]
  if (first < low) return [last, first]
  return step < 0 ? [last, first] : [first, last]
}

// Long jumps

/**
 * Returns the end of the block of filled cells in a direction, or the beginning of the next block. If there is none, it
 * returns the edge of the sheet.
 */
export function blockEdge(
  sheet: Worksheet,
  { row, column }: CellPosition,
  direction: 'left' | 'right' | 'up' | 'down',
): CellPosition {
  const isVertical = direction === 'up' || direction === 'down'
  const step: Direction = direction === 'right' || direction === 'down' ? 1 : -1
  const end = step < 0 ? 0 : isVertical ? lastSheetRow : lastSheetColumn
  const lastFilled = isVertical ? sheet.cellRowCount - 1 : sheet.cellColumnCount - 1
  const isFilled = (line: number): boolean => {
    const [atRow, atColumn] = isVertical ? [line, column] : [row, line]
    if (!sheet.cellColumns[atColumn]?.hasRecord(atRow)) return false
    return sheet.visitCell(atRow, atColumn, cell => cell !== undefined && !cell.isEmpty())
  }
  const isHidden = (line: number): boolean => (isVertical ? sheet.isRowHidden(line) : sheet.isColumnHidden(line))
  const next = (line: number): number | undefined => {
    let at = line + step
    while (at >= 0 && at <= lastFilled && isHidden(at)) at += step
    return at >= 0 && at <= lastFilled ? at : undefined
  }
  const start = isVertical ? row : column
  // The empty cells after the last filled column or row can be skipped.
  let line: number | undefined = step < 0 && start > lastFilled + 1 ? lastFilled + 1 : start
  const first = next(line)
  const isInBlock = line === start && isFilled(start) && first !== undefined && isFilled(first)
  if (isInBlock) {
    for (let at: number | undefined = first; at !== undefined && isFilled(at); at = next(at)) line = at
  } else {
    line = first
    while (line !== undefined && !isFilled(line)) line = next(line)
  }
  const reached = line ?? end
  return isVertical ? { row: reached, column } : { row, column: reached }
}

/** Returns the last row and column that have a cell, or A1 in an empty sheet. */
export function lastUsedCell({ cellRowCount, cellColumnCount }: Worksheet): CellPosition {
  return { row: Math.max(0, cellRowCount - 1), column: Math.max(0, cellColumnCount - 1) }
}

/**
 * Returns the next cell for Enter or Tab inside a selection of several cells, which are visited in turn. Undefined if
 * only one cell is selected or all are hidden.
 */
export function nextSelectedCell(
  { model }: SheetGridView,
  byRows: boolean,
  isBack: boolean,
): { readonly rangeIndex: number; readonly cell: CellPosition } | undefined {
  const { selection } = model
  const { ranges, activeCell } = selection
  const merge = model.getMergedArea(activeCell.row, activeCell.column)
  const isOne = ranges.length === 1 && (selection.activeRange.isOneCell() || merge?.isEqual(selection.activeRange))
  if (isOne) return undefined
  let { activeIndex: rangeIndex } = selection
  let { row, column } = activeCell
  const isPassedOver = (): boolean => {
    const area = model.getMergedArea(row, column)
    const isInside = area !== undefined && (area.r1 !== row || area.c1 !== column)
    return isInside || model.isRowHidden(row) || model.isColumnHidden(column)
  }
  // Hidden and merged cells are skipped. The number of steps is limited, because all cells could be hidden.
  for (let steps = 0; steps < mostSteps; steps++) {
    const range = ranges[rangeIndex]!
    const step = isBack ? -1 : 1
    if (byRows) row += step
    else column += step
    if (row < range.r1 || row > range.r2) {
      row = isBack ? range.r2 : range.r1
      column += step
    } else if (column < range.c1 || column > range.c2) {
      column = isBack ? range.c2 : range.c1
      row += step
    }
    if (!range.containsCell(row, column)) {
      rangeIndex = (rangeIndex + step + ranges.length) % ranges.length
      const { r1, c1, r2, c2 } = ranges[rangeIndex]!
      ;[row, column] = isBack ? [r2, c2] : [r1, c1]
    }
    if (!isPassedOver()) return { rangeIndex, cell: { row, column } }
  }
  return undefined
}

const mostSteps = 100_000
