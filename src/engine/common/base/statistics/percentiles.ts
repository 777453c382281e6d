/** Percentiles of plain lists of numbers, which may stand in any order. */

/** `share`: from 0, the smallest number, to 1, the largest. */
export function percentileInclusive(numbers: ArrayLike<number>, share: number): number | 'num' {
  if (!(share >= 0 && share <= 1)) return 'num'
  return valueAt(sortNumbers(numbers), share * (numbers.length - 1))
}

/** The ends lie beyond the smallest and the largest number: `share` is from 1/(n + 1) to n/(n + 1). */
export function percentileExclusive(numbers: ArrayLike<number>, share: number): number | 'num' {
  const { length } = numbers
  if (!(share >= 1 / (length + 1) && share <= length / (length + 1))) return 'num'
  // At the ends the product may lie beyond them by its last digit.
  return valueAt(sortNumbers(numbers), Math.max(0, Math.min(share * (length + 1) - 1, length - 1)))
}

export function medianOf(numbers: ArrayLike<number>): number | 'num' {
  return percentileInclusive(numbers, 0.5)
}

const sortedLists = new WeakSet<ArrayLike<number>>()

/** In ascending order. Who asks for the order of a list again and again hands over this one, and not the list. */
export function sortNumbers(numbers: ArrayLike<number>): ArrayLike<number> {
  if (sortedLists.has(numbers)) return numbers
  const sorted = Float64Array.from(numbers).sort()
  sortedLists.add(sorted)
  return sorted
}

/** Between two neighbours on the straight line from one to the other. */
function valueAt(numbers: ArrayLike<number>, place: number): number | 'num' {
  const index = Math.floor(place)
  const lower = numbers[index]
  if (lower === undefined) return 'num'
  const upper = numbers[index + 1] ?? lower
  return lower + (upper - lower) * (place - index)
}
