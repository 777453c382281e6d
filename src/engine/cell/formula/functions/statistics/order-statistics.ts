/** Percentiles and ranks of plain lists of numbers, which may stand in any order. */
import { fractionDigits, integerDigits, splitNumber } from '../../../format/numbers/decimal-digits'
import type { FormulaErrorKind } from '../../error-value'

/** `share`: from 0, the smallest number, to 1, the largest. */
export function percentileInclusive(numbers: ArrayLike<number>, share: number): number | FormulaErrorKind {
  if (!(share >= 0 && share <= 1)) return 'num'
  return valueAt(sorted(numbers), share * (numbers.length - 1))
}

/** The ends lie beyond the smallest and the largest number: `share` is from 1/(n + 1) to n/(n + 1). */
export function percentileExclusive(numbers: ArrayLike<number>, share: number): number | FormulaErrorKind {
  const { length } = numbers
  if (!(share >= 1 / (length + 1) && share <= length / (length + 1))) return 'num'
  // At the ends the product may lie beyond them by its last digit.
  return valueAt(sorted(numbers), Math.max(0, Math.min(share * (length + 1) - 1, length - 1)))
}

export function medianOf(numbers: ArrayLike<number>): number | FormulaErrorKind {
  return percentileInclusive(numbers, 0.5)
}

/** Lists that are sorted already are not copied. */
function sorted(numbers: ArrayLike<number>): ArrayLike<number> {
  for (let i = 1; i < numbers.length; i++) if (numbers[i - 1]! > numbers[i]!) return Float64Array.from(numbers).sort()
  return numbers
}

/** Between two neighbours on the straight line from one to the other. */
function valueAt(numbers: ArrayLike<number>, place: number): number | FormulaErrorKind {
  const index = Math.floor(place)
  const lower = numbers[index]
  if (lower === undefined) return 'num'
  const upper = numbers[index + 1] ?? lower
  return lower + (upper - lower) * (place - index)
}

/**
 * From 1 for the largest number or, with an order other than 0, for the smallest. Equal numbers share a rank: the first of
 * theirs, or the mean. Undefined for a number that is not in the list.
 */
export function rankOf(
  number: number,
  numbers: ArrayLike<number>,
  order: number,
  isAveraged = false,
): number | undefined {
  let before = 0
  let ties = 0
  for (let i = 0; i < numbers.length; i++) {
    const other = numbers[i]!
    if (other === number) ties++
    else if (order === 0 ? other > number : other < number) before++
  }
  if (ties === 0) return undefined
  return 1 + before + (isAveraged ? (ties - 1) / 2 : 0)
}

/** The share of the numbers that lie below `x`, cut to so many decimal places. */
export function percentRankCore(
  numbers: ArrayLike<number>,
  x: number,
  significance: number,
  isInclusive: boolean,
): number | FormulaErrorKind {
  const values = sorted(numbers)
  const { length } = values
  if (significance < 1) return 'num'
  if (length === 0 || x < values[0]! || x > values[length - 1]!) return 'na'
  if (length === 1) return 1
  let index = 0
  while (values[index]! < x) index++
  const [lower = x, upper = x] = [values[index - 1], values[index]]
  const place = upper === x ? index : index - 1 + (x - lower) / (upper - lower)
  return cutDecimals(isInclusive ? place / (length - 1) : (place + 1) / (length + 1), significance)
}

/** The digits that people see are cut, not the binary fraction behind them. */
function cutDecimals(value: number, places: number): number {
  const digits = splitNumber(value)
  return Number(`${integerDigits(digits) || '0'}.${fractionDigits(digits).slice(0, Math.floor(places))}`)
}
