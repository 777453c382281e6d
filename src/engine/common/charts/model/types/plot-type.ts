/*
 * Works out the chart type of a plot area from its contents, since nothing read here stores the
 * type itself. An extended chart is judged by the layouts of its series, any other by its plots.
 * describePlot turns a plot into the form of a type definition, and getPlotType looks for the
 * table entry that agrees with it. With two plots, both results and the axes they use decide which
 * combination it is; whatever fits no entry ends as unknown or comboCustom.
 */
import { BarDirection, ChartExLayout, ChartGrouping, RadarStyle, ScatterStyle } from '../chart-codes'
import { ChartType } from './chart-type'
import { getLineStyle } from '../line-style'
import { axesOf } from '../main-axes'
import { CChartPlotArea } from '../parts/plot-area'
import type { ChartPlot } from '../parts/plots'
import { hidesLine } from '../parts/series'
import { findPlotType, typeOfLayout, type PlotType } from './type-table'
import { isFromAbove, isThreeD } from '../view-3d'

/** Describes a plot in the form in which chart types are defined. Unset values count as their defaults in files. */
function describePlot(plot: ChartPlot): PlotType {
  const { plotKind, props, series, drawing } = plot
  // Without a drawing, the plot's own b3D flag decides. The result is false or an object, and
  // spreading false adds no key, so a flat plot has isThreeD undefined, just like a flat table
  // entry.
  const threeD = (drawing ? isThreeD(drawing) : props.b3D === true) && ({ isThreeD: true } as const)
  const { barDir = BarDirection.col, scatterStyle = ScatterStyle.lineMarker, radarStyle = RadarStyle.standard } = props
  switch (plotKind) {
    case 'bar': {
      const { grouping = ChartGrouping.clustered } = props
      // Standard grouping differs from clustered only for 3-D columns, where it leads to
      // columnStandard3D. A flat column plot with standard grouping is thus found as
      // columnClustered.
      const isClustered = grouping === ChartGrouping.standard && (!threeD || barDir === BarDirection.bar)
      return { plot: 'bar', props: { barDir, grouping: isClustered ? ChartGrouping.clustered : grouping }, ...threeD }
    }
    case 'line':
    case 'area': {
      const { grouping = ChartGrouping.standard } = props
      // The table has no 3-D areas, so depth is dropped here: a stacked 3-D area is found as
      // areaStacked.
      if (plotKind === 'area') return { plot: 'area', props: { grouping } }
      // line3D is the only 3-D line entry, so grouping and markers are fixed to its values;
      // otherwise a stacked 3-D line would match nothing.
      if (threeD) return { plot: 'line', props: { grouping: ChartGrouping.standard, marker: false }, ...threeD }
      return { plot: 'line', props: { grouping, marker: getLineStyle(plot).showMarkers } }
    }
    case 'scatter': {
      // The length check is needed because every() is true for an empty list, which would make a
      // plot without series count as points only.
      const isPoints = scatterStyle === ScatterStyle.lineMarker && series.length > 0 && series.every(hidesLine)
      return { plot: 'scatter', props: { scatterStyle }, ...(isPoints && { hidesLines: true }) }
    }
    case 'radar':
      return { plot: 'radar', props: { radarStyle } }
    case 'surface': {
      const fromAbove = drawing?.chart && isFromAbove(drawing.chart) && ({ isFromAbove: true } as const)
      return { plot: 'surface', props: { wireframe: props.wireframe === true }, ...fromAbove }
    }
    case 'pie':
      return { plot: 'pie', props: {}, ...threeD }
    default:
      return { plot: plotKind, props: {} }
  }
}

export function getPlotType(plot: ChartPlot): ChartType {
  const { plot: kind, props, isThreeD: threeD, hidesLines, isFromAbove } = describePlot(plot)
  // Only settings named by the candidate are compared, so an entry with empty props accepts any
  // settings. Surfaces skip the 3-D test because their entries carry the flag but describePlot
  // does not report it.
  const found = findPlotType(
    candidate =>
      candidate.plot === kind &&
      (kind === 'surface' || candidate.isThreeD === threeD) &&
      candidate.hidesLines === hidesLines &&
      candidate.isFromAbove === isFromAbove &&
      Object.entries(candidate.props).every(([name, value]) => Reflect.get(props, name) === value),
  )
  return found ?? ChartType.unknown
}

/** Whether the plot uses a second pair of axes. */
export function isSecondary(plot: ChartPlot): boolean {
  const { parent } = plot
  const first = parent instanceof CChartPlotArea && parent.axes.find(({ axisKind }) => axisKind === 'value')
  // A plot is secondary if it has axes but not the first value axis of the plot area. A pie,
  // having no axes, is not.
  return first !== undefined && first !== false && !axesOf(plot).includes(first) && axesOf(plot).length > 0
}

export function getChartType(plotArea: CChartPlotArea | undefined): ChartType {
  const { plotAreaRegion } = plotArea?.props ?? {}
  if (plotAreaRegion) {
    const layouts = plotAreaRegion.series.map(({ props }) => props.layoutId)
    // One pareto line anywhere is enough, because the first series may be the columns, whose
    // layout alone would give histogram. Without series, layouts[0] is undefined and the type is
    // unknown.
    return layouts.includes(ChartExLayout.paretoLine) ? ChartType.pareto : typeOfLayout(layouts[0])
  }
  const [first, second, ...others] = plotArea?.plots ?? []
  if (!first) return ChartType.unknown
  if (!second) return getPlotType(first)
  if (others.length > 0 || isSecondary(first)) return ChartType.comboCustom
  const [type, secondType] = [getPlotType(first), getPlotType(second)]
  const hasLines = secondType === ChartType.line || secondType === ChartType.lineMarkers
  // The order of plots counts: columns followed by lines are a named combination, lines followed
  // by columns are comboCustom.
  if (type === ChartType.columnClustered && hasLines) {
    return isSecondary(second) ? ChartType.comboColumnLineSecondary : ChartType.comboColumnLine
  }
  const isAreaFirst = type === ChartType.area && secondType === ChartType.columnClustered
  return isAreaFirst && !isSecondary(second) ? ChartType.comboAreaColumn : ChartType.comboCustom
}
