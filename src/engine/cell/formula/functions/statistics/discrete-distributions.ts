/** Functions for distributions of counts. */
import { errorValue } from '../../error-value'
import { registerFunctions } from '../../function-registry'
import { OperandType } from '../../operand-types'
import { binomialCoefficient, factorial, permutationCount } from '../combinatorics'
import { integer, number, optional, scalarFunction } from '../scalar-function'
import { inRange } from './continuous-distributions'
import { dataArray } from './data-arguments'
import { betaTerm, gammaTerm } from './gamma-beta'
import { regularizedBeta } from './incomplete-beta'
import { regularizedGammaQ } from './incomplete-gamma'

/** Largest count for which the factors of a term are finite. */
const smallCount = 170
/** Sums with more terms than this are calculated from the incomplete beta function. */
const maximumTerms = 1000

/** Returns the probability of k successes in n trials. */
function binomialTerm(k: number, n: number, p: number): number {
  if (p === 0 || p === 1) return Number(k === n * p)
  if (n <= smallCount) return binomialCoefficient(n, k) * p ** k * (1 - p) ** (n - k)
  return betaTerm(p, 1 - p, k + 1, n - k + 1) / (n + 1) / p / (1 - p)
}

/** Returns the probability of at most k successes in n trials. */
function binomialLeft(k: number, n: number, p: number): number {
  if (k < 0) return 0
  return k >= n ? 1 : regularizedBeta(1 - p, n - k, k + 1, p)
}

/** Returns the probability of at least k successes in n trials. */
function binomialRight(k: number, n: number, p: number): number {
  if (k <= 0) return 1
  return k > n ? 0 : regularizedBeta(p, k, n - k + 1)
}

function binomialRange(from: number, to: number, n: number, p: number): number {
  if (to - from >= maximumTerms) {
    // The difference of the smaller tails keeps more digits.
    return from > n * p
      ? binomialRight(from, n, p) - binomialRight(to + 1, n, p)
      : binomialLeft(to, n, p) - binomialLeft(from - 1, n, p)
  }
  let sum = 0
  // The loop counts steps, because adding 1 to a very large k would not change it.
  for (let step = 0; step <= to - from; step++) sum += binomialTerm(from + step, n, p)
  return sum
}

/** Returns the smallest count k for which the probability of at most k successes reaches `probability`. */
function binomialInverse(n: number, p: number, probability: number): number {
  if (probability === 1) return p === 0 ? 0 : n
  // A probability that was calculated elsewhere may differ in its last digits.
  const threshold = probability * (1 - 1e-13)
  let [low, high] = [0, n]
  while (low < high) {
    const middle = low + Math.floor((high - low) / 2)
    const left = binomialLeft(middle, n, p)
    if (Number.isNaN(left)) return NaN
    if (left >= threshold) high = middle
    else low = middle + 1
  }
  return low
}

/** Returns the probability of `found` marked things in a sample. The population contains `marked` marked things. */
function hypergeometricTerm(found: number, sample: number, marked: number, population: number): number {
  if (population <= smallCount) {
    const ways = binomialCoefficient(marked, found) * binomialCoefficient(population - marked, sample - found)
    return ways / binomialCoefficient(population, sample)
  }
  const share = sample / population
  const others = binomialTerm(sample - found, population - marked, share)
  return (binomialTerm(found, marked, share) * others) / binomialTerm(sample, population, share)
}

function hypergeometricSum(found: number, sample: number, marked: number, population: number): number {
  const mean = (sample / population) * marked
  const isLeft = found < mean
  const others = population - marked - sample
  let k = isLeft ? found : found + 1
  if (!isLeft && (k > sample || k > marked)) return 1
  // Starts at the largest term and calculates each term from the one before.
  let term = hypergeometricTerm(k, sample, marked, population)
  let sum = 0
  for (let steps = 0; term > sum * 1e-17; steps++) {
    if (steps > 10_000_000) return NaN
    sum += term
    if (isLeft) {
      term *= (k / (marked - k + 1)) * ((others + k) / (sample - k + 1))
      k--
    } else {
      term *= ((marked - k) / (k + 1)) * ((sample - k) / (others + k + 1))
      k++
    }
  }
  return isLeft ? sum : 1 - sum
}

function isHypergeometric(found: number, sample: number, marked: number, population: number): boolean {
  const least = Math.max(0, sample - population + marked)
  const isPossible = found >= least && found <= Math.min(sample, marked)
  return isPossible && sample > 0 && sample <= population && marked > 0 && marked <= population
}

