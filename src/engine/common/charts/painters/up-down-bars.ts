/*
 * Collects the boxes in two paths, one for rising and one for falling categories, so that each
 * style is painted in one go. The geometry is fixed in the constructor, and `draw` only looks up
 * the styles and paints.
 */
import { gapShare } from '../layout/bar-gaps'
import type { CChartRenderer } from '../layout/chart-renderer'
import type { ChartPlot } from '../model/parts/plots'
import { calculateLook } from '../styles/style-numbers'
import type { ChartPath } from './paint-path'
import { pointAt, type PointPositions } from './series-lines'

/**
 * Paints boxes between the first and the last series of a plot. Their style depends on whether the last series is
 * higher or lower.
 */
export class UpDownBars {
  private readonly renderer: CChartRenderer
  private readonly plot: ChartPlot
  private readonly ups: ChartPath
  private readonly downs: ChartPath

  /**
   * `positions` must be in the same order as the series in `valuesOf`, because positions place a
   * box and values choose its path. If `gapShare` returns 1.5 and a step is 100, a box is 100 /
   * 2.5 = 40 wide, so `half` is 20. With fewer than two series, both paths stay empty.
   */
  constructor(renderer: CChartRenderer, plot: ChartPlot, positions: readonly PointPositions[]) {
    this.renderer = renderer
    this.plot = plot
    const { category } = renderer.axesOf(plot)
    const half = Math.abs(category?.step ?? 0) / (1 + gapShare(plot.props.upDownBars?.gapWidth)) / 2
    const [first, last] = [positions[0], positions.at(-1)]
    const values = renderer.valuesOf(plot)
    const [opening, closing] = [values[0]?.to, values.at(-1)?.to]
    const pathOf = (isUp: boolean): ChartPath => {
      const path = renderer.createPath()
      if (!first || !last || first === last) return path
      for (let index = 0; index < first.x.length; index++) {
        const [from, to] = [pointAt(first, index), pointAt(last, index)]
        if (!Number.isFinite(from.x + from.y + to.y)) continue
        const rises = (closing?.[index] ?? 0) >= (opening?.[index] ?? 0)
        if (rises === isUp) path.rect(from.x - half, from.y, from.x + half, to.y)
      }
      return path
    }
    // Both passes use the same comparison, so a box lands in exactly one path. Equal values count
    // as rising, and missing values as 0.
    this.ups = pathOf(true)
    this.downs = pathOf(false)
  }

  draw(): void {
    const { chart } = this.renderer
    const { downBars, upBars } = this.plot.props.upDownBars ?? {}
    for (const [path, spPr] of [
      [this.ups, upBars],
      [this.downs, downBars],
    ] as const) {
      const { brush, pen } = calculateLook(chart, spPr)
      this.renderer.paint(path, brush, pen)
    }
  }
}
