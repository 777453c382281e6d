/**
 * The regularised incomplete gamma functions: P is the part from 0 to x, and Q the part from x on. Usually, P is
 * calculated if x is less than a + 1, and Q otherwise. The other one is then 1 minus the result.
 */
import { erfcValue } from '../../error-function'
import { gammaTerm, logRest } from './gamma-beta'

/** Largest parameter a for which the series and the continued fraction are fast if x is near a. */
const largeParameter = 10_000

export function regularizedGammaP(a: number, x: number): number {
  if (x <= 0) return 0
  if (x === Infinity) return 1
  if (isLargeAndNear(a, x)) return expansion(a, x, -1)
  return x < a + 1 ? lowerSeries(a, x) : 1 - regularizedGammaQ(a, x)
}

export function regularizedGammaQ(a: number, x: number): number {
  if (x <= 0) return 1
  if (x === Infinity) return 0
  if (isLargeAndNear(a, x)) return expansion(a, x, 1)
  return x < a + 1 ? 1 - lowerSeries(a, x) : gammaTerm(a, x) * upperGammaFraction(a, x)
}

function isLargeAndNear(a: number, x: number): boolean {
  return a > largeParameter && Math.abs(x - a) < 0.3 * a
}

function lowerSeries(a: number, x: number): number {
  let term = 1 / a
  let sum = term
  for (let n = 1; term > sum * 1e-17 && n < largeParameter; n++) {
    term *= x / (a + n)
    sum += term
  }
  return gammaTerm(a, x) * sum
}

/** Returns the continued fraction of Q without the term in front of it, or NaN if it doesn't converge. */
export function upperGammaFraction(a: number, x: number): number {
  const [tiny, precision] = [2.22045e-16, 1.110225e-16]
  let [y, z] = [1 - a, x + 2 - a]
  let [p, pBefore, q, qBefore] = [x + 1, 1, z * x, x]
  let value = p / q
  for (let count = 1; count <= 10_000; count++) {
    y++
    z += 2
    const factor = y * count
    ;[p, pBefore] = [p * z - pBefore * factor, p]
    ;[q, qBefore] = [q * z - qBefore * factor, q]
    if (q !== 0) {
      const next = p / q
      if (Math.abs((value - next) / next) <= precision) return next
      value = next
    }
    if (Math.abs(p) > 1 / tiny) {
      p *= tiny
      pBefore *= tiny
      q *= tiny
      qBefore *= tiny
    }
  }
  return NaN
}

/**
 * Corrections of the normal distribution: for each power of 1/a, the coefficients by ascending powers of the distance.
 */
const corrections = [
  [
    -1 / 3,
    1 / 12,
    -2 / 135,
    1 / 864,
    1 / 2835,
    -139 / 777600,
    1 / 25515,
    -2.1854485106799924e-6,
    -1.85406221071516e-6,
    8.296711340953087e-7,
    -1.7665952736826078e-7,
    6.707853543401498e-9,
    1.0261809784240309e-8,
    -4.382036018453353e-9,
    9.14769958223679e-10,
  ],
  [
    -1 / 540,
    -1 / 288,
    1 / 378,
    -0.0009902263374485596,
    0.00020576131687242798,
    -4.018775720164609e-7,
    -1.8098550334489977e-5,
    7.64916091608111e-6,
    -1.6120900894563446e-6,
    4.647127802807434e-9,
    1.378633446915721e-7,
    -5.752545603517705e-8,
    1.1951628599778148e-8,
  ],
  [
    25 / 6048,
    -0.0026813271604938273,
    0.0007716049382716049,
    2.0093878600823047e-6,
    -0.00010736653226365161,
    5.2923448829120125e-5,
    -1.2760635188618728e-5,
    3.423578734096138e-8,
    1.3721957309062932e-6,
  ],
]

/**
 * Calculates P or Q for a large parameter, as a normal distribution with corrections. `side` is 1 for Q and -1 for P.
 */
function expansion(a: number, x: number, side: 1 | -1): number {
  const exponent = -logRest((x - a) / a)
  const distance = Math.sign(x - a) * Math.sqrt(2 * exponent)
  let correction = 0
  for (const coefficients of corrections.toReversed()) {
    correction = correction / a + coefficients.reduceRight((sum, coefficient) => sum * distance + coefficient, 0)
  }
  const normal = erfcValue(side * distance * Math.sqrt(a / 2)) / 2
  return normal + (side * correction * Math.exp(-a * exponent)) / Math.sqrt(2 * Math.PI * a)
}
