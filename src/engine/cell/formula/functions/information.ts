import { errorValue, type FormulaErrorKind } from '../error-value'
import type { FormulaPlace } from '../formula-function'
import { singleValue } from '../function-arguments'
import { registerFunctions } from '../function-registry'
import { type Operand, OperandType } from '../operand-types'
import { NumberOperand, type ValueOperand } from '../value-operands'

/** The other kinds have no number. */
const errorNumbers: Readonly<Partial<Record<FormulaErrorKind, number>>> = {
  nil: 1,
  div: 2,
  value: 3,
  ref: 4,
  name: 5,
  num: 6,
  na: 7,
  getdata: 8,
}

function errorNumber(value: ValueOperand): ValueOperand {
  const number = value.type === OperandType.Error ? errorNumbers[value.kind] : undefined
  return number === undefined ? errorValue('na') : new NumberOperand(number)
}

function numberOf(value: ValueOperand): ValueOperand {
  if (value.type === OperandType.Number || value.type === OperandType.Error) return value
  return value.type === OperandType.Bool ? value.toNumber() : new NumberOperand(0)
}

/** An array keeps its shape; of an area the value in the formula's row or column counts. */
function onEachValue(convert: (value: ValueOperand) => ValueOperand) {
  return ([operand]: readonly Operand[], { cell }: FormulaPlace): Operand =>
    operand!.type === OperandType.Array ? operand!.map(convert) : convert(singleValue(operand!, cell))
}

registerFunctions('Information', [
  { name: 'ERROR.TYPE', minArguments: 1, maxArguments: 1, evaluate: onEachValue(errorNumber) },
  { name: 'N', minArguments: 1, maxArguments: 1, evaluate: onEachValue(numberOf) },
])
