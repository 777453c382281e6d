/** Finds columns whose cells continue the row above, such as a running balance. */
import { CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import type { Worksheet } from '../worksheet'
import { formulaCellAt, isCopyOfCell, referencesOf } from './column-totals'

/**
 * Whether a column ends with copies of a formula that calculates with the row above in these columns. Above the copies
 * can be a single cell with something else, or any number of blank cells and errors. If the formula reads nothing of its
 * own row, the copies must fill the column, because numbers and dates that go on from each other belong to their rows
 * otherwise.
 */
export function isRunning(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle, column: number): boolean {
  if (r1 === r2) return false
  const readInRange = (row: number): readonly CellRectangle[] =>
    referencesOf(formulaCellAt(sheet, row, column)).filter(cells => c1 <= cells.c2 && cells.c1 <= c2)
  // A fixed cell can be above one of them, but not above both.
  if (![r2 - 1, r2].every(row => readsRowAbove(readInRange(row), row))) return false
  let first = r2
  while (first > r1 && isCopyOfCell(formulaCellAt(sheet, first, column), first - 1)) first--
  if (first === r1) return true
  const hasValueAbove = sheet.visitExistingCells(
    new CellRectangle(column, r1, column, first - 1),
    ({ valueType }) => (valueType !== CellValueType.Empty && valueType !== CellValueType.Error) || undefined,
  )
  const readsOwnRow = readInRange(r2).some(cells => cells.r2 === r2)
  return first < r2 && readsOwnRow && (first === r1 + 1 || !hasValueAbove)
}

const readsRowAbove = (cells: readonly CellRectangle[], row: number): boolean =>
  cells.some(({ r1, r2 }) => r1 < row && (r2 === row - 1 || r2 === row))
