import { gapShare, within } from '../layout/bar-gaps'
import { groupingOf } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import { countShown } from '../model/chart-walks'
import type { ChartPlot } from '../model/parts/plots'

/**
 * Width of the bars and the beginning of each series' bar, relative to the middle of its category. The distance between
 * two categories is 1.
 */
interface BarPlaces {
  readonly width: number
  readonly starts: readonly number[]
}

/**
 * Places bars side by side around the middle of their category, or all in the same place if they are stacked or one
 * behind the other. Hidden series take no room.
 */
export function placeBars(plot: ChartPlot, isThreeD = false): BarPlaces {
  const isShared = groupingOf(plot, isThreeD) !== 'normal'
  const { gapWidth, overlap = 0 } = plot.props
  const gap = gapShare(gapWidth)
  const shared = isShared ? 1 : isThreeD ? 0 : within(overlap, -100, 100) / 100
  const count = isShared ? 1 : countShown(plot.series)
  const span = count - (count - 1) * shared
  const width = 1 / (span + gap)
  const starts = plot.series.map((_, index) => {
    const before = isShared ? 0 : countShown(plot.series.slice(0, index))
    return before * width * (1 - shared) - (span * width) / 2
  })
  return { width, starts }
}

/**
 * Edges of the bars of a series, in mm. `start` and `end` are positions along the category axis, `base` and `tip` along
 * the value axis.
 */
export interface SeriesBars {
  readonly start: Float64Array
  readonly end: Float64Array
  readonly base: Float64Array
  readonly tip: Float64Array
}

/** Smallest width of a bar, in pixels. Thousands of thinner bars would be invisible. */
const leastWidth = 0.5

export function computeBars(renderer: CChartRenderer, plot: ChartPlot, isThreeD = false): readonly SeriesBars[] {
  const { category, value } = renderer.axesOf(plot)
  if (!category || !value) return []
  const { starts, width } = placeBars(plot, isThreeD)
  const { crossing, step } = category
  const length = width * step
  const missing = Math.max(0, leastWidth / renderer.metrics.pxPerMm - Math.abs(length)) * (step < 0 ? -1 : 1)
  const baseOf = (at: number): number => {
    const position = Number.isFinite(at) ? value.positionOf(at) : NaN
    return Number.isFinite(position) ? position : crossing
  }
  return renderer.valuesOf(plot).map(({ from, to }, seriesIndex) => {
    const offset = (starts[seriesIndex] ?? 0) * step - missing / 2
    const start = to.map((_, index) => category.positionOf(index + 1) + offset)
    return {
      start,
      end: start.map(at => at + length + missing),
      base: from.map(baseOf),
      tip: to.map(at => value.positionOf(at)),
    }
  })
}
