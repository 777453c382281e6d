import type { Point } from '../../../graphics/matrix-2d'
import type { LabelSide } from '../axis-labels'
import type { AxisTraits } from '../axis-traits'
import type { PlotBox } from '../chart-metrics'
import type { ChartSpace } from '../chart-space'

/** Line in a 3-D chart along which an axis is drawn. */
export interface SpaceEdge {
  /** Side of the line on which labels and ticks are. */
  readonly side: LabelSide
  readonly from: Point
  readonly to: Point
  /** Returns the position in the chart at which a point of the axis is seen. */
  at(position: number): Point
}

/** Steepest slope of an axis along the floor that still has its labels below it. Steeper ones have them at the side. */
const steepness = 1 / 2

const middleOf = ({ from, to }: Pick<SpaceEdge, 'from' | 'to'>): Point => ({
  x: (from.x + to.x) / 2,
  y: (from.y + to.y) / 2,
})

/**
 * Returns the outermost line on which the axis can be drawn, so that its labels are beside the chart. `crossing` and
 * `side` are the positions of the axis and its labels in a flat chart.
 */
export function findSpaceEdge(
  space: ChartSpace,
  { left, right, top, bottom }: PlotBox,
  { axisKind, isHorizontal }: Pick<AxisTraits, 'axisKind' | 'isHorizontal'>,
  crossing: number,
  side: LabelSide,
): SpaceEdge {
  const { depth, viewer } = space
  const line = (from: number, to: number, at: (position: number) => Point) => ({ from: at(from), to: at(to), at })
  const isDeep = axisKind === 'series'
  const isFrontNear = viewer.z < depth / 2
  const isBackHigher = space.project(left, crossing, depth).y < space.project(left, crossing, 0).y
  // An axis in the middle of the plot is drawn at the front. One at the edge is drawn as far out as possible.
  const isInside = Math.min(crossing - top, bottom - crossing) > 0.01
  const isAtFront = isInside ? isFrontNear : isBackHigher === (side !== 'top')
  const frontOrBack = isAtFront ? 0 : depth
  if (isHorizontal || isDeep) {
    const x = viewer.x > (left + right) / 2 ? right : left
    const near = isDeep
      ? line(0, depth, position => space.project(x, bottom, position))
      : line(left, right, position => space.project(position, crossing, frontOrBack))
    const isSteep = Math.abs(near.to.y - near.from.y) > steepness * Math.abs(near.to.x - near.from.x)
    if (!isSteep) return { ...near, side: isDeep ? 'bottom' : side }
    const isAtRight = middleOf(near).x > space.project((left + right) / 2, bottom, depth / 2).x
    return { ...near, side: isAtRight ? 'right' : 'left' }
  }
  const isAtEdge = Math.min(Math.abs(crossing - left), Math.abs(crossing - right)) < 0.01
  const lines = (isAtEdge ? [left, right] : [crossing]).flatMap(x =>
    [0, depth].map(z => line(top, bottom, y => space.project(x, y, z))),
  )
  const distance = (of: (typeof lines)[number]): number => (side === 'left' ? -middleOf(of).x : middleOf(of).x)
  return { ...lines.reduce((best, other) => (distance(other) > distance(best) + 1e-6 ? other : best)), side }
}
