import { applyingToAll, resetSelection } from '../blocks/container-selection'
import type { CBlockContainer } from '../blocks/block-container'
import type { Direction } from '../text/item-contract'
import type { CellPlace, Table } from './table'
import type { CDocTableCell } from './table-cell'
import { mergedCells, ownCells, startOf, updateStructure } from './table-structure'

export function placeOf(cell: CDocTableCell): CellPlace {
  return { row: cell.row?.index ?? 0, cell: cell.index }
}

export function cellAt({ rows }: Table, { row, cell }: CellPlace): CDocTableCell | undefined {
  return rows[row]?.cells[cell]
}

/** Returns the nearest place that exists in the table. */
function clampPlace({ rows }: Table, { row, cell }: CellPlace): CellPlace {
  const index = Math.max(0, Math.min(row, rows.length - 1))
  return { row: index, cell: Math.max(0, Math.min(cell, (rows[index]?.cells.length ?? 0) - 1)) }
}

/**
 * Returns the cells from `start` to `end`: in each row between them, those that overlap the columns from the leftmost
 * to the rightmost edge of the two. A merged cell counts as its first cell.
 */
function cellsBetween(table: Table, start: CellPlace, end: CellPlace): readonly CDocTableCell[] {
  updateStructure(table)
  const [a, b] = [cellAt(table, start), cellAt(table, end)]
  if (!a || !b) return []
  const left = Math.min(a.column, b.column)
  const right = Math.max(a.column + a.span, b.column + b.span)
  const found = new Set<CDocTableCell>()
  for (let row = Math.min(start.row, end.row); row <= Math.max(start.row, end.row); row++) {
    for (const cell of table.rows[row]!.cells) {
      if (cell.column < right && cell.column + cell.span > left) found.add(startOf(cell))
    }
  }
  return inReadingOrder([...found])
}

function inReadingOrder(cells: readonly CDocTableCell[]): readonly CDocTableCell[] {
  return cells.toSorted((a, b) => a.row!.index - b.row!.index || a.index - b.index)
}

/**
 * Returns the cells that a command applies to: all cells if `applyToAll` is set, or else the selected ones, or else the
 * one with the cursor.
 */
export function targetCells(table: Table, { withMerged = false } = {}): readonly CDocTableCell[] {
  const { selection, currentCell, applyToAll } = table
  const cells = applyToAll
    ? ownCells(table)
    : selection.isOfCells
      ? selection.cells.flatMap(place => cellAt(table, place) ?? [])
      : currentCell
        ? [currentCell]
        : []
  return withMerged ? inReadingOrder([...new Set(cells.flatMap(mergedCells))]) : cells
}

export function getSelectedCells(table: Table, withMerged = false): readonly CellPlace[] {
  return targetCells(table, { withMerged }).map(placeOf)
}

/** Whether commands apply to whole cells, and not to text inside one of them. */
export function targetsWholeCells({ applyToAll, selection }: Table): boolean {
  return applyToAll || selection.isOfCells
}

/**
 * Calls `step` for the text of each cell that a command applies to. The text of selected cells counts as completely
 * selected.
 */
export function forEachTargetText(table: Table, step: (content: CBlockContainer, cell: CDocTableCell) => void): void {
  const isWhole = targetsWholeCells(table)
  for (const cell of targetCells(table)) {
    if (isWhole) applyingToAll(cell.content, content => step(content, cell))
    else step(cell.content, cell)
  }
}

/** Selects the cells from `start` to `end`, and moves the cursor to the last one. */
export function selectCellRange(table: Table, start: CellPlace, end: CellPlace): void {
  const [from, to] = [clampPlace(table, start), clampPlace(table, end)]
  selectCells(table, from, to, cellsBetween(table, from, to))
}

/** Selects all cells in the grid columns from `left` up to, but not including, `right`. */
export function selectColumns(table: Table, left: number, right: number): void {
  const found = new Set<CDocTableCell>()
  for (const { cells } of table.rows) {
    for (const cell of cells) if (cell.column < right && cell.column + cell.span > left) found.add(startOf(cell))
  }
  const cells = inReadingOrder([...found])
  const [first, last] = [cells[0], cells.at(-1)]
  if (first && last) selectCells(table, placeOf(first), placeOf(last), cells)
}

