import { countShown } from '../../model/chart-walks'
import type { CView3D } from '../../model/parts/records'
import type { ChartPlot } from '../../model/parts/plots'
import { gapShare, within } from '../bar-gaps'
import { groupingOf, type PlotBox } from '../chart-metrics'
import { BarDirection } from '../../model/chart-codes'
import type { SpaceBox } from './projector'

/** Whether each series of a 3-D plot has a row of its own, one behind the other. Otherwise all series share one row. */
export function hasRows(plot: ChartPlot): boolean {
  const grouping = groupingOf(plot, true)
  return plot.plotKind === 'bar' ? grouping === 'standard' : grouping === 'normal'
}

/** Returns the width and depth of a 3-D chart. `plot` is its main plot and `categories` the number of categories. */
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
  const bars = (isStacked ? 1 : countShown(series)) + gapShare(plot.props.gapWidth)
  return { width, depth: (category / bars) * (1 + gapShare(plot.props.gapDepth)) * share }
}

/** Start and end of an object along the depth of the chart. */
export interface DepthSpan {
  readonly front: number
  readonly back: number
}

/** Returns the depth range of each series in a chart of the given depth. */
export function depthSpansOf(plot: ChartPlot, depth: number, isReversed = false): readonly DepthSpan[] {
  const count = hasRows(plot) ? plot.series.length : 1
  const row = depth / Math.max(count, 1)
  const half = row / (1 + gapShare(plot.props.gapDepth)) / 2
  return plot.series.map((_, index) => {
    const at = count === 1 ? 0 : isReversed ? count - 1 - index : index
    const middle = (at + 0.5) * row
    return { front: middle - half, back: middle + half }
  })
}
