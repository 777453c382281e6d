import { regressionCore } from '../../../base/statistics/least-squares'
import { TrendlineType } from '../../model/chart-codes'
import type { CChartTrendlineProps } from '../../model/parts/trendline'

const { exp, linear, log, poly, power } = TrendlineType
const greatestOrder = 6

export interface TrendPoints {
  readonly x: readonly number[]
  readonly y: readonly number[]
}

/** A curve that fits points as closely as possible. */
export interface FittedCurve {
  /** Returns the value at `x`. It is not finite where the curve has no value. */
  evaluate(x: number): number
  /**
   * Coefficients from the highest power to the constant. For exponential and power curves, the last one is the factor.
   */
  readonly coefficients: readonly number[]
}

/**
 * Fits a curve to points. Undefined for moving averages, and if there is no such curve, for example because there are
 * too few points.
 */
export function fitCurve(
  { x, y }: TrendPoints,
  { trendlineType, order, intercept }: Readonly<CChartTrendlineProps>,
): FittedCurve | undefined {
  const type = trendlineType ?? linear
  if (type === TrendlineType.movingAvg) return undefined
  const [hasLogX, hasLogY] = [type === log || type === power, type === exp || type === power]
  const degree = type === poly ? Math.max(1, Math.min(order ?? 2, greatestOrder)) : 1
  const usedIntercept = hasLogX ? undefined : intercept
  const fixed = usedIntercept === undefined ? undefined : hasLogY ? Math.log(usedIntercept) : usedIntercept
  const [across, up]: [number[], number[]] = [[], []]
  x.forEach((at, index) => {
    const value = y[index] ?? NaN
    const [u, v] = [hasLogX ? Math.log(at) : at, hasLogY ? Math.log(value) : value]
    if (Number.isFinite(u + v)) {
      across.push(u)
      up.push(v)
    }
  })
  if (across.length < degree + Number(fixed === undefined) || Number.isNaN(fixed)) return undefined
  const fitted = fitPolynomial(across, up, degree, fixed)
  if (!fitted) return undefined
  const { constant, factors, middle, reach } = fitted
  const polynomial = (at: number): number => {
    const u = (at - middle) / reach
    return u * factors.reduceRight((sum, factor) => sum * u + factor, 0) + constant
  }
  const coefficients = withoutRoundingErrors(expand(fitted), across, up)
  if (hasLogY) coefficients.push(Math.exp(coefficients.pop() ?? 0))
  return {
    coefficients,
    evaluate(at) {
      const value = polynomial(hasLogX ? Math.log(at) : at)
      return hasLogY ? Math.exp(value) : value
    },
  }
}

/**
 * The polynomial constant + factors[0]·u + factors[1]·u² + …, with u = (x − middle) / reach. Powers of great numbers
 * would lose their digits without this scaling.
 */
interface ScaledPolynomial {
  readonly constant: number
  readonly factors: readonly number[]
  readonly middle: number
  readonly reach: number
}

/** Largest part of the values that a term can have if it is only a rounding error. */
const roundingError = 1e-11

/** Returns the largest distance from 0. */
const greatest = (values: readonly number[]): number =>
  values.reduce((most, value) => Math.max(most, Math.abs(value)), 0)

function fitPolynomial(
  x: readonly number[],
  y: readonly number[],
  degree: number,
  fixed: number | undefined,
): ScaledPolynomial | undefined {
  // With a fixed intercept x is not shifted, because the intercept is the value at x = 0.
  const middle = fixed === undefined ? x.reduce((sum, at) => sum + at / x.length, 0) : 0
  const reach = greatest(x.map(at => at - middle))
  if (reach === 0) return undefined
  const powers = Array.from({ length: degree }, (_, power) => x.map(at => ((at - middle) / reach) ** (power + 1)))
  const { coefficients, constant } = regressionCore(
    y.map(value => value - (fixed ?? 0)),
    powers,
    fixed === undefined,
  )
  // Where x is far from 0, such as years, even the smallest factor would appear in several terms of the equation.
  const least = roundingError * greatest(y)
  const factors = coefficients.map(factor => (Math.abs(factor) < least ? 0 : factor))
  return { constant: fixed ?? constant, factors, middle, reach }
}

/** Returns the factors for powers of x itself, the highest power first. */
function expand({ constant, factors, middle, reach }: ScaledPolynomial): number[] {
  let result = [0]
  for (const factor of [constant, ...factors].toReversed()) {
    // Multiplies by (x − middle) / reach and adds the next factor. The lowest power is first in `result`.
    const next = new Array<number>(result.length + 1).fill(0)
    result.forEach((value, power) => {
      next[power]! -= (value * middle) / reach
      next[power + 1]! += value / reach
    })
    next[0]! += factor
    result = next
  }
  return result.slice(0, factors.length + 1).toReversed()
}

/** Replaces coefficients by 0 if their terms are too small to matter anywhere. The highest power is first. */
function withoutRoundingErrors(coefficients: readonly number[], x: readonly number[], y: readonly number[]): number[] {
  const [farthest, highest] = [greatest(x), greatest(y)]
  const degree = coefficients.length - 1
  return coefficients.map((value, index) =>
    Math.abs(value) * farthest ** (degree - index) < roundingError * highest ? 0 : value,
  )
}

/**
 * Returns the squared correlation between points and curve, which shows how well they match. Undefined if one of them
 * is constant.
 */
export function rSquared({ x, y }: TrendPoints, { evaluate }: Pick<FittedCurve, 'evaluate'>): number | undefined {
  const pairs = x.flatMap((at, index) => {
    const [value, fitted] = [y[index] ?? NaN, evaluate(at)]
    return Number.isFinite(value + fitted) ? [[value, fitted] as const] : []
  })
  const mean = (index: 0 | 1): number => pairs.reduce((sum, pair) => sum + pair[index] / pairs.length, 0)
  const [middle, fittedMiddle] = [mean(0), mean(1)]
  let [both, squares, fittedSquares] = [0, 0, 0]
  for (const [value, fitted] of pairs) {
    both += (value - middle) * (fitted - fittedMiddle)
    squares += (value - middle) ** 2
    fittedSquares += (fitted - fittedMiddle) ** 2
  }
  const product = squares * fittedSquares
  return product > 0 ? both ** 2 / product : undefined
}

/** Returns the means of the last `period` points, from the first point that has enough points before it. */
export function movingAverage({ x, y }: TrendPoints, period = 2): TrendPoints {
  const count = Math.max(1, Math.min(period, 255))
  const averages: { x: number[]; y: number[] } = { x: [], y: [] }
  let sum = 0
  y.forEach((value, index) => {
    sum += value - (index >= count ? (y[index - count] ?? 0) : 0)
    if (index < count - 1) return
    averages.x.push(x[index] ?? 0)
    averages.y.push(sum / count)
  })
  return averages
}
