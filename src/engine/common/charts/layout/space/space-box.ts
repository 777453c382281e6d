import type { CView3D } from '../../model/parts/records'
import type { ChartPlot } from '../../model/parts/plots'
import { groupingOf, type PlotBox } from '../chart-metrics'
import { BarDirection } from '../../model/chart-codes'
import type { SpaceBox } from './projector'

/** In per cent of what stands in a row: how much is free around it. */
const usualGapDepth = 150
const usualGapWidth = 150

const within = (value: number, least: number, most: number): number => Math.max(least, Math.min(most, value))

const freeDepth = ({ props }: ChartPlot): number => within(props.gapDepth ?? usualGapDepth, 0, 500) / 100

/** The series of the plot stand one behind the other; otherwise all of them share one row. */
export function hasRows(plot: ChartPlot): boolean {
  const grouping = groupingOf(plot, true)
  return plot.plotKind === 'bar' ? grouping === 'standard' : grouping === 'normal'
}

/** How wide and deep the box of a chart is whose main plot has so many categories. */
export function computeSpaceBox(
  plot: ChartPlot,
  categories: number,
  plotBox: PlotBox,
  pxPerMm: number,
  { depthPercent = 100, hPercent, rAngAx }: Readonly<CView3D>,
): SpaceBox {
  const height = (plotBox.bottom - plotBox.top) * pxPerMm
  const hasOwnShape = !rAngAx || hPercent !== undefined
  const width = hasOwnShape
    ? (height * 100) / within(hPercent ?? 100, 5, 500)
    : (plotBox.right - plotBox.left) * pxPerMm
  const along = plot.plotKind === 'bar' && plot.props.barDir === BarDirection.bar ? height : width
  const category = along / Math.max(categories, 1)
  const share = within(depthPercent, 20, 2000) / 100
  const { series } = plot
  if (hasRows(plot)) return { width, depth: category * series.length * share }
  const isStacked = plot.plotKind !== 'bar' || groupingOf(plot) !== 'normal'
  const bars = (isStacked ? 1 : series.length) + within(plot.props.gapWidth ?? usualGapWidth, 0, 500) / 100
  return { width, depth: (category / bars) * (1 + freeDepth(plot)) * share }
}

/** From where to where something reaches into the depth. */
export interface DepthSpan {
  readonly front: number
  readonly back: number
}

/** Where each series of the plot stands in a chart of that depth. */
export function depthSpansOf(plot: ChartPlot, depth: number, isReversed = false): readonly DepthSpan[] {
  const count = hasRows(plot) ? plot.series.length : 1
  const row = depth / Math.max(count, 1)
  const half = row / (1 + freeDepth(plot)) / 2
  return plot.series.map((_, place) => {
    const at = count === 1 ? 0 : isReversed ? count - 1 - place : place
    const middle = (at + 0.5) * row
    return { front: middle - half, back: middle + half }
  })
}
