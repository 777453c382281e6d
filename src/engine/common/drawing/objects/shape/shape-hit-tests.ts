import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { hitToAdj, type HandleHit } from '../../geometry/adjust-handles'
import { getHitContext, hitDistances, withOutlineDistance } from '../../geometry/hit-distances'
import { hitInBoundingRect, hitInBounds, isHidden } from '../drawing-hit-tests'
import type { GraphicObjectBase } from '../graphic-object-base'
import { Shape } from './shape'
import { penWidth } from './shape-appearance'

// Points are in mm on the page.

/** Whether a point is on the fill or picture of a drawing. A solid drawing is hit anywhere in its box. */
export function hitFillArea(drawing: GraphicObjectBase, x: number, y: number): boolean {
  const { invertTransform, brush, props, extX, extY } = drawing
  if (!invertTransform || !hitInBounds(drawing, x, y)) return false
  const [ownX, ownY] = [invertTransform.mapX(x, y), invertTransform.mapY(x, y)]
  const isInBox = ownX > 0 && ownX < extX && ownY > 0 && ownY < extY
  if (drawing.isSolid) return isInBox
  const { type = c_oZylFill.FILL_TYPE_NONE } = brush ?? {}
  const isFilled = type !== c_oZylFill.FILL_TYPE_NONE && type !== c_oZylFill.FILL_TYPE_NOFILL
  if (!isFilled && !props.blipFill) return false
  const outline = drawing.calculatedGeometry
  if (outline && outline.paths.length > 0) {
    const context = getHitContext()
    return context !== undefined && outline.hitInFill(context, ownX, ownY)
  }
  return isInBox && !(drawing instanceof Shape)
}

/**
 * Whether a point is on the line, within the hit distance or the line's own width. While strokes are erased, only the
 * width counts for freely drawn ones.
 */
export function hitOutline(drawing: GraphicObjectBase, x: number, y: number, { isErasing = false } = {}): boolean {
  const { invertTransform } = drawing
  if (!invertTransform || !hitInBounds(drawing, x, y)) return false
  const outline = drawing.calculatedGeometry
  if (!outline) return hitInBoundingRect(drawing, x, y)
  const width = penWidth(drawing)
  const isStroke = isErasing && outline.geometry.preset === undefined
  return withOutlineDistance(isStroke ? width : Math.max(hitDistances.outline, width), () =>
    outline.hitInStroke(invertTransform.mapX(x, y), invertTransform.mapY(x, y)),
  )
}

/** Adjustment handle of the shape's outline, or of the geometry to which its text is bent. */
export interface ShapeHandleHit extends HandleHit {
  readonly isOfText: boolean
}

/**
 * Returns the adjustment handle closer than `radius` to a point, or undefined. The caller has checked that the drawing
 * may be edited.
 */
export function hitAdjustHandle(
  drawing: GraphicObjectBase,
  x: number,
  y: number,
  radius: number,
): ShapeHandleHit | undefined {
  const { invertTransform, calculatedGeometry: outline } = drawing
  if (!invertTransform || isHidden(drawing)) return undefined
  const hit = outline && hitToAdj(outline, invertTransform.mapX(x, y), invertTransform.mapY(x, y), radius)
  if (hit) return { ...hit, isOfText: false }
  const { warp } = (drawing instanceof Shape && drawing.shownText) || {}
  const toText = warp?.transform.inverse()
  const textHit = warp && toText && hitToAdj(warp.outline, toText.mapX(x, y), toText.mapY(x, y), radius)
  return textHit && { ...textHit, isOfText: true }
}

/**
 * Returns the angle between the rotation handle and a point, as seen from the centre. In radians, positive if
 * clockwise.
 */
export function rotationAngleAt(drawing: GraphicObjectBase, x: number, y: number): number {
  const { transform, invertTransform, extX, extY, flipH, flipV } = drawing
  if (!invertTransform) return 0
  const at = (ownX: number, ownY: number) => [transform.mapX(ownX, ownY), transform.mapY(ownX, ownY)] as const
  const [middleX, middleY] = at(extX / 2, extY / 2)
  const [handleX, handleY] = at(extX / 2, -hitDistances.rotationHandle)
  const [toX, toY, fromX, fromY] = [x - middleX, y - middleY, handleX - middleX, handleY - middleY]
  const angle = Math.atan2(Math.abs(fromX * toY - fromY * toX), fromX * toX + fromY * toY)
  const isOnRight = invertTransform.mapX(x, y) > extX / 2
  return isOnRight === (flipH === flipV) ? angle : -angle
}
