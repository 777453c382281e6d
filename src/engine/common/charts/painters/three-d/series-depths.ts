import type { CChartRenderer } from '../../layout/chart-renderer'
import { depthSpansOf, type DepthSpan } from '../../layout/three-d/plot-box'
import { AxisOrientation } from '../../model/chart-codes'
import { axesOf } from '../../model/main-axes'
import type { ChartPlot } from '../../model/parts/plots'

/** Returns how far behind the front of the chart each series of a plot begins and ends. */
export function seriesDepths({ space }: CChartRenderer, plot: ChartPlot): readonly DepthSpan[] {
  const axis = axesOf(plot).find(({ axisKind }) => axisKind === 'series')
  const isReversed = axis?.props.scaling?.orientation === AxisOrientation.maxMin
  return depthSpansOf(plot, space?.depth ?? 0, isReversed)
}
