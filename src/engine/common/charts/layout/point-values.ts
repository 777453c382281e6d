import { DisplayBlanksAs } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { ValueRange } from './axis-layout'
import type { SeriesGrouping } from './chart-metrics'

/** Of a series: where each of its points begins and ends on the value axis. What is not finite is a gap. */
export interface SeriesValues {
  /** The end of the point below in a stack; not finite where a point begins at the category axis. */
  readonly from: Float64Array
  readonly to: Float64Array
  /** Of stacks in per cent: what the values of each category are divided by. */
  readonly totals?: Float64Array | undefined
}

/**
 * The values of all series of a plot along its categories. In stacks of bars, positive and negative values are added up apart; lines
 * and areas stand on the sum of all series below.
 */
export function valuesOfPlot(plot: ChartPlot, grouping: SeriesGrouping): readonly SeriesValues[] {
  const { series, plotKind } = plot
  const isStacked = grouping === 'stacked' || grouping === 'stackedPer'
  const caches = series.map(({ values }) => values?.numbers)
  const count = Math.max(0, ...caches.map(cache => cache?.count ?? 0))
  const isBar = plotKind === 'bar'
  const { dispBlanksAs } = plot.drawing?.chart?.props ?? {}
  const blank = plotKind === 'area' || (!isBar && dispBlanksAs === DisplayBlanksAs.zero) ? 0 : NaN
  const totals = grouping === 'stackedPer' ? new Float64Array(count) : undefined
  if (totals) for (const cache of caches) cache?.forEach((value, at) => void (totals[at]! += Math.abs(value)))

  const sums = { above: new Float64Array(isStacked ? count : 0), below: new Float64Array(isStacked ? count : 0) }
  const isBegun = new Uint8Array(isStacked ? count : 0)
  return caches.map(cache => {
    const [from, to] = [new Float64Array(count).fill(NaN), new Float64Array(count).fill(NaN)]
    if (!cache) return { from, to, totals }
    for (let index = 0; index < count; index++) {
      const given = cache.at(index)
      const value = given ?? blank
      if (!isStacked) {
        to[index] = value
        continue
      }
      // A line goes on where a series has no value; a bar does not.
      if (Number.isNaN(value) && (isBar || !isBegun[index])) continue
      const sum = isBar && value < 0 ? sums.below : sums.above
      const share = Number.isNaN(value) ? 0 : totals ? value / (totals[index] || 1) : value
      if (isBegun[index]) from[index] = sum[index] ?? 0
      isBegun[index] = 1
      sum[index]! += share
      to[index] = sum[index] ?? 0
    }
    return { from, to, totals }
  })
}

/** Both numbers of a point in a chart that has numbers along both axes. Without those along the first one, points are counted. */
export function getPointValue({ values, categories }: ChartSeries, index: number, blankIsZero: boolean) {
  const y = values?.numbers?.at(index)
  const across = categories?.numbers
  if (!across) return y === undefined && !blankIsZero ? undefined : { x: index + 1, y: y ?? 0 }
  const x = across.at(index)
  return x === undefined || (y === undefined && !blankIsZero) ? undefined : { x, y: y ?? 0 }
}

export function joinRanges(a: ValueRange | undefined, b: ValueRange | undefined): ValueRange | undefined {
  return a && b ? { min: Math.min(a.min, b.min), max: Math.max(a.max, b.max) } : (a ?? b)
}

/** Undefined where no value is finite. */
export function rangeOf(values: Float64Array): ValueRange | undefined {
  let [min, max] = [Infinity, -Infinity]
  for (const value of values) {
    if (!Number.isFinite(value)) continue
    if (value < min) min = value
    if (value > max) max = value
  }
  return min <= max ? { min, max } : undefined
}
