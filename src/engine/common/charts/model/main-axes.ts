import type { ChartAxis } from './parts/axes'
import { CChartPlotArea } from './parts/plot-area'
import type { ChartPlot } from './parts/plots'

/** Returns the axes that the plot refers to, in its order. References to missing axes are skipped. */
export function axesOf(plot: ChartPlot): readonly ChartAxis[] {
  const { parent, props } = plot
  if (!(parent instanceof CChartPlotArea)) return []
  return [...new Set(props.axId)].map(id => parent.findAxis(id)).filter(axis => axis !== undefined)
}

/** Returns the axis that `axis` crosses. Undefined if it is missing or is `axis` itself. */
export function partnerOf(axis: ChartAxis): ChartAxis | undefined {
  const { parent, props } = axis
  const partner = parent instanceof CChartPlotArea ? parent.findAxis(props.crossAx) : undefined
  return partner === axis ? undefined : partner
}

/** The main plot of a chart and its axes. */
interface MainAxes {
  readonly plot: ChartPlot | undefined
  readonly valueAxis?: ChartAxis | undefined
  readonly categoryAxis?: ChartAxis | undefined
  readonly seriesAxis?: ChartAxis | undefined
}

/** Finds the main plot and its axes. In scatter charts `categoryAxis` is also a value axis. */
export function resolveMainAxes({ plots }: CChartPlotArea): MainAxes {
  const plot = plots.find(({ plotKind }) => plotKind !== 'pie' && plotKind !== 'doughnut') ?? plots[0]
  if (!plot) return { plot }
  const axes = axesOf(plot)
  const valueAxes = axes.filter(({ axisKind }) => axisKind === 'value')
  const categoryAxes = axes.filter(({ axisKind }) => axisKind === 'category' || axisKind === 'date')
  const [first, second] = valueAxes
  if (categoryAxes.length === 0) return second ? { plot, valueAxis: second, categoryAxis: first } : { plot }
  const crossing = valueAxes.find(axis => categoryAxes.some(other => other === partnerOf(axis)))
  const valueAxis = crossing ?? first
  const categoryAxis = (crossing && partnerOf(crossing)) ?? categoryAxes[0]
  const seriesAxes = axes.filter(({ axisKind }) => axisKind === 'series')
  // In new charts the series axis crosses the category axis, so it is only found as the first one.
  const seriesAxis = seriesAxes.find(axis => partnerOf(axis) === valueAxis) ?? seriesAxes[0]
  return { plot, valueAxis, categoryAxis, seriesAxis }
}
