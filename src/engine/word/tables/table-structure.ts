import { CellMerge } from '../text/props/cell-props'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import type { CDocTableRow } from './table-row'

/** Largest number of grid columns. Files could ask for any number. */
export const mostColumns = 1000

/** Returns the number of empty grid columns before the first cell. */
export function columnsBefore({ pr }: CDocTableRow): number {
  return clampColumns(pr.GridBefore ?? 0)
}

function clampColumns(count: number): number {
  return Math.max(0, Math.min(count, mostColumns))
}

/** Returns the number of grid columns that the row covers, including the empty ones before and after its cells. */
export function columnCountOf(row: CDocTableRow): number {
  let count = columnsBefore(row)
  for (const cell of row.cells) count += spanOf(cell, count)
  return count + Math.min(clampColumns(row.pr.GridAfter ?? 0), Math.max(mostColumns - count, 0))
}

function spanOf({ pr }: CDocTableCell, column: number): number {
  return Math.max(1, Math.min(pr.GridSpan ?? 1, mostColumns - column))
}

/** Updates the positions of cells and rows in the grid, and which cells are merged. */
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
  // The cursor is never in a cell that only continues another one.
  if (table.currentCell?.start) table.currentCell = table.currentCell.start
}

/** A range of grid columns. `right` is the index after the last one. */
export type ColumnRange = readonly [left: number, right: number]

/** Returns the grid columns from the leftmost to the rightmost edge of the cells. */
export function columnsOf(cells: readonly CDocTableCell[]): ColumnRange {
  return [Math.min(...cells.map(({ column }) => column)), Math.max(...cells.map(({ column, span }) => column + span))]
}

/** Returns the cell of the row that covers the column. */
export function cellOver(row: CDocTableRow | undefined, column: number): CDocTableCell | undefined {
  return row?.cells.find(cell => cell.column <= column && column < cell.column + cell.span)
}

/** Returns the cell of the row that begins at the column. */
export function cellFrom(row: CDocTableRow | undefined, column: number): CDocTableCell | undefined {
  return row?.cells.find(cell => cell.column === column)
}

/** Returns the first cell of a merged cell, or the cell itself if it isn't merged. */
export function startOf(cell: CDocTableCell): CDocTableCell {
  return cell.start ?? cell
}

/** Returns all cells in reading order, except those that continue a merged cell. */
export function ownCells(table: Table): readonly CDocTableCell[] {
  updateStructure(table)
  const found: CDocTableCell[] = []
  for (const { cells } of table.rows) for (const cell of cells) if (!cell.start) found.push(cell)
  return found
}

/** Returns all cells that a merged cell consists of, from top to bottom, or just the cell if it isn't merged. */
export function mergedCells(cell: CDocTableCell): readonly CDocTableCell[] {
  const first = startOf(cell)
  const { table, row } = first
  if (!table || !row || first.lastRow === row.index) return [first]
  return table.rows.slice(row.index, first.lastRow + 1).flatMap(tableRow => cellFrom(tableRow, first.column) ?? [])
}
