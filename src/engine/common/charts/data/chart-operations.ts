/** Shows, hides and moves parts of a chart: title, legend, labels, trendlines and axes. */
import {
  LabelPosition,
  LegendChoice,
  LegendPosition,
  TickLabelPosition,
  TickMark,
  TitleChoice,
  TrendlineType,
} from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import type { CChartSettings } from '../model/chart-settings'
import { seriesOf } from '../model/chart-walks'
import { allowedPosition } from '../model/labels/label-positions'
import { resolveMainAxes } from '../model/main-axes'
import { axisFields, type ChartAxis } from '../model/parts/axes'
import { chartModelFields, type CChartModel } from '../model/parts/chart-model'
import { CDataLabels, CDataLabelsProps, dataLabelFields, dataLabelsFields } from '../model/parts/data-labels'
import { CChartLegend, legendFields } from '../model/parts/legend'
import { CManualLayout } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { CChartTitle, CChartTitleProps, titleFields } from '../model/parts/title'
import { CChartTrendline, CChartTrendlineProps } from '../model/parts/trendline'
import { setFields } from '../../base/records/recorded-fields'
import { applyStyle } from '../styles/apply-style'
import { needsLegend } from '../styles/needed-legend'

// Title and legend

function applyTitleAndLegend(drawing: CChartDrawing, settings: Pick<CChartSettings, 'title' | 'legendPos'>): void {
  const { chart } = drawing
  if (!chart) return
  applyTitle(chart, settings.title)
  applyLegend(chart, settings.legendPos)
}

export function applyTitle(chart: CChartModel, choice: TitleChoice): void {
  const { title: before } = chart.props
  if (choice === TitleChoice.none) {
    if (!before) return
    chartModelFields.title.set(chart, undefined)
    // Without this setting, a chart with one series would show the series name as its title.
    chartModelFields.autoTitleDeleted.set(chart, true)
    return
  }
  const title = before ?? new CChartTitle()
  if (!before) {
    chartModelFields.title.set(chart, title)
    chartModelFields.autoTitleDeleted.set(chart, false)
    applyStyle(title, { reset: true })
  }
  titleFields.overlay.set(title, choice === TitleChoice.overlay)
}

/** Applies the title and legend settings of a new chart. A legend that would only repeat the title is left out. */
export function applyNewTitleAndLegend(
  drawing: CChartDrawing,
  { title, legendPos }: Pick<CChartSettings, 'title' | 'legendPos'>,
): void {
  const isRepeated = legendPos === LegendChoice.right && title !== TitleChoice.none && !needsLegend(drawing)
  applyTitleAndLegend(drawing, { title, legendPos: isRepeated ? LegendChoice.none : legendPos })
}

/**
 * Runs a change of the data or type. If the chart has a title instead of a legend, and now needs a legend, it gets one.
 */
export function withNeededLegend<Result>(drawing: CChartDrawing, change: () => Result): Result {
  const wasNeeded = needsLegend(drawing)
  const result = change()
  const { chart } = drawing
  const isMissing = chart?.props.title !== undefined && !chart.props.legend
  if (chart && isMissing && !wasNeeded && needsLegend(drawing)) applyLegend(chart, LegendChoice.right)
  return result
}

const legendPositions: ReadonlyMap<LegendChoice, LegendPosition> = new Map<LegendChoice, LegendPosition>([
  [LegendChoice.left, LegendPosition.l],
  [LegendChoice.leftOverlay, LegendPosition.l],
  [LegendChoice.right, LegendPosition.r],
  [LegendChoice.rightOverlay, LegendPosition.r],
  [LegendChoice.top, LegendPosition.t],
  [LegendChoice.bottom, LegendPosition.b],
  [LegendChoice.topRight, LegendPosition.tr],
])

export function applyLegend(chart: CChartModel, choice: LegendChoice): void {
  const { legend: before } = chart.props
  if (choice === LegendChoice.none) return chartModelFields.legend.set(chart, undefined)
  const legend = before ?? new CChartLegend()
  if (!before) chartModelFields.legend.set(chart, legend)
  const legendPos = legendPositions.get(choice) ?? legend.props.legendPos ?? LegendPosition.r
  const overlay = choice === LegendChoice.leftOverlay || choice === LegendChoice.rightOverlay
  const isMoved = legendPos !== legend.props.legendPos || overlay !== (legend.props.overlay ?? false)
  legendFields.legendPos.set(legend, legendPos)
  legendFields.overlay.set(legend, overlay)
  // A manual position of the legend is only valid for its previous side.
  if (isMoved) legendFields.layout.set(legend, new CManualLayout())
  if (isMoved || !before) applyStyle(legend, { reset: !before })
}

export function legendChoiceOf({ props }: CChartLegend): LegendChoice {
  const { legendPos = LegendPosition.r, overlay = false } = props
  if (overlay && legendPos === LegendPosition.l) return LegendChoice.leftOverlay
  if (overlay && legendPos === LegendPosition.r) return LegendChoice.rightOverlay
  return [...legendPositions].find(([, position]) => position === legendPos)?.[0] ?? LegendChoice.right
}

