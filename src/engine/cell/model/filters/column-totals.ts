/** Finds out which cells of a list a formula reads, and whether it is the total of its column. */
import { isCellReference } from '../../formula/changes/reference-shift'
import { FunctionGroups } from '../../formula/function-registry'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import { CellRectangle } from '../cell-rectangle'
import type { CellAccess } from '../cells/cell-access'
import { copyCellFormula } from '../cells/cell-formula'
import { formulaAt, visitFormulaCells } from '../cells/formula-cells'
import { isSubtotal, isSumFunction } from '../cells/formula-format'
import { stackFrom } from '../cells/formula-results'
import type { Worksheet } from '../worksheet'

/**
 * Returns the first row in which one of the cells is a total of cells above it, beginning with `firstRow`. Undefined if
 * there is none.
 */
export function findTotalRow(sheet: Worksheet, cells: CellRectangle, firstRow: number): number | undefined {
  return sheet.visitExistingCells(cells, cell => (isTotal(cell, readAbove(cell, firstRow)) ? cell.row : undefined))
}

/** Whether the cell only adds up cells above it, without any other calculation. */
export const isSumOfCellsAbove = (cell: CellAccess): boolean =>
  isPlainSum(cell, isSumOrSubtotal) && isTotal(cell, readAbove(cell, 0))

export const isSumOrSubtotal = (entry: StackEntry): boolean => isSumFunction(entry) || isSubtotal(entry)

/**
 * Whether a cell that reads these cells of its column is a total. It reads several rows, or is the sum of a list with a
 * single row. In a balance, the cell above is added to one of another column.
 */
export function isTotal(cell: CellAccess, read: readonly CellRectangle[]): boolean {
  if (countRows(read) !== 1) return read.length > 0
  const isSum = isPlainSum(cell, isSumOrSubtotal) && cell.formula!.stack.some(isSumOrSubtotal)
  return isSum && referencesOf(cell).length === 1
}

const countRows = (ranges: readonly CellRectangle[]): number => ranges.reduce((sum, { height }) => sum + height, 0)

/** Returns the cells above itself that a formula reads in its own column, beginning with `firstRow`. */
export const readAbove = (cell: CellAccess, firstRow: number): readonly CellRectangle[] =>
  readInColumn(cell, firstRow, cell.row - 1)

/**
 * Whether the cell above or below has the same formula. Such formulas belong to the data, for example in a running
 * balance or with looked-up prices, and are no totals. Other formulas that read the same rows don't count as repeated if
 * they are all below these rows, for example numbers of the different answers in a list. `read` contains the cells that
 * the formula reads.
 */
function isRepeated(cell: CellAccess, read: readonly CellRectangle[]): boolean {
  const { sheet, row, column } = cell
  const looksUp = cell.formula?.stack.some(isLookup)
  const hasCopyBeside = ({ r1, r2 }: CellRectangle): boolean => {
    const beside = new CellRectangle(column, r1, column, r2)
    return visitFormulaCells(sheet, beside, (_formula, at) => isCopyOfCell(cell, at) || undefined) === true
  }
  return [row - 1, row + 1].some(other => {
    if (!isCopyOfCell(cell, other)) return false
    if (looksUp) return true
    const readThere = referencesOf(formulaCellAt(sheet, other, column))
    const isShared = (range: CellRectangle): boolean =>
      range.height > 1 &&
      range.r2 < Math.min(row, other) &&
      !hasCopyBeside(range) &&
      readThere.some(same => same.isEqual(range))
    return !read.some(isShared)
  })
}

/** Whether the entry is a function that finds cells, such as VLOOKUP, instead of calculating with all of them. */
const isLookup = (entry: StackEntry): boolean =>
  typeof entry === 'object' &&
  entry.type === OperandType.Function &&
  FunctionGroups.get('LookupAndReference')?.includes(entry.declaration) === true

/** Returns the cells in these rows that a formula reads in its own column, or none if the formula is repeated. */
export function readInColumn(cell: CellAccess, first: number, last: number): readonly CellRectangle[] {
  const { column } = cell
  if (first > last) return []
  const cells = new CellRectangle(column, first, column, last)
  const read = referencesOf(cell).flatMap(range => range.intersection(cells) ?? [])
  return read.length > 0 && isRepeated(cell, read) ? [] : read
}

/**
 * Returns the cells of several rows that a formula reads in other columns of `cells`, such as those of the group beside
 * it, or names that it counts. Returns none if the formula is repeated.
 */
export function readBeside(cell: CellAccess, cells: CellRectangle): readonly CellRectangle[] {
  const { column } = cell
  const read = referencesOf(cell)
    .flatMap(range => range.intersection(cells) ?? [])
    .filter(({ c1, c2, height }) => height > 1 && (column < c1 || c2 < column))
  return read.length > 0 && isRepeated(cell, read) ? [] : read
}

/** A formula with the cell in which it is calculated. */
export type FormulaCell = Pick<CellAccess, 'formula' | 'sheet' | 'row' | 'column'>

export function formulaCellAt(sheet: Worksheet, row: number, column: number): FormulaCell {
  return { formula: formulaAt(sheet, row, column), sheet, row, column }
}

/** Returns the cells on the same sheet that the formula of a cell reads. */
export function referencesOf({ formula, sheet, row, column }: FormulaCell): readonly CellRectangle[] {
  return formula ? stackFrom(formula, row, column).flatMap(entry => cellsOf(entry, { sheet, row, column })) : []
}

/** Returns the cells on the same sheet to which an entry of a formula refers. */
export function cellsOf(
  entry: StackEntry,
  { sheet, row, column }: Omit<FormulaCell, 'formula'>,
): readonly CellRectangle[] {
  const isName = typeof entry === 'object' && 'resolveToArea' in entry
  const found = isName ? entry.resolveToArea(new CellRectangle(column, row)) : entry
  return isCellReference(found) && found.sheet === sheet ? [found.range] : []
}

/** Whether the cell has the same formula as the one in another row of its column, as if one had been copied. */
export function isCopyOfCell({ formula, sheet, row, column }: FormulaCell, otherRow: number): boolean {
  const other = formulaAt(sheet, otherRow, column)
  if (!other || !formula) return false
  if (other === formula) return true
  const copy = copyCellFormula({ formula: other, row: otherRow, column }, { sheet, row, column })
  const ownFormula = copyCellFormula({ formula, row, column }, { sheet, row, column })
  return copy?.text === ownFormula?.text
}

/** Whether a formula only has sums. `isSum` decides which functions count as one. */
export const isPlainSum = ({ formula }: CellAccess, isSum = isSumFunction): boolean =>
  formula?.stack.every(entry => {
    const type = typeof entry === 'number' ? undefined : entry.type
    return isSum(entry) || (type !== OperandType.Function && type !== OperandType.Operator)
  }) === true
