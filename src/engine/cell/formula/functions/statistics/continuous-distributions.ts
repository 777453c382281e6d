/** Functions for continuous distributions, their densities and inverses. */
import { type ErrorValue, errorValue } from '../../error-value'
import { registerFunctions } from '../../function-registry'
import { bool, integer, number, numberFunction, optional, scalarFunction } from '../scalar-function'
import { betaDensity, gammaFunction, gammaTerm, logGamma } from './gamma-beta'
import { regularizedBeta } from './incomplete-beta'
import { regularizedGammaP, regularizedGammaQ } from './incomplete-gamma'
import { inverseByIteration, type InverseTarget } from './inverse-search'
import { gaussIntegral, inverseNormal, normalDensity, normalDistribution } from './normal'
import { fDensity, fLeftTail, fRightTail, tDensity, tTail } from './tail-probabilities'

/** Limit for the number of degrees of freedom. Only some functions accept the limit itself. */
const maximumDegrees = 1e10

/**
 * Returns the result of `compute`. Unusable arguments give the #NUM! error, and so does undefined as the result, for an
 * inverse that was not found. NaN as the result gives the #VALUE! error.
 */
export function inRange(isUsable: boolean, compute: () => number | undefined): number | ErrorValue {
  // `compute` runs only for usable arguments, so the callbacks below can divide and take
  // logarithms without tests of their own.
  const result = isUsable ? compute() : undefined
  if (result === undefined) return errorValue('num')
  // Only NaN is replaced. An infinite result is returned as it is.
  return Number.isNaN(result) ? errorValue('value') : result
}

/**
 * A probability together with the tail it belongs to. Both are needed, since the same probability
 * on the other side leads to another value.
 */
type Tail = Pick<InverseTarget, 'probability' | 'side'>

/**
 * Inverts the gamma distribution with scale 1, so callers multiply the result by their own scale.
 * Each tail has its own function, because 1 minus the other tail would lose the digits of a very
 * small probability.
 */
function gammaInverse(tail: Tail, alpha: number): number | undefined {
  const left = (x: number) => regularizedGammaP(alpha, x)
  const right = (x: number) => regularizedGammaQ(alpha, x)
  return inverseByIteration({ ...tail, left, right }, alpha / 2, alpha)
}

function chiInverse(probability: number, df: number, side: Tail['side']): number | undefined {
  // A chi-square distribution is a gamma distribution with half the degrees as its shape and 2 as
  // its scale. For 10 degrees the shape is 5, and a gamma value of 4 stands for 8.
  const half = gammaInverse({ probability, side }, df / 2)
  // Undefined has to be kept. Doubling it would give NaN, and `inRange` would then report #VALUE!
  // where #NUM! is due.
  return half === undefined ? undefined : 2 * half
}

/**
 * `side` is the only difference between F.INV, which looks for the left tail, and FINV, which
 * looks for the right one.
 */
function fInverse(probability: number, df1: number, df2: number, side: Tail['side']): number | undefined {
  const left = (x: number) => fLeftTail(x, df1, df2)
  const right = (x: number) => fRightTail(x, df1, df2)
  return inverseByIteration({ probability, side, left, right }, df1 / 2, df1)
}

/** Returns the distance from 0 beyond which both tails of the t distribution together have the probability. */
function tInverse(probability: number, df: number): number | undefined {
  const right = (t: number) => tTail(t, df, 2)
  // The probability between `-t` and `t`. It grows from 0 at a distance of 0, where both tails
  // together hold everything.
  const left = (t: number) => 1 - right(t)
  // Both tails of the t distribution together are the right tail of the distance.
  return inverseByIteration({ probability, side: 'right', left, right }, df / 2, df)
}

/**
 * Works on the range from 0 to 1 only. BETAINV stretches the result to its own limits.
 */
function betaInverse(probability: number, alpha: number, beta: number): number | undefined {
  const left = (x: number) => regularizedBeta(x, alpha, beta)
  // The right tail is the left tail of the mirrored distribution, with `alpha` and `beta`
  // exchanged. `x` is passed as well, being the exact complement of `1 - x`, which rounding may
  // have changed.
  const right = (x: number) => regularizedBeta(1 - x, beta, alpha, x)
  return inverseByIteration({ probability, side: 'left', left, right, end: 1 }, 0.25, 0.75)
}

