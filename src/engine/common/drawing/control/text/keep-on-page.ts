import type { DrawingBounds } from '../../geometry/drawing-bounds'
import { copyFrame } from '../tracks/box-track'
import { frameTransform } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { writeFrame } from '../commands/written-frame'
import type { DrawingOwner } from '../owner'
import { getCornerBounds } from '../selection/selection-bounds'

/**
 * Moves a drawing back onto its page after it has grown beyond an edge, because what is outside of a page can't be
 * seen. `before` are the bounds that it had until then. A drawing that was already beyond an edge stays there.
 */
export function keepOnPage(
  page: DrawingOwner['size'],
  drawing: GraphicObjectBase,
  before: Readonly<DrawingBounds>,
): void {
  if (page) moveAlongSides(page, drawing, before, distanceBack)
}

/**
 * Moves a table back onto its page after new rows or texts have reached beyond an edge. A table is always as high as its
 * rows, but its stored frame still has the size before.
 */
export function keepTableOnPage(page: DrawingOwner['size'], table: GraphicObjectBase): void {
  const { offX: x = 0, offY: y = 0, extX = 0, extY = 0, rot = 0 } = table.getFrame()
  const transform = frameTransform({ x, y, extX, extY, rot, flipH: false, flipV: false })
  table.recalculate()
  keepOnPage(page, table, getCornerBounds({ extX, extY, transform }))
}

/**
 * Moves a drawing whose size has changed back to the edge of its page that it touched, and back onto the page if it has
 * grown beyond another edge. `before` are the bounds that it had until then.
 */
export function keepAtEdges(
  page: NonNullable<DrawingOwner['size']>,
  drawing: GraphicObjectBase,
  before: Readonly<DrawingBounds>,
): void {
  moveAlongSides(page, drawing, before, distanceToEdge)
}

function moveAlongSides(
  page: NonNullable<DrawingOwner['size']>,
  drawing: GraphicObjectBase,
  before: Readonly<DrawingBounds>,
  distance: typeof distanceBack,
): void {
  const { left, top, right, bottom } = getCornerBounds(drawing)
  const x = distance([left, right], [before.left, before.right], page.width)
  const y = distance([top, bottom], [before.top, before.bottom], page.height)
  if (x !== 0 || y !== 0) writeFrame(drawing, { ...copyFrame(drawing), x: drawing.x + x, y: drawing.y + y })
}

/** Largest distance beyond an edge that is only a rounding error, in mm. */
const rounding = 0.01

/**
 * Returns by how much a box must be moved along one side of its page, whose length is `length`, after it has grown beyond
 * an edge. The boxes are given by their start and end along this side, in mm.
 */
export function distanceBack(
  [start, end]: readonly [number, number],
  [startBefore, endBefore]: readonly [number, number],
  length: number,
): number {
  if (end > length && endBefore <= length + rounding) return -Math.min(end - length, Math.max(start, 0))
  if (start < 0 && startBefore >= -rounding) return Math.min(-start, Math.max(length - end, 0))
  return 0
}

/**
 * Returns by how much a resized box must be moved along one side of its page to touch the same edge as before. A box that
 * touched no edge, or both, is only moved back if it has grown beyond one. The parameters are those of `distanceBack`.
 */
export function distanceToEdge(
  [start, end]: readonly [number, number],
  before: readonly [number, number],
  length: number,
): number {
  const touchesStart = Math.abs(before[0]) <= rounding
  const touchesEnd = Math.abs(before[1] - length) <= rounding
  if (touchesStart === touchesEnd) return distanceBack([start, end], before, length)
  return touchesStart ? -start : length - end
}