function poissonTerm(x: number, mean: number): number {
  const power = mean ** x
  if (x <= smallCount && power < Infinity && mean < 700) return (Math.exp(-mean) * power) / factorial(x)
  return gammaTerm(x + 1, mean) / mean
}

const isShare = (p: number) => p >= 0 && p <= 1
/** Returns the probability of `failures` failures before the last of `successes` successes. */
const negativeBinomial = (failures: number, successes: number, p: number) =>
  binomialTerm(successes, failures + successes, p) * (successes / (failures + successes))
const newer = { isNewer: true } as const

registerFunctions('Statistical', [
  scalarFunction('BINOMDIST', [number, number, number, number], (successes, trials, p, cumulative) =>
    inRange(successes >= 0 && successes <= trials && isShare(p), () => {
      const [k, n] = [Math.trunc(successes), Math.trunc(trials)]
      return cumulative ? binomialLeft(k, n, p) : binomialTerm(k, n, p)
    }),
  ),
  scalarFunction(
    'BINOM.DIST.RANGE',
    [number, number, number, optional<number | undefined>(number, undefined)],
    (trials, p, from, to = from) =>
      inRange(trials >= 0 && isShare(p) && from >= 0 && from <= to && to <= trials, () => {
        // The range continues in steps of 1 from its beginning, even if that is not an integer.
        const first = Math.trunc(from)
        return binomialRange(first, first + Math.floor(to - from), Math.trunc(trials), p)
      }),
    newer,
  ),
  scalarFunction('CRITBINOM', [integer, number, number], (trials, p, probability) =>
    inRange(trials >= 0 && trials <= Number.MAX_SAFE_INTEGER && isShare(p) && isShare(probability), () =>
      binomialInverse(trials, p, probability),
    ),
  ),
  scalarFunction('HYPGEOMDIST', [number, number, number, number], (...counts) =>
    inRange(isHypergeometric(...counts), () => {
      const [found, sample, marked, population] = counts.map(Math.trunc) as typeof counts
      return hypergeometricTerm(found, sample, marked, population)
    }),
  ),
  scalarFunction(
    'HYPGEOM.DIST',
    [number, number, number, number, number],
    (...[found, sample, marked, population, cumulative]) => {
      const counts = [found, sample, marked, population].map(Math.floor) as [number, number, number, number]
      return inRange(isHypergeometric(...counts), () => {
        const result = cumulative ? hypergeometricSum(...counts) : hypergeometricTerm(...counts)
        return Number.isNaN(result) ? undefined : result
      })
    },
    newer,
  ),
  scalarFunction(
    'NEGBINOM.DIST',
    [integer, integer, number, number],
    (failures, successes, p, cumulative) =>
      inRange(failures >= 0 && successes >= 1 && isShare(p), () =>
        cumulative ? regularizedBeta(p, successes, failures + 1) : negativeBinomial(failures, successes, p),
      ),
    newer,
  ),
  scalarFunction('NEGBINOMDIST', [integer, integer, number], (failures, successes, p) =>
    inRange(failures >= 0 && successes >= 1 && isShare(p), () => negativeBinomial(failures, successes, p)),
  ),
  scalarFunction('POISSON', [integer, number, number], (x, mean, cumulative) =>
    inRange(x >= 0 && mean >= 0, () => (cumulative ? regularizedGammaQ(x + 1, mean) : poissonTerm(x, mean))),
  ),
  scalarFunction('PERMUT', [number, number], (n, k) => {
    const [all, chosen] = [Math.floor(n), Math.floor(k)]
    return inRange(all > 0 && chosen > 0 && all >= chosen, () => permutationCount(all, chosen))
  }),
  scalarFunction('PERMUTATIONA', [integer, integer], (n, k) => inRange(n >= 0 && k >= 0, () => n ** k), newer),
  scalarFunction(
    'PROB',
    [dataArray, dataArray, number, optional<number | undefined>(number, undefined)],
    (values, probabilities, from, to = from) => {
      if (values.rowCount !== probabilities.rowCount || values.columnCount !== probabilities.columnCount) {
        return errorValue('na')
      }
      let [all, sum] = [0, 0]
      const isWrong = probabilities.visitElements((probability, _count, row, column) => {
        const value = values.getElement(row, column)!
        if (probability.type !== OperandType.Number || value.type !== OperandType.Number) return undefined
        if (!isShare(probability.value)) return true
        all += probability.value
        if (value.value >= from && value.value <= to) sum += probability.value
        return undefined
      })
      return isWrong || Math.abs(all - 1) > 1e-7 ? errorValue('num') : sum
    },
  ),
])
