import { shapeFields, textTransformFields, transformFields } from '../../objects/drawing-props'
import { hasFrame, memberSpace, type DrawingFrame, type MemberSpace } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'

/**
 * Largest difference, in mm or radians, that counts as a rounding error, for example when a drawing is dragged back to
 * its old place.
 */
const rounding = 1e-7

/**
 * Sets the displayed position and size of a drawing, relative to its group or page. `space` is the coordinate space of
 * the group, which may be about to change. Unchanged values are not written.
 */
export function writeFrame(
  drawing: GraphicObjectBase,
  { x, y, extX, extY, rot, flipH, flipV }: DrawingFrame,
  space: MemberSpace = memberSpace(drawing.group),
): void {
  ensureOwnFrame(drawing)
  const before = drawing.props.spPr.xfrm
  const { cx, cy } = space
  const lengths = {
    offX: x / cx + space.x,
    offY: y / cy + space.y,
    extX: extX / cx,
    extY: extY / cy,
  }
  for (const name of ['offX', 'offY', 'extX', 'extY'] as const) {
    if (!isSame(before[name], lengths[name])) transformFields[name].set(drawing, lengths[name])
  }
  if (!isSame(before.rot, rot)) transformFields.rot.set(drawing, rot)
  if ((before.flipH === true) !== flipH) transformFields.flipH.set(drawing, flipH)
  if ((before.flipV === true) !== flipV) transformFields.flipV.set(drawing, flipV)
  if (hasFrame(drawing.props.txXfrm)) moveTextAlong(drawing, before, lengths)
}

export const isSameLength = (one: number, other: number): boolean => Math.abs(one - other) <= rounding

/** Whether a value needs no change. True for invalid numbers, so that they are never written. */
const isSame = (before = 0, after: number): boolean => !Number.isFinite(after) || isSameLength(before, after)

/** Gives a placeholder its own position and size, copied from its layout, if it has none. It can then be moved. */
export function ensureOwnFrame(drawing: GraphicObjectBase): void {
  const { xfrm } = drawing.props.spPr
  if (!hasFrame(xfrm)) shapeFields.xfrm.set(drawing, drawing.getFrame().copy().merge(xfrm))
}

type Lengths = { readonly [Name in 'offX' | 'offY' | 'extX' | 'extY']?: number | undefined }

/** Moves and resizes a separately placed text together with its shape. */
function moveTextAlong(drawing: GraphicObjectBase, before: Lengths, after: Lengths): void {
  const text = drawing.props.txXfrm
  for (const [off, ext] of [
    ['offX', 'extX'],
    ['offY', 'extY'],
  ] as const) {
    const { [off]: from = 0, [ext]: oldLength = 0 } = before
    const { [off]: to = 0, [ext]: newLength = 0 } = after
    const factor = oldLength > 0 ? newLength / oldLength : 1
    const [offset = 0, length = 0] = [text[off], text[ext]]
    const [newOffset, newTextLength] = [to + (offset - from) * factor, length * factor]
    if (!isSame(offset, newOffset)) textTransformFields[off].set(drawing, newOffset)
    if (!isSame(length, newTextLength)) textTransformFields[ext].set(drawing, newTextLength)
  }
}
