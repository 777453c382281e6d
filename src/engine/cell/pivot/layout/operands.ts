/** Converts cell values to operands of pivot table formulas, and results back to cell values. */
import { errorValue, errorValueOfText } from '../../formula/error-value'
import { singleValue } from '../../formula/function-arguments'
import { type Operand, OperandType } from '../../formula/operand-types'
import {
  boolOperand,
  emptyOperand,
  NumberOperand,
  StringOperand,
  type ValueOperand,
} from '../../formula/value-operands'
import { CellRectangle } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import { CellValue, emptyValue } from '../../model/cells/cell-value'

/**
 * Booleans are told apart by `number`, so 0 gives false and any other number gives true. A type
 * that isn't named here falls through to a string, with an empty text if it has none.
 */
export function operandOf({ type, number = 0, text = '' }: CellValue): ValueOperand {
  if (type === CellValueType.Number) return new NumberOperand(number)
  if (type === CellValueType.Bool) return boolOperand(number !== 0)
  if (type === CellValueType.Error) return errorValueOfText(text)
  return type === CellValueType.Empty ? emptyOperand : new StringOperand(text)
}

/**
 * Position handed to `singleValue`, because a pivot table formula isn't evaluated in a cell of its
 * own.
 */
const firstCell = new CellRectangle(0, 0)

export function valueOfOperand(operand: Operand): CellValue {
  const result = singleValue(operand, firstCell)
  switch (result.type) {
    case OperandType.Number:
      // Infinite and NaN results become the `num` error here. `Measures.result` sends nested
      // formulas through this function too, so an outer formula receives that error instead of a
      // non-finite number.
      return Number.isFinite(result.value) ? CellValue.number(result.value) : CellValue.error(errorValue('num').value)
    case OperandType.String:
      return CellValue.text(result.value)
    case OperandType.Bool:
      return CellValue.bool(result.value)
    case OperandType.Error:
      return CellValue.error(result.value)
    case OperandType.Empty:
      return emptyValue
  }
}
