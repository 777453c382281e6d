import {
  type ArgumentGate,
  type FunctionOperand,
  type MarkerEntry,
  OperandType,
  type OperatorOperand,
  type StackEntry,
} from './operand-types'

type Calculation = FunctionOperand | OperatorOperand
/** An entry with a value of its own. */
export type OperandEntry = Exclude<StackEntry, Calculation | MarkerEntry | ArgumentGate | number>

/**
 * Reads a parsed formula like its calculation does. `valueOf` converts an operand, and `combine` the values of a function
 * or an operator. Returns the last value, or undefined if the formula is empty.
 */
export function reduceStack<Value>(
  stack: readonly StackEntry[],
  valueOf: (operand: OperandEntry) => Value,
  combine: (entry: Calculation, values: readonly Value[]) => Value,
): Value | undefined {
  const values: Value[] = []
  let argumentCount = 0
  for (const entry of stack) {
    if (typeof entry === 'number') {
      argumentCount = entry
      continue
    }
    switch (entry.type) {
      case OperandType.Function:
        values.push(combine(entry, values.splice(values.length - argumentCount, argumentCount)))
        break
      case OperandType.Operator:
        values.push(combine(entry, values.splice(-entry.argumentCount)))
        break
      case OperandType.Parentheses:
      case OperandType.ArrayArgumentStart:
      case OperandType.ArrayArgumentEnd:
      case OperandType.ArgumentGate:
        break
      default:
        values.push(valueOf(entry))
    }
  }
  return values[0]
}
