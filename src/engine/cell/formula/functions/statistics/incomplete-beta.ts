import { betaTerm } from './gamma-beta'

/** Largest number of steps of the continued fraction. Only parameters of many billions need more. */
const maximumSteps = 1_000_000

/**
 * Returns the regularised incomplete beta function. Callers that know 1 - x more exactly than the subtraction pass it
 * as `y`.
 */
export function regularizedBeta(x: number, a: number, b: number, y = 1 - x): number {
  if (x <= 0) return 0
  if (y <= 0) return 1
  if (Number.isNaN(x + a + b)) return NaN
  // For larger x the continued fraction converges slowly, so the one for 1 - x is used.
  const isNear = x * (a + b + 2) <= a + 1
  return isNear ? betaTerm(x, y, a, b) / fraction(x, y, a, b) : 1 - betaTerm(y, x, b, a) / fraction(y, x, b, a)
}

/**
 * Returns the continued fraction by which `betaTerm` is divided, or NaN if it doesn't converge. It uses `y` to avoid
 * subtracting a number that is almost 1 from 1.
 */
function fraction(x: number, y: number, a: number, b: number): number {
  const distance = a * y - b * x + 1
  let value = (a * distance) / (a + 1)
  let above = value
  let below = 0
  for (let m = 1; m <= maximumSteps; m++) {
    const divisor = a + 2 * m - 1
    const numerator = (((a + m - 1) / divisor) * (a + b + m - 1) * m * (b - m) * x * x) / divisor
    const denominator = m + (m * (b - m) * x) / divisor + ((a + m) / (divisor + 2)) * (distance + m * (2 - x))
    below = 1 / (denominator + numerator * below)
    above = denominator + numerator / above
    const factor = above * below
    value *= factor
    if (Math.abs(factor - 1) < 3e-16) return value
  }
  return NaN
}
