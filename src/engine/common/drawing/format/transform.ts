import type { HistoryTarget } from '../../base/history/change'
import { recordedFields, type Accessor, type RecordedField } from '../../base/records/recorded-fields'
import { bool, double, record } from '../../base/records/records'

/**
 * Position, size, flip and rotation of a drawing. Lengths are in mm. In a group, the `ch` fields define the coordinate
 * system of its members.
 */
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
    /** Clockwise rotation in radians. */
    rot: double,
  },
  'flags',
) {}

/** Drawing with a transform. Each method updates everything that depends on one part of the transform. */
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
 * Creates setters for the transform that `accessor` reads and writes. They record changes in the history under the
 * given change numbers. Each change, including undo and redo, calls one of the owner's update methods.
 */
export function createTransformFields<Target extends TransformOwner>(
  accessor: Accessor<Target, CTransform2D>,
  numbers: { readonly [Field in TransformField]: number },
): { readonly [Field in TransformField]: RecordedField<Target, CTransform2D[Field]> } {
  return recordedFields(CTransform2D, accessor, {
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
