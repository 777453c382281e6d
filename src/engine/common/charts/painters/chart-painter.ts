import type { Point } from '../../graphics/matrix-2d'
import type { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartExLayout, LabelPosition } from '../model/chart-codes'
import type { CExtendedPlotArea, CExtendedSeries } from '../model/parts/extended-parts'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { PointFormat } from '../styles/point-format'

/** The label of a point as it was measured, in mm. */
export interface LabelBox {
  readonly width: number
  readonly height: number
  readonly position: LabelPosition | undefined
}

/** A name in the legend. What `drawSeriesKey` paints of the point stands beside it. */
export interface LegendName {
  readonly series: ChartSeries | CExtendedSeries
  readonly index: number
  readonly text: string
  /** Where the key shows something else than the point. */
  readonly format?: PointFormat
}

/** Paints one plot, or a whole extended chart. */
export interface CChartPainter {
  /** Builds the paths anew: the axes have their places. */
  recalc(): void
  /** Through `paint` of the renderer. */
  draw(): void
  /** The upper left corner of a label in the chart, in mm; undefined for points that are not painted. `series`: its place in the plot. */
  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined
  /** Where the legend names other things than series or points. */
  readonly legendEntries?: readonly LegendName[] | undefined
}

/** What a point of an extended chart is called, and its number, where it stands for more than a point of the data. */
export interface ExtendedPoint {
  readonly index: number
  readonly name?: string | undefined
  readonly value?: number | undefined
}

/** Paints an extended chart. Its points are those that it names itself. */
export interface ExtendedPainter extends CChartPainter {
  readonly points: readonly ExtendedPoint[]
}

export type PaintedPlot = ChartPlot | CExtendedPlotArea
export type CreatePainter = (plot: ChartPlot, renderer: CChartRenderer) => CChartPainter
export type CreateExtendedPainter = (region: CExtendedPlotArea, renderer: CChartRenderer) => ExtendedPainter

const flatPainters = new Map<ChartKind, CreatePainter>()
const spacePainters = new Map<ChartKind, CreatePainter>()
const extendedPainters = new Map<ChartExLayout, CreateExtendedPainter>()

export function registerChartPainter(kind: ChartKind, create: CreatePainter, isInSpace?: boolean): void
export function registerChartPainter(kind: ChartExLayout, create: CreateExtendedPainter): void
export function registerChartPainter(
  kind: ChartKind | ChartExLayout,
  create: (plot: never, renderer: CChartRenderer) => CChartPainter,
  isInSpace = false,
): void {
  const painters: Map<unknown, typeof create> =
    typeof kind === 'number' ? extendedPainters : isInSpace ? spacePainters : flatPainters
  painters.set(kind, create)
}

/** Charts in space are painted flat as long as nobody can do it better. */
export function findPainter(kind: ChartKind, isInSpace: boolean): CreatePainter | undefined {
  return (isInSpace ? spacePainters.get(kind) : undefined) ?? flatPainters.get(kind)
}

export function findExtendedPainter(layout: ChartExLayout): CreateExtendedPainter | undefined {
  return extendedPainters.get(layout)
}

/** The painters of a chart, by their plots. */
export type PainterMap = ReadonlyMap<PaintedPlot, CChartPainter>

/** What a chart has once, whatever its plots are. */
export interface ChartExtra {
  recalc(): void
  draw(): void
}

/** Below the gridlines, or over everything. */
export type ExtraPlace = 'walls' | 'trendlines'

const extras = new Map<ExtraPlace, (renderer: CChartRenderer) => ChartExtra>()

export function registerChartExtra(place: ExtraPlace, create: (renderer: CChartRenderer) => ChartExtra): void {
  extras.set(place, create)
}

/** Those of a new layout. */
export function createExtras(renderer: CChartRenderer): ReadonlyMap<ExtraPlace, ChartExtra> {
  return new Map([...extras].map(([place, create]) => [place, create(renderer)]))
}
