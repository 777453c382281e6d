import type { CView3D } from '../../model/parts/records'
import type { ChartPlot } from '../../model/parts/plots'
import { gapShare, within } from '../bar-gaps'
import { groupingOf, type PlotBox } from '../chart-metrics'
import { BarDirection } from '../../model/chart-codes'
import type { SpaceBox } from './projector'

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
  const bars = (isStacked ? 1 : series.length) + gapShare(plot.props.gapWidth)
  return { width, depth: (category / bars) * (1 + gapShare(plot.props.gapDepth)) * share }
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
  const half = row / (1 + gapShare(plot.props.gapDepth)) / 2
  return plot.series.map((_, place) => {
    const at = count === 1 ? 0 : isReversed ? count - 1 - place : place
    const middle = (at + 0.5) * row
    return { front: middle - half, back: middle + half }
  })
}
