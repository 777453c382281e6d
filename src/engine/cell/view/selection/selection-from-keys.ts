/** Where keys take the active cell, or an edge of the selection. */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { CellPosition, SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import { expandOverMerges, withMerges } from '../sheet/merge-expansion'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { columnAway, type Direction, rowAway } from './reachable-lines'

/** The next cell that can be reached; undefined when the sheet ends. A merged area is left as a whole. */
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

/** A step that would end inside of the merged lines goes on to the first one behind them. */
function stepOut(step: number, from: number, first: number, last: number): number {
  if (step > 0) return Math.max(step, last + 1 - from)
  return step < 0 ? Math.min(step, first - 1 - from) : 0
}

/** The active range as it is when its end moves by so many columns and rows; the selection stays. */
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
  // Out of the active cell alone, jumps count from its first line, also when it is merged.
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

/** The edge on the side of the active cell stays, the other one moves; of that cell alone, the one that the step leads to. */
function edges(first: number, last: number, low: number, high: number, step: number): [fixed: number, moving: number] {
  if (last > high && (first === low || step >= 0)) return [first, last]
  if (first < low) return [last, first]
  return step < 0 ? [last, first] : [first, last]
}

// Far jumps

/** Where the filled block ends in a direction, or the next one begins; the edge of the sheet when there is none. */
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
  // In front of the first cell with contents there is nothing to walk through.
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

/** The last row and column with a cell; A1 in an empty sheet. */
export function lastUsedCell({ cellRowCount, cellColumnCount }: Worksheet): CellPosition {
  return { row: Math.max(0, cellRowCount - 1), column: Math.max(0, cellColumnCount - 1) }
}

/**
 * The cell that Enter and Tab lead to inside of a selection of several cells: round through all of them. Undefined when only one
 * cell is selected.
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
  // One round at most, over lines that may be hidden or merged.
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
