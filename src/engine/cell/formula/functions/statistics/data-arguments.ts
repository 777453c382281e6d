/** Data sets as arguments: areas and arrays taken whole. */
import { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue } from '../../error-value'
import { isArea, isCell, isReference } from '../../function-arguments'
import { OperandType } from '../../operand-types'
import { AreaOperand } from '../../reference-operands'
import { emptyOperand, type ValueOperand } from '../../value-operands'
import { visitAreaValues } from '../area-values'
import { RangeCache } from '../range-cache'
import type { Taking } from '../scalar-function'
import { sortNumbers } from '../../../../common/base/statistics/percentiles'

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

const rankedLists = new RangeCache<ArrayLike<number> | ErrorValue>()

/**
 * The numbers and truth values of an area, an array or a cell in ascending order, or the first error there; any other value is the
 * div error.
 */
export const rankedNumbers: Taking<ArrayLike<number>> = {
  kind: 'array',
  take(argument, _place, leavesOut) {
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
    // Of several sheets, the first counts.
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
      if (value.type === OperandType.Bool) numbers.push(Number(value.value))
      return value.type === OperandType.Error ? value : undefined
    },
  )
  return error ?? sortNumbers(numbers)
}

/** The numbers in the array, row by row. */
export function numbersOf(data: ArrayValue): number[] {
  const numbers: number[] = []
  data.visitElements(element => {
    if (element.type === OperandType.Number) numbers.push(element.value)
  })
  return numbers
}
