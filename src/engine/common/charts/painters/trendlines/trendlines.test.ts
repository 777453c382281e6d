/*
 * Checks curve fitting, sampling, moving averages and equation text against curves whose factors
 * are known beforehand. In most tests `along` computes exact points, `fit` turns them into a
 * curve, and its coefficients are either compared directly or passed through `equationText` with
 * the default number format. Coefficients run from the highest power down to the constant;
 * exponential, logarithmic and power curves have their factor first and their constant second.
 * Large x values such as years and dates get tests of their own, because powers of them magnify
 * rounding errors.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../../test/random'
import { TrendlineType } from '../../model/chart-codes'
import { CChartTrendlineProps } from '../../model/parts/trendline'
import { fitCurve, movingAverage, rSquared, type TrendPoints } from './curve-fit'
import { sampleAdaptive, sampleUniform } from './curve-sampler'
import { equationText, numbersOf } from './trendline-text'

const { exp, linear, log, poly, power } = TrendlineType

/**
 * Gives undefined if the points determine no curve, so tests that expect one assert it with `!`.
 */
const fit = (points: TrendPoints, props: Partial<CChartTrendlineProps> = {}) =>
  fitCurve(points, new CChartTrendlineProps(props))

const along = (x: readonly number[], curve: (at: number) => number): TrendPoints => ({ x, y: x.map(curve) })
const rounded = (values: readonly number[] = [], digits = 4): readonly number[] =>
  values.map(value => Number(value.toFixed(digits)))

test('a straight line fits its points as closely as possible', () => {
  const points = {
    x: [10, 8, 13, 9, 11, 14, 6, 4, 12, 7, 5],
    y: [8.04, 6.95, 7.58, 8.81, 8.33, 9.96, 7.24, 4.26, 10.84, 4.82, 5.68],
  }
  const line = fit(points)!
  // The order is slope, constant, then R².
  expect(rounded([...line.coefficients, rSquared(points, line)!])).toEqual([0.5001, 3.0001, 0.6665])
})

const five = [1, 2, 3, 4, 5]

// In the logarithmic row, x = -1 and x = 0 give y = NaN and -Infinity. Both the fit and R² have to
// ignore these points, or the expected 3 and 1 would not come out.
test.each([
  [
    'polynomial',
    poly,
    { order: 5 },
    along(
      Array.from({ length: 21 }, (_, x) => x),
      x => 1 + x + x ** 2 + x ** 3 + x ** 4 + x ** 5,
    ),
    [1, 1, 1, 1, 1, 1],
  ],
  ['exponential', exp, {}, along(five, x => 2 * Math.exp(0.5 * x)), [0.5, 2]],
  ['exponential through a point', exp, { intercept: 2 }, along(five, x => 2 * Math.exp(0.5 * x)), [0.5, 2]],
  ['logarithmic', log, {}, along([-1, 0, ...five], x => 3 * Math.log(x) + 1), [3, 1]],
  ['power', power, {}, along(five, x => 4 * x ** -1.5), [-1.5, 4]],
  ['line through a point', linear, { intercept: 3 }, along(five, x => 2 * x + 3), [2, 3]],
] as const)('a curve fits its points: %s', (_, trendlineType, props, points, expected) => {
  const curve = fit(points, { trendlineType, ...props })!
  expect(rounded(curve.coefficients, 5)).toEqual(expected)
  // The point is looked up by its x, because 3 is at a different index in rows whose x values
  // begin at 0 or -1.
  expect(curve.evaluate(3)).toBeCloseTo(points.y[points.x.indexOf(3)]!, 5)
  expect(rSquared(points, curve)).toBeCloseTo(1, 9)
})

test('equations have no terms that are only rounding errors', () => {
  const random = new Random(1)
  for (let count = 0; count < 300; count++) {
    const [factor, constant] = [1 + random.below(50), random.below(50)]
    // There are at least three points, because a parabola through fewer is undefined.
    const points = along([1, 2, 3, 4, 5, 6, 7].slice(0, 3 + random.below(5)), x => factor * x + constant)
    for (const [trendlineType, order] of [
      [linear, undefined],
      [poly, 2],
    ] as const) {
      // A parabola fitted to a straight line must get a factor of exactly 0 for x². The format
      // keeps five significant digits, not five decimals, so a residue such as 1e-15 would not be
      // rounded away.
      const { coefficients } = fit(points, { trendlineType, order })!
      const text = equationText(trendlineType, coefficients, numbersOf({ numFmt: undefined }))
      expect(text).toBe(`y = ${factor === 1 ? '' : factor}x${constant === 0 ? '' : ` + ${constant}`}`)
    }
  }
})