/** Restores a selection of cells, except for those that no longer exist. */
export function restoreCells(table: Table, { start, end, cells }: Readonly<Table['selection']>): void {
  updateStructure(table)
  const found = new Set(cells.flatMap(place => cellAt(table, place) ?? []).map(startOf))
  if (found.size > 0) selectCells(table, clampPlace(table, start), clampPlace(table, end), inReadingOrder([...found]))
}

function selectCells(table: Table, start: CellPlace, end: CellPlace, cells: readonly CDocTableCell[]): void {
  const { selection } = table
  const current = cellAt(table, end)
  if (!current) return
  if (!selection.isOfCells && table.currentCell) clearText(table.currentCell)
  table.currentCell = startOf(current)
  Object.assign(selection, { isOfCells: true, start, end, cells: cells.map(placeOf) })
}

function clearText({ content }: CDocTableCell): void {
  const { selection, cursor } = content
  if (!selection.isUsed) return
  for (const element of content.content) element.removeSelection()
  resetSelection(content, cursor.index)
}

/**
 * Selects whole rows from `first` to `last`. The selection is backwards if `first` is the lower row. For a single row,
 * `ofOne` is the direction.
 */
export function selectRows(table: Table, first: number, last: number, ofOne: Direction = 1): void {
  const { rows } = table
  const clamp = (row: number): number => Math.max(0, Math.min(row, rows.length - 1))
  const [from, to] = [clamp(first), clamp(last)]
  const end = (row: number): CellPlace => ({ row, cell: Math.max((rows[row]?.cells.length ?? 0) - 1, 0) })
  const start = (row: number): CellPlace => ({ row, cell: 0 })
  updateStructure(table)
  const found = new Set<CDocTableCell>()
  for (let row = Math.min(from, to); row <= Math.max(from, to); row++) {
    for (const cell of rows[row]?.cells ?? []) found.add(startOf(cell))
  }
  const isForward = from < to || (from === to && ofOne > 0)
  selectCells(table, isForward ? start(from) : end(from), isForward ? end(to) : start(to), inReadingOrder([...found]))
}

/** Clears the selection of cells. The text of the current cell keeps its selection. */
export function resetCells({ selection, currentCell }: Table): void {
  const place = currentCell ? placeOf(currentCell) : { row: 0, cell: 0 }
  Object.assign(selection, { isOfCells: false, start: place, end: place, cells: [] })
}

/** Moves the cursor into a cell. The cell's text keeps its own cursor position. */
export function enterCell(table: Table, cell: CDocTableCell | undefined): CDocTableCell | undefined {
  if (!cell) return undefined
  if (table.currentCell && table.currentCell !== cell) clearText(table.currentCell)
  table.currentCell = startOf(cell)
  resetCells(table)
  return table.currentCell
}

/**
 * Keeps the cursor in the cell `before`. If that cell was removed, the cursor moves to the one that is now at `place`.
 */
export function settleCursor(table: Table, before: CDocTableCell | undefined, place: CellPlace): void {
  updateStructure(table)
  enterCell(table, before?.table === table ? before : cellAt(table, clampPlace(table, place)))
}

/** Updates the cursor and the selection after the rows have changed, so that neither refers to removed cells. */
export function validateCurrentCell(table: Table): void {
  const { selection, currentCell, rows } = table
  const stands = (cell: CDocTableCell | undefined): boolean =>
    cell?.row !== undefined && rows[cell.row.index] === cell.row && cell.row.cells[cell.index] === cell
  if (!stands(currentCell)) table.currentCell = rows.find(({ cells }) => cells.length > 0)?.cells[0]
  if (!selection.isOfCells) {
    resetCells(table)
    return
  }
  selection.cells = selection.cells.filter(place => cellAt(table, place))
  selection.start = clampPlace(table, selection.start)
  selection.end = clampPlace(table, selection.end)
  if (selection.cells.length === 0) resetCells(table)
}

/** Returns the cell of a row at `x`, in mm from the table's left edge, or the last cell if the row ends before it. */
export function cellInRowAt(table: Table, row: number, x: number): CDocTableCell | undefined {
  updateStructure(table)
  const tableRow = table.rows[row]
  const { edges } = table.layout
  return tableRow?.cells.find(({ column, span }) => (edges[column + span] ?? Infinity) >= x) ?? tableRow?.cells.at(-1)
}
