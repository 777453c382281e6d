/** Number, mean and squared deviations of lists of numbers. */

export interface Moments {
  readonly count: number
  readonly mean: number
  /** Sum of the squared deviations from the mean. */
  readonly squares: number
}

/**
 * Returns the moments of a list. Calculates the mean before the deviations, because a single pass with sums of squares
 * would lose the deviations of large numbers.
 */
export function momentsOf(numbers: ArrayLike<number>): Moments {
  const count = numbers.length
  const mean = meanOf(numbers)
  let squares = 0
  let rest = 0
  for (let i = 0; i < count; i++) {
    const deviation = numbers[i]! - mean
    squares += deviation * deviation
    rest += deviation
  }
  // Corrects the rounding error of the mean.
  return { count, mean, squares: Math.max(0, squares - (rest * rest) / (count || 1)) }
}

/** Returns the mean, or NaN if there are no numbers. */
export function meanOf(numbers: ArrayLike<number>): number {
  let sum = 0
  for (let i = 0; i < numbers.length; i++) sum += numbers[i]!
  const mean = sum / numbers.length
  let rest = 0
  for (let i = 0; i < numbers.length; i++) rest += numbers[i]! - mean
  return Number.isFinite(rest) ? mean + rest / numbers.length : mean
}

/**
 * Returns the skewness of the numbers, which tells how asymmetric they are around their mean. Returns 'na' for fewer
 * than three numbers, and 'div' if all are equal.
 */
export function skewnessCore(numbers: readonly number[], isPopulation: boolean): number | 'na' | 'div' {
  const { count, mean, squares } = momentsOf(numbers)
  if (count <= 2) return 'na'
  if (squares === 0) return 'div'
  const deviation = Math.sqrt(squares / (isPopulation ? count : count - 1))
  let cubes = 0
  for (const number of numbers) cubes += ((number - mean) / deviation) ** 3
  return isPopulation ? cubes / count : (count / ((count - 1) * (count - 2))) * cubes
}