function areDegrees(...counts: number[]): boolean {
  // The limit itself is excluded here, whereas CHIDIST, CHISQ.DIST and CHISQ.INV accept it.
  // Fractions such as 1.5 pass, because FDIST and F.DIST don't round their degrees.
  return counts.every(df => df >= 1 && df < maximumDegrees)
}

function gammaDistribution(x: number, alpha: number, beta: number, cumulative: number): number {
  if (cumulative) return regularizedGammaP(alpha, x / beta)
  // Handled apart because the formula below divides by `x`. At 0 the density is infinite for a
  // shape below 1, which NaN turns into #VALUE!. It is `1 / beta` for shape 1, so 0.25 for a
  // `beta` of 4, and 0 for larger shapes.
  if (x === 0) return alpha < 1 ? NaN : Number(alpha === 1) / beta
  // Dividing by `x` and not by `x / beta` also accounts for the scale, since the density shrinks
  // as `beta` stretches the distribution.
  return gammaTerm(alpha, x / beta) / x
}

/**
 * `expm1` keeps small results exact. For a product of 1e-20, `1 - Math.exp(-1e-20)` would be 0.
 * The flag may be a number or a boolean because EXPON.DIST and EXPONDIST read it differently.
 */
const exponential = (x: number, lambda: number, cumulative: number | boolean) =>
  inRange(x >= 0 && lambda > 0, () => (cumulative ? -Math.expm1(-lambda * x) : lambda * Math.exp(-lambda * x)))
/**
 * The distribution has nothing at or below 0, so the result is 0 there and the logarithm is
 * avoided. Only the cumulative form of LOGNORM.DIST gets here with such an `x`, as LOGNORMDIST
 * refuses it.
 */
const logNormal = (x: number, mean: number, deviation: number) =>
  x <= 0 ? 0 : normalDistribution((Math.log(x) - mean) / deviation)
/** Whether the probability is between 0 and 1, excluding both. */
const isInside = (probability: number) => probability > 0 && probability < 1
const newer = { isNewer: true } as const

