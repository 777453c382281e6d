/** Calculates a formula out of its output stack. */
import { callFunction } from './array-helpers'
import { errorValue } from './error-value'
import type { FormulaPlace } from './formula-function'
import { type Operand, OperandType, type StackEntry } from './operand-types'
import { emptyOperand } from './value-operands'

/** The formula's value: a single one, a reference, or an array. A list of references has none. */
export function evaluateStack(stack: readonly StackEntry[], place: FormulaPlace): Operand {
  const values = evaluateList(stack, place)
  return values.length === 1 ? values[0]! : errorValue('value')
}

/** The values of a formula that may be a list of references. */
export function evaluateList(stack: readonly StackEntry[], place: FormulaPlace): readonly Operand[] {
  const operands: Operand[] = []
  let argumentCount = 0
  /** How many arguments, one inside the other, are calculated as in an array formula. */
  let arrayDepth = 0
  let current = place
  for (let i = 0; i < stack.length; i++) {
    const entry = stack[i]!
    if (typeof entry === 'number') {
      argumentCount = entry
      continue
    }
    switch (entry.type) {
      case OperandType.Function: {
        const args = operands.splice(operands.length - argumentCount, argumentCount)
        operands.push(callFunction(entry.declaration, args, current))
        break
      }
      case OperandType.Operator: {
        const right = operands.pop()!
        operands.push(entry.evaluate(entry.argumentCount === 1 ? [right] : [operands.pop()!, right], current))
        break
      }
      case OperandType.Name:
      case OperandType.Name3D:
      case OperandType.Table:
      case OperandType.Unbound:
        operands.push(entry.resolveToArea(place.cell))
        break
      case OperandType.ArrayArgumentStart:
        if (++arrayDepth === 1 && !place.isArrayFormula) current = { ...place, isArrayFormula: true }
        break
      case OperandType.ArrayArgumentEnd:
        if (--arrayDepth === 0) current = place
        break
      case OperandType.ArgumentGate: {
        const { declaration, index, length } = entry
        // A part of a formula may begin with the gate, without the arguments in front.
        if (operands.length < index || declaration.needsNextArgument!(operands.slice(-index), current)) break
        operands.push(emptyOperand)
        i += length
        break
      }
      case OperandType.Parentheses:
        break
      default:
        operands.push(entry)
    }
  }
  return operands
}
