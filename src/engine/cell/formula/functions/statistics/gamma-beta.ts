/**
 * The gamma and beta functions, and terms from which distributions are calculated. Each term is calculated as a whole,
 * because its factors overflow long before it does. A missing value is NaN.
 */
import { factorial } from '../combinatorics'

/** Numerator of the rational function that approximates the gamma function, by ascending powers. */
const numerator = [
  2.353137688041076e10, 4.29198036426491e10, 3.571195923735567e10, 1.792103442603721e10, 6.039542586352028e9,
  1.4397204073117216e9, 2.4887455786205417e8, 3.1426415585400194e7, 2876370.6289353725, 186056.26539522348,
  8071.672002365816, 210.82427775157936, 2.5066282746310002,
]
/** Denominator of the rational function that approximates the gamma function, by ascending powers. */
const denominator = [
  0, 39916800, 120543840, 150917976, 105258076, 45995730, 13339535, 2637558, 357423, 32670, 1925, 66, 1,
]
const shift = 5.52468004077673
/** Largest number with a finite value of the gamma function. */
const gammaLimit = 171.624376956302

/** Evaluates the rational function for a positive number. */
function lanczosSum(x: number): number {
  let [above, below] = [0, 0]
  for (let i = 0; i <= 12; i++) {
    const power = x <= 1 ? 12 - i : i
    above = above * (x <= 1 ? x : 1 / x) + numerator[power]!
    below = below * (x <= 1 ? x : 1 / x) + denominator[power]!
  }
  return above / below
}

export function gammaFunction(x: number): number {
  if (!(x <= gammaLimit) || (x <= 0 && Number.isInteger(x))) return NaN
  if (x >= 1) {
    if (Number.isInteger(x)) return factorial(x - 1)
    // The power is split into two factors, because it could overflow.
    const root = (x + shift) ** (x / 2 - 0.25)
    return lanczosSum(x) * (root / Math.exp(x + shift)) * root
  }
  if (x >= 0.5) return gammaFunction(x + 1) / x
  if (x >= -0.5) return gammaFunction(x + 2) / (x + 1) / x
  const sine = Math.sin(Math.PI * (x - 2 * Math.round(x / 2)))
  const size = Math.exp(Math.log(Math.PI) - logGamma(1 - x) - Math.log(Math.abs(sine)))
  return sine < 0 ? -size : size
}

/** Returns the logarithm of the gamma function, or NaN for a negative number. */
export function logGamma(x: number): number {
  if (!(x >= 0)) return NaN
  if (x === 0) return Infinity
  if (x < 0.7) return logGamma(x + 1) - Math.log(x)
  if (x < 1.3) return logGammaNearTwo(x - 1) - Math.log(x)
  if (x > 1.7 && x < 2.3) return logGammaNearTwo(x - 2)
  return Math.log(lanczosSum(x)) + (x - 0.5) * Math.log(x + shift) - (x + shift)
}

/** Values of the zeta function from 2 on, minus 1. */
const zetas = Array.from({ length: 40 }, (_value, i) => {
  const power = i + 2
  const end = 100
  let sum = end ** (1 - power) / (power - 1) + end ** -power / 2 + (power * end ** (-power - 1)) / 12
  sum -= (power * (power + 1) * (power + 2) * end ** (-power - 3)) / 720
  for (let n = end - 1; n >= 2; n--) sum += n ** -power
  return sum
})
const eulerConstant = 0.5772156649015329

/** Returns the logarithm of the gamma function of 2 + `rest`, where `rest` is near 0. */
function logGammaNearTwo(rest: number): number {
  let sum = 0
  for (let i = zetas.length - 1; i >= 0; i--) sum = zetas[i]! / (i + 2) - rest * sum
  return rest * (1 - eulerConstant + rest * sum)
}

export function logBeta(a: number, b: number): number {
  const factor = (lanczosSum(a) / lanczosSum(a + b)) * lanczosSum(b)
  const root = Math.log((a + b + shift) / (a + shift) / (b + shift)) / 2
  return Math.log(factor) + root - a * Math.log1p(b / (a + shift)) - b * Math.log1p(a / (b + shift)) - shift
}

export function betaFunction(a: number, b: number): number {
  const [larger, smaller] = [Math.max(a, b), Math.min(a, b)]
  if (a + b >= gammaLimit) return Math.exp(logBeta(a, b))
  return (gammaFunction(larger) / gammaFunction(larger + smaller)) * gammaFunction(smaller)
}

/** Returns ln(1 + x) - x. The result is exact even if ln(1 + x) and x are almost the same. */
export function logRest(x: number): number {
  if (Math.abs(x) > 0.5) return Math.log1p(x) - x
  const ratio = x / (2 + x)
  const square = ratio * ratio
  let [sum, power] = [0, 1]
  for (let k = 3; power > 1e-18; k += 2) {
    sum += power / k
    power *= square
  }
  return 2 * ratio * square * sum - ratio * x
}

/** Returns x^a exp(-x) / gamma(a). Divided by x, it is the density of the gamma distribution. */
export function gammaTerm(a: number, x: number): number {
  if (x === 0) return 0
  const base = a + shift
  const distance = (x - a - shift) / base
  const exponent = a * (distance < -0.5 ? Math.log(x / base) - distance : logRest(distance)) - distance * shift
  return (Math.exp(exponent) * Math.sqrt(base)) / lanczosSum(a)
}

/** Returns x^a y^b / beta(a, b), where x + y = 1. Divided by xy, it is the density of the beta distribution. */
export function betaTerm(x: number, y: number, a: number, b: number): number {
  if (x === 0 || y === 0) return 0
  const [aBase, bBase, base] = [a + shift, b + shift, a + b + shift]
  const rest = (share: number, distance: number, ownBase: number) =>
    distance < -0.5 ? Math.log((share * base) / ownBase) - distance : logRest(distance)
  const powers = a * rest(x, (x * b - y * aBase) / aBase, aBase) + b * rest(y, (y * a - x * bBase) / bBase, bBase)
  const exponent = powers - shift * ((b * x) / aBase + (a * y) / bBase - 1)
  const factor = lanczosSum(a + b) / lanczosSum(a) / lanczosSum(b)
  return Math.exp(exponent) * factor * Math.sqrt((aBase / base) * bBase)
}

/** Returns the density of the beta distribution at x, which is from 0 to 1. */
export function betaDensity(x: number, a: number, b: number): number {
  if (x <= 0) return endDensity(x === 0, a, b)
  if (x >= 1) return endDensity(x === 1, b, a)
  return betaTerm(x, 1 - x, a, b) / x / (1 - x)
}

/**
 * Returns the density at or beyond one end of the beta distribution, or NaN if it is infinite. `ownParameter` belongs
 * to this end, `other` to the opposite one.
 */
function endDensity(isAtEnd: boolean, ownParameter: number, other: number): number {
  if (!isAtEnd || ownParameter > 1) return 0
  return ownParameter < 1 ? NaN : other
}
