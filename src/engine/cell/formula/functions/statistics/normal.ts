/** The standard normal distribution. */
import { erfcValue, erfValue } from '../../error-function'

export function normalDensity(z: number): number {
  return Math.exp((-z * z) / 2) / Math.sqrt(2 * Math.PI)
}

/** Returns the probability between 0 and z. */
export function gaussIntegral(z: number): number {
  return erfValue(z * Math.SQRT1_2) / 2
}

/** Returns the probability up to z, with all digits even if it is almost 0. */
export function normalDistribution(z: number): number {
  return erfcValue(-z * Math.SQRT1_2) / 2
}

/** Numerator and denominator of the approximation near the middle, by descending powers. */
const middle = [
  [-39.69683028665376, 220.9460984245205, -275.9285104469687, 138.357751867269, -30.66479806614716, 2.506628277459239],
  [-54.47609879822406, 161.5858368580409, -155.6989798598866, 66.80131188771972, -13.28068155288572, 1],
] as const
/** Numerator and denominator of the approximation near the ends, by descending powers. */
const tail = [
  [
    -0.007784894002430293, -0.3223964580411365, -2.400758277161838, -2.549732539343734, 4.374664141464968,
    2.938163982698783,
  ],
  [0.007784695709041462, 0.3224671290700398, 2.445134137142996, 3.754408661907416, 1],
] as const

function quotient([above, below]: readonly (readonly number[])[], x: number): number {
  const polynomial = (coefficients: readonly number[]) => coefficients.reduce((sum, next) => sum * x + next, 0)
  return polynomial(above!) / polynomial(below!)
}

/** Returns the z at which the distribution reaches the probability. It is infinite for 0 and 1. */
export function inverseNormal(probability: number): number {
  if (probability > 0.5) return -inverseNormal(1 - probability)
  if (!(probability > 0)) return probability === 0 ? -Infinity : NaN
  const centred = probability - 0.5
  let z =
    probability < 0.02425
      ? quotient(tail, Math.sqrt(-2 * Math.log(probability)))
      : centred * quotient(middle, centred * centred)
  // The approximation is correct to 9 digits, and the loop improves it.
  for (let i = 0; i < 2; i++) {
    const error = (normalDistribution(z) - probability) / normalDensity(z)
    z -= error / (1 + (z * error) / 2)
  }
  return z
}
