import { CellMerge } from '../text/props/cell-props'
import type { Table } from './table'
import type { CDocTableCell } from './table-cell'
import { cellFrom, updateStructure } from './table-structure'

function continues(cell: CDocTableCell | undefined, span: number): cell is CDocTableCell {
  return cell?.pr.VMerge === CellMerge.Continue && cell.span === span
}

/**
 * Returns the number of rows from the first row of a merged cell down to the given row, or 1 if the cell isn't merged.
 */
export function countVMergedRows(table: Table, row: number, column: number, span: number): number {
  updateStructure(table)
  const { rows } = table
  const cell = cellFrom(rows[row], column)
  if (cell && cell.pr.VMerge !== CellMerge.Continue) return 1
  if (!cell && rows[row]?.cells.some(other => other.column > column)) return 1
  let count = 1
  for (let index = row - 1; index >= 0; index--) {
    const above = cellFrom(rows[index], column)
    if (above?.span !== span) break
    count++
    if (!continues(above, span)) return count
  }
  return count
}

/** Returns the number of rows that a merged cell covers from the given row on. */
export function vMergeRowCount(table: Table, row: number, column: number, span: number): number {
  updateStructure(table)
  let count = 1
  while (continues(cellFrom(table.rows[row + count], column), span)) count++
  return count
}

/**
 * Returns the given cell, with the cells above and below that continue the same merged cell. The first cell of the
 * merged one is left out, unless it is the given cell.
 */
export function getVMergeGroup(table: Table, row: number, column: number, span: number): readonly CDocTableCell[] {
  updateStructure(table)
  const { rows } = table
  const cell = cellFrom(rows[row], column)
  if (cell?.span !== span) return []
  const group = [cell]
  for (let index = row - 1; ; index--) {
    const above = cellFrom(rows[index], column)
    if (!continues(above, span)) break
    group.unshift(above)
  }
  for (let index = row + 1; ; index++) {
    const below = cellFrom(rows[index], column)
    if (!continues(below, span)) return group
    group.push(below)
  }
}
