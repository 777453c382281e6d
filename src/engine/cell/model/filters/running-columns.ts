/** Finds columns whose cells continue the row above, such as a running balance, or read the first rows of their list. */
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import { formulaAt } from '../cells/formula-cells'
import type { Worksheet } from '../worksheet'
import { formulaCellAt, isCopyOfCell, referencesOf } from './column-totals'

/**
 * Whether all rows of a column have the same formula, which calculates with the row above. The first row can have
 * something else, unless the formula reads nothing of its own row. Such a column is only running if it begins above
 * these rows, because numbers and dates that go on from each other belong to their rows otherwise.
 */
export function isRunning(sheet: Worksheet, { r1, r2 }: CellRectangle, column: number): boolean {
  if (r2 < r1 + 2) return false
  const [second, third] = [formulaCellAt(sheet, r1 + 1, column), formulaCellAt(sheet, r1 + 2, column)]
  // A fixed cell can be above one of them, but not above both.
  if (![second, third].every(cell => readsRowAbove(referencesOf(cell), cell.row))) return false
  for (let row = r1 + 2; row <= r2; row++) if (!isCopyOfCell(formulaCellAt(sheet, row, column), row - 1)) return false
  return referencesOf(third).some(({ r2: last }) => last === third.row) || isCopyOfCell(second, r1)
}

const readsRowAbove = (cells: readonly CellRectangle[], row: number): boolean =>
  cells.some(({ r1, r2 }) => r1 < row && (r2 === row - 1 || r2 === row))

/** Whether the first row of a list has an opening balance: a number to which the rows below add theirs. */
export function hasOpeningBalance(sheet: Worksheet, list: CellRectangle): boolean {
  const { c1, r1, c2 } = list
  const found = sheet.visitExistingCells(new CellRectangle(c1, r1, c2, r1), ({ number, formula, column }) => {
    if (number === undefined || formula || !isRunning(sheet, list, column)) return undefined
    return referencesOf(formulaCellAt(sheet, r1 + 1, column)).some(cells => cells.containsCell(r1, column)) || undefined
  })
  return found === true
}

/** Largest number of rows with values for all rows below them. */
const mostCommonRows = 3

/**
 * Returns the list without its first rows if the others calculate with them by fixed references, such as "B$2" for the
 * highest number of points. The formula isn't repeated in these rows.
 */
export function withoutCommonValues(sheet: Worksheet, list: CellRectangle): CellRectangle {
  const { c1, r1, c2, r2 } = list
  for (let column = c1; column <= c2; column++) {
    let row = r1
    while (row <= r1 + mostCommonRows && !formulaAt(sheet, row, column)) row++
    const cell = formulaCellAt(sheet, row, column)
    const common = new CellRectangle(c1, r1, c2, row - 1)
    const readsCommon = referencesOf(cell).some(
      range => (range.absolute & AbsoluteEdge.R1) !== 0 && common.contains(range),
    )
    if (row > r1 && row < r2 && readsCommon && isCopyOfCell(cell, row + 1)) return new CellRectangle(c1, row, c2, r2)
  }
  return list
}
