import type { Point } from '../../graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../graphics/renderer-base'
import type { CChartDrawing } from './chart-drawing'
import type { ChartPart } from './parts/chart-part'

/** A series or an axis, as it is painted. `index` is a point of the series. */
export interface PaintedPart {
  readonly part: ChartPart
  readonly index?: number | undefined
}

/**
 * Lays out and paints one chart. It stores the positions of the parts in the parts themselves, for presses and for
 * drawing their texts.
 */
export interface ChartRenderer {
  /** Calculates the layout. Called when the content or size of the chart has changed. */
  recalculate(chart: CChartDrawing): void
  /** Whether the type of the chart is supported. Missing if all charts are drawn alike. */
  canDraw?(chart: CChartDrawing): boolean
  /** Draws everything except the texts, which the chart draws itself. */
  draw(chart: CChartDrawing, renderer: RendererBase): void
  /** Returns the upper left corner of a title, legend or label in the chart, in mm. */
  getObjectPosition(part: ChartPart): Point | undefined
  /** Returns the series or axis at a point of the chart, in mm. Undefined if there is none. */
  findPainted?(x: number, y: number): PaintedPart | undefined
  /** Returns frames around a series, one of its points, or an axis, in mm in the chart. */
  getFrames?(painted: PaintedPart): readonly FillBox[]
}

/**
 * Creates the renderer of a chart. Undefined until one is registered. Until then, charts are shown as boxes with their
 * titles.
 */
export let createChartRenderer: (() => ChartRenderer) | undefined

export function registerChartRenderer(create: typeof createChartRenderer): void {
  createChartRenderer = create
}
