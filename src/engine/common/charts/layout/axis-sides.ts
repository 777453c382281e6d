import { AxisPosition, BarDirection } from '../model/chart-codes'
import type { ChartAxis } from '../model/parts/axes'
import type { CChartPlotArea } from '../model/parts/plot-area'
import type { ChartPlot } from '../model/parts/plots'
import { plotAxesOf } from './axis-ranges'

const { b, l, r, t } = AxisPosition
const ofHorizontalAxes = [b, t]
const ofVerticalAxes = [l, r]

/**
 * Moves the axes of a chart that was just read to sides that fit its plots. Some programs store no sides, or the same
 * side for all axes. If plots share an axis, the first one decides.
 */
export function correctAxisSides({ plots }: CChartPlotArea): void {
  const corrected = new Set<ChartAxis>()
  const correct = (axis: ChartAxis | undefined, sides: readonly AxisPosition[]): void => {
    if (!axis || corrected.has(axis)) return
    corrected.add(axis)
    const { axPos } = axis.props
    if (axPos !== undefined && sides.includes(axPos)) return
    const props = axis.props.copy()
    ;[props.axPos] = sides
    axis.putProps(props.share())
  }
  for (const plot of plots) {
    const { category, value } = plotAxesOf(plot)
    const isTurned = hasHorizontalBars(plot)
    correct(category, isTurned ? ofVerticalAxes : ofHorizontalAxes)
    correct(value, isTurned ? ofHorizontalAxes : ofVerticalAxes)
  }
}

const hasHorizontalBars = ({ plotKind, props }: ChartPlot): boolean =>
  plotKind === 'bar' && props.barDir === BarDirection.bar
