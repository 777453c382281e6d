/** Finds columns whose cells continue the row above, such as a running balance, or read the first rows of their list. */
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import { visitFormulaCells } from '../cells/formula-cells'
import type { Worksheet } from '../worksheet'
import { formulaCellAt, isCopyOfCell, referencesOf } from './column-totals'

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

/**
 * Returns the list without the rows at its edges that the others calculate with, and that don't have their formula: an
 * opening balance, and what is read by fixed references, such as "B$2" for the highest number of points, or "A$2:B$9" for
 * a table of prices.
 */
export function withoutCommonValues(sheet: Worksheet, list: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2 } = list
  let [first, last] = [r1, r2]
  for (let column = c1; column <= c2; column++) {
    let [start, end] = [-1, -1]
    visitFormulaCells(sheet, new CellRectangle(column, r1, column, r2), (_, row) => {
      if (start < 0) start = row
      end = row
    })
    const cell = formulaCellAt(sheet, start, column)
    if (start < 0 || !isCopyOfCell(cell, start + 1)) continue
    const isBalance = start > r1 && isRunning(sheet, new CellRectangle(c1, start - 1, c2, r2), column)
    for (const range of referencesOf(cell)) {
      const isFixed = (range.absolute & AbsoluteEdge.R2) !== 0 && list.contains(range)
      const isOpening = isBalance && range.containsCell(start - 1, column)
      if (range.r2 < start && (isFixed || isOpening)) first = Math.max(first, range.r2 + 1)
      // A table below the list can have names.
      if (range.r1 > end && isFixed) last = Math.min(last, end)
    }
  }
  return first > last ? list : new CellRectangle(c1, first, c2, last)
}
