import type { Point } from '../../graphics/matrix-2d'
import type { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartExLayout, LabelPosition } from '../model/chart-codes'
import type { CExtendedPlotArea, CExtendedSeries } from '../model/parts/extended-parts'
import type { ChartPlot } from '../model/parts/plots'
import type { ChartSeries } from '../model/parts/series'
import type { PointFormat } from '../styles/point-format'
import type { ChartPath } from './paint-path'

/** Measured size of a point's label, in mm, and the position chosen for it. */
export interface LabelBox {
  readonly width: number
  readonly height: number
  readonly position: LabelPosition | undefined
}

/** An entry of the legend. The key beside it is painted by `drawSeriesKey` for the given point. */
export interface LegendName {
  readonly series: ChartSeries | CExtendedSeries
  readonly index: number
  readonly text: string
  /** Style of the key, if it differs from that of the point. */
  readonly format?: PointFormat
}

/**
 * Series to which something painted belongs. `index` is the point of the series, in the order of `getPointFormat`. It
 * is missing for lines and areas through several points.
 */
export interface PaintedPoint {
  readonly series: ChartSeries | CExtendedSeries
  readonly index?: number
}

/** Called for each path that belongs to a series. `isFilled` is false for lines. */
export type VisitPoint = (path: ChartPath, point: PaintedPoint, isFilled: boolean) => void

/** Paints one plot, or a whole extended chart. */
export interface CChartPainter {
  /** Builds all paths again. Called when the axes have their positions. */
  recalc(): void
  /** Paints the paths by calling `paint` of the renderer. */
  draw(): void
  /**
   * Returns the upper left corner of a label in the chart, in mm. Undefined for points that aren't painted. `series` is
   * the position of the series in the plot.
   */
  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined
  /** Entries of the legend. Undefined if it lists the series or points. */
  readonly legendEntries?: readonly LegendName[] | undefined
}

/** A point of an extended chart. Its name and value are set if it represents more than one point of the data. */
export interface ExtendedPoint {
  readonly index: number
  readonly name?: string | undefined
  readonly value?: number | undefined
}

/** Paints an extended chart. `points` lists what it shows, which can differ from the points of the data. */
export interface ExtendedPainter extends CChartPainter {
  readonly points: readonly ExtendedPoint[]
}

export type PaintedPlot = ChartPlot | CExtendedPlotArea
export type CreatePainter = (plot: ChartPlot, renderer: CChartRenderer) => CChartPainter
export type CreateExtendedPainter = (region: CExtendedPlotArea, renderer: CChartRenderer) => ExtendedPainter

const flatPainters = new Map<ChartKind, CreatePainter>()
const threeDPainters = new Map<ChartKind, CreatePainter>()
const extendedPainters = new Map<ChartExLayout, CreateExtendedPainter>()

export function registerChartPainter(kind: ChartKind, create: CreatePainter, isThreeD?: boolean): void
export function registerChartPainter(kind: ChartExLayout, create: CreateExtendedPainter): void
export function registerChartPainter(
  kind: ChartKind | ChartExLayout,
  create: (plot: never, renderer: CChartRenderer) => CChartPainter,
  isThreeD = false,
): void {
  const painters: Map<unknown, typeof create> =
    typeof kind === 'number' ? extendedPainters : isThreeD ? threeDPainters : flatPainters
  painters.set(kind, create)
}

/** Returns the painter for a kind of plot. 3-D charts are painted flat if there is no 3-D painter for them. */
export function findPainter(kind: ChartKind, isThreeD: boolean): CreatePainter | undefined {
  return (isThreeD ? threeDPainters.get(kind) : undefined) ?? flatPainters.get(kind)
}

export function findExtendedPainter(layout: ChartExLayout): CreateExtendedPainter | undefined {
  return extendedPainters.get(layout)
}

/** Painters of a chart, by plot. */
export type PainterMap = ReadonlyMap<PaintedPlot, CChartPainter>

/** Paints something that a chart has only once, regardless of its plots. */
export interface ChartExtra {
  recalc(): void
  draw(): void
}

/** `walls` are painted behind the gridlines, and `trendlines` in front of everything else. */
export type ExtraPlace = 'walls' | 'trendlines'

const extras = new Map<ExtraPlace, (renderer: CChartRenderer) => ChartExtra>()

export function registerChartExtra(place: ExtraPlace, create: (renderer: CChartRenderer) => ChartExtra): void {
  extras.set(place, create)
}

/** Creates the registered extras for a new layout. */
export function createExtras(renderer: CChartRenderer): ReadonlyMap<ExtraPlace, ChartExtra> {
  return new Map([...extras].map(([place, create]) => [place, create(renderer)]))
}
