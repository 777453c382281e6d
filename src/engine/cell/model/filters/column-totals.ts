/** Finds out which cells of a list a formula reads, and whether it is the total of its column. */
import { readReference } from '../../formula/changes/reference-shift'
import { FunctionGroups } from '../../formula/function-registry'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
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

export const isSumOrSubtotal = (entry: StackEntry): boolean => isSumFunction(entry) || isSubtotal(entry)

/**
 * Whether a cell that reads these cells is a total. It reads several rows, or is the sum of a list with a single row.
 * In a balance, the cell above is added to one of another column.
 */
export function isTotal(cell: FormulaCell, read: readonly CellRectangle[]): boolean {
  if (countRows(read) !== 1) return read.length > 0
  return isPlainSum(cell) && referencesOf(cell).length === 1
}

const countRows = (ranges: readonly CellRectangle[]): number => ranges.reduce((sum, { height }) => sum + height, 0)

/** Returns the cells above itself that a formula reads in its own column, beginning with `firstRow`. */
export function readAbove(cell: FormulaCell, firstRow: number): readonly CellRectangle[] {
  const { row, column } = cell
  return firstRow < row ? readFrom(cell, new CellRectangle(column, firstRow, column, row - 1)).added : []
}

interface ReadCells {
  /** Cells that a total reads. */
  readonly added: readonly CellRectangle[]
  /** Cells with which all rows of a list calculate, such as a row of highest points or a table of prices. */
  readonly constants: readonly CellRectangle[]
}

/**
 * Returns what a formula reads in some cells, without those that are only in its own row. Copies of a formula directly
 * below each other belong to the data of a list, such as a running balance. What all of them read in the same place is a
 * constant, or is added up, for example to count the different answers above them. Cells that have copies beside them
 * are neither, such as those that a column of ranks reads.
 */
export function readFrom(cell: FormulaCell, cells: CellRectangle): ReadCells {
  const { row } = cell
  const inside = (ranges: readonly CellRectangle[]): readonly CellRectangle[] =>
    ranges.flatMap(range => range.intersection(cells) ?? [])
  const read = referencesOf(cell).filter(range => range.intersects(cells) && (range.r1 < row || row < range.r2))
  const isCopied = read.length > 0 && [row - 1, row + 1].some(other => isCopyOfCell(cell, other))
  if (!isCopied) return { added: inside(read), constants: [] }
  const shared = inside(read.filter(range => isFixed(range) && !hasCopyBeside(cell, range)))
  const looksUp = cell.formula?.stack.some(isLookup)
  const isConstant = (range: CellRectangle): boolean => looksUp || range.height === 1
  return { added: shared.filter(range => !isConstant(range)), constants: shared.filter(isConstant) }
}

const fixedRows = AbsoluteEdge.R1 | AbsoluteEdge.R2

/** Whether copies of a formula in other rows read the same cells. */
const isFixed = ({ absolute }: CellRectangle): boolean => (absolute & fixedRows) === fixedRows

/** Whether a formula has a copy in these rows of its column. */
function hasCopyBeside(cell: FormulaCell, { r1, r2 }: CellRectangle): boolean {
  const beside = new CellRectangle(cell.column, r1, cell.column, r2)
  return visitFormulaCells(cell.sheet, beside, (_formula, row) => isCopyOfCell(cell, row) || undefined) === true
}

/** Whether the entry is a function that finds cells, such as VLOOKUP, instead of calculating with all of them. */
const isLookup = (entry: StackEntry): boolean =>
  typeof entry === 'object' &&
  entry.type === OperandType.Function &&
  FunctionGroups.get('LookupAndReference')?.includes(entry.declaration) === true

export function hasNumbers(sheet: Worksheet, cells: CellRectangle): boolean {
  return sheet.visitExistingByColumn(cells, cell => cell.valueType === CellValueType.Number || undefined) === true
}

/** A formula with the cell in which it is calculated. */
export type FormulaCell = Pick<CellAccess, 'formula' | 'sheet' | 'row' | 'column'>

export function formulaCellAt(sheet: Worksheet, row: number, column: number): FormulaCell {
  return { formula: formulaAt(sheet, row, column), sheet, row, column }
}

/** Returns the cells on the same sheet that the formula of a cell reads. */
export function referencesOf({ formula, sheet, row, column }: FormulaCell): readonly CellRectangle[] {
  const cell = new CellRectangle(column, row)
  return formula ? stackFrom(formula, row, column).flatMap(entry => cellsOf(entry, sheet, cell)) : []
}

/** Returns the cells of the sheet that an entry reads in a formula of `cell`. */
export function cellsOf(entry: StackEntry, sheet: Worksheet, cell: CellRectangle): readonly CellRectangle[] {
  const read = readReference(entry, cell)
  return read?.sheet === sheet ? [read.range] : []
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

/** Whether a formula adds up cells and calculates nothing else. */
export function isPlainSum({ formula }: Pick<CellAccess, 'formula'>): boolean {
  const calculations = formula?.stack.filter(entry => {
    return typeof entry === 'object' && (entry.type === OperandType.Function || entry.type === OperandType.Operator)
  })
  return calculations !== undefined && calculations.length > 0 && calculations.every(isSumOrSubtotal)
}
