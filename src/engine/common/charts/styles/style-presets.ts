import { c_oZylFill } from '../../base/constants/drawing-codes'
import { setFields } from '../../base/records/recorded-fields'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { ChartExLayout } from '../model/chart-codes'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import type { ChartType } from '../model/chart-type'
import { createLabels } from '../model/extended-charts'
import { resolveMainAxes } from '../model/main-axes'
import { axisFields, CAxisProps, CCategoryAxis, CValueAxis, type ChartAxis } from '../model/parts/axes'
import { chartModelFields } from '../model/parts/chart-model'
import { CDataLabels, CDataLabelsProps } from '../model/parts/data-labels'
import { extendedAxisFields, extendedSeriesFields } from '../model/parts/extended-parts'
import { CChartLegend, CChartLegendProps } from '../model/parts/legend'
import type { CChartPlotArea } from '../model/parts/plot-area'
import { plotFields } from '../model/parts/plots'
import { CManualLayout, type CView3D } from '../model/parts/records'
import { seriesFields } from '../model/parts/series'
import { applyStyle } from './apply-style'
import { colorsFor, defaultColors } from './colour-list'
import { Design } from './designs'
import * as tables from './preset-tables'
import { shapePropsFromEntry, textPropsFromEntry } from './style-entries'

/** What a design makes of a chart beside its colours. All parts are new. */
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

/** The ids of the designs that are offered for charts of that type. */
export function designsOf(type: ChartType): readonly number[] {
  return tables.g_oChartStyles.get(type)?.map(({ style }) => style) ?? []
}

function findEntry(type: ChartType, styleId: number | undefined) {
  const style = tables.g_oChartStylesIdMap.get(styleId ?? -1)
  return style === undefined ? undefined : tables.g_oChartStyles.get(type)?.find(entry => entry.style === style)
}

function axisProps(settings: tables.AxisLook = { isShown: true, hasGridlines: false }): CAxisProps {
  const { isShown, hasGridlines } = settings
  return new CAxisProps({ delete: !isShown, ...(hasGridlines && { majorGridlines: new CShapeProps() }) })
}

/** `styleId` is that of a style definition. Undefined when charts of that type are not offered it. */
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
    ...{ gapWidth, overlap, gapDepth },
  }
}

/** Gives the chart one of the designs of that type, by default the first one. */
export function applyDesign(drawing: CChartDrawing, type: ChartType, design = designsOf(type)[0]): void {
  const preset = getStylePreset(type, design)
  const { colors = 0, style = 0 } = findEntry(type, design) ?? {}
  const { chart, plotArea } = drawing
  if (!preset || !chart || !plotArea) return
  chartFields.chartStyle.set(drawing, tables.getStyleDefinition(style))
  chartFields.chartColors.set(drawing, tables.g_oColorsBinaries[colors]?.())
  chartModelFields.view3D.set(chart, preset.view3D)
  chartModelFields.legend.set(chart, preset.legend)
  if (plotArea.props.plotAreaRegion) applyToExtended(plotArea, preset)
  else applyToPlots(plotArea, preset)
  paintChartArea(drawing)
  applyStyle(chart, { reset: true })
}

/** The chart has become one of that type: its style is from now on that of the same design there. Those of files stay. */
export function keepDesign(drawing: CChartDrawing, type: ChartType): void {
  const { chartStyle } = drawing.chartSpace
  const design = tables.designOf(chartStyle?.id ?? 0)
  if (!chartStyle || design === undefined || !tables.getStyleDefinition(chartStyle.id ?? 0)?.isEqual(chartStyle)) return
  const id = designsOf(type)[design]
  chartFields.chartStyle.set(drawing, tables.getStyleDefinition(id ?? 0) ?? chartStyle)
  // Where points can't show their values, the axis has to.
  const axis = drawing.plotArea && resolveMainAxes(drawing.plotArea).valueAxis
  const isNeeded = design === Design.labelled && getStylePreset(type, id)?.valueAxis.props.delete === false
  if (axis && isNeeded) axisFields.delete.set(axis, false)
}

function applyToPlots(plotArea: CChartPlotArea, { categoryAxis, valueAxis, ...preset }: StylePreset): void {
  const main = resolveMainAxes(plotArea)
  const axes = [
    { axis: main.categoryAxis, look: categoryAxis.props },
    { axis: main.valueAxis, look: valueAxis.props },
  ]
  for (const { axis, look } of axes) {
    if (!axis) continue
    const { delete: isHidden, majorGridlines, minorGridlines } = look
    setFields(axisFields, axis, Object.assign(axis.props.copy(), { delete: isHidden, majorGridlines, minorGridlines }))
  }
  for (const plot of plotArea.plots) {
    if (plot.hasRow('dLbls')) plotFields.dLbls.set(plot, preset.dataLabels?.copy())
    // Those that hide everything would go before the design's.
    if (preset.dataLabels) for (const series of plot.series) seriesFields.dLbls.set(series, undefined)
    if (plot.plotKind !== 'bar') continue
    const { gapDepth, gapWidth, overlap } = preset
    setFields(plotFields, plot, Object.assign(plot.props.copy(), { gapDepth, gapWidth, overlap }))
  }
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

/** The line around a chart follows from its style number, since charts on slides have none. */
function paintChartArea(drawing: CChartDrawing): void {
  const { chartColors, chartStyle, txPr } = drawing.chartSpace
  const entry = chartStyle?.chartArea
  if (!entry) return
  const colors = colorsFor(chartColors ?? defaultColors(), 1)
  const { fill, ln } = shapePropsFromEntry(drawing, entry, colors, 0)
  shapeFields.fill.set(drawing, fill)
  shapeFields.ln.set(drawing, ln?.fill?.type === c_oZylFill.FILL_TYPE_NOFILL ? ln : undefined)
  chartFields.txPr.set(drawing, textPropsFromEntry(drawing, entry, colors, 0, txPr))
}
