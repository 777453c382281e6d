import { CellMerge } from '../text/props/cell-props'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import type { CDocTableRow } from './table-row'

/** Files can ask for any number. */
export const mostColumns = 1000

/** The columns of the grid before the first cell. */
export function columnsBefore({ pr }: CDocTableRow): number {
  return clampColumns(pr.GridBefore ?? 0)
}

function clampColumns(count: number): number {
  return Math.max(0, Math.min(count, mostColumns))
}

/** How many columns the row covers, with the space before and behind its cells. */
export function columnCountOf(row: CDocTableRow): number {
  let count = columnsBefore(row)
  for (const cell of row.cells) count += spanOf(cell, count)
  return count + Math.min(clampColumns(row.pr.GridAfter ?? 0), Math.max(mostColumns - count, 0))
}

function spanOf({ pr }: CDocTableCell, column: number): number {
  return Math.max(1, Math.min(pr.GridSpan ?? 1, mostColumns - column))
}

/** Brings up to date what cells and rows know of their places in the grid, and of merged cells. */
export function updateStructure(table: Table): void {
  const { layout, rows } = table
  if (layout.isStructureKnown) return
  layout.isStructureKnown = true
  let columnCount = 0
  let above: readonly CDocTableCell[] = []
  for (const row of rows) {
    let column = columnsBefore(row)
    let next = 0
    for (const cell of row.cells) {
      cell.column = column
      cell.span = spanOf(cell, column)
      cell.start = undefined
      cell.lastRow = row.index
      column += cell.span
      if (cell.pr.VMerge !== CellMerge.Continue) continue
      while (next < above.length && above[next]!.column < cell.column) next++
      const upper = above[next]
      if (upper?.column !== cell.column || upper.span !== cell.span) continue
      cell.start = upper.start ?? upper
      cell.start.lastRow = row.index
    }
    above = row.cells
    columnCount = Math.max(columnCount, columnCountOf(row))
  }
  for (const row of rows) {
    row.lastLinked = row.index
    for (const cell of row.cells) row.lastLinked = Math.max(row.lastLinked, (cell.start ?? cell).lastRow)
  }
  layout.columnCount = columnCount
  // The cursor never stands in a cell that only continues another.
  if (table.currentCell?.start) table.currentCell = table.currentCell.start
}

/** The first column, and the one behind the last. */
export type ColumnRange = readonly [left: number, right: number]

/** The columns of the grid from the leftmost to the rightmost edge of the cells. */
export function columnsOf(cells: readonly CDocTableCell[]): ColumnRange {
  return [Math.min(...cells.map(({ column }) => column)), Math.max(...cells.map(({ column, span }) => column + span))]
}

/** The cell of the row that covers the column. */
export function cellOver(row: CDocTableRow | undefined, column: number): CDocTableCell | undefined {
  return row?.cells.find(cell => cell.column <= column && column < cell.column + cell.span)
}

/** The cell of the row that begins with the column. */
export function cellFrom(row: CDocTableRow | undefined, column: number): CDocTableCell | undefined {
  return row?.cells.find(cell => cell.column === column)
}

/** The cell that a merged one begins with; itself where nothing is merged. */
export function startOf(cell: CDocTableCell): CDocTableCell {
  return cell.start ?? cell
}

/** All cells but those that continue a merged one, in reading order. */
export function ownCells(table: Table): readonly CDocTableCell[] {
  updateStructure(table)
  return table.rows.flatMap(row => row.cells.filter(cell => !cell.start))
}

/** The cells of a merged one from the first to the last row; the cell alone where nothing is merged. */
export function mergedCells(cell: CDocTableCell): readonly CDocTableCell[] {
  const first = startOf(cell)
  const { table, row } = first
  if (!table || !row || first.lastRow === row.index) return [first]
  return table.rows.slice(row.index, first.lastRow + 1).flatMap(held => cellFrom(held, first.column) ?? [])
}
