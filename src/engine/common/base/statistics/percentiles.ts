/** Percentiles of lists of numbers. The lists needn't be sorted. */

/**
 * Returns a percentile. `share` is from 0 for the smallest number to 1 for the largest. Returns 'num' for any other
 * share, or if there are no numbers.
 */
export function percentileInclusive(numbers: ArrayLike<number>, share: number): number | 'num' {
  if (!(share >= 0 && share <= 1)) return 'num'
  return valueAt(sortNumbers(numbers), share * (numbers.length - 1))
}

/**
 * Returns a percentile without the extremes. `share` is from 1/(n + 1) to n/(n + 1) for n numbers. Returns 'num' for
 * any other share, or if there are no numbers.
 */
export function percentileExclusive(numbers: ArrayLike<number>, share: number): number | 'num' {
  const { length } = numbers
  if (!(share >= 1 / (length + 1) && share <= length / (length + 1))) return 'num'
  // Rounding can move the product slightly past the ends.
  return valueAt(sortNumbers(numbers), Math.max(0, Math.min(share * (length + 1) - 1, length - 1)))
}

export function medianOf(numbers: ArrayLike<number>): number | 'num' {
  return percentileInclusive(numbers, 0.5)
}

const sortedLists = new WeakSet<ArrayLike<number>>()

/**
 * Returns the numbers in ascending order. Passing the returned list again costs nothing, so use it for repeated calls.
 */
export function sortNumbers(numbers: ArrayLike<number>): ArrayLike<number> {
  if (sortedLists.has(numbers)) return numbers
  const sorted = Float64Array.from(numbers).sort()
  sortedLists.add(sorted)
  return sorted
}

/** Returns the value at a fractional index, interpolated linearly between its two neighbours. */
function valueAt(numbers: ArrayLike<number>, fractionalIndex: number): number | 'num' {
  const index = Math.floor(fractionalIndex)
  const lower = numbers[index]
  if (lower === undefined) return 'num'
  const upper = numbers[index + 1] ?? lower
  return lower + (upper - lower) * (fractionalIndex - index)
}
