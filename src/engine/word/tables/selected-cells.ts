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

/** The place that is there and nearest to the given one. */
function clampPlace({ rows }: Table, { row, cell }: CellPlace): CellPlace {
  const index = Math.max(0, Math.min(row, rows.length - 1))
  return { row: index, cell: Math.max(0, Math.min(cell, (rows[index]?.cells.length ?? 0) - 1)) }
}

/**
 * The cells from one to another: in each row between them, those that overlap the columns from the leftmost to the rightmost
 * edge of the two. A merged cell counts as the one that it starts with.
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

/** The cells that a command is about: all, the selected ones, or that with the cursor. */
export function meantCells(table: Table, { withMerged = false } = {}): readonly CDocTableCell[] {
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
  return meantCells(table, { withMerged }).map(placeOf)
}

/** Whole cells are meant, and not text in one of them. */
export function areCellsMeant({ applyToAll, selection }: Table): boolean {
  return applyToAll || selection.isOfCells
}

/** Runs a step for the text of each cell that is meant; that of selected cells counts as selected as a whole. */
export function forMeantTexts(table: Table, step: (content: CBlockContainer, cell: CDocTableCell) => void): void {
  const isWhole = areCellsMeant(table)
  for (const cell of meantCells(table)) {
    if (isWhole) applyingToAll(cell.content, content => step(content, cell))
    else step(cell.content, cell)
  }
}

/** The row and the column of cells from `start` to `end` are selected; the cursor stands in the last one. */
export function selectCellRange(table: Table, start: CellPlace, end: CellPlace): void {
  const [from, to] = [clampPlace(table, start), clampPlace(table, end)]
  selectCells(table, from, to, cellsBetween(table, from, to))
}

/** All cells that stand in the columns of the grid from `left` up to, not including, `right`. */
export function selectColumns(table: Table, left: number, right: number): void {
  const found = new Set<CDocTableCell>()
  for (const { cells } of table.rows) {
    for (const cell of cells) if (cell.column < right && cell.column + cell.span > left) found.add(startOf(cell))
  }
  const cells = inReadingOrder([...found])
  const [first, last] = [cells[0], cells.at(-1)]
  if (first && last) selectCells(table, placeOf(first), placeOf(last), cells)
}

/** Puts back a selection of cells, as far as they are there. */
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

/** Whole rows, the last one included. Backwards when the first one given is the lower one; of a single row, as it is asked for. */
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

/** No cells are selected; the text of the current cell keeps what it has. */
export function resetCells({ selection, currentCell }: Table): void {
  const place = currentCell ? placeOf(currentCell) : { row: 0, cell: 0 }
  Object.assign(selection, { isOfCells: false, start: place, end: place, cells: [] })
}

/** Puts the cursor into a cell, at the place that its text has. */
export function enterCell(table: Table, cell: CDocTableCell | undefined): CDocTableCell | undefined {
  if (!cell) return undefined
  if (table.currentCell && table.currentCell !== cell) clearText(table.currentCell)
  table.currentCell = startOf(cell)
  resetCells(table)
  return table.currentCell
}

/** The cursor stays in its cell; where that has gone, it stands in the one that took the place. */
export function settleCursor(table: Table, before: CDocTableCell | undefined, place: CellPlace): void {
  updateStructure(table)
  enterCell(table, before?.table === table ? before : cellAt(table, clampPlace(table, place)))
}

/** The cells of the table follow a change of its rows: those that are gone are not selected, and hold no cursor. */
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

/** The cell of a row that reaches to x, in mm from the table's left edge; else the last one. */
export function cellInRowAt(table: Table, row: number, x: number): CDocTableCell | undefined {
  updateStructure(table)
  const held = table.rows[row]
  const { edges } = table.layout
  return held?.cells.find(({ column, span }) => (edges[column + span] ?? Infinity) >= x) ?? held?.cells.at(-1)
}