// Labels and trendlines

/**
 * Shows the values at the points of the main plot, or hides all its labels, whatever they show. If the plot doesn't
 * allow the position, its usual one is used.
 */
export function showDataLabels(
  { plotArea }: CChartDrawing,
  show: boolean,
  position: LabelPosition = LabelPosition.t,
): void {
  const { plot } = (plotArea && resolveMainAxes(plotArea)) ?? {}
  if (!plot) return
  const dLblPos = allowedPosition(plot, position)
  const { dLbls: ofPlot } = plot.props
  if (ofPlot) {
    const labels = ofPlot.props.copy()
    if (show) Object.assign(labels, { showVal: true, dLblPos })
    else Object.assign(labels, hiddenLabels)
    setFields(dataLabelsFields, ofPlot, labels)
  }
  for (const series of plot.series) {
    const { dLbls: before } = series.props
    if (!show) {
      seriesFields.dLbls.set(series, undefined)
      continue
    }
    const labels = before ?? new CDataLabels(new CDataLabelsProps(valuesAlone))
    if (before) dataLabelsFields.showVal.set(before, true)
    else {
      seriesFields.dLbls.set(series, labels)
      applyStyle(labels, { reset: true })
    }
    dataLabelsFields.delete.set(labels, undefined)
    dataLabelsFields.dLblPos.set(labels, dLblPos)
    for (const label of labels.props.dLbl ?? []) {
      dataLabelFields.dLblPos.set(label, undefined)
      dataLabelFields.showVal.set(label, true)
    }
  }
}

const valuesAlone = {
  showVal: true,
  showBubbleSize: false,
  showCatName: false,
  showLeaderLines: false,
  showLegendKey: false,
  showPercent: false,
  showSerName: false,
}

const hiddenLabels = {
  ...valuesAlone,
  showVal: false,
  showDataLabelsRange: undefined,
  dLbl: undefined,
  dLblPos: undefined,
}

interface TrendlineChoice {
  readonly type?: TrendlineType
  /** Distance by which the line continues after the last point, in units of the horizontal axis. */
  readonly forward?: number
  /** Distance by which the line begins before the first point, in units of the horizontal axis. */
  readonly backward?: number
}

/** Replaces all trendlines of each series with one of the given type, or removes them. */
export function showTrendlines(
  { plotArea }: CChartDrawing,
  show: boolean,
  { type: trendlineType = TrendlineType.linear, forward, backward }: TrendlineChoice = {},
): void {
  for (const series of seriesOf(plotArea)) {
    if (!series.hasRow('trendlines')) continue
    const props = { trendlineType, forward, backward, dispEq: false, dispRSqr: false }
    const trendline = show ? new CChartTrendline(new CChartTrendlineProps(props)) : undefined
    seriesFields.trendlines.set(series, trendline && [trendline])
    if (trendline) applyStyle(trendline, { reset: true })
  }
}

// Axes

interface AxisFlags {
  readonly primaryHorizontal: boolean
  readonly secondaryHorizontal: boolean
  readonly primaryVertical: boolean
  readonly secondaryVertical: boolean
  readonly depth: boolean
}

/**
 * Calls `change` for each axis with the flag that applies to it. Both axes of a scatter chart are value axes, so they
 * use the vertical flags.
 */
function forEachAxis(
  { plotArea }: CChartDrawing,
  flags: AxisFlags,
  change: (axis: ChartAxis, isOn: boolean) => void,
): void {
  let [categoryAxes, valueAxes] = [0, 0]
  for (const axis of plotArea?.axes ?? []) {
    if (axis.axisKind === 'series') change(axis, flags.depth)
    else if (axis.axisKind === 'value')
      change(axis, valueAxes++ === 0 ? flags.primaryVertical : flags.secondaryVertical)
    else change(axis, categoryAxes++ === 0 ? flags.primaryHorizontal : flags.secondaryHorizontal)
  }
}

export function showAxes(drawing: CChartDrawing, flags: AxisFlags): void {
  forEachAxis(drawing, flags, (axis, isOn) => {
    axisFields.delete.set(axis, !isOn)
    axisFields.majorTickMark.set(axis, isOn ? TickMark.out : TickMark.none)
    axisFields.minorTickMark.set(axis, TickMark.none)
    axisFields.tickLblPos.set(axis, isOn ? TickLabelPosition.nextTo : TickLabelPosition.none)
    if (isOn) return applyStyle(axis, { reset: false })
    axisFields.spPr.set(axis, undefined)
    axisFields.txPr.set(axis, undefined)
  })
}

export function showAxisTitles(drawing: CChartDrawing, flags: AxisFlags): void {
  forEachAxis(drawing, flags, showAxisTitle)
}

export function showAxisTitle(axis: ChartAxis, isOn: boolean): void {
  if (isOn === (axis.props.title !== undefined)) return
  const title = isOn ? new CChartTitle(new CChartTitleProps({ overlay: false })) : undefined
  axisFields.title.set(axis, title)
  if (title) applyStyle(title, { reset: true })
}
