/** Data sets as arguments: areas and arrays taken whole. */
import { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue } from '../../error-value'
import { isArea, isCell, isReference, toMatrix } from '../../function-arguments'
import { type Matrix, OperandType } from '../../operand-types'
import { emptyOperand } from '../../value-operands'
import type { Taking } from '../scalar-function'

/** A number is an array with one element; a text or a truth value is the value error, and nothing the div error. */
export const dataArray: Taking<ArrayValue> = {
  kind: 'array',
  take(argument) {
    if (argument.type === OperandType.Array) return withoutFiller(argument)
    if (argument.type === OperandType.Error) return argument
    if (isArea(argument)) return argument.toArrayValue()
    if (isCell(argument)) return new ArrayValue([[argument.getValue()]])
    if (argument.type === OperandType.Number) return new ArrayValue([[argument]])
    return errorValue(argument.type === OperandType.Empty ? 'div' : 'value')
  },
}

/**
 * An array calculated from whole columns has values as far as the sheet's cells go. What stands for all positions behind them
 * becomes empty, or it would count as one more value.
 */
export function withoutFiller(data: ArrayValue): ArrayValue {
  const { rowCount, columnCount } = data
  const stored = data.getMatrix()
  const isNarrower = stored[0]!.length < columnCount
  if (stored.length === rowCount && !isNarrower) return data
  const rows = stored.map(row => (isNarrower ? [...row, emptyOperand] : row))
  if (rows.length < rowCount) rows.push(rows[0]!.map(() => emptyOperand))
  return new ArrayValue(rows, rowCount, columnCount)
}

/** An area, an array or a cell; any other value is the div error. */
export const wholeMatrix: Taking<Matrix> = {
  kind: 'array',
  take(argument, _place, leavesOut) {
    if (argument.type === OperandType.Error) return argument
    const isWhole = isReference(argument) || argument.type === OperandType.Array
    return isWhole ? toMatrix(argument, leavesOut) : errorValue('div')
  },
}

/** The numbers in the array, row by row. */
export function numbersOf(data: ArrayValue): number[] {
  const numbers: number[] = []
  data.visitElements(element => {
    if (element.type === OperandType.Number) numbers.push(element.value)
  })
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
