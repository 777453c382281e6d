/** Finds columns whose cells continue the row above, such as a running balance, and cells that all rows calculate with. */
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import { visitFormulaCells } from '../cells/formula-cells'
import type { Worksheet } from '../worksheet'
import { formulaCellAt, isCopyOfCell, referencesOf } from './column-totals'
import { hasNames } from './list-names'

/**
 * Whether all rows of a column have the same formula, which calculates with the row above. The first row can have
 * something else, unless the formula reads nothing of its own row. Such a column is only running if it begins above
 * these rows, because numbers and dates that go on from each other belong to their rows otherwise.
 */
export function isRunning(sheet: Worksheet, { r1, r2 }: CellRectangle, column: number): boolean {
  if (r1 === r2) return false
  const [previous, last] = [formulaCellAt(sheet, r2 - 1, column), formulaCellAt(sheet, r2, column)]
  // A fixed cell can be above one of them, but not above both.
  if (![previous, last].every(cell => readsRowAbove(referencesOf(cell), cell.row))) return false
  for (let row = Math.min(r1 + 2, r2); row <= r2; row++) {
    if (!isCopyOfCell(formulaCellAt(sheet, row, column), row - 1)) return false
  }
  const readsOwnRow = referencesOf(last).some(cells => cells.r2 === last.row)
  return readsOwnRow || isCopyOfCell(formulaCellAt(sheet, r1 + 1, column), r1)
}

const readsRowAbove = (cells: readonly CellRectangle[], row: number): boolean =>
  cells.some(({ r1, r2 }) => r1 < row && (r2 === row - 1 || r2 === row))

/** Cells that all rows from `firstRow` to `lastRow` calculate with, and that are above or below these rows. */
interface CommonCells {
  readonly range: CellRectangle
  readonly firstRow: number
  readonly lastRow: number
}

/**
 * Returns what the formulas of a list read in the same place: an opening balance, and cells with fixed references, such
 * as "B$2" for the highest number of points, or "A$2:B$9" for a table of prices.
 */
export function findCommonCells(sheet: Worksheet, list: CellRectangle): readonly CommonCells[] {
  const { c1, r1, c2, r2 } = list
  const found: CommonCells[] = []
  for (let column = c1; column <= c2; column++) {
    let [firstRow, lastRow] = [-1, -1]
    visitFormulaCells(sheet, new CellRectangle(column, r1, column, r2), (_, row) => {
      if (firstRow < 0) firstRow = row
      lastRow = row
    })
    const cell = formulaCellAt(sheet, firstRow, column)
    if (firstRow < 0 || !isCopyOfCell(cell, firstRow + 1)) continue
    const isBalance = firstRow > r1 && isRunning(sheet, new CellRectangle(c1, firstRow - 1, c2, r2), column)
    for (const read of referencesOf(cell)) {
      // Formulas can also read the names above the cells that are sorted.
      const range = read.intersection(list)
      if (!range) continue
      const isFixed = (read.absolute & AbsoluteEdge.R2) !== 0
      const isOpening = isBalance && range.containsCell(firstRow - 1, column)
      const isOutside = range.r2 < firstRow || range.r1 > lastRow
      if (isOutside && (isFixed || isOpening)) found.push({ range, firstRow, lastRow })
    }
  }
  return found
}

/** Returns the list without what is above or below the rows that calculate with it. */
export function withoutCommonCells(sheet: Worksheet, list: CellRectangle): CellRectangle {
  let { r1, r2 } = list
  for (const { range, firstRow, lastRow } of findCommonCells(sheet, list)) {
    // Below a table, the rows that read it can have names of their own.
    const names = new CellRectangle(list.c1, firstRow - 1, list.c2, list.r2)
    const isNamed = range.height > 1 && range.r2 < names.r1 && hasNames(sheet, names)
    if (range.r2 < firstRow) r1 = Math.max(r1, isNamed ? firstRow : range.r2 + 1)
    // A table below the list can have names.
    else r2 = Math.min(r2, lastRow)
  }
  return r1 > r2 ? list : new CellRectangle(list.c1, r1, list.c2, r2)
}
