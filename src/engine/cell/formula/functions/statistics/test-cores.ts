/** Calculates the chi-squared, t and F tests from two sets of values. */
import type { ArrayValue } from '../../array-value'
import type { FormulaErrorKind } from '../../error-value'
import { OperandType } from '../../operand-types'
import { numbersOf } from './data-arguments'
import { regularizedGammaQ } from './incomplete-gamma'
import { momentsOf } from '../../../../common/base/statistics/moments'
import { fRightTail, tTail } from './tail-probabilities'

type Result = number | FormulaErrorKind

/** Returns the pairs of numbers at the same positions, or undefined if the sets differ in size. */
function pairsOf(first: ArrayValue, second: ArrayValue): [number, number][] | undefined {
  if (first.rowCount !== second.rowCount || first.columnCount !== second.columnCount) return undefined
  const pairs: [number, number][] = []
  first.visitElements((a, _count, row, column) => {
    const b = second.getElement(row, column)!
    if (a.type === OperandType.Number && b.type === OperandType.Number) pairs.push([a.value, b.value])
  })
  return pairs
}

export function chiSquareTestCore(actual: ArrayValue, expected: ArrayValue): Result {
  const pairs = pairsOf(actual, expected)
  if (!pairs) return 'na'
  if (actual.getElement(0, 0)?.type === OperandType.String) return 'div'
  if (pairs.some(([, expectedValue]) => expectedValue === 0)) return 'div'
  const { rowCount, columnCount } = actual
  const isLine = rowCount === 1 || columnCount === 1
  const df = isLine ? rowCount * columnCount - 1 : (rowCount - 1) * (columnCount - 1)
  if (df === 0) return 'na'
  const sum = pairs.reduce((total, [found, expectedValue]) => total + (found - expectedValue) ** 2 / expectedValue, 0)
  return sum < 0 || df > 1e10 ? 'num' : regularizedGammaQ(df / 2, sum / 2)
}

/**
 * Returns the result of a t test. Type 1 compares pairs, type 2 compares sets with the same variance, and type 3
 * compares any two sets.
 */
export function tTestCore(first: ArrayValue, second: ArrayValue, tails: number, type: number): Result {
  if (type === 1) return pairedTest(first, second, tails)
  if (type !== 2 && type !== 3) return 'num'
  const statistics = tTestStatistics(type === 3, numbersOf(first), numbersOf(second))
  return statistics ? tTail(statistics.t, statistics.df, tails) : 'div'
}

function pairedTest(first: ArrayValue, second: ArrayValue, tails: number): Result {
  const pairs = pairsOf(first, second)
  if (!pairs) return 'na'
  const { count, mean, squares } = momentsOf(pairs.map(([a, b]) => a - b))
  if (count === 0) return 'value'
  return squares === 0 ? 'div' : tTail(Math.abs(mean) * Math.sqrt((count * (count - 1)) / squares), count - 1, tails)
}

/**
 * Returns the t value and the degrees of freedom. Returns undefined if there are too few numbers, or if the numbers in
 * each set are all equal.
 */
function tTestStatistics(
  isUnequal: boolean,
  first: readonly number[],
  second: readonly number[],
): { readonly t: number; readonly df: number } | undefined {
  const [a, b] = [momentsOf(first), momentsOf(second)]
  if (a.count < 2 || b.count < 2 || a.squares + b.squares === 0) return undefined
  const distance = Math.abs(a.mean - b.mean)
  if (!isUnequal) {
    const df = a.count + b.count - 2
    const variance = ((a.squares + b.squares) / df) * (1 / a.count + 1 / b.count)
    return { t: distance / Math.sqrt(variance), df }
  }
  const [shareA, shareB] = [a, b].map(({ count, squares }) => squares / (count - 1) / count) as [number, number]
  const share = shareA / (shareA + shareB)
  const df = 1 / (share ** 2 / (a.count - 1) + (1 - share) ** 2 / (b.count - 1))
  return { t: distance / Math.sqrt(shareA + shareB), df }
}

export function fTestCore(first: readonly number[], second: readonly number[]): Result {
  const sets = [first, second].map(numbers => {
    const { count, squares } = momentsOf(numbers)
    return { df: count - 1, variance: squares / (count - 1) }
  })
  if (sets.some(({ df, variance }) => df < 1 || variance === 0)) return 'div'
  const [larger, smaller] = sets.toSorted((a, b) => b.variance - a.variance) as [(typeof sets)[0], (typeof sets)[0]]
  const probability = fRightTail(larger.variance / smaller.variance, larger.df, smaller.df)
  return 2 * Math.min(probability, 1 - probability)
}
