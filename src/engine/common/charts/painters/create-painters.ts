import { ChartKind, kindOfPlot } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartExLayout } from '../model/chart-codes'
import { findExtendedPainter, findPainter, type PaintedPlot, type PainterMap } from './chart-painter'

/** From back to front. */
const kindsInOrder: readonly (ChartKind | undefined)[] = [
  ...[ChartKind.Doughnut, ChartKind.Pie, ChartKind.Area, ChartKind.Bar, ChartKind.HBar, ChartKind.Stock],
  ...[ChartKind.Line, ChartKind.Scatter, ChartKind.Radar],
]

/** Columns and bars lie at the same depth, and all that have no place of their own behind the others in the list. */
function depthOf(kind: ChartKind | undefined): number {
  const place = kindsInOrder.indexOf(kind === ChartKind.HBar ? ChartKind.Bar : kind)
  return place < 0 ? kindsInOrder.length : place
}

/** In flat charts, lines and points lie over the axes, and so does everything in extended ones. */
export const isOverAxes = (plot: PaintedPlot): boolean =>
  !('plotKind' in plot) || plot.plotKind === 'line' || plot.plotKind === 'scatter'

/** A painter for each plot that has one, in the order in which they paint; only one for an extended chart. */
export function createPainters(renderer: CChartRenderer, isInSpace: boolean): PainterMap {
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
        const create = kind && findPainter(kind, isInSpace)
        return create ? [[plot, create(plot, renderer)] as const] : []
      }),
  )
}
