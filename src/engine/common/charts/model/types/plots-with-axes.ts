import { buildAxesPair, buildSurfaceAxes, buildValueAxesPair, toSecondary } from '../axis-builders'
import { copySettings } from '../axis-settings'
import { BarDirection, ChartGrouping, CrossBetween } from '../chart-codes'
import { ChartType } from './chart-type'
import { resolveMainAxes } from '../main-axes'
import { axisFields, type ChartAxis } from '../parts/axes'
import type { CChartPlotArea } from '../parts/plot-area'
import type { ChartPlot } from '../parts/plots'
import type { ChartSeries } from '../parts/series'
import { buildPlot } from './plot-conversions'
import { plotTypeOf, type PlotType } from './type-table'

interface PlotsWithAxes {
  readonly plots: readonly ChartPlot[]
  readonly axes: readonly ChartAxis[]
}

/** Creates the axes for a new plot of the type, in the order in which plots refer to them. */
export function createAxes(
  { plot, props, hasDepth }: PlotType,
  series: readonly ChartSeries[],
  others: readonly ChartAxis[],
): readonly ChartAxis[] {
  const formatCode = series[0]?.values?.numbers?.formatCode ?? 'General'
  const options = { formatCode, others, isHorizontal: props.barDir === BarDirection.bar }
  if (plot === 'pie' || plot === 'doughnut' || plot === 'ofPie') return []
  if (plot === 'scatter' || plot === 'bubble') {
    const { catAx, valAx } = buildValueAxesPair(options)
    return [catAx, valAx]
  }
  if (plot === 'surface') {
    const { catAx, valAx, serAx } = buildSurfaceAxes(options)
    return [catAx, valAx, serAx]
  }
  const { catAx, valAx, serAx } = hasDepth ? buildSurfaceAxes(options) : { ...buildAxesPair(options), serAx: undefined }
  axisFields.crossBetween.put(valAx, plot === 'area' ? CrossBetween.midCat : CrossBetween.between)
  return serAx ? [catAx, valAx, serAx] : [catAx, valAx]
}

/**
 * Copies gridlines, number formats and text formatting from the axes that the new ones replace, and moves their titles.
 */
function copyOldSettings(axes: readonly ChartAxis[], old: CChartPlotArea): void {
  const { categoryAxis, valueAxis, seriesAxis } = resolveMainAxes(old)
  const before = [categoryAxis, valueAxis, seriesAxis]
  axes.forEach((axis, index) => {
    const source = before[index]
    if (source) copySettings(axis, source)
  })
}

const columns: PlotType = { plot: 'bar', props: { barDir: BarDirection.col, grouping: ChartGrouping.clustered } }
const lines: PlotType = { plot: 'line', props: { grouping: ChartGrouping.standard, marker: false } }
const areas: PlotType = { plot: 'area', props: { grouping: ChartGrouping.standard } }

/** Definitions of chart types that divide their series between two plots. The first plot gets the greater half. */
const combinations: ReadonlyMap<ChartType, readonly [first: PlotType, second: PlotType, isSecondary: boolean]> =
  new Map([
    [ChartType.comboColumnLine, [columns, lines, false]],
    [ChartType.comboColumnLineSecondary, [columns, lines, true]],
    [ChartType.comboAreaColumn, [areas, columns, false]],
    [ChartType.comboCustom, [columns, lines, false]],
  ])

export const isCombination = (type: ChartType): boolean => combinations.has(type)

/**
 * Creates the plots and axes of a chart type, with copies of the series, which may come from any plots. Settings are
 * taken from `old`. Undefined for extended types, and for combined types with fewer than two series.
 */
export function buildPlotsWithAxes(
  type: ChartType,
  series: readonly ChartSeries[],
  old?: CChartPlotArea,
): PlotsWithAxes | undefined {
  const combination = combinations.get(type)
  const plotType = combination?.[0] ?? plotTypeOf(type)
  if (!plotType || (combination && series.length < 2)) return undefined
  const others = old?.axes ?? []
  const axes = createAxes(combination ? columns : plotType, series, others)
  if (old) copyOldSettings(axes, old)
  const oldPlot = old?.plots[0]
  if (!combination) return { plots: [buildPlot(plotType, series, axes, oldPlot)], axes }
  const [first, second, isSecondary] = combination
  const half = Math.ceil(series.length / 2)
  const others2 = [...others, ...axes]
  const secondAxes = isSecondary ? toSecondary(createAxes(columns, series.slice(half), others2), axes) : axes
  return {
    plots: [
      buildPlot(first, series.slice(0, half), axes, oldPlot),
      buildPlot(second, series.slice(half), secondAxes, oldPlot),
    ],
    axes: isSecondary ? [...axes, ...secondAxes] : axes,
  }
}
