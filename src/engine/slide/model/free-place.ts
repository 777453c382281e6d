import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { copyFrame } from '../../common/drawing/control/tracks/box-track'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { getTextFrame } from '../../common/drawing/shape-text/text-frame'
import type { Point } from '../../common/graphics/matrix-2d'
import type { FillBox } from '../../common/graphics/renderer-base'
import { placeholderOf } from './placeholders'
import type { PageSize, SlidePage } from './slide-page'

/** Largest distance, in mm, at which edges count as equal. Files round lengths. */
export const rounding = 0.01

/** Whether two boxes cover each other, by more than rounding. */
export function areOverlapping(one: FillBox, other: FillBox): boolean {
  const isShared = (start: number, length: number, otherStart: number, otherLength: number): boolean =>
    Math.min(start + length, otherStart + otherLength) - Math.max(start, otherStart) > rounding
  return isShared(one.x, one.width, other.x, other.width) && isShared(one.y, one.height, other.y, other.height)
}

/** Whether no two of the boxes cover each other. */
export const areApart = (boxes: readonly FillBox[]): boolean =>
  boxes.every((box, index) => !boxes.slice(index + 1).some(other => areOverlapping(box, other)))

export const isSameBox = (one: FillBox, other: FillBox): boolean =>
  (['x', 'y', 'width', 'height'] as const).every(side => Math.abs(one[side] - other[side]) <= rounding)

/**
 * Returns the nearest place on a page where a box covers none of `others`, in mm. Undefined if there is no room
 * for it.
 */
export function findFreePlace(box: FillBox, others: readonly FillBox[], page: PageSize): Point | undefined {
  const { width, height } = box
  const across = [box.x, ...others.flatMap(other => [other.x + other.width, other.x - width])]
  const down = [box.y, ...others.flatMap(other => [other.y + other.height, other.y - height])]
  const isFree = ({ x, y }: Point): boolean =>
    Math.min(x, y, page.width - x - width, page.height - y - height) > -rounding &&
    !others.some(other => areOverlapping({ x, y, width, height }, other))
  const distance = ({ x, y }: Point): number => Math.hypot(x - box.x, y - box.y)
  return across
    .flatMap(x => down.map(y => ({ x, y })))
    .filter(isFree)
    .toSorted((one, other) => distance(one) - distance(other))[0]
}

/** Returns the current position and size of a drawing, in mm. */
export function boxOf(drawing: GraphicObjectBase): FillBox {
  drawing.recalculate()
  const { x, y, extX: width, extY: height } = drawing
  return { x, y, width, height }
}

/** Returns the height that the text of a shape needs, in mm, or the height of another drawing. */
function neededHeight(drawing: GraphicObjectBase): number {
  if (!(drawing instanceof Shape) || !drawing.shownText) return drawing.extY
  const { height, isSideways } = getTextFrame(drawing)
  const free = isSideways ? 0 : height - drawing.shownText.measured.height
  return drawing.extY - Math.max(0, free)
}

/** Whether a drawing is in front of or behind a placeholder. */
export function coversPlaceholder({ drawings }: SlidePage, drawing: GraphicObjectBase): boolean {
  const box = boxOf(drawing)
  return drawings.some(other => other !== drawing && placeholderOf(other) && areOverlapping(box, boxOf(other)))
}

/**
 * Moves a drawing to the nearest free place on its page if it covers a placeholder. A text becomes only as high as it
 * must be. Without a free place, the drawing stays. Must be called within an undo step.
 */
export function moveOffPlaceholders(page: SlidePage, drawing: GraphicObjectBase): void {
  if (!coversPlaceholder(page, drawing)) return
  const height = neededHeight(drawing)
  const place = findFreePlace(
    { ...boxOf(drawing), height },
    page.drawings.filter(other => other !== drawing).map(boxOf),
    page.size,
  )
  if (place) writeFrame(drawing, { ...copyFrame(drawing), ...place, extY: height })
}
