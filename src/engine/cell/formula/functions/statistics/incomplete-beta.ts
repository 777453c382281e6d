import { betaTerm } from './gamma-beta'

/** Only parameters of many billions need more. */
const maximumSteps = 1_000_000

/** The regularized incomplete beta function. Callers that know 1 - x better than the difference give it as `y`. */
export function regularizedBeta(x: number, a: number, b: number, y = 1 - x): number {
  if (x <= 0) return 0
  if (y <= 0) return 1
  if (Number.isNaN(x + a + b)) return NaN
  // On the other side the fraction converges slowly.
  const isNear = x * (a + b + 2) <= a + 1
  return isNear ? (betaTerm(x, y, a, b) * fraction(x, a, b)) / a : 1 - (betaTerm(y, x, b, a) * fraction(y, b, a)) / b
}

/** The continued fraction, from its first step on; NaN when it does not converge. */
function fraction(x: number, a: number, b: number): number {
  const tiny = 1e-300
  const away = (value: number) => (Math.abs(value) < tiny ? tiny : value)
  let above = 1
  let below = 1 / away(1 - ((a + b) * x) / (a + 1))
  let value = below
  for (let m = 1; m <= maximumSteps; m++) {
    const even = (m * (b - m) * x) / (a + 2 * m - 1) / (a + 2 * m)
    below = 1 / away(1 + even * below)
    above = away(1 + even / above)
    value *= below * above
    const odd = (((-(a + m) / (a + 2 * m)) * (a + b + m)) / (a + 2 * m + 1)) * x
    below = 1 / away(1 + odd * below)
    above = away(1 + odd / above)
    value *= below * above
    if (Math.abs(below * above - 1) < 3e-16) return value
  }
  return NaN
}