// Functions with similar names accept different ranges: CHIINV takes a probability of 1 but not 0,
// CHISQ.INV takes 0 but not 1. One shared test for both would change results.
registerFunctions('Statistical', [
  scalarFunction(
    'BETADIST',
    [number, number, number, optional(number, 0), optional(number, 1)],
    (x, alpha, beta, from, to) =>
      inRange(to > from && alpha > 0 && beta > 0, () =>
        regularizedBeta((x - from) / (to - from), alpha, beta, (to - x) / (to - from)),
      ),
  ),
  scalarFunction(
    'BETA.DIST',
    [number, number, number, number, optional(number, 0), optional(number, 1)],
    (x, alpha, beta, cumulative, from, to) =>
      inRange(alpha > 0 && beta > 0 && x >= from && x <= to, () => {
        // Maps `x` from the given limits to the range from 0 to 1: with limits 2 and 10, an `x` of
        // 4 becomes 0.25. The density is divided by the width, 8 in this case, so that its area
        // stays 1.
        const share = (x - from) / (to - from)
        return cumulative ? regularizedBeta(share, alpha, beta) : betaDensity(share, alpha, beta) / (to - from)
      }),
    newer,
  ),
  scalarFunction(
    'BETAINV',
    [number, number, number, optional(number, 0), optional(number, 1)],
    (probability, alpha, beta, from, to) =>
      inRange(probability >= 0 && probability <= 1 && from < to && alpha > 0 && beta > 0, () => {
        const share = betaInverse(probability, alpha, beta)
        // The reverse of the mapping in BETA.DIST: a share of 0.25 between 2 and 10 is 4. A search
        // without result stays undefined, as arithmetic would make it NaN.
        return share === undefined ? undefined : from + share * (to - from)
      }),
  ),
  scalarFunction('CHIDIST', [number, integer], (x, df) =>
    inRange(x >= 0 && df >= 1 && df <= maximumDegrees, () => regularizedGammaQ(df / 2, x / 2)),
  ),
  scalarFunction('CHIINV', [number, integer], (probability, df) =>
    inRange(df >= 1 && probability > 0 && probability <= 1, () => chiInverse(probability, df, 'right')),
  ),
  scalarFunction(
    'CHISQ.DIST',
    [number, integer, number],
    (x, df, cumulative) =>
      inRange(df >= 1 && df <= maximumDegrees && x >= 0, () => {
        // Halving both values leads to the gamma distribution with scale 1. It is the counterpart
        // of the doubling in `chiInverse`.
        if (cumulative) return regularizedGammaP(df / 2, x / 2)
        return x === 0 ? 0 : gammaTerm(df / 2, x / 2) / x
      }),
    newer,
  ),
  scalarFunction(
    'CHISQ.INV',
    [number, integer],
    (probability, df) =>
      inRange(df >= 1 && df <= maximumDegrees && probability >= 0 && probability < 1, () =>
        chiInverse(probability, df, 'left'),
      ),
    newer,
  ),
  scalarFunction('CONFIDENCE', [number, number, integer], (alpha, deviation, size) =>
    inRange(
      isInside(alpha) && deviation > 0 && size >= 1,
      () => (-inverseNormal(alpha / 2) * deviation) / Math.sqrt(size),
    ),
  ),
  scalarFunction(
    'CONFIDENCE.T',
    [number, number, integer],
    (alpha, deviation, size) => {
      // A sample of one leaves no degrees of freedom and gives #DIV/0!. The other arguments are
      // tested along with it, so that an unusable `alpha` or deviation still gives #NUM! from the
      // check below.
      if (size === 1 && isInside(alpha) && deviation > 0) return errorValue('div')
      return inRange(isInside(alpha) && deviation > 0 && size >= 1, () => {
        // `alpha` is passed whole, because `tInverse` takes the probability of both tails
        // together. CONFIDENCE has to halve it, as `inverseNormal` takes that of one tail.
        const t = tInverse(alpha, size - 1)
        return t === undefined ? undefined : (deviation * t) / Math.sqrt(size)
      })
    },
    newer,
  ),
  scalarFunction('EXPON.DIST', [number, number, number], exponential, newer),
  scalarFunction('EXPONDIST', [number, number, bool], exponential),
  scalarFunction(
    'F.DIST',
    [number, number, number, optional(number, 1)],
    (x, df1, df2, cumulative) =>
      inRange(x >= 0 && areDegrees(df1, df2), () => (cumulative ? fLeftTail(x, df1, df2) : fDensity(x, df1, df2))),
    newer,
  ),
  scalarFunction('FDIST', [number, number, number], (x, df1, df2) =>
    inRange(x >= 0 && areDegrees(df1, df2), () => fRightTail(x, df1, df2)),
  ),
  scalarFunction(
    'F.INV',
    [number, integer, integer],
    (probability, df1, df2) =>
      inRange(probability > 0 && probability <= 1 && areDegrees(df1, df2), () =>
        fInverse(probability, df1, df2, 'left'),
      ),
    newer,
  ),
  scalarFunction('FINV', [number, integer, integer], (probability, df1, df2) =>
    inRange(probability > 0 && probability <= 1 && areDegrees(df1, df2), () =>
      fInverse(probability, df1, df2, 'right'),
    ),
  ),
  numberFunction('FISHER', x => Math.atanh(x)),
  // There is no result if the power overflows.
  numberFunction('FISHERINV', y => (Math.exp(2 * y) === Infinity ? NaN : Math.tanh(y))),
  numberFunction('GAMMA', gammaFunction, newer),
  scalarFunction('GAMMADIST', [number, number, number, number], (x, alpha, beta, cumulative) =>
    inRange(x >= 0 && alpha > 0 && beta > 0, () => gammaDistribution(x, alpha, beta, cumulative)),
  ),
  scalarFunction('GAMMAINV', [number, number, number], (probability, alpha, beta) =>
    inRange(alpha > 0 && beta > 0 && probability >= 0 && probability < 1, () => {
      // Found for scale 1 and then multiplied by `beta`. Undefined is passed on so that a failed
      // search gives #NUM!.
      const quotient = gammaInverse({ probability, side: 'left' }, alpha)
      return quotient === undefined ? undefined : quotient * beta
    }),
  ),
  numberFunction('GAMMALN', logGamma),
  numberFunction('GAUSS', gaussIntegral, newer),
  scalarFunction('LOGINV', [number, number, number], (probability, mean, deviation) =>
    inRange(deviation > 0 && isInside(probability), () => Math.exp(mean + deviation * inverseNormal(probability))),
  ),
  scalarFunction(
    'LOGNORM.DIST',
    [number, number, number, number],
    (x, mean, deviation, cumulative) =>
      inRange(deviation > 0 && (cumulative !== 0 || x > 0), () =>
        cumulative ? logNormal(x, mean, deviation) : normalDensity((Math.log(x) - mean) / deviation) / deviation / x,
      ),
    newer,
  ),
  scalarFunction('LOGNORMDIST', [number, number, number], (x, mean, deviation) =>
    inRange(deviation > 0 && x > 0, () => logNormal(x, mean, deviation)),
  ),
  scalarFunction('NORMDIST', [number, number, number, bool], (x, mean, deviation, cumulative) =>
    inRange(deviation > 0, () => {
      // The distance from the mean in standard deviations. The density has to be divided by the
      // deviation again: at a deviation of 2 the curve is twice as wide and half as high.
      const z = (x - mean) / deviation
      return cumulative ? normalDistribution(z) : normalDensity(z) / deviation
    }),
  ),
  scalarFunction('NORMINV', [number, number, number], (probability, mean, deviation) =>
    inRange(deviation > 0 && isInside(probability), () => inverseNormal(probability) * deviation + mean),
  ),
  scalarFunction(
    'NORM.S.DIST',
    [number, bool],
    (z, cumulative) => (cumulative ? normalDistribution(z) : normalDensity(z)),
    newer,
  ),
  numberFunction('NORMSDIST', normalDistribution),
  numberFunction('NORMSINV', probability => (isInside(probability) ? inverseNormal(probability) : NaN)),
  numberFunction('PHI', normalDensity, newer),
  scalarFunction('STANDARDIZE', [number, number, number], (x, mean, deviation) =>
    inRange(deviation > 0, () => (x - mean) / deviation),
  ),
  scalarFunction(
    'T.DIST',
    [number, integer, number],
    (t, df, cumulative) =>
      inRange(areDegrees(df), () => {
        if (!cumulative) return tDensity(t, df)
        // The tail beyond a negative `t` is already the left part, while for other values it has
        // to be taken from 1. If one tail holds 0.03, `t` = -2 gives 0.03 and `t` = 2 gives 0.97.
        // T.DIST.RT makes the opposite choice.
        return t < 0 ? tTail(t, df, 1) : 1 - tTail(t, df, 1)
      }),
    newer,
  ),
  scalarFunction(
    'T.DIST.2T',
    [number, integer],
    (t, df) => inRange(t >= 0 && areDegrees(df), () => tTail(t, df, 2)),
    newer,
  ),
  scalarFunction(
    'T.DIST.RT',
    [number, integer],
    (t, df) => inRange(areDegrees(df), () => (t < 0 ? 1 - tTail(t, df, 1) : tTail(t, df, 1))),
    newer,
  ),
  scalarFunction('TDIST', [number, integer, integer], (t, df, tails) =>
    inRange(t >= 0 && areDegrees(df) && (tails === 1 || tails === 2), () => tTail(t, df, tails)),
  ),
  scalarFunction(
    'T.INV',
    [number, integer],
    (probability, df) =>
      inRange(df >= 1 && isInside(probability), () => {
        // `tInverse` wants both tails together, so the smaller side is doubled. By symmetry 0.1
        // and 0.9 both ask for 0.2 and get the same distance.
        const distance = tInverse(2 * Math.min(probability, 1 - probability), df)
        // Probabilities below one half lie left of 0 and get the minus sign. The test for
        // undefined comes first, because negating it would give NaN and so the wrong error.
        return distance !== undefined && probability < 0.5 ? -distance : distance
      }),
    newer,
  ),
  scalarFunction('TINV', [number, integer], (probability, df) =>
    inRange(df >= 1 && probability > 0 && probability <= 1, () => tInverse(probability, df)),
  ),
  scalarFunction('WEIBULL', [number, number, number, number], (x, alpha, beta, cumulative) =>
    inRange(alpha > 0 && beta > 0 && x >= 0, () => {
      const quotient = x / beta
      const power = quotient ** alpha
      // `expm1` keeps the digits of a very small probability, which `1 - Math.exp(-power)` would
      // round away.
      if (cumulative) return -Math.expm1(-power)
      // Once the power overflows, the product could be infinity times 0, which is NaN and would
      // show as #VALUE!. The density has long fallen to 0 there.
      return power === Infinity ? 0 : (alpha / beta) * quotient ** (alpha - 1) * Math.exp(-power)
    }),
  ),
])
