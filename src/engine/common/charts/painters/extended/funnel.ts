/*
 * Turns the column painter on its side: the height of the plot is divided between the bars, and
 * their lengths show the values without any axis. Loading, outlines and drawing come from the base
 * class, which calls buildBars from its recalc.
 */
import type { Point } from '../../../graphics/matrix-2d'
import { ChartExLayout } from '../../model/chart-codes'
import { registerChartPainter, type LabelBox } from '../chart-painter'
import { CClusteredColumnPainter, gapOf, rasterOf } from './bars'

const usualGap = 0.06

/** Paints centred bars below each other. The greatest one is as wide as the plot. */
export class CFunnelPainter extends CClusteredColumnPainter {
  protected override buildBars() {
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    const { pxPerMm } = this.renderer.metrics
    const greatest = Math.max(0, ...this.columns.map(({ value }) => value))
    const gap = gapOf(this.renderer, usualGap)
    const { start, width, pitch } = rasterOf(this.columns.length, top, bottom - top, gap, pxPerMm)
    return this.columns.map(({ value }, index) => {
      // With a greatest value of 200 and a plot 120 wide, a value of 50 gets a half width of 15.
      // Zero and negative values shrink to nothing in the middle.
      const half = greatest > 0 && value > 0 ? ((value / greatest) * (right - left)) / 2 : 0
      const [middle, from] = [(left + right) / 2, start + index * pitch]
      return { left: middle - half, right: middle + half, top: from, bottom: from + width }
    })
  }

  /**
   * The label is always centred, whatever position it asks for.
   */
  override getDataLabelPosition(_series: number, point: number, { width, height }: LabelBox): Point | undefined {
    const bar = this.bars[point]
    if (!bar) return undefined
    const { top, bottom } = this.renderer.metrics.plotBox
    const y = (bar.top + bar.bottom - height) / 2
    return { x: (bar.left + bar.right - width) / 2, y: Math.min(Math.max(y, top), bottom - height) }
  }
}

registerChartPainter(ChartExLayout.funnel, (_, renderer) => new CFunnelPainter(renderer))
