import type { CChartRenderer } from '../layout/chart-renderer'
import { ChartPath } from './paint-path'

/** Radius of rounded corners, in mm. */
const cornerRadius = 3

/** Paints the fill and border of a whole chart. */
export class CChartAreaPainter {
  private readonly renderer: CChartRenderer
  private path: ChartPath | undefined = undefined

  constructor(renderer: CChartRenderer) {
    this.renderer = renderer
  }

  recalc(): void {
    const { extX, extY, chartSpace } = this.renderer.chart
    const path = (this.path = this.renderer.createPath())
    const radius = chartSpace.roundedCorners ? Math.min(cornerRadius, extX / 2, extY / 2) : 0
    if (radius === 0) return path.rect(0, 0, extX, extY)
    const quarter = Math.PI / 2
    path.moveTo(0, radius)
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

/** Paints the fill and border of the plot area. */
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

  /** Paints either the border or the fill. The fill is behind the gridlines, and the border is in front of them. */
  draw(isBorder: boolean): void {
    const { brush, pen } = this.renderer.chart.plotArea ?? {}
    this.renderer.paint(this.path, isBorder ? undefined : brush, isBorder ? pen : undefined)
  }
}
