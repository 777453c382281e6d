import { c_oZylError, type ErrorId } from '../../../base/constants/error-ids'
import { applyStyle } from '../../styles/apply-style'
import { findDesignedParts, keepDesign } from '../../styles/style-presets'
import { moveTitle } from '../axis-settings'
import { createSeriesOf, stockSeries } from '../build-chart'
import { ChartGrouping } from '../chart-codes'
import { chartFields } from '../chart-drawing'
import { ChartType } from './chart-type'
import { seriesInOrder } from '../chart-walks'
import { buildExtendedChart } from './extended-charts'
import { correctLabelPositions } from '../labels/label-positions'
import { partnerOf, resolveMainAxes } from '../main-axes'
import { axisFields, type ChartAxis } from '../parts/axes'
import type { CExtendedAxis } from '../parts/extended-parts'
import { plotAreaFields, type CChartPlotArea } from '../parts/plot-area'
import { plotFields, type ChartPlot } from '../parts/plots'
import { getChartType, getPlotType } from './plot-type'
import { buildPlotsWithAxes, isCombination } from './plots-with-axes'
import { seriesDataOf } from '../data/series-data'
import { plotTypeOf } from './type-table'
import { isThreeD, showAsThreeD } from '../view-3d'

const { No, StockChartError } = c_oZylError.ID

/**
 * Changes the type of a chart. Its series keep their order, names, data and formatting, and titles and legend stay.
 * Returns `StockChartError` if the series don't fit a stock chart, otherwise `No`. A 3-D chart doesn't change into a
 * combination, and `No` is returned too.
 */
export function changeChartType(plotArea: CChartPlotArea, type: ChartType): ErrorId {
  const { drawing } = plotArea
  const { chart } = drawing ?? {}
  const before = getChartType(plotArea)
  if (!drawing || !chart || before === type) return No
  const data = seriesDataOf(drawing)
  const designed = findDesignedParts(drawing, before)
  if (type === ChartType.stock && data.length !== stockSeries) return StockChartError
  const wasExtended = plotArea.props.plotAreaRegion !== undefined
  if (isCombination(type) && !wasExtended && isThreeD(drawing)) return No

  const [plot, ...others] = plotArea.plots
  const stacking = plot && stackingOf(plot)
  const extended = buildExtendedChart(type, data)
  if (extended) {
    moveTitles(titledAxesOf(extended.plotArea), plotArea)
    plotAreaFields.charts.set(plotArea, undefined)
    chartFields.chartData.set(drawing, extended.chartData)
    const { axId, plotAreaRegion } = extended.plotArea.props
    plotAreaFields.axId.set(plotArea, axId)
    plotAreaFields.plotAreaRegion.set(plotArea, plotAreaRegion)
    showAsThreeD(chart, undefined)
  } else if (!plot || others.length > 0 || !changeSubtype(plot, type)) {
    const built = wasExtended
      ? buildPlotsWithAxes(type, createSeriesOf(data))
      : buildPlotsWithAxes(type, seriesInOrder(plotArea), plotArea)
    if (!built) return No
    if (wasExtended) moveTitles(built.axes, plotArea)
    plotAreaFields.plotAreaRegion.set(plotArea, undefined)
    chartFields.chartData.set(drawing, undefined)
    plotAreaFields.axId.set(plotArea, built.axes)
    plotAreaFields.charts.set(plotArea, built.plots)
    showAsThreeD(chart, plotTypeOf(type))
    for (const built of plotArea.plots) correctLabelPositions(built)
  }
  if (stacking) fitValueAxes(plotArea, stacking)
  keepDesign(drawing, type, designed)
  applyStyle(chart, { reset: false })
  return No
}

type Stacking = 'none' | 'sums' | 'shares'

function stackingOf({ props: { grouping } }: ChartPlot): Stacking {
  if (grouping === ChartGrouping.percentStacked) return 'shares'
  return grouping === ChartGrouping.stacked ? 'sums' : 'none'
}

/**
 * Makes the limits of the value axes automatic if the first plot was stacked in another way before. If it shows shares
 * now, or did before, the number format becomes automatic, too, and so does the value at which the other axis crosses.
 * Numbers are then no longer shown in thousands or other units.
 */
function fitValueAxes({ axes, plots: [plot] }: CChartPlotArea, before: Stacking): void {
  const stacking = plot && stackingOf(plot)
  if (!stacking || stacking === before) return
  for (const axis of axes) {
    if (axis.axisKind !== 'value') continue
    const { scaling, numFmt } = axis.props
    if (scaling) axisFields.scaling.set(axis, Object.assign(scaling.copy(), { min: undefined, max: undefined }))
    axisFields.majorUnit.set(axis, undefined)
    axisFields.minorUnit.set(axis, undefined)
    if (stacking !== 'shares' && before !== 'shares') continue
    if (numFmt) axisFields.numFmt.set(axis, Object.assign(numFmt.copy(), { sourceLinked: true }))
    axisFields.dispUnits.set(axis, undefined)
    const partner = partnerOf(axis)
    if (partner) axisFields.crossesAt.set(partner, undefined)
  }
}

type Axes = readonly (ChartAxis | CExtendedAxis | undefined)[]

/** Returns the main axes of a chart of any type: that of the categories, followed by that of the values. */
function titledAxesOf(plotArea: CChartPlotArea): Axes {
  const { extendedAxes, props } = plotArea
  if (props.plotAreaRegion) {
    return [extendedAxes.find(axis => axis.props.catScaling), extendedAxes.find(axis => axis.props.valScaling)]
  }
  const { categoryAxis, valueAxis } = resolveMainAxes(plotArea)
  return [categoryAxis, valueAxis]
}

/** Gives new axes, in the same order, the titles of the main axes of the plot area that they will be in. */
function moveTitles(axes: Axes, plotArea: CChartPlotArea): void {
  titledAxesOf(plotArea).forEach((source, index) => {
    const axis = axes[index]
    if (axis && source) moveTitle(axis, source)
  })
}

/**
 * Changes only the grouping of a bar or column chart, and whether it is a 3-D chart. Returns false for all other
 * changes of the type.
 */
export function changeSubtype(plot: ChartPlot, type: ChartType): boolean {
  const { chart } = plot.drawing ?? {}
  const before = plotTypeOf(getPlotType(plot))
  const next = plotTypeOf(type)
  if (plot.plotKind !== 'bar' || next?.plot !== 'bar' || !chart) return false
  // If the series are one behind the other, the chart has a third axis, which can't be added or removed here.
  if (next.props.barDir !== before?.props.barDir || next.hasDepth !== before?.hasDepth) return false
  const { grouping } = next.props
  const isStacked = grouping === ChartGrouping.stacked || grouping === ChartGrouping.percentStacked
  const isRegrouped = grouping !== plot.props.grouping
  plotFields.grouping.set(plot, grouping)
  plotFields.gapWidth.set(plot, plot.props.gapWidth ?? 150)
  if (isStacked) plotFields.overlap.set(plot, 100)
  else if (isRegrouped) plotFields.overlap.set(plot, undefined)
  showAsThreeD(chart, next)
  plotFields.b3D.set(plot, next.isThreeD === true)
  if (next.isThreeD) {
    plotFields.gapDepth.set(plot, undefined)
    plotFields.overlap.set(plot, undefined)
  }
  correctLabelPositions(plot)
  return true
}
