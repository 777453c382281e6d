/** Splits a parsed formula into its calls and their arguments. Each argument can be calculated separately. */
import { OperandType, type StackEntry } from '../operand-types'

export type StackPart = readonly StackEntry[]

export interface CallParts {
  readonly name: string
  /** Index of the call's first entry in the stack. */
  readonly start: number
  readonly args: readonly StackPart[]
}

/** Returns the call whose function is at the index, or undefined for any other entry. */
export function callAt(stack: StackPart, index: number): CallParts | undefined {
  const head = stack[index]
  const count = stack[index - 1]
  if (typeof head !== 'object' || head.type !== OperandType.Function || typeof count !== 'number') return undefined
  const args: StackPart[] = []
  let end = index - 1
  for (let i = 0; i < count; i++) {
    const start = findStart(stack, end)
    args.unshift(stack.slice(start, end))
    end = start
  }
  return { name: head.declaration.name, start: end, args }
}

/** Returns the start of the operand that ends before `end`, including all entries from which it is calculated. */
function findStart(stack: StackPart, end: number): number {
  let missing = 1
  let openMarkers = 0
  let at = end
  while (missing > 0 || openMarkers > 0) {
    const entry = stack[--at]!
    // The entry before a function is the number of its arguments.
    if (typeof entry === 'number') missing += entry - 1
    else if (entry.type === OperandType.Function) continue
    else if (entry.type === OperandType.Operator) missing += entry.argumentCount - 1
    else if (entry.type === OperandType.ArrayArgumentEnd) openMarkers++
    else if (entry.type === OperandType.ArrayArgumentStart) openMarkers--
    else if (entry.type !== OperandType.Parentheses && entry.type !== OperandType.ArgumentGate) missing--
  }
  return isGate(stack[at - 1]) ? at - 1 : at
}

function isGate(entry: StackEntry | undefined): boolean {
  return typeof entry === 'object' && entry.type === OperandType.ArgumentGate
}
