import { BarDirection } from './chart-codes'
import type { ChartType } from './types/chart-type'
import { axesOf } from './main-axes'
import { plotAreaFields, type CChartPlotArea } from './parts/plot-area'
import type { ChartPlot, PlotKind } from './parts/plots'
import { isSecondary } from './types/plot-type'
import { plotTypeOf } from './types/type-table'

/** Removes a plot and the axes that no other plot uses. */
export function removePlot(plotArea: CChartPlotArea, index: number): void {
  const plot = plotArea.plots[index]
  if (!plot) return
  const axes = axesOf(plot)
  plotAreaFields.charts.set(plotArea, plotArea.plots.toSpliced(index, 1))
  const used = new Set(plotArea.plots.flatMap(axesOf))
  const unused = new Set<unknown>(axes.filter(axis => !used.has(axis)))
  if (unused.size === 0) return
  plotAreaFields.axId.set(
    plotArea,
    plotArea.props.axId?.filter(axis => !unused.has(axis)),
  )
}

/** Kinds of plot that can't be combined with any other plot. */
const alone: ReadonlySet<PlotKind> = new Set(['stock', 'surface'])
/** Kinds of plot that can only be combined with others in the same set. */
const families: readonly ReadonlySet<PlotKind>[] = [new Set(['pie', 'doughnut']), new Set(['scatter', 'bubble'])]

/** Returns the plot to which a series of that type can be added, or undefined if there is none on the given axes. */
export function findPlotForType(
  { plots }: CChartPlotArea,
  type: ChartType,
  onSecondaryAxes: boolean,
): ChartPlot | undefined {
  const plotType = plotTypeOf(type)
  const plot = plots.find(candidate => isSecondary(candidate) === onSecondaryAxes && !alone.has(candidate.plotKind))
  if (!plot || !plotType || alone.has(plotType.plot)) return undefined
  const isHorizontal = plot.plotKind === 'bar' && plot.props.barDir === BarDirection.bar
  if (isHorizontal || plotType.props.barDir === BarDirection.bar) {
    return isHorizontal && plotType.props.barDir === BarDirection.bar ? plot : undefined
  }
  const family = families.find(kinds => kinds.has(plot.plotKind) || kinds.has(plotType.plot))
  if (family) return family.has(plot.plotKind) && family.has(plotType.plot) ? plot : undefined
  const kinds = new Set(axesOf(plot).map(({ axisKind }) => axisKind))
  return kinds.has('value') && (kinds.has('category') || kinds.has('date')) ? plot : undefined
}
