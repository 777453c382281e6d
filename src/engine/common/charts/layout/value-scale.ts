import type { ValueRange } from './axis-layout'

/** Largest value on a scale. Calculations with larger ones would not be finite. */
const greatest = 4e307
const mostIntervals = 10
const mostMarks = 600
/** Smallest distance between two marks, in pixels. */
const leastInterval = 16

const niceMantissas = [1, 2, 5, 10]

interface Step {
  /** At least 1 and less than 10. */
  readonly mantissa: number
  readonly power: number
}

/** Splits a step into mantissa and power of ten: 250 is 2.5 times 100. */
export function decomposeStep(step: number): Step {
  const [mantissa = '', exponent = ''] = step.toExponential().split('e')
  return { mantissa: Number(mantissa), power: Number(`1e${exponent}`) }
}

/** Returns the smallest step of 1, 2 or 5 times a power of ten that is at least `least`. */
function niceStep(least: number): number {
  const { mantissa, power } = decomposeStep(least)
  return (niceMantissas.find(nice => nice >= mantissa) ?? 10) * power || Number.MIN_VALUE
}

function nextNiceStep(step: number): number {
  const { mantissa, power } = decomposeStep(step)
  const next = (niceMantissas.find(nice => nice > mantissa) ?? 10) * power
  return next === step ? 2 * step : next
}

interface RangeOptions {
  /** Whether the axis ends at the values, without free space. */
  readonly isExact?: boolean | undefined
  /** Whether the axis begins near the smallest value. */
  readonly isTight?: boolean | undefined
  readonly fixedMin?: number | undefined
}

/** Returns the range of an axis for values from `low` to `high`. Its marks can still extend it. */
export function autoRange(low: number, high: number, { isExact, isTight, fixedMin }: RangeOptions = {}): ValueRange {
  const size = high - low
  const free = isExact ? 0 : 0.05
  let [min, max] = [low - free * size, high + free * size]
  if (low >= 0) {
    if (fixedMin === undefined && size / high < 1 / 6) min = isTight ? min : low - size / 2
    else [min, max] = [0, high + free * high]
  } else if (high <= 0) max = -size / low > 1 / 6 ? 0 : high + size / 2
  if (min !== max) return { min, max }
  return max < 0 ? { min, max: 0 } : { min: 0, max }
}

interface LinearScale {
  readonly start: number
  readonly dataMin: number
  readonly end: number
  /** Distance between two marks, greater than 0. */
  readonly step: number
  readonly userMax?: number | undefined
  readonly isPercent?: boolean | undefined
  /**
   * Whether a mark at `end` is the last one, as in 3-D charts. Other scales usually have one more mark, unless the user
   * has set the end.
   */
  readonly isThreeD?: boolean | undefined
  readonly isRadar?: boolean | undefined
}

export function buildLinearScale(options: LinearScale): readonly number[] {
  const { start, dataMin, end, step, userMax, isPercent, isThreeD, isRadar } = options
  const limit = isPercent ? Math.max(userMax ?? 100, step) : Infinity
  const scale: number[] = []
  for (let i = 0; i < mostMarks; i++) {
    const value = roundToStep(start + step * i, step)
    if (value > limit) break
    scale.push(value)
    if (value === end && ((end === 0 && dataMin < 0) || isRadar)) break
    if (value > end || (value === end && (isThreeD || userMax !== undefined))) break
  }
  return scale.length > 0 ? scale : [0.2, 0.4, 0.6, 0.8, 1, 1.2]
}

/** Removes the rounding error of binary fractions, so that -0.3 + 3 × 0.1 is 0. */
function roundToStep(value: number, step: number): number {
  const unit = decomposeStep(step).power / 1e10
  const steps = value / unit
  if (unit === 0 || !Number.isSafeInteger(Math.round(steps))) return value
  return Number((Math.round(steps) * unit).toPrecision(15)) + 0
}

