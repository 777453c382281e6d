import { Matrix2D } from '../../../graphics/matrix-2d'
import { isNormalRotation } from '../../format/rotation'
import { transformFields } from '../../objects/drawing-props'
import type { MemberSpace } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape/shape-group'
import type { DrawingPlace } from '../connectors/connection-sites'
import type { CardDirection } from '../gestures/handle-directions'
import { writeFrame } from '../commands/written-frame'
import { copyFrame, setFrameTransform, type ChangingFrame } from './box-track'
import { CResizeTrack } from './resize'

/** Resizes a group together with its members. */
export class CGroupResizeTrack extends CResizeTrack {
  private readonly members: readonly MemberTrack[]

  constructor(group: CShapeGroup, direction: CardDirection) {
    super(group, direction)
    this.members = membersOf(group)
  }

  override get canTurnOver(): boolean {
    return false
  }

  protected override showParts(): void {
    const { before, frame, parts } = this
    const kx = before.extX > 0 ? frame.extX / before.extX : 1
    const ky = before.extY > 0 ? frame.extY / before.extY : 1
    for (const member of this.members) member.track(this, kx, ky)
    for (const { drawing, preview } of parts) {
      const { transform, extX, extY } = this.placeOf(drawing)
      preview.transform.copyFrom(transform)
      preview.change(extX, extY)
    }
  }

  override placeOf(drawing: GraphicObjectBase): DrawingPlace {
    const member = findMember(this.members, drawing)
    return member ? { ...member.frame, transform: member.transform } : super.placeOf(drawing)
  }

  override end(): void {
    if (!this.isMoved) return
    super.end()
    const { group, parent } = this.drawing
    const { cx, cy } = group?.getScaleCoefficients() ?? { cx: parent?.scaleFactor ?? 1, cy: parent?.scaleFactor ?? 1 }
    endMembers(this.drawing, this.members, { cx, cy, x: 0, y: 0 })
  }
}

interface Outer {
  readonly frame: ChangingFrame
  readonly transform: Readonly<Matrix2D>
}

/** Preview of a group member while the group is resized. */
class MemberTrack implements Outer {
  readonly drawing: GraphicObjectBase
  readonly frame: ChangingFrame
  readonly transform = new Matrix2D()
  readonly members: readonly MemberTrack[]
  private readonly width: number
  private readonly height: number
  /** Horizontal distance from the centre of the containing group to that of the member, in mm. */
  private readonly offsetX: number
  /** Vertical distance from the centre of the containing group to that of the member, in mm. */
  private readonly offsetY: number
  /** Whether the member is turned on its side, so that its width follows the height of the group. */
  private readonly isSwapped: boolean

  constructor(drawing: GraphicObjectBase, outer: GraphicObjectBase) {
    const { x, y, extX, extY, rot } = drawing
    this.drawing = drawing
    this.frame = copyFrame(drawing)
    this.width = extX
    this.height = extY
    this.offsetX = x + (extX - outer.extX) / 2
    this.offsetY = y + (extY - outer.extY) / 2
    this.isSwapped = !isNormalRotation(rot)
    this.members = membersOf(drawing)
  }

  track(outer: Outer, kx: number, ky: number): void {
    const { frame, isSwapped } = this
    const [wide, high] = isSwapped ? [ky, kx] : [kx, ky]
    frame.extX = this.width * wide
    frame.extY = this.height * high
    frame.x = this.offsetX * kx + (outer.frame.extX - frame.extX) / 2
    frame.y = this.offsetY * ky + (outer.frame.extY - frame.extY) / 2
    setFrameTransform(this.transform, frame).multiply(outer.transform)
    for (const member of this.members) member.track(this, wide, high)
  }
}

function membersOf(drawing: GraphicObjectBase): readonly MemberTrack[] {
  return drawing instanceof CShapeGroup ? drawing.spTree.map(member => new MemberTrack(member, drawing)) : []
}

function findMember(members: readonly MemberTrack[], drawing: GraphicObjectBase): MemberTrack | undefined {
  for (const member of members) {
    const found = member.drawing === drawing ? member : findMember(member.members, drawing)
    if (found) return found
  }
  return undefined
}

/**
 * Writes the new frames of all members, and sets the child coordinates of the group to its own size. `space` converts
 * the members' frames to these coordinates.
 */
function endMembers(group: GraphicObjectBase, members: readonly MemberTrack[], space: MemberSpace): void {
  const { extX = 0, extY = 0 } = group.props.spPr.xfrm
  const { chOffX, chOffY, chExtX, chExtY } = transformFields
  for (const [field, value] of [
    [chOffX, 0],
    [chOffY, 0],
    [chExtX, extX],
    [chExtY, extY],
  ] as const) {
    if (field.get(group) !== value) field.set(group, value)
  }
  for (const { drawing, frame, members: inner } of members) {
    writeFrame(drawing, frame, space)
    if (inner.length > 0) endMembers(drawing, inner, space)
  }
}
