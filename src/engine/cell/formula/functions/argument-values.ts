/** The values of functions that take any number of values, areas and arrays. */
import { isArea, isCell } from '../function-arguments'
import { type MatrixOptions, type Operand, OperandType } from '../operand-types'
import { NumberOperand, type ValueOperand } from '../value-operands'
import { visitAreaValues } from './area-values'

/** Where a value stands: functions pass over texts and truth values in cells and arrays that they take as an argument. */
export type ValueSource = 'area' | 'cell' | 'array' | 'argument'

/**
 * Visits the values of all arguments in their order. Empty cells are left out, empty arguments and elements are not. A result
 * ends the walk.
 */
export function visitArguments<Result>(
  args: readonly Operand[],
  visit: (value: ValueOperand, source: ValueSource) => Result | undefined,
  leavesOut?: MatrixOptions,
): Result | undefined {
  for (const argument of args) {
    const result = visitArgument(argument, visit, leavesOut)
    if (result !== undefined) return result
  }
  return undefined
}

function visitArgument<Result>(
  argument: Operand,
  visit: (value: ValueOperand, source: ValueSource) => Result | undefined,
  leavesOut: MatrixOptions | undefined,
): Result | undefined {
  if (argument.type === OperandType.Array) {
    return argument.visitElements(element =>
      leavesOut?.skipErrors && element.type === OperandType.Error ? undefined : visit(element, 'array'),
    )
  }
  if (!isArea(argument) && !isCell(argument)) return visit(argument, 'argument')
  const source = isArea(argument) ? 'area' : 'cell'
  return visitAreaValues(
    argument,
    { number: value => visit(new NumberOperand(value), source), other: value => visit(value, source) },
    leavesOut,
  )
}

/** Any number of arguments, each taken whole. */
export const manyValues = { minArguments: 1, maxArguments: 255, argumentKinds: ['array'] } as const
