/**
 * Keeps frozen rows and columns frozen when others are inserted or deleted. New ones before or directly after the last
 * frozen one are frozen, too.
 */
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { CellPosition } from '../sheet-selection'
import { getFrozenCell, setFrozenCell } from '../sheet-settings'
import { registerStructureFollower } from '../structure/structure-followers'

/** Returns the number of frozen rows or columns after those from `first` to `last` were inserted or deleted. */
function countAfter(frozen: number, first: number, last: number, isInsertion: boolean): number {
  if (frozen === 0) return 0
  if (isInsertion) return first <= frozen ? frozen + last - first + 1 : frozen
  const deleted = last < frozen ? last - first + 1 : Math.max(0, frozen - first)
  return frozen - deleted
}

/**
 * Returns the new position of the first cell that isn't frozen, after whole rows or columns were inserted or deleted.
 * Returns undefined if the position stays the same.
 */
export function frozenCellAfter(
  { r1: row, c1: column }: CellRectangle,
  { c1, r1, c2, r2 }: CellRectangle,
  areRows: boolean,
  isInsertion: boolean,
): CellPosition | undefined {
  const after = {
    row: areRows ? Math.min(countAfter(row, r1, r2, isInsertion), lastSheetRow) : row,
    column: areRows ? column : Math.min(countAfter(column, c1, c2, isInsertion), lastSheetColumn),
  }
  return after.row === row && after.column === column ? undefined : after
}

registerStructureFollower({
  hasRecords: true,
  shift(sheet, block, { rows, columns }) {
    const areRows = rows !== 0
    const areWhole = areRows ? block.width > lastSheetColumn : block.height > lastSheetRow
    const cell = areWhole && frozenCellAfter(getFrozenCell(sheet), block, areRows, rows + columns > 0)
    if (cell) setFrozenCell(sheet, cell)
  },
})
