/** Data sets as arguments: areas and arrays taken whole. */
import { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue } from '../../error-value'
import { isArea, isCell, toMatrix } from '../../function-arguments'
import { type Matrix, type MatrixOptions, type Operand, OperandType } from '../../operand-types'
import type { Taking } from '../scalar-function'

/** A number is one row with one element; a text or a truth value is the value error. */
export const dataMatrix: Taking<Matrix> = {
  kind: 'array',
  take(argument, _place, leavesOut) {
    if (argument.type === OperandType.String || argument.type === OperandType.Bool) return errorValue('value')
    return argument.type === OperandType.Empty ? errorValue('div') : takeWhole(argument, leavesOut)
  },
}

/** Like `dataMatrix`, with its size also where the sheet ends before the area does. */
export const dataArray: Taking<ArrayValue> = {
  kind: 'array',
  take(argument, place) {
    if (argument.type === OperandType.Array) return argument
    if (isArea(argument)) return argument.toArrayValue()
    const taken = dataMatrix.take(argument, place)
    return Array.isArray(taken) ? new ArrayValue(taken) : (taken as ErrorValue)
  },
}

/** An area, an array or a cell; any other value is the div error. */
export const wholeMatrix: Taking<Matrix> = {
  kind: 'array',
  take: (argument, _place, leavesOut) =>
    isArea(argument) || isCell(argument) || argument.type === OperandType.Array || argument.type === OperandType.Error
      ? takeWhole(argument, leavesOut)
      : errorValue('div'),
}

function takeWhole(argument: Operand, leavesOut: MatrixOptions | undefined): Matrix | ErrorValue {
  return argument.type === OperandType.Error ? argument : toMatrix(argument, leavesOut)
}

/** The numbers in the matrix, row by row. */
export function numbersOf(matrix: Matrix): number[] {
  const numbers: number[] = []
  for (const row of matrix)
    for (const element of row) if (element.type === OperandType.Number) numbers.push(element.value)
  return numbers
}

/** The numbers and truth values, row by row, or the first error. */
export function rankedNumbers(matrix: Matrix): number[] | ErrorValue {
  const numbers: number[] = []
  for (const row of matrix) {
    for (const element of row) {
      if (element.type === OperandType.Error) return element
      if (element.type === OperandType.Number || element.type === OperandType.Bool) numbers.push(Number(element.value))
    }
  }
  return numbers
}
