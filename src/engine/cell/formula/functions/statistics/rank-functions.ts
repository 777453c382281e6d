/** Functions for percentiles, quartiles, ranks and the k-th values of lists. */
import { medianOf, percentileExclusive, percentileInclusive } from '../../../../common/base/statistics/percentiles'
import { ArrayValue } from '../../array-value'
import type { FormulaErrorKind } from '../../error-value'
import type { FunctionDeclaration } from '../../formula-function'
import { registerFunctions } from '../../function-registry'
import { NumberOperand } from '../../value-operands'
import { listNumbers, manyValues, onlyArguments } from '../argument-values'
import { type FunctionOptions, number, numberOrError, optional, scalarFunction } from '../scalar-function'
import { dataArray, numbersOf, rankedNumbers } from './data-arguments'
import { kthSmallest, percentRankCore, rankOf } from './order-statistics'

/**
 * Computes a result from the numbers of a list and one further argument. An error kind is returned
 * as a plain name, which `listAndNumber` passes to `numberOrError`.
 */
type Kernel = (numbers: ArrayLike<number>, argument: number) => number | FormulaErrorKind

/** Declares a function of a list and one number. */
function listAndNumber(name: string, compute: Kernel, options?: FunctionOptions): FunctionDeclaration {
  return scalarFunction(
    name,
    [rankedNumbers, number],
    (numbers, argument) => numberOrError(compute(numbers, argument)),
    options,
  )
}

/**
 * Turns a percentile function into one for quarters, where 2.9 counts as quarter 2. The order of
 * the checks decides the error: an empty list gives 'na' even if the quarter is unusable. A single
 * number is the result for each usable quarter, without a call of `percentile`.
 */
function quartile(percentile: Kernel, isUsable: (quarter: number) => boolean): Kernel {
  return (numbers, argument) => {
    const quarter = Math.floor(argument)
    if (numbers.length === 0) return 'na'
    if (!isUsable(quarter)) return 'num'
    if (numbers.length === 1) return numbers[0]!
    return quarter === 2 ? medianOf(numbers) : percentile(numbers, quarter / 4)
  }
}

/** Returns a function for the k-th largest or k-th smallest number of a list. */
function kthValue(isFromLargest: boolean): Kernel {
  return (numbers, argument) => {
    const k = Math.trunc(argument)
    if (k <= 0) return 'na'
    // The second largest of 5 numbers is the 4th smallest. If k exceeds the length, the index lies
    // outside the sorted list in both directions, which gives 'na'.
    return kthSmallest(numbers, isFromLargest ? numbers.length + 1 - k : k) ?? 'na'
  }
}

function rank(name: string, isAveraged: boolean, options?: FunctionOptions): FunctionDeclaration {
  return scalarFunction(
    name,
    [number, rankedNumbers, optional(number, 0)],
    (value, numbers, order) => numberOrError(rankOf(value, numbers, order, isAveraged) ?? 'value'),
    options,
  )
}

function percentRank(name: string, isInclusive: boolean, options?: FunctionOptions): FunctionDeclaration {
  return scalarFunction(
    name,
    [rankedNumbers, number, optional(number, 3)],
    (numbers, x, significance) => numberOrError(percentRankCore(numbers, x, significance, isInclusive)),
    options,
  )
}

/**
 * Returns for each limit how many numbers are above the next smaller limit and up to this one. The last count is for
 * the numbers above all limits.
 */
function frequency(data: ArrayValue, limits: ArrayValue): ArrayValue {
  const bounds = numbersOf(limits)
  // Sorts the indexes instead of the limits, because the counts are returned in the order in which
  // the limits were given. Equal limits stay in that order, so the first of them gets the whole
  // count and the others 0.
  const order = [...bounds.keys()].sort((a, b) => bounds[a]! - bounds[b]! || a - b)
  const counts = new Array<number>(bounds.length + 1).fill(0)
  for (const value of numbersOf(data)) {
    let [low, high] = [0, order.length]
    // Finds the first limit that is not less than the value. For the limits 10, 5, 5, the order is
    // 1, 2, 0: a 5 is counted at index 1, and a 7 at index 0.
    while (low < high) {
      const middle = (low + high) >> 1
      if (bounds[order[middle]!]! < value) low = middle + 1
      else high = middle
    }
    // A value above all limits leaves `low` past the end of `order` and is counted in the
    // additional last place.
    counts[order[low] ?? bounds.length]!++
  }
  return new ArrayValue(counts.map(count => [new NumberOperand(count)]))
}

const newer = { isNewer: true } as const

registerFunctions('Statistical', [
  {
    name: 'MEDIAN',
    ...manyValues,
    // Needs `this` for `leavesOut`, so it can't become an arrow function.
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
  listAndNumber('LARGE', kthValue(true)),
  listAndNumber('SMALL', kthValue(false)),
  rank('RANK', false),
  rank('RANK.AVG', true, newer),
  percentRank('PERCENTRANK', true),
  percentRank('PERCENTRANK.INC', true, newer),
  percentRank('PERCENTRANK.EXC', false, newer),
  scalarFunction('FREQUENCY', [dataArray, dataArray], frequency, { returnKind: 'array', givesSeveral: 'always' }),
])
