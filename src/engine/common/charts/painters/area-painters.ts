/*
 * Builds and paints the two boxes behind a chart's content, that of the whole chart and that of
 * the plot area. Both classes build their path in `recalc` from the current sizes and keep it for
 * `draw`, which reads the brush and pen only when painting. A change of size therefore needs a new
 * `recalc`, but a change of format only a new `draw`.
 */
import type { CChartRenderer } from '../layout/chart-renderer'
import { ChartPath } from './paint-path'

/** Of rounded corners, in mm. */
const cornerRadius = 3

/** The box that the whole chart stands in. */
export class CChartAreaPainter {
  private readonly renderer: CChartRenderer
  private path: ChartPath | undefined = undefined

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  recalc(): void {
    const { extX, extY, chartSpace } = this.renderer.chart
    const path = (this.path = this.renderer.createPath())
    // Half of each side is the upper limit, so that opposite corners can't overlap. A chart 4 mm
    // wide gets a radius of at most 2.
    const radius = chartSpace.roundedCorners ? Math.min(cornerRadius, extX / 2, extY / 2) : 0
    if (radius === 0) return path.rect(0, 0, extX, extY)
    const quarter = Math.PI / 2
    path.moveTo(0, radius)
    // Arcs continue from the current point, so each one depends on the line before it. This one
    // starts at the left edge and turns a quarter to reach the top edge at `radius`.
    path.arcTo(radius, 2 * quarter, quarter)
    path.lineTo(extX - radius, 0)
    path.arcTo(radius, -quarter, quarter)
    path.lineTo(extX, extY - radius)
    path.arcTo(radius, 0, quarter)
    path.lineTo(radius, extY)
    path.arcTo(radius, quarter, quarter)
    path.closePath()
  }

  draw(): void {
    const { brush, pen } = this.renderer.chart
    this.renderer.paint(this.path, brush, pen)
  }
}

/** The box that the data is shown in. */
export class CPlotAreaPainter {
  private readonly renderer: CChartRenderer
  private path: ChartPath | undefined = undefined

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  recalc(): void {
    const { left, top, right, bottom } = this.renderer.metrics.plotBox
    this.path = this.renderer.createPath()
    this.path.rect(left, top, right, bottom)
  }

  /** Its fill lies below the gridlines, its border over them. */
  draw(isBorder: boolean): void {
    const { brush, pen } = this.renderer.chart.plotArea ?? {}
    this.renderer.paint(this.path, isBorder ? undefined : brush, isBorder ? pen : undefined)
  }
}
