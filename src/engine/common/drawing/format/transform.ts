import type { HistoryTarget } from '../../base/history/change'
import { recordedFields, type Place, type RecordedField } from '../../base/records/recorded-fields'
import { bool, double, record } from '../../base/records/records'

/** Where a drawing stands, in mm; a group also says which space its members are measured in. */
export class CTransform2D extends record(
  {
    offX: double,
    offY: double,
    extX: double,
    extY: double,
    chOffX: double,
    chOffY: double,
    chExtX: double,
    chExtY: double,
    flipH: bool,
    flipV: bool,
    /** Clockwise, in radians. */
    rot: double,
  },
  'flags',
) {}

/** A drawing brings up to date what depends on its transform. */
export interface TransformOwner extends HistoryTarget {
  updatePosition(): void
  updateExtents(): void
  updateChildOffset(): void
  updateChildExtents(): void
  updateFlip(): void
  updateRotation(): void
}

const position = (owner: TransformOwner): void => owner.updatePosition()
const extents = (owner: TransformOwner): void => owner.updateExtents()
const childOffset = (owner: TransformOwner): void => owner.updateChildOffset()
const childExtents = (owner: TransformOwner): void => owner.updateChildExtents()
const flip = (owner: TransformOwner): void => owner.updateFlip()
const rotation = (owner: TransformOwner): void => owner.updateRotation()

type TransformField = keyof typeof CTransform2D.rows

/**
 * The recorded setters of the transform that drawings hold at `place`, with their change numbers. Each change calls one
 * of the owner's updates, undo and redo included.
 */
export function createTransformFields<Target extends TransformOwner>(
  place: Place<Target, CTransform2D>,
  numbers: { readonly [Field in TransformField]: number },
): { readonly [Field in TransformField]: RecordedField<Target, CTransform2D[Field]> } {
  return recordedFields(CTransform2D, place, {
    offX: [numbers.offX, position],
    offY: [numbers.offY, position],
    extX: [numbers.extX, extents],
    extY: [numbers.extY, extents],
    chOffX: [numbers.chOffX, childOffset],
    chOffY: [numbers.chOffY, childOffset],
    chExtX: [numbers.chExtX, childExtents],
    chExtY: [numbers.chExtY, childExtents],
    flipH: [numbers.flipH, flip],
    flipV: [numbers.flipV, flip],
    rot: [numbers.rot, rotation],
  })
}
