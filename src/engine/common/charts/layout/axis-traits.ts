import { AxisCrosses, AxisOrientation, AxisPosition, TickLabelPosition } from '../model/chart-codes'
import { CAxisProps, ChartAxis, CSeriesAxis } from '../model/parts/axes'
import type { CExtendedAxis } from '../model/parts/extended-parts'
import type { CChartPlotArea } from '../model/parts/plot-area'
import { CAxisScaling } from '../model/parts/records'

export type ShownAxis = ChartAxis | CExtendedAxis

/** What the layout asks an axis, of whatever kind of chart. */
export type AxisTraits = Pick<ChartAxis, 'axisKind' | 'isHorizontal' | 'props'>

const numberOf = (value: number | 'auto' | undefined): number | undefined => (value === 'auto' ? undefined : value)

/** A series axis runs into the depth and has its labels at the right. Axes of extended charts say less: their categories stand at the bottom, or at the left where there are no values. */
export function traitsOf(axis: ShownAxis, plotArea: CChartPlotArea): AxisTraits {
  if (axis instanceof CSeriesAxis) return { axisKind: 'series', isHorizontal: false, props: axis.props }
  if (axis instanceof ChartAxis) return axis
  const { catScaling, crossAx, hidden, majorTickMarks, minorTickMarks, tickLabels, units, valScaling } = axis.props
  const { axId, majorGridlines, minorGridlines, numFmt, spPr, title, txPr } = axis.props
  const valueAxes = plotArea.extendedAxes.filter(({ props }) => !props.catScaling)
  const isHorizontal = catScaling !== undefined && valueAxes.length > 0
  const isSecond = valueAxes.indexOf(axis) > 0
  // Without values, the first category stands at the top.
  const orientation = catScaling && !isHorizontal ? AxisOrientation.maxMin : undefined
  const props = new CAxisProps({
    ...{ axId, crossAx, majorGridlines, minorGridlines, numFmt, spPr, title, txPr, delete: hidden, dispUnits: units },
    ...{ majorTickMark: majorTickMarks, minorTickMark: minorTickMarks, majorUnit: numberOf(valScaling?.majorUnit) },
    minorUnit: numberOf(valScaling?.minorUnit),
    scaling: new CAxisScaling({ min: numberOf(valScaling?.min), max: numberOf(valScaling?.max), orientation }),
    ...(isSecond && { crosses: AxisCrosses.max }),
    tickLblPos: tickLabels === false ? TickLabelPosition.none : TickLabelPosition.nextTo,
    axPos: isHorizontal ? AxisPosition.b : isSecond ? AxisPosition.r : AxisPosition.l,
  }).share()
  return { axisKind: catScaling ? 'category' : 'value', isHorizontal, props }
}
