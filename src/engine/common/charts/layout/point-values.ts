import { DisplayBlanksAs } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { ValueRange } from './axis-layout'
import type { SeriesGrouping } from './chart-metrics'

/** Start and end of each point of a series on the value axis. A value that isn't finite is a gap. */
export interface SeriesValues {
  /** End of the point below in a stack. Not finite if a point begins at the category axis. */
  readonly from: Float64Array
  readonly to: Float64Array
  /** Sums by which the values of each category are divided in a percentage stack. */
  readonly totals?: Float64Array | undefined
}

/**
 * Returns the values of all series along the categories of a plot. In stacked bars, positive and negative values are
 * added up separately. Stacked lines and areas begin at the sum of all series below.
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
    if (!cache?.count) return { from, to, totals }
    for (let index = 0; index < count; index++) {
      const number = cache.at(index)
      const value = number ?? blank
      if (!isStacked) {
        to[index] = value
        continue
      }
      // A stacked line continues where a series has no value, but a bar doesn't.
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

/**
 * Returns the x and y values of a point in a scatter chart. If the series has no x values, they are the numbers of the
 * points, from 1. Undefined if a value is missing. With `blankIsZero`, a missing y value is 0 instead.
 */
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

/** Returns the smallest and largest finite value, or undefined if there is none. */
export function rangeOf(values: Float64Array): ValueRange | undefined {
  let [min, max] = [Infinity, -Infinity]
  for (const value of values) {
    if (!Number.isFinite(value)) continue
    if (value < min) min = value
    if (value > max) max = value
  }
  return min <= max ? { min, max } : undefined
}
