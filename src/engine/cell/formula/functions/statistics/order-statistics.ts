/** Ranks of numbers in lists that need not be sorted. */
import { sortNumbers } from '../../../../common/base/statistics/percentiles'
import { fractionDigits, integerDigits, splitNumber } from '../../../format/numbers/decimal-digits'
import type { FormulaErrorKind } from '../../error-value'

/** Returns how many of the sorted numbers are below `limit`. Equal numbers are included if `countsEqual` is true. */
function countBelow(sorted: ArrayLike<number>, limit: number, countsEqual = false): number {
  let [low, high] = [0, sorted.length]
  while (low < high) {
    const middle = (low + high) >> 1
    const value = sorted[middle]!
    if (value < limit || (countsEqual && value === limit)) low = middle + 1
    else high = middle
  }
  return low
}

/** Returns the k-th smallest number, counted from 1, or undefined if there are fewer. */
export function kthSmallest(numbers: ArrayLike<number>, k: number): number | undefined {
  return sortNumbers(numbers)[k - 1]
}

/**
 * Returns the rank of a number: 1 for the largest or, if `order` is not 0, for the smallest one. Equal numbers share
 * their first rank, or the mean of their ranks if `isAveraged` is true. A number that is not in the list has no rank
 * and gives undefined.
 */
export function rankOf(
  number: number,
  numbers: ArrayLike<number>,
  order: number,
  isAveraged = false,
): number | undefined {
  const sorted = sortNumbers(numbers)
  const below = countBelow(sorted, number)
  const upTo = countBelow(sorted, number, true)
  const ties = upTo - below
  if (ties === 0) return undefined
  const before = order === 0 ? sorted.length - upTo : below
  return 1 + before + (isAveraged ? (ties - 1) / 2 : 0)
}

/**
 * Returns the rank of `x` among the numbers as a share from 0 to 1, cut to `significance` decimal places. A rank
 * between two numbers is interpolated.
 */
export function percentRankCore(
  numbers: ArrayLike<number>,
  x: number,
  significance: number,
  isInclusive: boolean,
): number | FormulaErrorKind {
  const values = sortNumbers(numbers)
  const { length } = values
  if (significance < 1) return 'num'
  if (length === 0 || x < values[0]! || x > values[length - 1]!) return 'na'
  if (length === 1) return 1
  const index = countBelow(values, x)
  const [lower = x, upper = x] = [values[index - 1], values[index]]
  const position = upper === x ? index : index - 1 + (x - lower) / (upper - lower)
  return cutDecimals(isInclusive ? position / (length - 1) : (position + 1) / (length + 1), significance)
}

/** Cuts the decimal digits that users see, not the binary fraction behind them. */
function cutDecimals(value: number, places: number): number {
  const digits = splitNumber(value)
  return Number(`${integerDigits(digits) || '0'}.${fractionDigits(digits).slice(0, Math.floor(places))}`)
}