export interface ScaleRequest extends RangeOptions {
  /** Range of the values on the axis, or undefined if there are none. */
  readonly range: ValueRange | undefined
  readonly fixedMax?: number | undefined
  readonly majorUnit?: number | undefined
  readonly isPercent?: boolean | undefined
  readonly isThreeD?: boolean | undefined
  readonly isRadar?: boolean | undefined
  /** Length of the axis, in pixels. */
  readonly length: number
  /** Returns the smallest distance between the marks of a scale, in pixels. Missing for vertical axes. */
  readonly leastDistance?: ((scale: readonly number[]) => number) | undefined
  /** Height of the labels of a vertical axis, in pixels. */
  readonly labelHeight?: number | undefined
}

/** Returns the marks of a value axis, ascending. */
export function buildValueScale(request: ScaleRequest): readonly number[] {
  const { range, fixedMin, fixedMax, majorUnit = 0, isPercent, isThreeD, isRadar } = request
  const { length, leastDistance, labelHeight } = request
  const isEmpty = !range || (range.min === 0 && range.max === 0)
  const low = Math.max(range?.min ?? 0, -greatest)
  const high = Math.min(range?.max ?? 0, greatest)
  const automatic =
    isPercent || isEmpty ? { min: low < 0 ? -1 : 0, max: high > 0 || low >= 0 ? 1 : 0 } : autoRange(low, high, request)
  const min = fixedMin ?? automatic.min
  const max = fixedMax ?? automatic.max
  const end = max > min ? max : min + (Math.abs(min) || 1)
  const intervals = Math.max(1, Math.min(mostIntervals, Math.floor(length / leastInterval)))
  const isGiven = majorUnit > 0 && (end - min) / majorUnit < mostMarks
  const userMax = fixedMax ?? (isPercent || isEmpty ? end : undefined)
  const build = (step: number): readonly number[] => {
    const start = fixedMin ?? roundToStep(Math.floor(roundToStep(min, step) / step) * step, step)
    return buildLinearScale({ start, dataMin: low, end, step, userMax, isPercent, isThreeD, isRadar })
  }
  const isUnknown = isEmpty && !isPercent && fixedMin === undefined && fixedMax === undefined
  const step = isGiven ? majorUnit : isUnknown ? 0.2 : niceStep((end - min) / intervals)
  const scale = build(step)
  if (isGiven) return scale
  if (leastDistance) return widenSteps({ scale, step, length, leastDistance, build })
  return limitLabelDensity({ scale, step, length, labelHeight, range: { min: low, max: high }, build })
}

interface ScaleInfo {
  readonly scale: readonly number[]
  readonly step: number
  /** Length of the axis, in pixels. */
  readonly length: number
  build(step: number): readonly number[]
}

/** Smallest distance between marks, in pixels, by the number of marks. */
const leastDistances = [0, 0, 0, 32, 26, 24, 22, 21, 19, 18, 17]

/**
 * Returns a vertical axis's scale, with fewer marks if their labels would be too close to each other. `labelHeight` is
 * in pixels.
 */
export function limitLabelDensity(
  info: ScaleInfo & { readonly range: ValueRange; readonly labelHeight?: number | undefined },
): readonly number[] {
  const { labelHeight = 0, range } = info
  const hasBothSigns = range.min < 0 && range.max > 0
  const usualDistance = (count: number): number => (hasBothSigns ? 0 : (leastDistances[count] ?? leastInterval))
  return widenSteps({ ...info, leastDistance: ({ length }) => Math.max(usualDistance(length), labelHeight) })
}

function widenSteps(info: ScaleInfo & { leastDistance(scale: readonly number[]): number }): readonly number[] {
  let { scale, step } = info
  const { length, leastDistance, build } = info
  for (let pass = 0; pass < 1000 && scale.length > 2; pass++) {
    if (Math.round(length / (scale.length - 1)) > leastDistance(scale)) break
    step = nextNiceStep(step)
    scale = build(step)
  }
  return scale
}
