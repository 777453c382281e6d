/** Reads data sets from arguments, which are areas and arrays that are read as a whole. */
import { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue } from '../../error-value'
import { isArea, isCell, isReference } from '../../function-arguments'
import { OperandType } from '../../operand-types'
import { AreaOperand } from '../../reference-operands'
import { emptyOperand, missingBranch, type ValueOperand } from '../../value-operands'
import { visitAreaValues } from '../area-values'
import { RangeCache } from '../range-cache'
import type { ArgumentReader } from '../scalar-function'
import { sortNumbers } from '../../../../common/base/statistics/percentiles'

/**
 * Reads an argument as an array. A number becomes an array of one element. A text or boolean gives the #VALUE! error,
 * and an empty argument gives the #DIV/0! error.
 */
export const dataArray: ArgumentReader<ArrayValue> = {
  kind: 'array',
  read(argument) {
    if (argument.type === OperandType.Array) return withoutFiller(argument)
    if (argument.type === OperandType.Error) return argument
    if (isArea(argument)) return argument.toArrayValue()
    if (isCell(argument)) return new ArrayValue([[argument.getValue()]])
    if (argument.type === OperandType.Number) return new ArrayValue([[argument]])
    return errorValue(argument.type === OperandType.Empty ? 'div' : 'value')
  },
}

/**
 * Replaces the rows and columns that only repeat the last stored ones with empty elements. An array from whole columns
 * has values only as far as the sheet's cells go, and a repeated element would count as one more value.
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

const rankedLists = new RangeCache<ArrayLike<number> | ErrorValue>()

/**
 * Reads the numbers and booleans of an area, an array or a cell in ascending order, or the first error among them.
 * Elements that IF left out, because it has no third argument, are ignored. Any other argument gives the #DIV/0! error.
 */
export const rankedNumbers: ArgumentReader<ArrayLike<number>> = {
  kind: 'array',
  read(argument, _place, leavesOut) {
    if (argument.type === OperandType.Error) return argument
    if (argument.type === OperandType.Array) {
      return collectRanked((number, other) => {
        for (const element of argument.getMatrix().flat()) {
          const error = element.type === OperandType.Number ? number(element.value) : other(element)
          if (error) return error
        }
        return undefined
      })
    }
    if (!isReference(argument)) return errorValue('div')
    // Only the first sheet of an area over several sheets is used.
    const area = new AreaOperand(argument.range, argument.sheet)
    const read = () => collectRanked((number, other) => visitAreaValues(area, { number, other }, leavesOut))
    return leavesOut ? read() : rankedLists.get(area, read)
  },
}

function collectRanked(
  visit: (
    number: (value: number) => undefined,
    other: (value: ValueOperand) => ErrorValue | undefined,
  ) => ErrorValue | undefined,
): ArrayLike<number> | ErrorValue {
  const numbers: number[] = []
  const error = visit(
    value => void numbers.push(value),
    value => {
      if (value.type === OperandType.Bool && value !== missingBranch) numbers.push(Number(value.value))
      return value.type === OperandType.Error ? value : undefined
    },
  )
  return error ?? sortNumbers(numbers)
}

/** Returns the numbers in the array, row by row. */
export function numbersOf(data: ArrayValue): number[] {
  const numbers: number[] = []
  data.visitElements(element => {
    if (element.type === OperandType.Number) numbers.push(element.value)
  })
  return numbers
}
