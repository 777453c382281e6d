import { ChartKind, kindOfPlot } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartExLayout } from '../model/chart-codes'
import { findExtendedPainter, findPainter, type PaintedPlot, type PainterMap } from './chart-painter'

/** Kinds of plot from back to front. */
const kindsInOrder: readonly (ChartKind | undefined)[] = [
  ChartKind.Doughnut,
  ChartKind.Pie,
  ChartKind.Area,
  ChartKind.Bar,
  ChartKind.HBar,
  ChartKind.Stock,
  ChartKind.Line,
  ChartKind.Scatter,
  ChartKind.Radar,
]

/**
 * Returns the position of a kind of plot from back to front. Columns and bars have the same one. Kinds that aren't in
 * the list are in front of the others.
 */
function depthOf(kind: ChartKind | undefined): number {
  const index = kindsInOrder.indexOf(kind === ChartKind.HBar ? ChartKind.Bar : kind)
  return index < 0 ? kindsInOrder.length : index
}

/**
 * Whether flat charts paint the plot in front of the axes. True for line and scatter plots, and for extended charts.
 */
export const isOverAxes = (plot: PaintedPlot): boolean =>
  !('plotKind' in plot) || plot.plotKind === 'line' || plot.plotKind === 'scatter'

/** Creates a painter for each plot that can be painted, in painting order. An extended chart has only one. */
export function createPainters(renderer: CChartRenderer, isThreeD: boolean): PainterMap {
  const { plotArea } = renderer.chart
  const { plotAreaRegion } = plotArea?.props ?? {}
  if (plotAreaRegion) {
    const layouts = plotAreaRegion.series.flatMap(({ props }) => props.layoutId ?? [])
    const create = layouts.length > 0 && findExtendedPainter(Math.max(...layouts) as ChartExLayout)
    return new Map(create ? [[plotAreaRegion, create(plotAreaRegion, renderer)]] : [])
  }
  const plots = plotArea?.plots.filter(({ series }) => series.length > 0) ?? []
  const kinds = plots.map(plot => ({ plot, kind: kindOfPlot(plot) }))
  return new Map(
    kinds
      .toSorted((a, b) => depthOf(a.kind) - depthOf(b.kind))
      .flatMap(({ plot, kind }) => {
        const create = kind && findPainter(kind, isThreeD)
        return create ? [[plot, create(plot, renderer)] as const] : []
      }),
  )
}
