import type { Point } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import type { CChartDrawing } from './chart-drawing'
import type { ChartPart } from './parts/chart-part'

/** Lays out one chart and paints it. What it leaves at the parts says where they are, for touch and for whoever draws their text. */
export interface ChartRenderer {
  /** The content or the size of the chart has changed. */
  recalculate(chart: CChartDrawing): void
  /** False for charts of a type that nobody paints yet; missing where all are drawn alike. */
  canDraw?(chart: CChartDrawing): boolean
  /** All but the texts, which the chart draws itself. */
  draw(chart: CChartDrawing, renderer: RendererBase): void
  /** The upper left corner of a title, legend or label in the chart, in mm. */
  getObjectPosition(part: ChartPart): Point | undefined
}

/** Undefined until somebody registers: charts are pale boxes with their titles then. */
export let createChartRenderer: (() => ChartRenderer) | undefined

export function registerChartRenderer(create: typeof createChartRenderer): void {
  createChartRenderer = create
}
