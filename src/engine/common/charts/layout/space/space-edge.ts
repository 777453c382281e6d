import type { Point } from '../../../graphics/matrix-2d'
import type { LabelSide } from '../axis-labels'
import type { AxisTraits } from '../axis-traits'
import type { PlotBox } from '../chart-metrics'
import type { ChartSpace } from '../chart-space'

/** The line in space along which an axis stands. */
export interface SpaceEdge {
  /** On which side of the line labels and ticks stand. */
  readonly side: LabelSide
  readonly from: Point
  readonly to: Point
  /** Where a place along the axis is seen. */
  at(position: number): Point
}

/** A line on the floor that rises more than this share of its width has its labels at its side, not below. */
const steepness = 1 / 2

const middleOf = ({ from, to }: Pick<SpaceEdge, 'from' | 'to'>): Point => ({
  x: (from.x + to.x) / 2,
  y: (from.y + to.y) / 2,
})

/**
 * Of all places where the axis could stand, the outermost on its side, so that its labels lie beside the picture. `crossing` and `side`:
 * where axis and labels stand in a flat chart.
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
  // In the middle of the plot, an axis stands in front; at its edge, as far out as it can.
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
