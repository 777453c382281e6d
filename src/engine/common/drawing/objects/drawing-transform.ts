import { Matrix2D } from '../../graphics/matrix-2d'
import type { RecordedField } from '../../base/records/recorded-fields'
import { CTransform2D } from '../format/transform'
import { CalculatedGeometry } from '../geometry/calculated-geometry'
import { DrawingBounds } from '../geometry/drawing-bounds'
import { movementTolerance } from '../geometry/hit-distances'
import { textTransformFields, transformFields } from './drawing-props'
import { Stale } from './drawing-staleness'
import type { GraphicObjectBase } from './graphic-object-base'
import type { CShapeGroup } from './shape/shape-group'

/** Frame of a drawing before rotation, in mm and radians, in the coordinates of its group or page. */
export interface DrawingFrame {
  readonly x: number
  readonly y: number
  readonly extX: number
  readonly extY: number
  readonly rot: number
  readonly flipH: boolean
  readonly flipV: boolean
}

/**
 * Returns the transform from the drawing to the coordinates of its frame: it is flipped, then rotated clockwise about
 * its centre, then moved.
 */
export function frameTransform({ x, y, extX, extY, rot, flipH, flipV }: DrawingFrame): Matrix2D {
  const matrix = new Matrix2D().translate(-extX / 2, -extY / 2)
  if (flipH) matrix.scale(-1, 1)
  if (flipV) matrix.scale(1, -1)
  if (rot !== 0) matrix.rotate(rot)
  return matrix.translate(x + extX / 2, y + extY / 2)
}

const areFinite = (...values: readonly unknown[]): boolean => values.every(value => Number.isFinite(value))

/** Whether position and size are set. */
export function hasFrame({ offX, offY, extX, extY }: Readonly<CTransform2D>): boolean {
  return areFinite(offX, offY, extX, extY)
}

/** Whether position and size of a group are set, and also the coordinates of its members. */
export function hasGroupFrame(xfrm: Readonly<CTransform2D>): boolean {
  return hasFrame(xfrm) && areFinite(xfrm.chOffX, xfrm.chOffY, xfrm.chExtX, xfrm.chExtY)
}

/** Frame of drawings without a position and size. */
export const defaultFrame = new CTransform2D({
  offX: 0,
  offY: 0,
  extX: 5,
  extY: 5,
  chOffX: 0,
  chOffY: 0,
  chExtX: 5,
  chExtY: 5,
}).share()

/** Coordinates of the members of a group: their scale and origin. */
export interface MemberSpace {
  readonly cx: number
  readonly cy: number
  readonly x: number
  readonly y: number
}

const noGroup: MemberSpace = { cx: 1, cy: 1, x: 0, y: 0 }

/** Returns the member coordinates of a group. Outside groups, coordinates are not changed. */
export function memberSpace(group: CShapeGroup | undefined): MemberSpace {
  if (!group) return noGroup
  const { chOffX: x = 0, chOffY: y = 0 } = group.getFrame()
  return { ...group.getScaleCoefficients(), x, y }
}

export function recalculateTransform(drawing: GraphicObjectBase): void {
  const { group } = drawing
  // A member can be needed before its group has been recalculated.
  if (group && group.staleParts & Stale.Transform) recalculateTransform(group)
  const { offX = 0, offY = 0, extX = 0, extY = 0, rot = 0, flipH, flipV } = drawing.getFrame()
  const { cx, cy, x, y } = memberSpace(group)
  drawing.x = cx * (offX - x)
  drawing.y = cy * (offY - y)
  drawing.extX = cx * extX
  drawing.extY = cy * extY
  drawing.rot = Number.isFinite(rot) ? rot : 0
  drawing.flipH = flipH === true
  drawing.flipV = flipV === true
  updateTransform(drawing)
  drawing.staleParts &= ~Stale.Transform
}

/** Updates the transform after the parent or the group may have moved. The frame itself is unchanged. */
export function updateTransform(drawing: GraphicObjectBase): void {
  const { group, posX, posY } = drawing
  const frame = frameTransform(drawing)
  if (group) {
    const { localTransform, transform } = group
    const local = frame.copy().multiply(localTransform)
    drawing.setTransform(local, transform === localTransform ? local : frame.multiply(transform))
    return
  }
  const container = drawing.parent?.drawingTransform
  if (posX === 0 && posY === 0 && !container) {
    drawing.setTransform(frame, frame)
    return
  }
  const placed = frame.copy().translate(posX, posY)
  drawing.setTransform(frame, container ? placed.multiply(container) : placed)
}

/**
 * Updates the bounding box, which also contains parts of the outline outside the frame, such as the tip of a callout.
 */
export function recalculateBounds(drawing: GraphicObjectBase): void {
  const { extX, extY, transform } = drawing
  const geometry = drawing.getGeometry()
  const outline = geometry && new CalculatedGeometry(geometry, extX, extY).getBounds()
  const bounds = new DrawingBounds(0, 0, extX, extY)
  drawing.bounds = (outline ? bounds.add(outline) : bounds).transform(transform)
}

/** Returns the lines to which other dragged drawings snap: the edges and the centre of this one, in mm on the page. */
export function getSnapLines({ bounds }: GraphicObjectBase): {
  readonly x: readonly number[]
  readonly y: readonly number[]
} {
  const { left, top, right, bottom } = bounds
  return { x: [left, (left + right) / 2, right], y: [top, (top + bottom) / 2, bottom] }
}

/**
 * Converts the frame of a group member from the member coordinates to the size that it has on the page. Does nothing
 * outside groups.
 */
export function normalize(drawing: GraphicObjectBase): void {
  const { group } = drawing
  if (!group) return
  const { cx, cy, x, y } = memberSpace(group)
  const { spPr, txXfrm } = drawing.props
  const { offX = 0, offY = 0, extX = 0, extY = 0 } = spPr.xfrm
  write(drawing, transformFields, { offX: cx * (offX - x), offY: cy * (offY - y), extX: cx * extX, extY: cy * extY })
  if (!hasFrame(txXfrm)) return
  const text = { offX: cx * (txXfrm.offX ?? 0), offY: cy * (txXfrm.offY ?? 0) }
  write(drawing, textTransformFields, { ...text, extX: cx * (txXfrm.extX ?? 0), extY: cy * (txXfrm.extY ?? 0) })
}

type FrameField = 'offX' | 'offY' | 'extX' | 'extY'

function write(
  drawing: GraphicObjectBase,
  fields: { readonly [Name in FrameField]: RecordedField<GraphicObjectBase, number | undefined> },
  frame: { readonly [Name in FrameField]: number },
): void {
  for (const name of ['offX', 'offY', 'extX', 'extY'] as const) {
    const now = fields[name].get(drawing)
    if (now === undefined || Math.abs(now - frame[name]) > movementTolerance) fields[name].set(drawing, frame[name])
  }
}
