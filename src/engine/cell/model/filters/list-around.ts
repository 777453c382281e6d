/** Finds the list around a cell, to suggest it for filters and charts. */
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { sheetSeams } from '../sheet-seams'
import type { Worksheet } from '../worksheet'
import { hasNumbers, isPlainSum, referencesOf } from './column-totals'
import { currentRegion } from './current-region'
import { readList } from './list-rows'

/** Returns the data around a cell, including the names above and beside them, without sums. */
export function listAround(sheet: Worksheet, cell: CellRectangle): CellRectangle {
  return sheetSeams.findPivotData(sheet, cell) ?? withoutRowSums(sheet, filledListAround(sheet, cell))
}

/** Returns the connected block of filled cells around `cells`, from its names on and without totals below it. */
export const filledListAround = (sheet: Worksheet, cells: CellRectangle): CellRectangle =>
  readList(sheet, currentRegion(sheet, cells), cells).range

/** Returns the list without columns at its end that only add up other columns. */
function withoutRowSums(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  let last = c2
  while (last > c1 + 1 && addsRowsUp(sheet, new CellRectangle(c1, r1, last, r2))) last--
  return new CellRectangle(c1, r1, last, r2)
}

/**
 * Whether all numbers in the last column are sums of their rows. Differences, averages and sums of only some columns
 * count as data.
 */
function addsRowsUp(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle): boolean {
  const isSumOfRow = (cell: CellAccess): boolean => {
    const { row } = cell
    const [summed, ...others] = isPlainSum(cell) ? referencesOf(cell) : []
    if (summed?.r1 !== row || summed.r2 !== row || summed.width === 1 || others.length > 0) return false
    // The first column can contain names that are numbers, such as years.
    return !hasNumbers(sheet, new CellRectangle(c1 + 1, row, summed.c1 - 1, row))
  }
  let hasSums = false
  const hasOthers = sheet.visitExistingCells(new CellRectangle(c2, r1, c2, r2), cell => {
    if (!cell.formula && cell.valueType !== CellValueType.Number) return undefined
    hasSums = true
    return !isSumOfRow(cell) || undefined
  })
  return hasSums && !hasOthers
}
