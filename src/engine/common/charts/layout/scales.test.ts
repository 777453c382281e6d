/*
 * Checks the numbers behind chart axes, from the range of the values and the marks to the places
 * of categories, labels and dates. Each test builds its own input and compares plain numbers, so
 * nothing is drawn and the tests can run in any order. Value axes are tested from the widened
 * range to a finished list of marks, and the scale classes then turn a value or a category into a
 * share of the axis length. Dates are serial day numbers. Most expected values are exact, so a
 * change in rounding can fail a test as much as a wrong formula.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CrossBetween, TickLabelPosition, TimeUnit } from '../model/chart-codes'
import { CAxisProps, CCategoryAxis, CDateAxis } from '../model/parts/axes'
import { NumberCache } from '../model/data/value-cache'
import { DateSystem } from '../../../cell/format/numbers/serial-date'
import { CategoryScale, ValueScale } from './axis-grid'
import { getDatePositions } from './date-positions'
import { axisValueGap, dateAxisStepInDays } from './date-steps'
import { computeMaxHeight, LabelFitParams } from './label-fitting'
import { buildLogScale } from './logarithmic-scale'
import { autoRange, buildLinearScale, buildValueScale, decomposeStep, limitLabelDensity } from './value-scale'

const range = (min: number, max: number) => ({ min, max })

// Margins are a twentieth of the span: 103 + 0.05 × 3 = 103.15. On the side towards zero, a range
// that isn't tight gets half the span instead, as in 100 - 1.5 = 98.5, or ends at zero if the
// values are close enough to it, as for -50 to -40. If the range begins at zero, the span does
// too: 103 × 1.05 = 108.15.
test.each([
  [[100, 103], { isTight: true }, [99.85, 103.15]],
  [[100, 103], {}, [98.5, 103.15]],
  [[100, 103], { isTight: true, isExact: true }, [100, 103]],
  [[0, 0], {}, [0, 0]],
  [[-50, -40], {}, [-50.5, 0]],
  [[-100, -95], {}, [-100.25, -92.5]],
  [[7, 7], {}, [0, 7]],
  [[100, 103], { fixedMin: 90 }, [0, 108.15]],
])('the axis for the values %j, with the options %j, has the range %j', ([low = 0, high = 0], options, expected) => {
  const { min, max } = autoRange(low, high, options)
  // Rounded to nine decimals, because sums such as 103 + 0.15 can differ from the expected decimal
  // in their last bits.
  expect([min, max].map(value => Number(value.toFixed(9)))).toEqual(expected)
})

test('decomposeStep returns the mantissa and power of ten of a step', () => {
  // `map` also passes the index, so an optional second parameter of `decomposeStep` would silently
  // receive 0, 1 and 2 here.
  expect([250, 0.025, 1.5e21].map(decomposeStep)).toEqual([
    { mantissa: 2.5, power: 100 },
    { mantissa: 2.5, power: 0.01 },
    { mantissa: 1.5, power: 1e21 },
  ])
})

test('the scale of a flat chart continues after a value at its end, unless the user has set the end', () => {
  const options = { start: 0, dataMin: 0, end: 100, step: 20 }
  expect(buildLinearScale(options).at(-1)).toBe(120)
  expect(buildLinearScale({ ...options, isThreeD: true }).at(-1)).toBe(100)
  expect(buildLinearScale({ ...options, userMax: 100 }).at(-1)).toBe(100)
  expect(buildLinearScale({ start: -60, dataMin: -50, end: 0, step: 20 })).toEqual([-60, -40, -20, 0])
  // Adding 0.1 to -0.3 gives -0.19999999999999998 in floating point. The comparison is exact, so
  // the marks have to be free of such errors, above all the one at 0.
  expect(buildLinearScale({ start: -0.3, dataMin: -0.3, end: 0.1, step: 0.1 })).toEqual([-0.3, -0.2, -0.1, 0, 0.1, 0.2])
  expect(buildLinearScale({ start: 0, dataMin: 0, end: 1, step: 0.2, userMax: 1, isPercent: true })).toHaveLength(6)
})

test('a scale has fewer marks if their labels would be too close to each other', () => {
  const build = (step: number) => buildLinearScale({ start: 0, dataMin: 0, end: 95, step })
  // `build` is passed along so that the scale can be built again with a larger step. The 10
  // intervals of the first scale are 20 long on an axis of 200, which is enough, but 15 on an axis
  // of 150, where the step becomes 20.
  const info = { scale: build(10), step: 10, range: range(0, 95), build }
  expect(limitLabelDensity({ ...info, length: 200 })).toHaveLength(11)
  expect(limitLabelDensity({ ...info, length: 150 })).toEqual([0, 20, 40, 60, 80, 100])
})

test.each([
  [0, 95],
  [-40, 60],
])('large labels of a vertical axis do not overlap, for values from %i to %i', (min, max) => {
  const length = 100
  const scale = buildValueScale({ range: range(min, max), length, labelHeight: 30 })
  // The divisor is the number of intervals, one less than the marks. On a length of 100, this
  // allows three intervals of 33.3 but not four of 25.
  expect(length / (scale.length - 1)).toBeGreaterThan(30)
})

test('a scale for random values is finite, has few marks and includes all values', () => {
  const random = new Random(1)
  for (let pass = 0; pass < 20_000; pass++) {
    // Sizes come close to both limits of a double. The factors below reach about 10, so the
    // exponent stays far enough under 308 to keep the values finite.
    const size = 10 ** (random.below(600) - 295)
    // The offsets give positive values, values of either sign, negative ones, and ones about nine
    // times as far from zero as their spread.
    const [a, b] = [
      (random.next() - random.pick(0, 0.5, 1, -9)) * size,
      (random.next() - random.pick(0, 0.5, 1, -9)) * size,
    ]
    const [min, max] = [Math.min(a, b), Math.max(a, b)]
    const scale = buildValueScale({ range: range(min, max), length: 40 + random.below(800) })
    const isSound = scale.length <= 14 && scale.every((value, i) => i === 0 || value > (scale[i - 1] ?? 0))
    // The range is part of the comparison so that a failure shows which values caused it. A mark
    // that is NaN fails too, since comparisons with NaN are false.
    expect([min, max, isSound && (scale[0] ?? 1) <= min && (scale.at(-1) ?? 0) >= max]).toEqual([min, max, true])
  }
  // The difference of these two values is more than a double can hold, so a plain `max - min`
  // would be Infinity.
  expect(buildValueScale({ range: range(-1.7e308, 1.7e308), length: 200 }).every(Number.isFinite)).toBe(true)
  expect(buildValueScale({ range: undefined, length: 200 })).toEqual([0, 0.2, 0.4, 0.6, 0.8, 1])
})

test('marks of a logarithmic scale are powers of the base', () => {
  expect(buildLogScale(3, 700, 10)).toEqual([1, 10, 100, 1000])
  // Zero has no logarithm, so the scale begins at 1.
  expect(buildLogScale(0, 5, 10)).toEqual([1, 10])
  expect(buildLogScale(0.02, 3, 10)).toEqual([0.01, 0.1, 1, 10])
  expect(buildLogScale(1, 1000, 10)).toEqual([1, 10, 100, 1000])
  expect(buildLogScale(undefined, undefined, 5)).toEqual([1, 5])
  // The next power, 1e309, would be Infinity, so the scale can't simply continue to the first
  // power above the largest value.
  expect(buildLogScale(1, 1.7e308, 10).every(Number.isFinite)).toBe(true)
  const scale = new ValueScale([1, 10, 100], { logBase: 10 })
  expect([scale.shareOf(10), scale.shareOf(0)]).toEqual([0.5, NaN])
})

test('categories are placed between the marks or on them', () => {
  const between = new CategoryScale(5, CrossBetween.between)
  const onMarks = new CategoryScale(5, CrossBetween.midCat)
  // Categories count from 1. Between marks, the first of five is in the middle of its interval, at
  // 0.5 / 5 = 0.1. On the marks, five categories span four intervals and the first is at 0.
  expect([between.intervals, between.shareOf(1), onMarks.intervals, onMarks.shareOf(1)]).toEqual([5, 0.1, 4, 0])
  // A single category on the marks would have no interval to divide by, so it is centred.
  expect(new CategoryScale(1, CrossBetween.midCat).shareOf(1)).toBe(0.5)
})

test('axis labels are rotated if they are too wide, and some are left out if there are too many', () => {
  const params = new LabelFitParams(new CCategoryAxis())
  // With a step of 1, each of the 12 labels has 100 / 12 = 8.33 of the length. A width of 8 fits;
  // 10 and 12 don't. Angles are in 1/60,000 degree, so the results are -45 and -90 degrees.
  params.step = 1
  expect(params.computeRotation({ count: 12, maxLabelWidth: 12, labelHeight: 5 }, 100)).toBe(-2_700_000)
  expect(params.computeRotation({ count: 12, maxLabelWidth: 10, labelHeight: 5 }, 100)).toBe(-5_400_000)
  expect(params.computeRotation({ count: 12, maxLabelWidth: 8, labelHeight: 5 }, 100)).toBe(0)
  // Labels that were rotated by the user still need space.
  const turned = new LabelFitParams(new CCategoryAxis(), { rotation: -2_700_000 })
  // At 45 degrees, lines of text 5 high need 5 / sin 45° = 7.07 along the axis, while each
  // category has 1.
  expect(turned.computeStep({ count: 100, maxLabelWidth: 30, labelHeight: 5 }, 100)).toBeGreaterThan(5)
})

test('labels below a plot get a share of its height, or the remaining space if the user has placed the plot', () => {
  const axis = new CCategoryAxis()
  expect(computeMaxHeight(axis, 60, undefined, 3)).toBe(27)
  // The plot reaches from 20 to 20 + 60 = 80, which leaves 20 of the chart below it. Less the 4 of
  // the last argument, that is 16.
  const plotPlace = { chartHeight: 100, plotTop: 20 }
  expect(computeMaxHeight(axis, 60, plotPlace, 4)).toBe(16)
  const above = new CCategoryAxis(new CAxisProps({ tickLblPos: TickLabelPosition.high }))
  expect(computeMaxHeight(above, 60, plotPlace, 4)).toBe(17)
})

test('label steps of a date axis follow the calendar', () => {
  const steps = [5, 20, 40, 400].map(count => {
    const params = new LabelFitParams(new CDateAxis(new CAxisProps()), { countsDays: true, isText: false })
    return params.computeStep({ count, maxLabelWidth: 10, labelHeight: 1 }, 1)
  })
  // Steps are rounded up to whole weeks, to months of 31 days or to years of 366 days: 20 becomes
  // 3 × 7, 40 becomes 2 × 31 and 400 becomes 2 × 366.
  expect(steps).toEqual([7, 21, 62, 732])
  // 31 January and 30 April 2023. A step of a month leads from one month's end to the next, so it
  // takes 28 days to 28 February and 31 days to 31 May.
  const [january, april] = [44_957, 45_046]
  expect([dateAxisStepInDays(31, january), dateAxisStepInDays(31, april)]).toEqual([28, 31])
  // From 1 January and 1 March 2023, and from 1 January 2024. 2024 is a leap year.
  expect([44_927, 44_986, 45_292].map(date => dateAxisStepInDays(366, date))).toEqual([365, 366, 366])
  expect(dateAxisStepInDays(4 * 366, 44_927)).toBe(4 * 365 + 1)
  // 31 January 2023 in a workbook that counts from 1904.
  expect(dateAxisStepInDays(31, january - 1462, DateSystem.From1904)).toBe(28)
  // The gaps are 2, 1 and 6, so the result is neither the smallest nor the mean, which is 3. A
  // single value has no gap.
  expect([axisValueGap([1, 3, 4, 10]), axisValueGap([1])]).toEqual([2, undefined])
})

test('columns of weekly dates are a week wide', () => {
  // The dates are 0, 7 and 21 days after the first, with one week missing. The last column adds
  // its own width, so the axis has 21 + 7 = 28 days, and the third date is centred at 21 + 3.5.
  const weekly = getDatePositions(NumberCache.of([44_957, 44_964, 44_978]), TimeUnit.days, DateSystem.From1900)
  const scale = new CategoryScale(weekly?.count ?? 0, CrossBetween.between, 7, weekly)
  expect([scale.spacing, scale.intervals, scale.shareOf(1), scale.shareOf(3)]).toEqual([7, 28, 3.5 / 28, 24.5 / 28])
  expect(scale.marks).toEqual([0, 0.25, 0.5, 0.75, 1])
})

test('dates at the ends of months are placed by month, with gaps for missing months', () => {
  // 31 January, 28 February and 31 May 2023. Their distances in days differ, yet they count as
  // months 0, 1 and 4. The missing month 2 still has a date, 31 March, rather than the 28th.
  const monthly = getDatePositions(NumberCache.of([44_957, 44_985, 45_077]), undefined, DateSystem.From1900)
  expect(monthly).toMatchObject({ unit: TimeUnit.months, count: 5 })
  expect([...(monthly?.positions ?? [])]).toEqual([0, 1, 4])
  expect([monthly?.dateOf(1), monthly?.dateOf(2)]).toEqual([44_985, 45_016])
})
