/** Percentiles, quartiles, ranks and the k-th values of lists. */
import { ArrayValue } from '../../array-value'
import type { ErrorValue, FormulaErrorKind } from '../../error-value'
import type { FunctionDeclaration } from '../../formula-function'
import { registerFunctions } from '../../function-registry'
import type { Matrix } from '../../operand-types'
import { NumberOperand } from '../../value-operands'
import { listNumbers, manyValues, onlyArguments } from '../argument-values'
import { type FunctionOptions, number, numberOrError, optional, scalarFunction } from '../scalar-function'
import { dataArray, numbersOf, rankedNumbers, wholeMatrix } from './data-arguments'
import { medianOf, percentileExclusive, percentileInclusive, percentRankCore, rankOf } from './order-statistics'

type Kernel = (numbers: readonly number[], argument: number) => number | FormulaErrorKind

/** A function of a list and one number. */
function listAndNumber(name: string, compute: Kernel, options?: FunctionOptions): FunctionDeclaration {
  return scalarFunction(
    name,
    [wholeMatrix, number],
    (data, argument) => ranked(data, list => compute(list, argument)),
    options,
  )
}

function ranked(
  data: Matrix,
  compute: (numbers: readonly number[]) => number | FormulaErrorKind,
): NumberOperand | ErrorValue {
  const numbers = rankedNumbers(data)
  return Array.isArray(numbers) ? numberOrError(compute(numbers)) : numbers
}

function quartile(percentile: Kernel, isUsable: (quarter: number) => boolean): Kernel {
  return (numbers, argument) => {
    const quarter = Math.floor(argument)
    if (numbers.length === 0) return 'na'
    if (!isUsable(quarter)) return 'num'
    if (numbers.length === 1) return numbers[0]!
    return quarter === 2 ? medianOf(numbers) : percentile(numbers, quarter / 4)
  }
}

/** The k-th number of the list in an order. */
function kthValue(compare: (a: number, b: number) => number): Kernel {
  return (numbers, argument) => {
    const k = Math.trunc(argument)
    return k <= 0 || k > numbers.length ? 'na' : Float64Array.from(numbers).sort(compare)[k - 1]!
  }
}

function rank(name: string, isAveraged: boolean, options?: FunctionOptions): FunctionDeclaration {
  return scalarFunction(
    name,
    [number, wholeMatrix, optional(number, 0)],
    (value, data, order) => ranked(data, numbers => rankOf(value, numbers, order, isAveraged) ?? 'value'),
    options,
  )
}

function percentRank(name: string, isInclusive: boolean, options?: FunctionOptions): FunctionDeclaration {
  return scalarFunction(
    name,
    [wholeMatrix, number, optional(number, 3)],
    (data, x, significance) => ranked(data, numbers => percentRankCore(numbers, x, significance, isInclusive)),
    options,
  )
}

/** How many numbers lie up to each limit, and one more for those above all. */
function frequency(data: ArrayValue, limits: ArrayValue): ArrayValue {
  const bounds = numbersOf(limits)
  const order = [...bounds.keys()].sort((a, b) => bounds[a]! - bounds[b]! || a - b)
  const counts = new Array<number>(bounds.length + 1).fill(0)
  for (const value of numbersOf(data)) {
    let [low, high] = [0, order.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (bounds[order[middle]!]! < value) low = middle + 1
      else high = middle
    }
    counts[order[low] ?? bounds.length]!++
  }
  return new ArrayValue(counts.map(count => [new NumberOperand(count)]))
}

const newer = { isNewer: true } as const

registerFunctions('Statistical', [
  {
    name: 'MEDIAN',
    ...manyValues,
    evaluate(args) {
      const numbers = listNumbers(args, onlyArguments, this.leavesOut)
      return Array.isArray(numbers) ? numberOrError(medianOf(numbers)) : numbers
    },
  },
  listAndNumber('PERCENTILE', percentileInclusive),
  listAndNumber('PERCENTILE.INC', percentileInclusive, newer),
  listAndNumber('PERCENTILE.EXC', percentileExclusive, newer),
  listAndNumber(
    'QUARTILE',
    quartile(percentileInclusive, quarter => quarter >= 0 && quarter <= 4),
  ),
  listAndNumber(
    'QUARTILE.EXC',
    quartile(percentileExclusive, quarter => quarter > 0 && quarter < 4),
    newer,
  ),
  listAndNumber(
    'LARGE',
    kthValue((a, b) => b - a),
  ),
  listAndNumber(
    'SMALL',
    kthValue((a, b) => a - b),
  ),
  rank('RANK', false),
  rank('RANK.AVG', true, newer),
  percentRank('PERCENTRANK', true),
  percentRank('PERCENTRANK.INC', true, newer),
  percentRank('PERCENTRANK.EXC', false, newer),
  scalarFunction('FREQUENCY', [dataArray, dataArray], frequency, { returnKind: 'array', givesSeveral: 'always' }),
])
