import { c_oZylFill } from '../../base/constants/drawing-codes'
import { setFields } from '../../base/records/recorded-fields'
import { noFill } from '../../drawing/format/fills'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { ChartExLayout, LabelPosition } from '../model/chart-codes'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import type { ChartType } from '../model/types/chart-type'
import { createLabels } from '../model/types/extended-charts'
import { ownLabelsIn } from '../model/labels/label-operations'
import { getAllowedLabelPositions, usualLabelPosition } from '../model/labels/label-positions'
import { resolveMainAxes } from '../model/main-axes'
import { axisFields, CAxisProps, CCategoryAxis, CValueAxis, type ChartAxis } from '../model/parts/axes'
import { chartModelFields } from '../model/parts/chart-model'
import { CDataLabels, dataLabelsFields, CDataLabelsProps } from '../model/parts/data-labels'
import { extendedAxisFields, extendedSeriesFields } from '../model/parts/extended-parts'
import { CChartLegend, CChartLegendProps } from '../model/parts/legend'
import type { CChartPlotArea } from '../model/parts/plot-area'
import { plotFields, type ChartPlot } from '../model/parts/plots'
import { CManualLayout, type CView3D } from '../model/parts/records'
import { seriesFields, type ChartSeries } from '../model/parts/series'
import { applyStyle } from './apply-style'
import { colorsFor, defaultColors } from './colour-list'
import { Design } from './designs'
import * as tables from './preset-tables'
import { needsLegend } from './needed-legend'
import { isOnSlide } from './slide-charts'
import { shapePropsFromEntry, textPropsFromEntry } from './style-entries'

/** Parts and settings that a design gives to a chart, apart from its colours. All parts are new. */
interface StylePreset {
  readonly dataLabels: CDataLabels | undefined
  readonly categoryAxis: ChartAxis
  readonly valueAxis: ChartAxis
  readonly view3D: Readonly<CView3D> | undefined
  readonly legend: CChartLegend
  readonly gapWidth: number | undefined
  readonly overlap: number | undefined
  readonly gapDepth: number | undefined
}

/** Returns the ids of the designs that are offered for a chart type. */
export function designsOf(type: ChartType): readonly number[] {
  return tables.g_oChartStyles.get(type)?.map(({ style }) => style) ?? []
}

function findEntry(type: ChartType, styleId: number | undefined) {
  const style = tables.g_oChartStylesIdMap.get(styleId ?? -1)
  return style === undefined ? undefined : tables.g_oChartStyles.get(type)?.find(entry => entry.style === style)
}

export function axisProps(settings: tables.AxisLook = { isShown: true, hasGridlines: false }): CAxisProps {
  const { isShown, hasGridlines } = settings
  return new CAxisProps({ delete: !isShown, ...(hasGridlines && { majorGridlines: new CShapeProps() }) })
}

/**
 * Returns the parts and settings of a design. `styleId` is the id of a style definition. Undefined if the design isn't
 * offered for the chart type.
 */
export function getStylePreset(type: ChartType, styleId: number | undefined): StylePreset | undefined {
  const entry = findEntry(type, styleId)
  if (!entry) return undefined
  const { bars = 0, categoryAxis, dataLabels = 0, legend, valueAxis, view3D = 0 } = entry
  const labels = tables.g_oDataLabelsBinaries[dataLabels]
  const [gapWidth, overlap, gapDepth] = tables.g_oBarParams[bars] ?? []
  const legendPos = tables.g_oLegendBinaries[legend]
  return {
    dataLabels: labels && new CDataLabels(new CDataLabelsProps(labels)),
    categoryAxis: new CCategoryAxis(axisProps(tables.g_oCatBinaries[categoryAxis])),
    valueAxis: new CValueAxis(axisProps(tables.g_oValBinaries[valueAxis])),
    view3D: tables.g_oView3dBinaries[view3D],
    legend: new CChartLegend(new CChartLegendProps({ legendPos, layout: new CManualLayout(), overlay: false })),
    gapWidth,
    overlap,
    gapDepth,
  }
}

