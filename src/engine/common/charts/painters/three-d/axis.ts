/*
 * Paints one axis of a 3-D chart in two separate passes, chosen by the argument of `draw`: the
 * gridlines, or the axis line with its tick marks. Gridlines are built from corners in space and
 * projected here, while the axis line and its ticks use the points of `edge` as they are. Each
 * pass collects its lines in open paths and paints them with the pens of the layout.
 */
import type { Point } from '../../../graphics/matrix-2d'
import type { AxisLayout } from '../../layout/axis-layout'
import type { CChartRenderer } from '../../layout/chart-renderer'
import type { ChartSpace } from '../../layout/chart-space'
import { TickMark } from '../../model/chart-codes'
import { tickLengths } from '../axis-painter'
import { farCorner, nearCorner } from './walls'

/** Paints an axis of a 3-D chart with its tick marks, and its gridlines on the walls. */
export class ThreeDAxis {
  private readonly renderer: CChartRenderer
  private readonly space: ChartSpace
  private readonly layout: AxisLayout

  constructor(renderer: CChartRenderer, space: ChartSpace, layout: AxisLayout) {
    this.renderer = renderer
    this.space = space
    this.layout = layout
  }

  /**
   * Minor gridlines come first, so that major ones lie on top where they meet. A deleted axis
   * loses its line and ticks but keeps its gridlines.
   */
  draw(isGrid: boolean): void {
    const { axis, marks, minorMarks, traits } = this.layout
    if (isGrid) {
      this.drawGridlines(minorMarks, axis.gridPens.minor)
      this.drawGridlines(marks, axis.gridPens.major)
    } else if (!traits.props.delete) this.drawAxis()
  }

  /** Draws each gridline on two neighbouring walls, around the edge between them. */
  private drawGridlines(marks: Float64Array, pen: AxisLayout['axis']['pen']): void {
    if (!pen || marks.length === 0) return
    const { renderer, space } = this
    const [far, near] = [farCorner(renderer, space), nearCorner(renderer, space)]
    const { axisKind, isHorizontal } = this.layout.traits
    const along = axisKind === 'series' ? 'z' : isHorizontal ? 'x' : 'y'
    // The two directions in which a gridline runs. For a vertical value axis, `along` is `y`,
    // which leaves `x` and `z`.
    const [first, second] = (['x', 'y', 'z'] as const).filter(direction => direction !== along)
    const path = renderer.createPath(false)
    for (const mark of marks) {
      const corner = { ...far, [along]: mark }
      // Three points make one bent line. For a mark on `y`, it starts at the near `x` and far `z`,
      // goes to the corner where both are far, and ends at the far `x` and near `z`.
      const points = [{ ...corner, [first!]: near[first!] }, corner, { ...corner, [second!]: near[second!] }]
      points.forEach(({ x, y, z }, index) => {
        const seen = space.project(x, y, z)
        if (index === 0) path.moveTo(seen.x, seen.y)
        else path.lineTo(seen.x, seen.y)
      })
    }
    renderer.paint(path, undefined, pen)
  }

  private drawAxis(): void {
    const { renderer } = this
    const { axis, edge, marks, minorMarks, traits } = this.layout
    if (!edge) return
    const isAcross = edge.side === 'top' || edge.side === 'bottom'
    const path = renderer.createPath(false)
    path.moveTo(edge.from.x, edge.from.y)
    path.lineTo(edge.to.x, edge.to.y)
    const { majorTickMark = TickMark.none, minorTickMark = TickMark.none } = traits.props
    const { pxPerMm } = renderer.metrics
    // Turns the direction of the ticks, so that a positive length goes up from a bottom edge and
    // left from a right one, but down from a top edge and right from a left one.
    const sign = edge.side === 'bottom' || edge.side === 'right' ? -1 : 1
    const moved = ({ x, y }: Point, length: number): Point => {
      const by = (sign * length) / pxPerMm
      return isAcross ? { x, y: y + by } : { x: x + by, y }
    }
    const addTicks = (at: Float64Array, length: number, extra: number): void => {
      if (length === 0) return
      for (const mark of at) {
        const point = edge.at(mark)
        // A tick can cross the axis: `extra` reaches to the other side. At a bottom edge with `y`
        // 100, length 4, extra 2 and `pxPerMm` 4, it goes from 100.5 to 99.
        const [from, to] = [moved(point, -extra), moved(point, length)]
        path.moveTo(from.x, from.y)
        path.lineTo(to.x, to.y)
      }
    }
    const { major, majorExtra } = tickLengths[majorTickMark]
    const { minor, minorExtra } = tickLengths[minorTickMark]
    addTicks(marks, major, majorExtra)
    addTicks(minorMarks, minor, minorExtra)
    renderer.paint(path, undefined, axis.pen)
  }
}
