/** Bessel functions of integer orders. The functions that calculate them return a number or the kind of an error. */
import type { FormulaErrorKind } from '../error-value'
import { registerFunctions } from '../function-registry'
import { integer, number, numberOrError, scalarFunction } from './scalar-function'

const mostSteps = 9_000_000
const tolerance = 1e-15

function besselJ(x: number, n: number): number | FormulaErrorKind {
  if (n < 0) return 'num'
  if (x === 0) return n === 0 ? 1 : 0
  const sign = n % 2 === 1 && x < 0 ? -1 : 1
  const size = Math.abs(x)
  if (size * 1.5 + n > mostSteps) {
    if (size ** 0.4 <= n) return 'num'
    return sign * Math.sqrt(2 / (Math.PI * size)) * Math.cos(size - (n * Math.PI) / 2 - Math.PI / 4)
  }
  let [fraction, change, scale, sum] = [0, 0, -1, 0]
  let k = 1
  if (n === 0) {
    fraction = size / 2
    scale *= fraction
    sum = 1
    k = 2
  }
  // Evaluates a continued fraction. The terms of odd steps are 0, and the sum stays 0 until step `n`.
  for (; k <= mostSteps; k++) {
    const term = 2 * ((k - 1) % 2) * scale
    const divisor = term - (2 * k) / size + fraction
    change = ((k === n ? scale : 0) - fraction * change - term * sum) / divisor
    sum += change
    fraction = -1 / divisor
    scale *= fraction
    if (k > n && Math.abs(change) <= tolerance * Math.abs(sum)) return sum * sign
  }
  return 'num'
}

/**
 * Adds up a series of positive terms. The result is infinite if `x` is too large, which is above about 713 for order 0.
 */
function besselI(x: number, n: number): number {
  const half = Math.abs(x) / 2
  let term = 1
  for (let i = 1; i <= n && term > 0 && term < Infinity; i++) term *= half / i
  let sum = term
  for (let k = 1; term > tolerance * sum && sum < Infinity; k++) {
    term *= (half / k) * (half / (k + n))
    sum += term
  }
  return x < 0 && n % 2 === 1 ? -sum : sum
}

/** Evaluates a polynomial. The coefficients are in the order of ascending powers. */
function polynomial(x: number, coefficients: readonly number[]): number {
  return coefficients.reduceRight((sum, coefficient) => sum * x + coefficient, 0)
}

function besselK0(x: number): number {
  if (x <= 2) {
    const small = [-0.57721566, 0.4227842, 0.23069756, 0.0348859, 0.00262698, 1.075e-4, 7.4e-6]
    return -Math.log(x / 2) * besselI(x, 0) + polynomial((x * x) / 4, small)
  }
  const large = [1.25331414, -0.07832358, 0.02189568, -0.01062446, 0.00587872, -0.0025154, 5.3208e-4]
  return (Math.exp(-x) / Math.sqrt(x)) * polynomial(2 / x, large)
}

function besselK1(x: number): number {
  if (x <= 2) {
    const small = [1, 0.15443144, -0.67278579, -0.18156897, -0.01919402, -0.00110404, -4.686e-5]
    return Math.log(x / 2) * besselI(x, 1) + polynomial((x * x) / 4, small) / x
  }
  const large = [1.25331414, 0.23498619, -0.0365562, 0.01504268, -0.00780353, 0.00325614, -6.8245e-4]
  return (Math.exp(-x) / Math.sqrt(x)) * polynomial(2 / x, large)
}

const twoByPi = 0.636619772

function besselY0(x: number): number {
  if (x < 8) {
    const above = [-2957821389, 7062834065, -5.123598036e8, 1.087988129e7, -86327.92757, 228.4622733]
    const below = [40076544269, 7.452499648e8, 7189466.438, 47447.2647, 226.1030244, 1]
    return polynomial(x * x, above) / polynomial(x * x, below) + twoByPi * numberOf(besselJ(x, 0)) * Math.log(x)
  }
  const z = 8 / x
  const even = [1, -0.001098628627, 2.734510407e-5, -2.073370639e-6, 2.093887211e-7]
  const odd = [-0.01562499995, 1.430488765e-4, -6.911147651e-6, 7.621095161e-7, -9.34945152e-8]
  const angle = x - 0.785398164
  return (
    Math.sqrt(twoByPi / x) * (Math.sin(angle) * polynomial(z * z, even) + z * Math.cos(angle) * polynomial(z * z, odd))
  )
}

function besselY1(x: number): number {
  if (x < 8) {
    const above = [-4900604943000, 1275274390000, -51534381390, 7.349264551e8, -4237922.726, 8511.937935]
    const below = [24995805700000, 424441966400, 3733650367, 2.245904002e7, 102042.605, 354.9632885, 1]
    const quotient = (x * polynomial(x * x, above)) / polynomial(x * x, below)
    return quotient + twoByPi * (numberOf(besselJ(x, 1)) * Math.log(x) - 1 / x)
  }
  const z = 8 / x
  const even = [1, 0.00183105, -3.516396496e-5, 2.457520174e-6, -2.40337019e-7]
  const odd = [0.04687499995, -2.002690873e-4, 8.449199096e-6, -8.8228987e-7, 1.05787412e-7]
  const angle = x - 2.356194491
  return (
    Math.sqrt(twoByPi / x) * (Math.sin(angle) * polynomial(z * z, even) + z * Math.cos(angle) * polynomial(z * z, odd))
  )
}

function numberOf(result: number | FormulaErrorKind): number {
  return typeof result === 'number' ? result : NaN
}

/** Highest order of BESSELK and BESSELY. Higher orders would block the page for too long. */
const highestOrder = 1_000_000

/**
 * Calculates order `n` upwards from orders 0 and 1, which are `first` and `second`. `sign` is the sign of the lower
 * order in the recurrence.
 */
function risingOrder(x: number, n: number, first: number, second: number, sign: 1 | -1): number | FormulaErrorKind {
  if (n === 0) return first
  if (n > highestOrder) return 'num'
  let [lower, current] = [first, second]
  for (let k = 1; k < n && Number.isFinite(current) && current !== 0; k++) {
    ;[lower, current] = [current, ((2 * k) / x) * current + sign * lower]
  }
  return current
}

registerFunctions('Engineering', [
  scalarFunction('BESSELI', [number, integer], (x, n) => numberOrError(n < 0 ? 'num' : besselI(x, n))),
  scalarFunction('BESSELJ', [number, integer], (x, n) => numberOrError(besselJ(x, n))),
  scalarFunction('BESSELK', [number, integer], (x, n) =>
    numberOrError(x <= 0 || n < 0 ? 'num' : risingOrder(x, n, besselK0(x), besselK1(x), 1)),
  ),
  scalarFunction('BESSELY', [number, integer], (x, n) =>
    numberOrError(x <= 0 || n < 0 ? 'num' : risingOrder(x, n, besselY0(x), besselY1(x), -1)),
  ),
])
