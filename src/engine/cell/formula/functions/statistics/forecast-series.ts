/** Converts values over time to a series with one value for each step. */
import { SerialDate } from '../../../format/numbers/serial-date'
import type { ArrayValue } from '../../array-value'
import { type ErrorValue, errorValue } from '../../error-value'
import { OperandType } from '../../operand-types'
import type { ValueOperand } from '../../value-operands'
import { isMonthEnd, monthEnd, shiftMonths } from '../month-steps'
import { meanOf } from '../../../../common/base/statistics/moments'
import { medianOf } from '../../../../common/base/statistics/percentiles'

export interface ForecastSeries {
  /** One value for each step, beginning at `first`. */
  readonly values: readonly number[]
  readonly first: number
  readonly step: number
  /** Converts a point of the timeline to the unit of `first` and `step`: months, or the timeline's own numbers. */
  readonly scale: (x: number) => number
}

/**
 * Smaller distances on the timeline are treated as rounding errors. Smoothing factors are found with the same
 * precision.
 */
export const tolerance = 0.001
/** Largest share of missing steps in a series that can be used. */
const maximumMissing = 0.3
const lastDate = 2_958_465

/** Functions that combine the values at the same point, in the order of the aggregation numbers 1 to 7. */
const aggregations: readonly ((numbers: readonly number[], filledCount: number) => number)[] = [
  meanOf,
  numbers => numbers.length,
  (_numbers, filledCount) => filledCount,
  numbers => numbers.reduce((a, b) => Math.max(a, b)),
  numbers => Number(medianOf(numbers)),
  numbers => numbers.reduce((a, b) => Math.min(a, b)),
  numbers => numbers.reduce((a, b) => a + b),
]

export function prepareSeries(
  values: ArrayValue,
  timeline: ArrayValue,
  fillsGaps: boolean,
  aggregation: number,
): ForecastSeries | ErrorValue {
  const { rowCount, columnCount } = values
  if (rowCount * columnCount !== timeline.rowCount * timeline.columnCount) return errorValue('na')
  const groups = groupByPoint(values, timeline)
  if (!(groups instanceof Map)) return groups
  const points = [...groups.keys()].sort((a, b) => a - b)
  if (points.length === 0) return errorValue('div')
  const scale = monthScale(points) ?? (x => x)
  const scaledPoints = points.map(scale)
  const first = scaledPoints[0]!
  let step = Infinity
  for (let i = 1; i < scaledPoints.length; i++) step = Math.min(step, scaledPoints[i]! - scaledPoints[i - 1]!)
  const count = Math.round((scaledPoints.at(-1)! - first) / step) + 1
  if (step === Infinity || !(count * (1 - maximumMissing) <= points.length)) return errorValue('num')

  const series = new Array<number>(count).fill(0)
  let before = 0
  for (const [i, point] of scaledPoints.entries()) {
    const index = Math.round((point - first) / step)
    if (Math.abs(first + index * step - point) >= Math.max(tolerance * step, step * 1e-9)) return errorValue('num')
    series[index] = aggregate(groups.get(points[i]!)!, aggregation)
    for (let gap = before + 1; fillsGaps && gap < index; gap++) {
      series[gap] = series[before]! + ((series[index]! - series[before]!) * (gap - before)) / (index - before)
    }
    before = index
  }
  return { values: series, first, step, scale }
}

/** Returns the values at each point of the timeline. Points without a value are omitted. */
function groupByPoint(values: ArrayValue, timeline: ArrayValue): Map<number, ValueOperand[]> | ErrorValue {
  const groups = new Map<number, ValueOperand[]>()
  const error = timeline.visitElements((point, _count, row, column) => {
    const index = row * timeline.columnCount + column
    const value = values.getElement(Math.floor(index / values.columnCount), index % values.columnCount)!
    if (point.type === OperandType.Error) return point
    if (value.type === OperandType.Error) return value
    if (point.type !== OperandType.Number) {
      return point.type === OperandType.Empty ? undefined : errorValue('value')
    }
    if (value.type === OperandType.Empty) return undefined
    const same = groups.get(point.value)
    if (same) same.push(value)
    else groups.set(point.value, [value])
    return undefined
  })
  return error ?? groups
}

function aggregate(values: readonly ValueOperand[], kind: number): number {
  const numbers = values.flatMap(value => (value.type === OperandType.Number ? [value.value] : []))
  return numbers.length === 0 && kind !== 3 ? 0 : aggregations[kind - 1]!(numbers, values.length)
}

/**
 * Returns a scale that counts months if all points are on the same day of the month, or all on the last day. Otherwise
 * returns undefined.
 */
function monthScale(points: readonly number[]): ((x: number) => number) | undefined {
  if (points.length < 2 || !points.every(point => Number.isInteger(point) && point >= 1 && point <= lastDate)) {
    return undefined
  }
  const dates = points.map(point => SerialDate.fromSerial(point))
  const start = dates[0]!
  const areEnds = dates.every(isMonthEnd)
  if (!areEnds && dates.some(({ day }) => day !== start.day)) return undefined
  const dayOf = (months: number) => (areEnds ? monthEnd(start, months) : shiftMonths(start, months)).toSerial()
  return x => {
    if (!(x >= 1 && x < lastDate)) return NaN
    const { year, month } = SerialDate.fromSerial(Math.floor(x))
    const months = (year - start.year) * 12 + month - start.month
    const whole = x < dayOf(months) ? months - 1 : months
    const from = dayOf(whole)
    return whole + (x - from) / (dayOf(whole + 1) - from)
  }
}
