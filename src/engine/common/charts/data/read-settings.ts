/*
 * Gathers the state of a chart drawing into one settings object, without changing the drawing
 * itself. Parts that can be absent are resolved first, each with a fallback, and the results of
 * the label and line helpers are then spread into the constructor argument. Both helpers return
 * partial objects, so a field they leave out is not passed at all.
 */
import { toInterfaceSettings } from '../model/axis-settings'
import { LegendChoice, TitleChoice } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { CChartSettings } from '../model/chart-settings'
import { chartDataSource } from '../model/data/data-source'
import { getAllowedLabelPositions, usualLabelPosition } from '../model/labels/label-positions'
import { hasVisibleLabels } from '../model/labels/label-text'
import { getLineStyle } from '../model/line-style'
import { resolveMainAxes } from '../model/main-axes'
import type { ChartAxis } from '../model/parts/axes'
import type { ChartPlot } from '../model/parts/plots'
import { getChartType } from '../model/types/plot-type'
import { getView3D } from '../model/view-3d'
import { legendChoiceOf } from './chart-operations'

/** Returns the settings that screens show for a chart. */
export function getChartSettings(drawing: CChartDrawing): CChartSettings {
  const { chart, plotArea, chartSpace } = drawing
  const { title, legend } = chart?.props ?? {}
  const { plot } = (plotArea && resolveMainAxes(plotArea)) ?? {}
  // With no `findRange`, or no range found, the settings show an empty text and series in columns.
  const { text: range = '', inColumns = true } = chartDataSource.findRange?.(drawing) ?? {}
  const axes = plotArea?.axes ?? []
  const describe = (isWanted: (axis: ChartAxis) => boolean) => axes.filter(isWanted).map(toInterfaceSettings)
  // A series axis counts as a depth axis whatever its direction, so the other two lists have to
  // exclude it or it would appear twice.
  const isDeep = ({ axisKind }: ChartAxis): boolean => axisKind === 'series'
  return new CChartSettings({
    drawing,
    range,
    inColumns,
    style: chartSpace.style ?? 2,
    type: getChartType(plotArea),
    title: !title ? TitleChoice.none : title.props.overlay ? TitleChoice.overlay : TitleChoice.noOverlay,
    legendPos: legend ? legendChoiceOf(legend) : LegendChoice.none,
    horAxes: describe(axis => !isDeep(axis) && axis.isHorizontal),
    vertAxes: describe(axis => !isDeep(axis) && !axis.isHorizontal),
    depthAxes: describe(isDeep),
    ...(plot && describeLabels(plot)),
    ...describeLines(plot),
    view3D: chart && getView3D(chart),
  })
}

function describeLabels(plot: ChartPlot): Partial<CChartSettings> {
  // The labels of the first series stand for the chart. Those of the plot count only if that
  // series has none of its own.
  const labels = plot.series[0]?.props.dLbls ?? plot.props.dLbls
  const hasLabels = plot.series.some(hasVisibleLabels)
  const { showCatName = false, showSerName = false, showVal = false, separator = ',', dLblPos } = labels?.props ?? {}
  // The flags stay unset here instead of false, while `hasLabels` can still be true because of
  // another series.
  if (!labels || labels.props.delete) return { hasLabels }
  // A position stored in the labels wins over the usual one, which is looked up only for plots
  // that allow positions.
  const usual = getAllowedLabelPositions(plot).length > 0 ? usualLabelPosition(plot) : undefined
  return { hasLabels, showCatName, showSerName, showVal, separator, dataLabelsPos: dLblPos ?? usual }
}

function describeLines(plot: ChartPlot | undefined): Partial<CChartSettings> {
  if (plot?.plotKind !== 'line' && plot?.plotKind !== 'scatter') return {}
  const { showLines, smooth, showMarkers } = getLineStyle(plot)
  // Smoothing is reported only together with lines, so hidden lines give `smooth: false` whatever
  // the line style says.
  return { showLine: showLines, smooth: showLines && smooth, showMarker: showMarkers }
}
