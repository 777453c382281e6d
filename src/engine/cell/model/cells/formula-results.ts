// Calculation of a formula for one of its cells, and storage of the result.

import { ArrayValue } from '../../formula/array-value'
import { errorValue } from '../../formula/error-value'
import { evaluateStack } from '../../formula/evaluate-formula'
import { referenceFrom } from '../../formula/changes/group-references'
import { singleValue, valueOrArray } from '../../formula/function-arguments'
import { OperandType, type StackEntry } from '../../formula/operand-types'
import type { ParsedFormula } from '../../formula/parsed-formula'
import { replaceCells } from '../../formula/changes/reference-shift'
import type { ValueOperand } from '../../formula/value-operands'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { fitSpill } from './array-spill'
import type { Cell } from './cell'
import { CellValue, MaxCellTextLength } from './cell-value'

/**
 * Returns the entries of the formula as a cell reads them. The references of a shared formula are moved as in a copy.
 */
export function stackFrom(formula: ParsedFormula, row: number, column: number): readonly StackEntry[] {
  const { shared, stack } = formula
  if (!shared || (shared.base.r1 === row && shared.base.c1 === column)) return stack
  const seenFromCell = (range: CellRectangle) => referenceFrom(range, shared.base, row, column)
  return stack.map(entry => replaceCells(entry, seenFromCell))
}

/**
 * Calculates the formula for a cell: a single value or, for an array formula, all values. If a function throws an
 * exception, the result is a value error.
 */
export function calculateForCell(
  formula: ParsedFormula,
  sheet: Worksheet,
  row: number,
  column: number,
): ValueOperand | ArrayValue {
  const { array } = formula
  const isArrayFormula = array !== undefined
  const place = { cell: new CellRectangle(column, row), sheet, isArrayFormula, arrayRange: array?.range }
  try {
    const result = evaluateStack(stackFrom(formula, row, column), place)
    return isArrayFormula ? valueOrArray(result, place) : singleValue(result, place.cell)
  } catch {
    return errorValue('value')
  }
}

/**
 * Stores the result in the cell, or in all cells of an array formula that still have it. Returns the cells that were
 * gained or lost because the size of the result has changed.
 */
export function storeResult(
  formula: ParsedFormula,
  sheet: Worksheet,
  row: number,
  column: number,
  result: ValueOperand | ArrayValue,
): readonly CellRectangle[] {
  if (!formula.array) {
    sheet.visitCell(
      row,
      column,
      cell => cell && storeValue(cell, result.type === OperandType.Array ? errorValue('value') : result),
    )
    return []
  }
  const { wantedRange } = formula.array
  const values = wantedRange ? withoutEndlessRest(result) : result
  const { fits, resized } = wantedRange ? fitSpill(formula, sheet, values) : { fits: true, resized: [] }
  const { range } = formula.array
  const shown = fits ? values : errorValue('spill')
  sheet.visitExistingCells(range, (cell, r, c) => {
    if (cell.formula === formula) storeValue(cell, elementFor(shown, r - range.r1, c - range.c1))
  })
  return resized
}

/**
 * Cuts a result made from whole rows or columns after the last cell with contents, so that it doesn't fill a million
 * cells.
 */
function withoutEndlessRest(result: ValueOperand | ArrayValue): ValueOperand | ArrayValue {
  if (result.type !== OperandType.Array) return result
  const { rowCount, columnCount, storedRowCount, storedColumnCount } = result
  const isEndless = rowCount > lastSheetRow / 2 || columnCount > lastSheetColumn / 2
  const hasRest = storedRowCount < rowCount || storedColumnCount < columnCount
  return isEndless && hasRest ? new ArrayValue(result.getMatrix()) : result
}

/**
 * Returns the value for one cell of an array formula. A single row, column or value is repeated for the whole range.
 * Cells outside the array get the error "#N/A".
 */
function elementFor(result: ValueOperand | ArrayValue, row: number, column: number): ValueOperand {
  if (result.type !== OperandType.Array) return result
  const element = result.getElement(result.rowCount === 1 ? 0 : row, result.columnCount === 1 ? 0 : column)
  return element ?? errorValue('na')
}

function storeValue(cell: Cell, result: ValueOperand): void {
  const value = cellValueOf(result)
  if (!cell.value.isEqual(value)) cell.value = value
}

/** Converts a result to the value of a cell. An empty result becomes 0. */
function cellValueOf(result: ValueOperand): CellValue {
  switch (result.type) {
    case OperandType.Number:
      return Number.isFinite(result.value) ? CellValue.number(result.value) : CellValue.error(errorValue('num').value)
    case OperandType.String:
      return result.value.length <= MaxCellTextLength
        ? CellValue.text(result.value)
        : CellValue.error(errorValue('value').value)
    case OperandType.Bool:
      return CellValue.bool(result.value)
    case OperandType.Error:
      return CellValue.error(result.value)
    case OperandType.Empty:
      return CellValue.number(0)
  }
}
