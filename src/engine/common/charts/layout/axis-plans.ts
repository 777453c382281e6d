/*
 * Gathers what the plots need from their axes, then turns each listed axis into a plan. The plots
 * are walked first, and those that share an axis add to one mutable record of ranges, flags and
 * series. Settings of the axis itself are merged into that record afterwards, and a last pass
 * links the plans that cross each other.
 */
import { translate } from '../../base/translate'
import type { CChartDrawing } from '../model/chart-drawing'
import { isSeriesShown } from '../model/chart-walks'
import { getSeriesName } from '../model/labels/label-text'
import type { CChartPlotArea } from '../model/parts/plot-area'
import type { ChartPlot } from '../model/parts/plots'
import { pairDeletedValueAxes } from './axis-grid'
import { askAxisSources, type SpecialAxisSettings } from './axis-layout'
import { AxisPlan, type AxisData } from './axis-plan'
import { acrossRangeOf, plotAxesOf, valueRangeOf } from './axis-ranges'
import { traitsOf, type AxisTraits, type ShownAxis } from './axis-traits'
import { groupingOf, type ChartMetrics } from './chart-metrics'
import type { ChartTexts } from './chart-texts'
import { joinRanges, type SeriesValues } from './point-values'

export interface PlotContext {
  readonly chart: CChartDrawing
  readonly metrics: ChartMetrics
  readonly texts: ChartTexts
  readonly isThreeD: boolean
  readonly valuesOf: (plot: ChartPlot) => readonly SeriesValues[]
}

/** Creates the plans for all axes of a chart, with the data of their plots. */
export function createAxisPlans(plotArea: CChartPlotArea, context: PlotContext): readonly AxisPlan[] {
  const { chart, isThreeD, valuesOf } = context
  const substitutes = pairDeletedValueAxes(plotArea)
  const data = new Map<ShownAxis, AxisData>()
  const dataOf = (axis: ShownAxis): AxisData => {
    const shown = substitutes.get(axis) ?? axis
    let known = data.get(shown)
    if (!known) {
      known = {
        range: undefined,
        isExact: false,
        isTight: false,
        isPercent: false,
        isRadar: false,
        series: [],
        formatCode: undefined,
      }
      data.set(shown, known)
    }
    return known
  }
  for (const plot of plotArea.plots) {
    const { category, value } = plotAxesOf(plot)
    const isScatter = plot.series.some(series => series.isScatterLike)
    if (category) {
      const across = dataOf(category)
      across.series.push(...plot.series)
      across.isTight ||= isScatter
      // Only scatter-like plots have x values to span. For other plots the range along the
      // categories stays as it was.
      if (isScatter) across.range = joinRanges(across.range, acrossRangeOf(plot.series))
      across.formatCode ??= isScatter ? plot.series[0]?.categories?.numbers?.formatCode : undefined
    }
    // A plot without a value axis has still added its series to the category axis above.
    if (!value) continue
    const up = dataOf(value)
    const isPercent = groupingOf(plot, isThreeD) === 'stackedPer'
    up.range = joinRanges(up.range, valueRangeOf(plot, valuesOf(plot)))
    up.isPercent ||= isPercent
    up.isRadar ||= plot.plotKind === 'radar'
    up.isExact ||= isPercent || plot.plotKind === 'radar' || plot.plotKind === 'surface'
    // The first plot whose first shown series has a format code decides. Later plots can't
    // override it.
    up.formatCode ??= plot.series.find(isSeriesShown)?.values?.numbers?.formatCode
  }

  const plans = (plotArea.props.axId ?? []).map(axis => {
    const isSeriesAxis = 'axisKind' in axis && axis.axisKind === 'series'
    const specialSettings: SpecialAxisSettings = isSeriesAxis
      ? { texts: namesOf(plotArea.plots[0]) }
      : askAxisSources(chart, axis)
    const known = dataOf(axis)
    known.range = joinRanges(known.range, specialSettings.range)
    known.isPercent ||= specialSettings.isPercent ?? false
    const [ownTraits, standIn] = [traitsOf(axis, plotArea), substitutes.get(axis)]
    return new AxisPlan(axis, standIn ? withScaleOf(ownTraits, standIn) : ownTraits, known, specialSettings, context)
  })
  // Needs a second pass, because an axis can cross one that comes later in the list. An axis that
  // names itself or an unlisted one gets no partner.
  for (const plan of plans) {
    const { axId, crossAx } = plan.traits.props
    plan.partner = plans.find(({ traits }) => traits.props.axId === crossAx && crossAx !== axId)
  }
  return plans
}

/**
 * Unnamed series are numbered from 1, so the one at index 0 becomes "Series 1" in the user's
 * language. Without a plot the list is empty.
 */
const namesOf = (plot: ChartPlot | undefined): readonly string[] =>
  plot?.series.map((series, index) => getSeriesName(series) ?? `${translate('Series')} ${index + 1}`) ?? []

/** Returns a hidden axis with the scale of the axis that replaces it. */
function withScaleOf({ axisKind, isHorizontal, props: ownProps }: AxisTraits, standIn: AxisTraits): AxisTraits {
  const { majorUnit, minorUnit, scaling } = standIn.props
  return { axisKind, isHorizontal, props: Object.assign(ownProps.copy(), { majorUnit, minorUnit, scaling }).share() }
}
