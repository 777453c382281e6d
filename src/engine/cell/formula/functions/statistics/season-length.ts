import { fRightTail } from './tail-probabilities'

/** Longest season that is detected: the number of hours in a year. */
const longestSeason = 8760

/**
 * Returns the number of values after which a series repeats itself, or 0 if it doesn't. Each possible length is tested
 * with the means of the values at the same position in all seasons. It fits if these means differ much more from each
 * other than the values differ from them.
 */
export function seasonLength(values: readonly number[]): number {
  const rest = withoutLine(values)
  const total = rest.reduce((sum, value) => sum + value * value, 0)
  const size = values.reduce((sum, value) => sum + value * value, 0)
  if (total <= 1e-24 * size) return 0
  const count = values.length
  const longest = Math.min(Math.floor(count / 2), longestSeason)
  let [best, smallest] = [0, 0.01 / (longest - 1)]
  for (let length = 2; length <= longest; length++) {
    const freedom = count - length - 1
    if (freedom < 1) break
    const between = betweenPositions(rest, length)
    const within = Math.max(0, total - between)
    const isExact = within <= 1e-24 * total
    const probability = isExact ? 0 : fRightTail(between / (length - 1) / (within / freedom), length - 1, freedom)
    if (probability < smallest) [best, smallest] = [length, probability]
  }
  return best
}

/** Returns the sum of squares that the means of the positions explain. The mean of all values must be 0. */
function betweenPositions(values: readonly number[], length: number): number {
  let squares = 0
  for (let position = 0; position < length; position++) {
    let [sum, count] = [0, 0]
    for (let i = position; i < values.length; i += length) {
      sum += values[i]!
      count++
    }
    squares += (sum * sum) / count
  }
  return squares
}

function withoutLine(values: readonly number[]): number[] {
  const middle = (values.length - 1) / 2
  const mean = values.reduce((sum, value) => sum + value, 0) / values.length
  let [products, squares] = [0, 0]
  for (const [i, value] of values.entries()) {
    products += (i - middle) * (value - mean)
    squares += (i - middle) ** 2
  }
  return values.map((value, i) => value - mean - (products / squares) * (i - middle))
}
