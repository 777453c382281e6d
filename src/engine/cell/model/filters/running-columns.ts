/** Finds columns whose cells continue the row above, such as a running balance, and cells that all rows calculate with. */
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import { CellValueType } from '../cells/cell-access'
import { visitFormulaCells } from '../cells/formula-cells'
import type { Worksheet } from '../worksheet'
import { formulaCellAt, isCopyOfCell, referencesOf } from './column-totals'
import { isTypedText } from './filtered-cell'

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

/** Cells with which all formulas of a list calculate, and that are above or below these formulas. */
interface CommonCells {
  readonly range: CellRectangle
  /** The formulas, which are in one column. */
  readonly formulas: CellRectangle
}

/**
 * Returns the formulas of a column as ranges from top to bottom. A new range begins after cells without a formula if the
 * next one calculates something else, because it belongs to another list then.
 */
function formulasIn(sheet: Worksheet, { r1, r2 }: CellRectangle, column: number): readonly CellRectangle[] {
  const starts: number[] = []
  const ends: number[] = []
  visitFormulaCells(sheet, new CellRectangle(column, r1, column, r2), (formula, row) => {
    const last = ends.at(-1)
    const isNext = last !== undefined && (last === row - 1 || isCopyOfCell({ formula, sheet, row, column }, last))
    if (!isNext) starts.push(row)
    ends[starts.length - 1] = row
  })
  return starts.map((start, i) => new CellRectangle(column, start, column, ends[i]))
}

/** Copies of a formula in a column, with the cells that the first one reads. */
export interface RepeatedFormulas {
  readonly formulas: CellRectangle
  readonly read: readonly CellRectangle[]
}

/** Returns the formulas of a list that are repeated in the next row, from left to right. */
export function findRepeatedFormulas(sheet: Worksheet, list: CellRectangle): readonly RepeatedFormulas[] {
  const columns = Array.from({ length: list.width }, (_, index) => list.c1 + index)
  return columns.flatMap(column =>
    formulasIn(sheet, list, column).flatMap(formulas => {
      const cell = formulaCellAt(sheet, formulas.r1, column)
      return isCopyOfCell(cell, formulas.r1 + 1) ? { formulas, read: referencesOf(cell) } : []
    }),
  )
}

/**
 * Returns what the formulas of a list read in the same place: an opening balance, and cells with fixed references, such
 * as "B$2" for the highest number of points, or "A$2:B$9" for a table of prices.
 */
export function findCommonCells(sheet: Worksheet, list: CellRectangle): readonly CommonCells[] {
  const { c1, r1, c2, r2 } = list
  const found: CommonCells[] = []
  for (const { formulas, read } of findRepeatedFormulas(sheet, list)) {
    const { c1: column } = formulas
    const above = formulas.r1 - 1
    const isBalance = above >= r1 && isRunning(sheet, new CellRectangle(c1, above, c2, r2), column)
    for (const cells of read) {
      // Formulas can also read the names above the cells that are sorted.
      const range = cells.intersection(list)
      if (!range || (range.r1 <= formulas.r2 && formulas.r1 <= range.r2)) continue
      const isFixed = (cells.absolute & AbsoluteEdge.R2) !== 0
      if (isFixed || (isBalance && range.containsCell(above, column))) found.push({ range, formulas })
    }
  }
  return found
}

/**
 * Returns the list without what is above or below the formulas that calculate with it. If there are several lists with
 * such formulas, this is the first one.
 */
export function withoutCommonCells(sheet: Worksheet, list: CellRectangle): CellRectangle {
  let { r1, r2 } = list
  for (const { range, formulas } of findCommonCells(sheet, list)) {
    const isAbove = range.r2 < formulas.r1
    // Below a table, the formulas can have a name. A table below them can have names, too.
    const isNamed = isAbove && range.height > 1 && sheet.visitCell(formulas.r1 - 1, formulas.c1, isTypedText)
    const first = isAbove ? Math.max(r1, isNamed ? formulas.r1 : range.r2 + 1) : r1
    const last = isAbove ? r2 : Math.min(r2, formulas.r2)
    if (first <= last) [r1, r2] = [first, last]
  }
  return new CellRectangle(list.c1, r1, list.c2, r2)
}
