/*
 * Draws one axis from its computed layout as straight lines in mm. A renderer calls `draw` once
 * for the gridlines and once for the axis line with its ticks, so that other things can be painted
 * in between. Positions are kept as "along" and "across" the axis until `line` turns them into x
 * and y, which lets the same code serve horizontal and vertical axes.
 */
import { TickMark } from '../model/chart-codes'
import type { Point } from '../../graphics/matrix-2d'
import type { AxisLayout } from '../layout/axis-layout'
import type { CChartRenderer } from '../layout/chart-renderer'
import { drawStraightLines } from './paint-path'

/**
 * Lengths of tick marks in pixels: positive into the plot, negative out of it. `majorExtra` and `minorExtra` are the
 * lengths on the other side of the axis.
 */
interface TickLengths {
  readonly major: number
  readonly majorExtra: number
  readonly minor: number
  readonly minorExtra: number
}

/**
 * The signs here are independent of the side that the axis is on. `ticks` applies the side when it
 * converts the lengths to mm.
 */
export const tickLengths: Readonly<Record<TickMark, TickLengths>> = {
  [TickMark.cross]: { major: 5, majorExtra: 5, minor: 3, minorExtra: 3 },
  [TickMark.in]: { major: 5, majorExtra: 0, minor: 3, minorExtra: 0 },
  [TickMark.none]: { major: 0, majorExtra: 0, minor: 0, minorExtra: 0 },
  [TickMark.out]: { major: -5, majorExtra: 0, minor: -3, minorExtra: 0 },
}

type Line = readonly [from: Point, to: Point]

/** Paints an axis with its tick marks and gridlines. */
export class CAxisPainter {
  private readonly renderer: CChartRenderer
  private readonly layout: AxisLayout

  constructor(renderer: CChartRenderer, layout: AxisLayout) {
    this.renderer = renderer
    this.layout = layout
  }

  draw(isGrid: boolean): void {
    const { layout, renderer } = this
    // A layout with its own `paint` replaces everything below, including the check for a target.
    if (layout.paint) return layout.paint(renderer, isGrid)
    const { axis, marks, minorMarks, traits } = layout
    const { target } = renderer
    if (!target) return
    if (isGrid) {
      // Minor gridlines come first, so that major ones lie over them where both meet.
      drawStraightLines(target, axis.gridPens.minor, this.linesAcross(minorMarks))
      drawStraightLines(target, axis.gridPens.major, this.linesAcross(marks))
      return
    }
    // Checked after the gridlines, because a deleted axis still shows its grid.
    if (traits.props.delete) return
    const { left, right, top, bottom } = renderer.metrics.plotBox
    const [start, end] = traits.isHorizontal ? [left, right] : [top, bottom]
    drawStraightLines(target, axis.pen, [this.line(start, layout.crossing, end, layout.crossing), ...this.ticks()])
  }

  /** Returns a line between two points. Each has a position along the axis and one across it. */
  private line(along: number, across: number, along2: number, across2: number): Line {
    return this.layout.traits.isHorizontal
      ? [
          { x: along, y: across },
          { x: along2, y: across2 },
        ]
      : [
          { x: across, y: along },
          { x: across2, y: along2 },
        ]
  }

  /**
   * Spans the plot from edge to edge at each mark. With a horizontal axis and a plot from 10 to 90
   * mm down, a mark at 20 gives the line from (20, 10) to (20, 90).
   */
  private linesAcross(marks: Float64Array): readonly Line[] {
    const { left, right, top, bottom } = this.renderer.metrics.plotBox
    const [from, to] = this.layout.traits.isHorizontal ? [top, bottom] : [left, right]
    return Array.from(marks, mark => this.line(mark, from, mark, to))
  }

  private ticks(): readonly Line[] {
    const { crossing, marks, minorMarks, outside, traits } = this.layout
    const { majorTickMark = TickMark.none, minorTickMark = TickMark.none } = traits.props
    const { pxPerMm } = this.renderer.metrics
    // Points from the axis into the plot. With the labels below, the plot lies above, where y is
    // smaller. For an axis at 100 mm, 4 pixels per mm and `TickMark.out`, the tick ends at 100 +
    // (-1 * -5) / 4 = 101.25, just below the axis.
    const sign = outside === 'bottom' || outside === 'right' ? -1 : 1
    const ticks = (at: Float64Array, length: number, extra: number): readonly Line[] =>
      length === 0
        ? []
        : Array.from(at, mark =>
            this.line(mark, crossing - (sign * extra) / pxPerMm, mark, crossing + (sign * length) / pxPerMm),
          )
    const { major, majorExtra } = tickLengths[majorTickMark]
    const { minor, minorExtra } = tickLengths[minorTickMark]
    return [...ticks(marks, major, majorExtra), ...ticks(minorMarks, minor, minorExtra)]
  }
}
