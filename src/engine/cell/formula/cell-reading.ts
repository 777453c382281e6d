/** Reads the values of cells for references in formulas. */
import { CellRectangle } from '../model/cell-rectangle'
import { type CellAccess, CellValueType } from '../model/cells/cell-access'
import { isRowFiltered } from '../model/lines/filtered-rows'
import type { Worksheet } from '../model/worksheet'
import { errorValueOfText } from './error-value'
import { formulaSeams } from './formula-seams'
import { type Matrix, type MatrixOptions, OperandType } from './operand-types'
import { boolOperand, emptyOperand, NumberOperand, StringOperand, type ValueOperand } from './value-operands'

/** Returns the value of a cell. For a formula it is the up-to-date result. */
export function operandOfCell(cell: CellAccess | undefined): ValueOperand {
  if (cell === undefined) return emptyOperand
  if (cell.formula !== undefined) {
    const calculated = formulaSeams.valueOfFormulaCell(cell)
    if (calculated !== undefined) return calculated
  }
  switch (cell.valueType) {
    case CellValueType.Number:
      return new NumberOperand(cell.number ?? 0)
    case CellValueType.Bool:
      return boolOperand(cell.number !== 0)
    case CellValueType.String:
      return new StringOperand(cell.text ?? cell.runs?.map(({ text }) => text).join('') ?? '')
    case CellValueType.Error:
      return errorValueOfText(cell.text ?? '')
    case CellValueType.Empty:
      return emptyOperand
  }
}

/**
 * Returns the values of an area up to its last row and column with a value, without the cells that `options` exclude.
 */
export function readMatrix(sheet: Worksheet, range: CellRectangle, options: MatrixOptions = {}): Matrix {
  const { c1, r1 } = range
  const height = Math.min(range.r2 + 1, sheet.cellRowCount) - r1
  const width = Math.min(range.c2 + 1, sheet.cellColumnCount) - c1
  if (height <= 0 || width <= 0) return []
  const rows: (ValueOperand | undefined)[][] = []
  let filledWidth = 0
  sheet.visitExistingCells(new CellRectangle(c1, r1, c1 + width - 1, r1 + height - 1), (cell, row, column) => {
    const value = operandUnlessLeftOut(cell, options)
    if (value?.type === OperandType.Empty) return
    while (rows.length <= row - r1) rows.push(new Array<ValueOperand | undefined>(width).fill(emptyOperand))
    rows[row - r1]![column - c1] = value
    filledWidth = Math.max(filledWidth, column - c1 + 1)
  })
  return rows
    .filter((_row, index) => !isRowLeftOut(sheet, r1 + index, options))
    .map(row => row.slice(0, filledWidth).filter(element => element !== undefined))
}

/** Returns the values of all filled cells, row by row, without the cells that `options` exclude. */
export function readValues(
  sheet: Worksheet,
  range: CellRectangle,
  options: MatrixOptions = {},
): readonly ValueOperand[] {
  const values: ValueOperand[] = []
  sheet.visitExistingCells(range, (cell, row) => {
    if (isRowLeftOut(sheet, row, options)) return
    const value = operandUnlessLeftOut(cell, options)
    if (value !== undefined && value.type !== OperandType.Empty) values.push(value)
  })
  return values
}

export function isRowLeftOut(sheet: Worksheet, row: number, { skipHiddenRows }: MatrixOptions): boolean {
  if (skipHiddenRows === undefined) return false
  return skipHiddenRows === 'all' ? sheet.isRowHidden(row) : isRowFiltered(sheet, row)
}

/** Returns the value of a cell, or undefined if `options` exclude it. */
export function operandUnlessLeftOut(cell: CellAccess, options: MatrixOptions): ValueOperand | undefined {
  if (options.skipNestedSubtotals && cell.formula?.isSubtotal()) return undefined
  const value = operandOfCell(cell)
  return options.skipErrors && value.type === OperandType.Error ? undefined : value
}
