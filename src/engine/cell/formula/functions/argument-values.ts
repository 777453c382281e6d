/** Argument values of functions that take any number of values, areas and arrays. */
import { isArea, isCell, isReference } from '../function-arguments'
import { type MatrixOptions, type Operand, OperandType } from '../operand-types'
import { type ErrorValue, errorValue } from '../error-value'
import { NumberOperand, type ValueOperand } from '../value-operands'
import { visitAreaValues } from './area-values'

/** Where a value comes from. Functions ignore texts and booleans in the cells and arrays of their arguments. */
export type ValueSource = 'area' | 'cell' | 'array' | 'argument'

/**
 * Visits the values of all arguments in order. Empty cells are skipped, but empty arguments and array elements are not.
 * `count` is the number of array elements that the value represents. A returned result ends the visit.
 */
export function visitArguments<Result>(
  args: readonly Operand[],
  visit: (value: ValueOperand, source: ValueSource, count: number) => Result | undefined,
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
  visit: (value: ValueOperand, source: ValueSource, count: number) => Result | undefined,
  leavesOut: MatrixOptions | undefined,
): Result | undefined {
  if (argument.type === OperandType.Array) {
    return argument.visitElements((element, count) =>
      leavesOut?.skipErrors && element.type === OperandType.Error ? undefined : visit(element, 'array', count),
    )
  }
  if (!isArea(argument) && !isCell(argument)) return visit(argument, 'argument', 1)
  const source = isArea(argument) ? 'area' : 'cell'
  return visitAreaValues(
    argument,
    { number: value => visit(new NumberOperand(value), source, 1), other: value => visit(value, source, 1) },
    leavesOut,
  )
}

/** Converts a value that is not a number. If it returns undefined, the value is skipped. An error ends the visit. */
export type ConvertOther = (value: ValueOperand, source: ValueSource) => number | ErrorValue | undefined

/** Visits all numbers of the arguments. Numbers in areas are read without creating an object for each. */
export function visitNumbers(
  args: readonly Operand[],
  visit: (value: number, count: number) => void,
  convertOther: ConvertOther,
  leavesOut?: MatrixOptions,
): ErrorValue | undefined {
  const visitOther = (value: ValueOperand, source: ValueSource, count: number): ErrorValue | undefined => {
    const result = value.type === OperandType.Number ? value.value : convertOther(value, source)
    if (typeof result !== 'number') return result
    visit(result, count)
    return undefined
  }
  for (const argument of args) {
    const source = isArea(argument) ? 'area' : 'cell'
    const error = isReference(argument)
      ? visitAreaValues<ErrorValue>(
          argument,
          {
            number(value) {
              visit(value, 1)
            },
            other: value => visitOther(value, source, 1),
          },
          leavesOut,
        )
      : visitArgument(argument, visitOther, leavesOut)
    if (error) return error
  }
  return undefined
}

/**
 * Largest number of equal array elements that are listed one by one. If there are more, the result is the #VALUE!
 * error.
 */
const maximumRepeated = 2 ** 22

/** Returns all numbers of the arguments, or an error. */
export function listNumbers(
  args: readonly Operand[],
  convertOther: ConvertOther,
  leavesOut?: MatrixOptions,
): number[] | ErrorValue {
  const numbers: number[] = []
  let isTooLong = false
  const add = (value: number, count: number): void => {
    isTooLong ||= count > maximumRepeated
    for (let i = 0; i < count && !isTooLong; i++) numbers.push(value)
  }
  const error = visitNumbers(args, add, convertOther, leavesOut)
  return error ?? (isTooLong ? errorValue('value') : numbers)
}

export function numberOfValue(value: ValueOperand): number | ErrorValue {
  const number = value.toNumber()
  return number.type === OperandType.Error ? number : number.value
}

/** Uses texts and booleans only if they are arguments themselves. Every error becomes the result. */
export const onlyArguments: ConvertOther = (value, source) =>
  source === 'argument' || value.type === OperandType.Error ? numberOfValue(value) : undefined

/** Argument settings of functions that take any number of arguments and get each of them whole. */
export const manyValues = { minArguments: 1, maxArguments: 255, argumentKinds: ['array'] } as const
