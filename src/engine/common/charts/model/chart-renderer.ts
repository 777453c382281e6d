import type { Point } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import type { CChartDrawing } from './chart-drawing'
import type { ChartPart } from './parts/chart-part'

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
}

/**
 * Creates the renderer of a chart. Undefined until one is registered. Charts are then shown as boxes with their titles.
 */
export let createChartRenderer: (() => ChartRenderer) | undefined

export function registerChartRenderer(create: typeof createChartRenderer): void {
  createChartRenderer = create
}
