/** How an operand gives the values that an operator or a function asks for. */
import type { CellRectangle } from '../model/cell-rectangle'
import type { ArrayValue } from './array-value'
import { errorValue } from './error-value'
import type { FormulaPlace } from './formula-function'
import { type Operand, OperandType } from './operand-types'
import type { AreaOperand } from './reference-operands'
import type { ValueOperand } from './value-operands'

export function isArea(operand: Operand): operand is AreaOperand {
  return operand.type === OperandType.Area || operand.type === OperandType.Area3D
}

/** The value that counts in the formula's cell: of an area the one in its row or column, of an array the first. */
export function singleValue(operand: Operand, cell: CellRectangle): ValueOperand {
  switch (operand.type) {
    case OperandType.Cell:
    case OperandType.Cell3D:
      return operand.getValue()
    case OperandType.Area:
    case OperandType.Area3D:
      return operand.cross(cell)
    case OperandType.Array:
      return operand.getElement(0, 0) ?? errorValue('value')
    default:
      return operand
  }
}

/** Like `singleValue`, but an array stays whole, and so do the values of an area in an array formula. */
export function valueOrArray(operand: Operand, { cell, isArrayFormula }: FormulaPlace): ValueOperand | ArrayValue {
  if (operand.type === OperandType.Array) return operand
  return isArrayFormula && isArea(operand) ? operand.toArrayValue() : singleValue(operand, cell)
}
