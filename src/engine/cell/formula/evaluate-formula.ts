/** Calculates a parsed formula from its stack. */
import { callFunction } from './array-helpers'
import { unfinished, withBudget } from './calculation-budget'
import { errorValue } from './error-value'
import type { FormulaPlace, FunctionDeclaration } from './formula-function'
import { type Operand, OperandType, type StackEntry } from './operand-types'
import { emptyOperand } from './value-operands'

/**
 * Calculates a formula. The result is a single value, a reference or an array. A list of references gives the error
 * "#VALUE!".
 */
export function evaluateStack(stack: readonly StackEntry[], place: FormulaPlace): Operand {
  const values = evaluateList(stack, place)
  return values.length === 1 ? values[0]! : errorValue('value')
}

/**
 * Calculates a formula whose result can be a list of references. A formula that takes too long gives the error
 * `unfinished`.
 */
export function evaluateList(stack: readonly StackEntry[], place: FormulaPlace): readonly Operand[] {
  return withBudget(() => evaluateEntries(stack, place), [unfinished])
}

function evaluateEntries(stack: readonly StackEntry[], place: FormulaPlace): readonly Operand[] {
  const operands: Operand[] = []
  /** Start and end index in `operands` of each name that gave several references. */
  const lists: (readonly [start: number, end: number])[] = []
  let argumentCount = 0
  /** Number of nested arguments that are calculated as in an array formula. */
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
        const { declaration } = entry
        let count = argumentCount
        if (lists.length > 0) count = joinLists(operands, lists, argumentCount, takesMany(declaration))
        const args = operands.splice(operands.length - count, count)
        operands.push(callFunction(declaration, args, current))
        break
      }
      case OperandType.Operator: {
        if (lists.length > 0) joinLists(operands, lists, entry.argumentCount)
        const right = operands.pop()!
        operands.push(entry.evaluate(entry.argumentCount === 1 ? [right] : [operands.pop()!, right], current))
        break
      }
      case OperandType.Name:
      case OperandType.Name3D: {
        const found = entry.resolveToList(place.cell)
        if (found.length > 1) lists.push([operands.length, operands.length + found.length])
        operands.push(...found)
        break
      }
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
        // If only a part of a formula is calculated, the arguments before this one can be missing.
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

/** Whether the function accepts any number of whole arrays, so that one argument can be replaced by several. */
function takesMany({ argumentKinds, maxArguments }: FunctionDeclaration): boolean {
  return maxArguments > 200 && argumentKinds?.length === 1 && argumentKinds[0] === 'array'
}

/**
 * Replaces each name with several references among the last arguments: by its references if `areManyTaken` is true,
 * otherwise by the error "#VALUE!". Returns the new number of arguments.
 */
function joinLists(
  operands: Operand[],
  lists: (readonly [start: number, end: number])[],
  argumentCount: number,
  areManyTaken = false,
): number {
  const args: Operand[][] = []
  for (let i = 0; i < argumentCount; i++) {
    const [start = 0, end] = lists.at(-1) ?? []
    const isList = end === operands.length
    if (isList) lists.pop()
    args.unshift(operands.splice(isList ? start : -1))
  }
  const joined = args.flatMap(each => (each.length > 1 && !areManyTaken ? errorValue('value') : each))
  operands.push(...joined)
  return joined.length
}
