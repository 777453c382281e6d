import { normalizeAngle } from '../format/rotation'
import { CTransform2D } from '../format/transform'
import { shapeFields, textTransformFields, transformFields } from './drawing-props'
import { hasFrame } from './drawing-transform'
import type { GraphicObjectBase } from './graphic-object-base'
import { CShapeGroup, resizeChildren } from './shape/shape-group'

/** Size that the user gives a drawing, in mm. A relative width or height follows the page size. */
interface WantedSize {
  readonly width?: number | undefined
  readonly height?: number | undefined
  readonly isWidthRelative?: boolean
  readonly isHeightRelative?: boolean
}

/** Whether the user has set the width and the height of a drawing. */
export interface ResizedSides {
  readonly width: boolean
  readonly height: boolean
}

/** Sets the position and size of a drawing. Without `xfrm`, both become 0. */
export function setXfrmWithDefaults(drawing: GraphicObjectBase, xfrm?: Readonly<CTransform2D>): void {
  const next = xfrm?.copy() ?? new CTransform2D({ offX: 0, offY: 0, extX: 0, extY: 0 })
  if (drawing instanceof CShapeGroup) {
    next.chOffX ??= 0
    next.chOffY ??= 0
    next.chExtX ??= next.extX
    next.chExtY ??= next.extY
  }
  shapeFields.xfrm.set(drawing, next)
}

/**
 * Turns off automatic resizing after the user has set a size: the sides that were set don't follow the text. Unless
 * `skipRelativeSizes` is true, the size doesn't follow the page either.
 */
export function resetAutoFitOnResize(drawing: GraphicObjectBase, sides: ResizedSides, skipRelativeSizes = false): void {
  if (!skipRelativeSizes && !drawing.group) drawing.parent?.clearRelativeSize?.(true, true)
  drawing.resetAutoFit?.(sides)
}

/**
 * Sets the size of a drawing. For a group this resizes the members; the caller then fits the group's own frame around
 * them.
 */
export function applyImageSize(drawing: GraphicObjectBase, size: WantedSize): void {
  const { width, height, isWidthRelative = false, isHeightRelative = false } = size
  const { xfrm } = drawing.props.spPr
  // A placeholder without its own frame takes over the one inherited from its layout.
  if (!hasFrame(xfrm)) shapeFields.xfrm.set(drawing, drawing.getFrame().copy().merge(xfrm))
  const { extX = 0, extY = 0 } = drawing.props.spPr.xfrm
  const isWide = width !== undefined && !isWidthRelative
  const isHigh = height !== undefined && !isHeightRelative
  const clearsWidth = isWide || (isHeightRelative && !isWidthRelative)
  const clearsHeight = isHigh || (isWidthRelative && !isHeightRelative)
  if (!drawing.group && (clearsWidth || clearsHeight)) drawing.parent?.clearRelativeSize?.(clearsWidth, clearsHeight)
  resetAutoFitOnResize(drawing, { width: isWide, height: isHigh }, true)
  if (drawing instanceof CShapeGroup) {
    resizeChildren(drawing, isWide && extX !== 0 ? width / extX : 1, isHigh && extY !== 0 ? height / extY : 1)
  } else {
    if (isWide) transformFields.extX.set(drawing, width)
    if (isHigh) transformFields.extY.set(drawing, height)
  }
  drawing.drawingBase?.refreshFromTransform()
}

/**
 * Rotates a drawing. A shape in a SmartArt is moved to stay inside the frame of the SmartArt, and is not rotated if it
 * is too large for it. `isRelative` means that its bounds are relative to that frame.
 */
export function setRotation(drawing: GraphicObjectBase, angle: number, isRelative = false): void {
  const frame = smartArtAround(drawing)
  if (frame && Math.max(drawing.extX, drawing.extY) > Math.min(frame.extX, frame.extY)) return
  transformFields.rot.set(drawing, normalizeAngle(angle))
  if (!frame) return
  frame.recalculate()
  const { left, top, right, bottom } = drawing.bounds
  const [frameX, frameY] = isRelative ? [0, 0] : [frame.x + frame.posX, frame.y + frame.posY]
  moveBy(
    drawing,
    returnDistance(left - frameX, right - frameX, frame.extX),
    returnDistance(top - frameY, bottom - frameY, frame.extY),
  )
}

function smartArtAround(drawing: GraphicObjectBase): CShapeGroup | undefined {
  let { group } = drawing
  while (group && group.kind !== 'smartArt') ({ group } = group)
  return group
}

/**
 * Returns the distance by which a range must be moved to lie between 0 and `length`. A range longer than `length` still
 * extends beyond it.
 */
function returnDistance(start: number, end: number, length: number): number {
  return start < 0 ? -start : Math.min(0, length - end)
}

/** Moves a drawing by a distance on the page, in mm. */
function moveBy(drawing: GraphicObjectBase, x: number, y: number): void {
  const { cx, cy } = drawing.group?.getScaleCoefficients() ?? { cx: 1, cy: 1 }
  const distances = [
    ['offX', x / cx],
    ['offY', y / cy],
  ] as const
  for (const [name, distance] of distances) {
    if (distance === 0) continue
    for (const fields of [transformFields, textTransformFields]) {
      const before = fields[name].get(drawing)
      if (before !== undefined) fields[name].set(drawing, before + distance)
    }
  }
}
