import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { FillBox } from '../../common/graphics/renderer-base'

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

/** Returns the current position and size of a drawing, in mm. */
export function boxOf(drawing: GraphicObjectBase): FillBox {
  drawing.recalculate()
  const { x, y, extX: width, extY: height } = drawing
  return { x, y, width, height }
}

/** Returns the smallest box that contains all of these boxes. */
export function boxAround(boxes: readonly FillBox[]): FillBox {
  const x = Math.min(...boxes.map(box => box.x))
  const y = Math.min(...boxes.map(box => box.y))
  const right = Math.max(...boxes.map(box => box.x + box.width))
  const bottom = Math.max(...boxes.map(box => box.y + box.height))
  return { x, y, width: right - x, height: bottom - y }
}
