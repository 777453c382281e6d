import { AxisCrosses, AxisOrientation, AxisPosition, TickLabelPosition } from '../model/chart-codes'
import { CAxisProps, ChartAxis, CSeriesAxis } from '../model/parts/axes'
import type { CExtendedAxis } from '../model/parts/extended-parts'
import type { CChartPlotArea } from '../model/parts/plot-area'
import { CAxisScaling } from '../model/parts/records'

export type ShownAxis = ChartAxis | CExtendedAxis

/** Properties of an axis that its layout needs, for all kinds of charts. */
export type AxisTraits = Pick<ChartAxis, 'axisKind' | 'isHorizontal' | 'props'>

const numberOf = (value: number | 'auto' | undefined): number | undefined => (value === 'auto' ? undefined : value)

/**
 * Returns the layout properties of an axis. A series axis runs into the depth and has its labels on the right. For axes
 * of extended charts, missing settings are filled in: their categories are at the bottom, or on the left if the chart
 * has no value axis.
 */
export function traitsOf(axis: ShownAxis, plotArea: CChartPlotArea): AxisTraits {
  if (axis instanceof CSeriesAxis) return { axisKind: 'series', isHorizontal: false, props: axis.props }
  if (axis instanceof ChartAxis) return axis
  const { catScaling, crossAx, hidden, majorTickMarks, minorTickMarks, tickLabels, units, valScaling } = axis.props
  const { axId, majorGridlines, minorGridlines, numFmt, spPr, title, txPr } = axis.props
  const valueAxes = plotArea.extendedAxes.filter(({ props }) => !props.catScaling)
  const isHorizontal = catScaling !== undefined && valueAxes.length > 0
  const isSecond = valueAxes.indexOf(axis) > 0
  // Without a value axis, the first category is at the top.
  const orientation = catScaling && !isHorizontal ? AxisOrientation.maxMin : undefined
  const props = new CAxisProps({
    axId,
    crossAx,
    majorGridlines,
    minorGridlines,
    numFmt,
    spPr,
    title,
    txPr,
    delete: hidden,
    dispUnits: units,
    majorTickMark: majorTickMarks,
    minorTickMark: minorTickMarks,
    majorUnit: numberOf(valScaling?.majorUnit),
    minorUnit: numberOf(valScaling?.minorUnit),
    scaling: new CAxisScaling({ min: numberOf(valScaling?.min), max: numberOf(valScaling?.max), orientation }),
    ...(isSecond && { crosses: AxisCrosses.max }),
    tickLblPos: tickLabels === false ? TickLabelPosition.none : TickLabelPosition.nextTo,
    axPos: isHorizontal ? AxisPosition.b : isSecond ? AxisPosition.r : AxisPosition.l,
  }).share()
  return { axisKind: catScaling ? 'category' : 'value', isHorizontal, props }
}