/** Applies one of the designs for a chart type, by default the first one. */
export function applyDesign(drawing: CChartDrawing, type: ChartType, design = designsOf(type)[0]): void {
  const preset = getStylePreset(type, design)
  const { colors = 0, style = 0 } = findEntry(type, design) ?? {}
  const { chart, plotArea } = drawing
  if (!preset || !chart || !plotArea) return
  chartFields.chartStyle.set(drawing, tables.getStyleDefinition(style))
  chartFields.chartColors.set(drawing, tables.g_oColorsBinaries[colors]?.())
  chartModelFields.view3D.set(chart, preset.view3D)
  // A chart of one series can have a title instead of a legend.
  const { legend, title } = chart.props
  if (legend || !title || needsLegend(drawing)) chartModelFields.legend.set(chart, preset.legend)
  if (plotArea.props.plotAreaRegion) applyToExtended(plotArea, preset)
  else applyToPlots(plotArea, preset)
  paintChartArea(drawing)
  applyStyle(chart, { reset: true })
}

/**
 * Settings of a chart that haven't changed since its design was applied. They are adapted when the chart type changes.
 */
interface DesignedParts {
  readonly design: Design
  readonly labels: boolean
  readonly valueAxes: boolean
}

/**
 * Returns what is unchanged since a design was applied. Undefined if the chart's style is none of the designs, as in
 * charts of other programs.
 */
export function findDesignedParts(drawing: CChartDrawing, type: ChartType): DesignedParts | undefined {
  const { chartStyle } = drawing.chartSpace
  const design = tables.findDesign(chartStyle)
  if (design === undefined) return undefined
  const { plotArea } = drawing
  const preset = getStylePreset(type, designsOf(type)[design])
  if (!plotArea || plotArea.props.plotAreaRegion || !preset) return { design, labels: true, valueAxes: true }
  const { valueAxis } = resolveMainAxes(plotArea)
  const { delete: isHidden, majorGridlines } = preset.valueAxis.props
  const hasOwnLabels = ({ props, series }: ChartPlot): boolean =>
    (props.dLbls !== undefined) !== (preset.dataLabels !== undefined) ||
    series.some(item => item.props.dLbls !== undefined)
  return {
    design,
    labels: !plotArea.plots.some(plot => hasOwnLabels(plot) || !isAtReadablePosition(plot)),
    valueAxes:
      !valueAxis ||
      (valueAxis.props.delete === isHidden && !valueAxis.props.majorGridlines === (majorGridlines === undefined)),
  }
}

/** Applies the same design after the chart type has changed. Settings that the user has changed are kept. */
export function keepDesign(drawing: CChartDrawing, type: ChartType, designed: DesignedParts | undefined): void {
  const { plotArea } = drawing
  const id = designed && designsOf(type)[designed.design]
  const preset = getStylePreset(type, id)
  if (!preset || !plotArea) return
  chartFields.chartStyle.set(drawing, tables.getStyleDefinition(id ?? 0))
  if (plotArea.props.plotAreaRegion) return applyToExtended(plotArea, preset)
  // If points can't show their values, the axis has to.
  const isNeeded = designed?.design === Design.labelled && !preset.valueAxis.props.delete
  if (designed?.valueAxes) showValueAxes(plotArea, preset.valueAxis.props)
  else if (isNeeded) for (const axis of valueAxesOf(plotArea)) axisFields.delete.set(axis, false)
  if (!designed?.labels) return
  for (const plot of plotArea.plots) {
    const { dLbls } = plot.props
    if (dLbls && preset.dataLabels) dataLabelsFields.dLblPos.set(dLbls, readablePosition(plot))
    else giveLabels(plot, preset)
  }
}

/**
 * Returns the label position at which values are easy to read, beside a line, bar or slice. Undefined for stacks, which
 * have no such position.
 */
function readablePosition(plot: ChartPlot): LabelPosition | undefined {
  const allowed = getAllowedLabelPositions(plot)
  return [LabelPosition.outEnd, LabelPosition.t].find(position => allowed.includes(position))
}

function isAtReadablePosition(plot: ChartPlot): boolean {
  const usual = usualLabelPosition(plot)
  const { dLbls } = plot.props
  return !dLbls || (dLbls.props.dLblPos ?? usual) === (readablePosition(plot) ?? usual)
}

function giveLabels(plot: ChartPlot, { dataLabels }: StylePreset): void {
  if (!plot.hasRow('dLbls')) return
  const labels = dataLabels?.copy()
  if (labels) dataLabelsFields.dLblPos.put(labels, readablePosition(plot))
  plotFields.dLbls.set(plot, labels)
}

