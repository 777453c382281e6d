import { shapeFields, textTransformFields, transformFields } from '../objects/drawing-props'
import { hasFrame, memberSpace, type DrawingFrame, type MemberSpace } from '../objects/drawing-transform'
import type { GraphicObjectBase } from '../objects/graphic-object-base'

/** In mm, or radians. Less is what the calculation leaves over when something is dragged back to where it was. */
const rounding = 1e-7

/**
 * Gives a drawing the place and size that it is to be shown with in the space that it stands in. `space` is that of its group,
 * which may be about to change. What is the same already is not written.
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

/** What is no number is not written. */
const isSame = (before = 0, after: number): boolean => !Number.isFinite(after) || isSameLength(before, after)

/** A placeholder without a place of its own gets the one that it has from its layout, and can leave it then. */
export function ensureOwnFrame(drawing: GraphicObjectBase): void {
  const { xfrm } = drawing.props.spPr
  if (!hasFrame(xfrm)) shapeFields.xfrm.set(drawing, drawing.getFrame().copy().merge(xfrm))
}

type Lengths = { readonly [Name in 'offX' | 'offY' | 'extX' | 'extY']?: number | undefined }

/** Text with a place of its own keeps it in relation to its shape. */
function moveTextAlong(drawing: GraphicObjectBase, before: Lengths, after: Lengths): void {
  const text = drawing.props.txXfrm
  for (const [off, ext] of [
    ['offX', 'extX'],
    ['offY', 'extY'],
  ] as const) {
    const { [off]: from = 0, [ext]: oldLength = 0 } = before
    const { [off]: to = 0, [ext]: newLength = 0 } = after
    const factor = oldLength > 0 ? newLength / oldLength : 1
    const [place = 0, length = 0] = [text[off], text[ext]]
    const [newPlace, newTextLength] = [to + (place - from) * factor, length * factor]
    if (!isSame(place, newPlace)) textTransformFields[off].set(drawing, newPlace)
    if (!isSame(length, newTextLength)) textTransformFields[ext].set(drawing, newTextLength)
  }
}
