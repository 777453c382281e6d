/**
 * Draws the boxes behind the texts of a chart, and the keys of its legend. Afterwards the renderer has the transform of
 * the chart. Positions are in mm, relative to the chart.
 */
import { Matrix2D } from '../../graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../graphics/renderer-base'
import { ShapePainter } from '../../graphics/shape-painter'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartPart } from '../model/parts/chart-part'
import type { LegendName } from '../painters/chart-painter'
import { drawSeriesKey } from '../styles/series-key'

/** Draws the fill and border of a box. */
export function drawBox(
  renderer: RendererBase,
  chart: CChartDrawing,
  { x, y, width, height }: FillBox,
  brush: ChartPart['brush'],
  pen: ChartPart['pen'],
): void {
  if (!brush && !pen) return
  const transform = new Matrix2D(1, 0, 0, 1, x, y).multiply(chart.transform)
  renderer.setTransformMatrix(transform)
  const shape = { transform, extX: width, extY: height, bounds: chart.bounds }
  new ShapePainter(renderer, shape, brush, pen).draw()
  renderer.setTransformMatrix(chart.transform)
}

/** Draws the legend key of a series or of one of its points. */
export function drawKey(
  renderer: RendererBase,
  chart: CChartDrawing,
  { series, index, format }: Omit<LegendName, 'text'>,
  { x, y, width, height }: FillBox,
): void {
  renderer.setTransformMatrix(new Matrix2D(1, 0, 0, 1, x, y).multiply(chart.transform))
  drawSeriesKey(renderer, series, index, { width, height }, format)
  renderer.setTransformMatrix(chart.transform)
}