/** Returns the value axes, except for the one along the x values of a scatter chart. */
function valueAxesOf(plotArea: CChartPlotArea): readonly ChartAxis[] {
  const { categoryAxis } = resolveMainAxes(plotArea)
  return plotArea.axes.filter(axis => axis.axisKind === 'value' && axis !== categoryAxis)
}

/** Shows or hides all value axes together. A single axis that stays would give its scale to the others. */
function showValueAxes(
  plotArea: CChartPlotArea,
  { delete: isHidden, majorGridlines, minorGridlines }: CAxisProps,
): void {
  const { valueAxis } = resolveMainAxes(plotArea)
  for (const axis of valueAxesOf(plotArea)) {
    axisFields.delete.set(axis, isHidden)
    if (axis !== valueAxis) continue
    if (!axis.props.majorGridlines || !majorGridlines) axisFields.majorGridlines.set(axis, majorGridlines)
    axisFields.minorGridlines.set(axis, minorGridlines)
  }
}

function applyToPlots(plotArea: CChartPlotArea, preset: StylePreset): void {
  const { categoryAxis, valueAxis } = preset
  const { categoryAxis: axis } = resolveMainAxes(plotArea)
  if (axis) {
    const { delete: isHidden, majorGridlines, minorGridlines } = categoryAxis.props
    setFields(axisFields, axis, Object.assign(axis.props.copy(), { delete: isHidden, majorGridlines, minorGridlines }))
  }
  showValueAxes(plotArea, valueAxis.props)
  for (const plot of plotArea.plots) {
    giveLabels(plot, preset)
    if (preset.dataLabels) for (const series of plot.series) removeSeriesLabels(plot, series)
    if (plot.plotKind !== 'bar') continue
    const { gapDepth, gapWidth, overlap } = preset
    setFields(plotFields, plot, Object.assign(plot.props.copy(), { gapDepth, gapWidth, overlap }))
  }
}

/**
 * Removes the labels of a single series, which would override those of the design, even if they hide everything. Labels
 * with a typed text and moved ones stay.
 */
function removeSeriesLabels({ props }: ChartPlot, series: ChartSeries): void {
  const { dLbls } = series.props
  const dLbl = ownLabelsIn(dLbls)
  if (!dLbls || dLbl.length === 0) seriesFields.dLbls.set(series, undefined)
  else setFields(dataLabelsFields, dLbls, Object.assign(props.dLbls?.props.copy() ?? new CDataLabelsProps(), { dLbl }))
}

function applyToExtended(plotArea: CChartPlotArea, { dataLabels, valueAxis }: StylePreset): void {
  const axis = plotArea.extendedAxes.find(({ props }) => props.valScaling)
  if (axis) {
    extendedAxisFields.hidden.set(axis, valueAxis.props.delete)
    extendedAxisFields.majorGridlines.set(axis, valueAxis.props.majorGridlines)
  }
  for (const series of plotArea.props.plotAreaRegion?.series ?? []) {
    const { layoutId = ChartExLayout.clusteredColumn } = series.props
    extendedSeriesFields.dataLabels.set(series, createLabels(layoutId, dataLabels !== undefined))
  }
}

/**
 * Applies the design to the chart area. Its line depends on the style number instead, because charts on slides have
 * none. Charts on slides also have no fill, unless the dark design needs it behind its light text.
 */
function paintChartArea(drawing: CChartDrawing): void {
  const { chartColors, chartStyle, txPr } = drawing.chartSpace
  const entry = chartStyle?.chartArea
  if (!entry) return
  const colors = colorsFor(chartColors ?? defaultColors(), 1)
  const { fill, ln } = shapePropsFromEntry(drawing, entry, colors, 0)
  const isBare = isOnSlide(drawing) && tables.findDesign(chartStyle) !== Design.dark
  shapeFields.fill.set(drawing, isBare ? noFill() : fill)
  shapeFields.ln.set(drawing, ln?.fill?.type === c_oZylFill.FILL_TYPE_NOFILL ? ln : undefined)
  chartFields.txPr.set(drawing, textPropsFromEntry(drawing, entry, colors, 0, txPr))
}
