/*
 * Paints the bars of a plot, upright or turned, with their error bars and the lines between
 * stacks. `recalc` gets the edges of all bars from `computeBars`, and everything else is derived
 * from these: outlines, error bar points, series lines and later the label positions. The edges
 * are stored as positions along the category and value axes, and only `isTurned` decides which of
 * them is x and which is y. `draw` and `getDataLabelPosition` rely on the last `recalc`.
 */
import type { Point } from '../../graphics/matrix-2d'
import { within } from '../layout/bar-gaps'
import { ChartKind } from '../layout/chart-metrics'
import type { CChartRenderer } from '../layout/chart-renderer'
import { LabelPosition } from '../model/chart-codes'
import type { ChartPlot } from '../model/parts/plots'
import { computeBars, type SeriesBars } from './bar-places'
import { registerChartPainter, type CChartPainter, type LabelBox } from './chart-painter'
import { keepInChart, labelDistance } from './label-places'
import type { ChartPath } from './paint-path'
import { PointOutlines } from './point-groups'

/** Paints columns. With `isTurned`, paints them as horizontal bars. */
export class CBarPainter implements CChartPainter {
  /**
   * Must not be read in the constructor: the subclass sets its own value only after this
   * constructor has finished.
   */
  protected readonly isTurned: boolean = false
  private readonly plot: ChartPlot
  private readonly renderer: CChartRenderer
  private bars: readonly SeriesBars[] = []
  private outlines: readonly PointOutlines[] = []
  private seriesLines: ChartPath | undefined = undefined

  constructor(plot: ChartPlot, renderer: CChartRenderer) {
    this.plot = plot
    this.renderer = renderer
  }

  recalc(): void {
    const { plot, renderer } = this
    const values = renderer.valuesOf(plot)
    // Cleared first, so that old lines don't stay when the plot no longer has any.
    this.seriesLines = undefined
    this.bars = computeBars(renderer, plot)
    this.outlines = plot.series.flatMap((series, seriesIndex) => {
      const bars = this.bars[seriesIndex]
      // Without both axes there are no bars, and the series gets no outline.
      return bars ? new PointOutlines(renderer, series, bars.tip, (path, index) => this.trace(path, bars, index)) : []
    })
    plot.series.forEach((series, seriesIndex) => {
      const bars = this.bars[seriesIndex]
      if (!bars || !series.props.errBars) return
      // Error bars start at the middle of the bar's width, at its tip.
      const middle = bars.start.map((start, index) => (start + (bars.end[index] ?? NaN)) / 2)
      const [x, y] = this.isTurned ? [bars.tip, middle] : [middle, bars.tip]
      const { to = [], totals } = values[seriesIndex] ?? {}
      renderer.errorBars.addPoints(plot, series, { x, y, values: to, totals, isTurned: this.isTurned })
    })
    if (plot.props.serLines) this.traceSeriesLines()
  }

  private trace(path: ChartPath, { start, end, base, tip }: SeriesBars, index: number): void {
    const [from = 0, to = 0, low = 0, high = 0] = [start[index], end[index], base[index], tip[index]]
    if (this.isTurned) path.rect(low, from, high, to)
    else path.rect(from, low, to, high)
  }

  /** Builds the lines that join the ends of neighbouring stacks. */
  private traceSeriesLines(): void {
    const path = this.renderer.createPath(false)
    for (const { start, end, tip } of this.bars) {
      // Starts at 1 because each line joins a bar to the one before it. If the bars reach from 10
      // to 20 and from 30 to 40, with tips at 50 and 35, the line goes from (20, 50) to (30, 35),
      // or from (50, 20) to (35, 30) when turned.
      for (let index = 1; index < tip.length; index++) {
        const ends = [end[index - 1] ?? NaN, tip[index - 1] ?? NaN, start[index] ?? NaN, tip[index] ?? NaN] as const
        // A missing bar interrupts the line on both of its sides.
        if (!ends.every(Number.isFinite)) continue
        const [along, at, nextAlong, nextAt] = ends
        path.moveTo(this.isTurned ? at : along, this.isTurned ? along : at)
        path.lineTo(this.isTurned ? nextAt : nextAlong, this.isTurned ? nextAlong : nextAt)
      }
    }
    this.seriesLines = path
  }

  draw(): void {
    const { outlines, plot, renderer, seriesLines } = this
    renderer.inPlot(() => {
      for (const series of outlines) series.draw()
      renderer.paint(seriesLines, undefined, plot.linePens.serLines)
    })
  }

  getDataLabelPosition(series: number, point: number, label: LabelBox): Point | undefined {
    const { start, end, base, tip } = this.bars[series] ?? {}
    const [from = NaN, to = NaN, least = NaN, most = NaN] = [start?.[point], end?.[point], base?.[point], tip?.[point]]
    if (!Number.isFinite(from + to + least + most)) return undefined
    const { metrics } = this.renderer
    const { left, right, top, bottom } = metrics.plotBox
    // If the edge of the plot cuts off a bar, the visible rest is labelled.
    const shown = (at: number): number => (this.isTurned ? within(at, left, right) : within(at, top, bottom))
    const [low, high] = [shown(least), shown(most)]
    // Both ends were moved to the same edge, so the bar lies wholly outside the plot and gets no
    // label.
    if (low === high && least !== most) return undefined
    const extent = this.isTurned ? label.width : label.height
    // Direction away from the base: 1 is right or down, -1 is left or up.
    const value = this.plot.series[series]?.values?.numbers?.at(point) ?? 0
    const { isReversed } = this.renderer.axesOf(this.plot).value ?? {}
    // Needed for bars without length, whose edges show no direction. Positive values grow to the
    // right on a normal axis and to the left on a reversed one; negative values do the opposite.
    // Columns flip the sign, since y increases downwards.
    const grows = value < 0 === (isReversed ?? false) ? 1 : -1
    const away = low === high ? (this.isTurned ? grows : -grows) : Math.sign(high - low)
    // Signed like `away`, so the same sums work in all directions. For a column with its base at
    // 80, its tip at 30 and a label 4 mm high, `half` is -2. `inEnd` then gives 32, inside the
    // bar, and `outEnd` gives 28 less the distance.
    const half = (away * extent) / 2
    const along = {
      [LabelPosition.inEnd]: high - half,
      [LabelPosition.inBase]: low + half,
      [LabelPosition.outEnd]: high + half + (away * labelDistance) / metrics.pxPerMm,
    }
    const positions: Readonly<Record<number, number>> = along
    // `ctr` isn't in the table, so it falls back to the middle of the visible part, as do other
    // positions not listed there.
    const at = positions[label.position ?? LabelPosition.ctr] ?? (low + high) / 2
    const across = (from + to) / 2
    const middle = this.isTurned ? { x: at, y: across } : { x: across, y: at }
    return keepInChart({ x: middle.x - label.width / 2, y: middle.y - label.height / 2 }, label, metrics)
  }
}

/** Paints horizontal bars. */
export class CHBarPainter extends CBarPainter {
  /**
   * Turns all the inherited methods, which read this field whenever they need a direction.
   */
  protected override readonly isTurned = true
}

registerChartPainter(ChartKind.Bar, (plot, renderer) => new CBarPainter(plot, renderer))
registerChartPainter(ChartKind.HBar, (plot, renderer) => new CHBarPainter(plot, renderer))
