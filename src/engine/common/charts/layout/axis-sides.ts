import { AxisCrosses, AxisPosition, BarDirection } from '../model/chart-codes'
import type { ChartAxis } from '../model/parts/axes'
import type { CChartPlotArea } from '../model/parts/plot-area'
import type { ChartPlot } from '../model/parts/plots'
import { plotAxesOf } from './axis-ranges'

/** Two opposite sides of a plot, the usual one first. */
type Sides = readonly [usual: AxisPosition, other: AxisPosition]

const { b, l, r, t } = AxisPosition
const ofHorizontalAxes: Sides = [b, t]
const ofVerticalAxes: Sides = [l, r]

/**
 * Moves the axes of a chart that was just read to sides that fit its plots. Some programs store no sides, or the same
 * side for all axes. If plots share an axis, the first one decides.
 */
export function correctAxisSides({ plots }: CChartPlotArea): void {
  const corrected = new Set<ChartAxis>()
  const correct = (axis: ChartAxis | undefined, sides: Sides, isSecond: boolean): void => {
    if (!axis || corrected.has(axis)) return
    corrected.add(axis)
    correctSide(axis, sides, isSecond)
  }
  for (const plot of plots) {
    const { category, value } = plotAxesOf(plot)
    const isTurned = hasHorizontalBars(plot)
    const isSecond = corrected.size > 0
    if (isSecond && category && !corrected.has(category)) hideUnlessShown(category)
    correct(category, isTurned ? ofVerticalAxes : ofHorizontalAxes, false)
    correct(value, isTurned ? ofHorizontalAxes : ofVerticalAxes, isSecond)
  }
}

const hasHorizontalBars = ({ plotKind, props }: ChartPlot): boolean =>
  plotKind === 'bar' && props.barDir === BarDirection.bar

/** Hides an axis unless the file says that it is shown. Its labels would cover those of another one. */
function hideUnlessShown(axis: ChartAxis): void {
  if (axis.props.delete === undefined) axis.putProps(Object.assign(axis.props.copy(), { delete: true }).share())
}

/**
 * Moves an axis to the usual side unless it is already on one of the two. A second value axis moves to the other side
 * if the file doesn't say where it crosses the categories, because it would cover the first one.
 */
function correctSide(axis: ChartAxis, [usual, other]: Sides, isSecond: boolean): void {
  const { axPos, crosses, crossesAt } = axis.props
  const isOpposite = isSecond && crosses === undefined && crossesAt === undefined
  if (!isOpposite && (axPos === usual || axPos === other)) return
  const props = axis.props.copy()
  props.axPos = isOpposite ? other : usual
  if (isOpposite) props.crosses = AxisCrosses.max
  axis.putProps(props.share())
}