test.each([2020, 45_000])('equations show no rounding errors if x begins at %d, as years and dates do', start => {
  const points = along(
    [0, 1, 2, 3, 4, 5, 6, 7].map(step => start + step),
    x => x - start + 1,
  )
  // For a start of 2020 the line is y = x − 2019, and the higher orders must reduce to it as well,
  // without x² or x³ terms.
  for (const order of [1, 2, 3]) {
    const { coefficients } = fit(points, { trendlineType: poly, order })!
    expect(equationText(poly, coefficients, numbersOf({ numFmt: undefined }))).toBe(`y = x − ${start - 1}`)
  }
})

test('the constant of a line over dates has all digits before the decimal point', () => {
  // The constant is 108.25 − 174 · 45000 = −7829891.75. Its size is above 10 ** 5, so it is
  // rounded to a whole number; five significant digits would give 7829900.
  const points = along([45_000, 45_001, 45_002], x => 174 * (x - 45_000) + 108.25)
  expect(equationText(linear, fit(points)!.coefficients, numbersOf({ numFmt: undefined }))).toBe('y = 174x − 7829892')
})

test('a polynomial of high degree stays precise for dates', () => {
  const points = along(
    Array.from({ length: 30 }, (_, day) => 45_000 + day),
    date => ((date - 45_015) / 10) ** 6,
  )
  // The sixth power of 45000 is about 8.3e27, far beyond the integers a double holds exactly. The
  // test therefore checks a value of the curve, 0.5 ** 6 = 0.015625, and not its coefficients.
  const curve = fit(points, { trendlineType: poly, order: 6 })!
  expect(curve.evaluate(45_020)).toBeCloseTo(0.5 ** 6, 6)
})

test('too few points have no curve, equal values no correlation, and a moving average begins at the end of its first period', () => {
  expect(fit({ x: [1], y: [1] })).toBeUndefined()
  expect(fit({ x: [1, 2], y: [1, 2] }, { trendlineType: poly, order: 2 })).toBeUndefined()
  // Neither 0 nor -1 has a real logarithm, so no exponential curve can be fitted.
  expect(fit({ x: [1, 2], y: [0, -1] }, { trendlineType: exp })).toBeUndefined()
  const flat = { x: [1, 2, 3], y: [4, 4, 4] }
  // A flat line does fit these points, but R² would divide by their variation, which is 0.
  expect(rSquared(flat, fit(flat)!)).toBeUndefined()
  // The averages are (2 + 4 + 6) / 3 = 4, (4 + 6 + 8) / 3 = 6 and (6 + 8 + 1) / 3 = 5, each placed
  // at the x of the last point in its period.
  expect(movingAverage({ x: five, y: [2, 4, 6, 8, 1] }, 3)).toEqual({ x: [3, 4, 5], y: [4, 6, 5] })
})

test('a curve that goes to infinity has two branches, and on a logarithmic axis only positive values are shown', () => {
  const part = { start: -2, end: 2, height: 10 }
  // The pole is at x = 0.3. No branch may cross it, or a line would be drawn from one infinity to
  // the other.
  const [left = [], right = [], ...others] = sampleAdaptive(x => 1 / (x - 0.3), part) ?? []
  expect(others).toEqual([])
  expect([left.every(({ x }) => x < 0.3), right.every(({ x }) => x > 0.3)]).toEqual([true, true])
  expect(sampleAdaptive(() => NaN, part)).toBeUndefined()
  // Half of this part has y below 0, where a logarithmic axis has no position.
  const samples = sampleUniform(x => x, { ...part, logBase: 10 })
  expect(samples.length).toBe(50)
  expect(samples.every(({ y }) => y > 0)).toBe(true)
})

test.each([
  ['linear', [2, 1], 'y = 2x + 1'],
  ['linear', [-0.5, 0], 'y = −0.5x'],
  ['poly', [3, -1, 2], 'y = 3x² − x + 2'],
  ['exp', [0.5, 2], 'y = 2e^(0.5x)'],
  ['log', [2, 1], 'y = 2ln(x) + 1'],
  ['power', [0.5, 2], 'y = 2x^(0.5)'],
  ['linear', [1 / 3, 12_345.678], 'y = 0.33333x + 12346'],
  ['linear', [0, 0], 'y = 0'],
] as const)('a %s trendline with the coefficients %j has the equation %s', (type, coefficients, expected) => {
  // 12345.678 is below 10 ** 5 and becomes 12346 by its five significant digits. With [0, 0] both
  // terms are left out, and the sum falls back to a single 0.
  expect(equationText(TrendlineType[type], coefficients, numbersOf({ numFmt: undefined }))).toBe(expected)
})
