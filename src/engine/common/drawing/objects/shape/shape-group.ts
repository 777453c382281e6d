import type { CParagraph } from '../../../../word/text/paragraph/paragraph'
import type { BinaryStreamReader } from '../../../base/binary-stream-reader'
import { insertAt, RecordedList } from '../../../base/history/content-change'
import { registerObjectClass } from '../../../base/history/zyl-dfh'
import type { MemoryStream } from '../../../base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../../base/object-registry'
import { reference } from '../../../base/records/records'
import type { RendererBase } from '../../../graphics/renderer-base'
import { isNormalRotation } from '../../format/rotation'
import type { CTransform2D } from '../../format/transform'
import type { DrawingBounds } from '../../geometry/drawing-bounds'
import { copyDrawings } from './connector-ties'
import { copyDrawingProps, type DrawingCopyOptions } from '../copy-options'
import { DrawingObjectDFH } from '../drawing-object-dfh'
import { deepestNesting, drawingFields, transformFields } from '../drawing-props'
import { drawingRules } from '../drawing-rules'
import { Stale, StaleAfter } from '../drawing-staleness'
import { defaultFrame, hasGroupFrame, updateTransform } from '../drawing-transform'
import { GraphicObjectBase, type DrawingKind } from '../graphic-object-base'
import { GroupSelection } from '../group-walks'

interface ScaleCoefficients {
  readonly cx: number
  readonly cy: number
}

/**
 * Group of drawings that are moved, rotated and resized together. The positions of members are in coordinates of the
 * group, which its transform record defines.
 */
export class CShapeGroup extends GraphicObjectBase {
  get kind(): DrawingKind {
    return 'group'
  }

  get classNumber(): number {
    return DrawingObjectDFH.Group
  }

  /** Members from back to front. Use `addToGroup` and `removeFromGroup` to change them. */
  readonly spTree: GraphicObjectBase[] = []
  /** Selection inside the group while its members are edited. */
  readonly selection = new GroupSelection()
  private scale: ScaleCoefficients | undefined = undefined
  /** Whether the group is on a sheet. */
  private isPlaced = false

  /** Whether the frames of this group and of the groups around it stay unchanged when members change. */
  get keepsFrame(): boolean {
    return false
  }

  /** All drawings in this group and in nested groups, from back to front. */
  get allDrawings(): readonly GraphicObjectBase[] {
    return this.spTree.flatMap(leavesOf)
  }

  override getFrame(): Readonly<CTransform2D> {
    const { xfrm } = this.props.spPr
    return hasGroupFrame(xfrm) ? xfrm : defaultFrame
  }

  /** Returns the factors by which members are enlarged compared to their stored size. */
  getScaleCoefficients(): ScaleCoefficients {
    return (this.scale ??= this.calculateScale())
  }

  private calculateScale(): ScaleCoefficients {
    const { drawingBase, group, parent } = this
    const { extX = 0, extY = 0, chExtX = 0, chExtY = 0, rot = 0 } = this.getFrame()
    let [width, height] = [extX, extY]
    // On a sheet, the cells determine the size of the group.
    if (drawingBase && !group && hasGroupFrame(this.props.spPr.xfrm)) {
      const { width: across, height: down } = drawingBase
      // The cells of a sheet that isn't displayed have not been measured.
      if (across > 0 || down > 0) [width, height] = isNormalRotation(rot) ? [across, down] : [down, across]
    }
    const outer = group?.getScaleCoefficients()
    const factor = group ? 1 : (parent?.scaleFactor ?? 1)
    return {
      cx: (chExtX > 0 ? width / chExtX : 1) * (outer?.cx ?? factor),
      cy: (chExtY > 0 ? height / chExtY : 1) * (outer?.cy ?? factor),
    }
  }

  override markStale(stale: number): void {
    // Recalculating the bounds also recalculates the members.
    super.markStale(stale | Stale.Bounds)
    this.scale = undefined
    for (const member of this.spTree) member.markStale(stale)
  }

  /** Called when a member has changed, also in a nested group. */
  onMemberChanged(stale: number): void {
    this.staleParts |= Stale.Bounds
    this.previewImage = undefined
    const { group } = this
    if (group) group.onMemberChanged(stale)
    else this.announce()
  }

  override recalculate(): void {
    const { recalculateGroup } = drawingRules
    if (recalculateGroup && this.staleParts !== 0) recalculateGroup(this, () => super.recalculate())
    else super.recalculate()
  }

  /**
   * Also recalculates the size, because the cells of a sheet give a group another size when it is turned on its side.
   */
  override updateRotation(): void {
    super.updateRotation()
    if (this.drawingBase) this.invalidate(StaleAfter.Extents)
  }

  override updateChildOffset(): void {
    this.invalidate(StaleAfter.Position)
  }

  override updateChildExtents(): void {
    this.invalidate(StaleAfter.Extents)
  }

  /** Updates the bounding box, which surrounds all members and the group's own frame. */
  protected override recalculateBounds(): void {
    super.recalculateBounds()
    const bounds = this.bounds.copy()
    for (const member of this.spTree) {
      member.recalculate()
      if (!member.deleted) bounds.add(member.bounds)
    }
    this.bounds = bounds
  }

  override get boundsWithText(): Readonly<DrawingBounds> {
    const members = this.spTree.filter(({ deleted }) => !deleted)
    return members.reduce((all, { boundsWithText }) => all.add(boundsWithText), this.bounds.copy())
  }

  override updateTransformMatrix(): void {
    updateTransform(this)
    for (const member of this.spTree) member.updateTransformMatrix()
    this.updateBounds()
  }

  override onPlaced(isThere: boolean): void {
    this.isPlaced = isThere
    for (const member of this.spTree) member.onPlaced?.(isThere)
  }

  override onPasted(isFromHere: boolean): void {
    // The list is copied because some members leave the group during the call.
    for (const member of [...this.spTree]) member.onPasted?.(isFromHere)
  }

  /** Called when members have been added to the group or removed from it. */
  onMembersMoved(members: readonly GraphicObjectBase[], isThere: boolean): void {
    if (this.isPlaced) for (const member of members) member.onPlaced?.(isThere)
  }

  /** Whether a member is waiting for a picture, which then becomes its fill. Diagrams have such members. */
  isPicturePlace(member: GraphicObjectBase): boolean {
    return this.group?.isPicturePlace(member) ?? false
  }

  override watchMembers(): (() => void) | undefined {
    const ends = this.spTree.flatMap(member => member.watchMembers?.() ?? [])
    return ends.length > 0 ? () => ends.forEach(end => end()) : undefined
  }

  override onThemeFontsChanged(): void {
    for (const member of this.spTree) member.onThemeFontsChanged?.()
  }

  override getParagraphs(): readonly CParagraph[] {
    return this.spTree.flatMap(member => member.getParagraphs?.() ?? [])
  }

  override draw(renderer: RendererBase): void {
    for (const member of this.spTree) if (!member.deleted) member.draw(renderer)
  }

  copy(options: DrawingCopyOptions = {}): CShapeGroup {
    return this.copyInto(new CShapeGroup(), options)
  }

  /** Copies this group with all members to a new group. Connectors between members are tied to the copies. */
  copyInto<Group extends CShapeGroup>(target: Group, options: DrawingCopyOptions = {}): Group {
    copyDrawingProps(this, target, options)
    for (const copy of copyDrawings(this.spTree, options)) {
      target.spTree.push(copy)
      drawingFields.group.put(copy, target)
    }
    return target
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    objectRegistry.writeReferences(stream, this.spTree)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    for (const member of objectRegistry.readReferences(stream)) {
      if (isDrawing(member) && canHold(this, member)) this.spTree.push(member)
    }
  }
}

registerObjectClass(DrawingObjectDFH.Group, id => new CShapeGroup(id))

const isDrawing = (object: RegisteredObject): object is GraphicObjectBase => object instanceof GraphicObjectBase

const members = new RecordedList<CShapeGroup, GraphicObjectBase>({
  addType: DrawingObjectDFH.Members,
  removeType: DrawingObjectDFH.MembersRemoved,
  isTarget: object => object instanceof CShapeGroup,
  form: reference(isDrawing),
  items: group => group.spTree,
  insert(group, position, drawings) {
    insertAt(group.spTree, position, drawings)
    group.onMembersMoved(drawings, true)
  },
  remove: (group, position, count) => group.onMembersMoved(group.spTree.splice(position, count), false),
  accepts: canHold,
  after: group => group.onMemberChanged(StaleAfter.Fill),
})

/** Returns the depth of nested groups in a drawing, including the drawing itself. */
function nestingOf(drawing: GraphicObjectBase): number {
  return drawing instanceof CShapeGroup ? 1 + Math.max(0, ...drawing.spTree.map(nestingOf)) : 0
}

/** Whether a drawing can be added to a group, which must not end up inside itself or be nested too deeply. */
function canHold(group: CShapeGroup, drawing: GraphicObjectBase): boolean {
  let depth = nestingOf(drawing)
  for (let outer: CShapeGroup | undefined = group; outer; outer = outer.group) {
    depth++
    if (outer === drawing || depth > deepestNesting) return false
  }
  return !(drawing instanceof CShapeGroup) || !holds(drawing, group)
}

function holds(group: CShapeGroup, drawing: GraphicObjectBase): boolean {
  return group.spTree.some(member => member === drawing || (member instanceof CShapeGroup && holds(member, drawing)))
}

/**
 * Adds a drawing that isn't in a group yet, in front of all members or at `position`. Returns false if it can't be
 * added.
 */
export function addToGroup(group: CShapeGroup, drawing: GraphicObjectBase, position = group.spTree.length): boolean {
  if (drawing.group || !canHold(group, drawing)) return false
  members.insert(group, position, [drawing])
  drawingFields.group.set(drawing, group)
  return true
}

/** Removes a drawing from its group. Its stored frame remains in the coordinates of the group. */
export function removeFromGroup(group: CShapeGroup, drawing: GraphicObjectBase): void {
  const position = group.spTree.indexOf(drawing)
  if (position < 0) return
  members.remove(group, position)
  drawingFields.group.set(drawing, undefined)
}

/**
 * Resizes the members of a group by the factors `fx` and `fy`. For members that are turned on their side, `fx` applies
 * to the height and `fy` to the width.
 */
export function resizeChildren(group: CShapeGroup, fx: number, fy: number): void {
  const { chOffX = 0, chOffY = 0 } = group.getFrame()
  for (const member of group.spTree) {
    const { offX = 0, offY = 0, extX = 0, extY = 0, rot = 0 } = member.getFrame()
    const [wide, high] = isNormalRotation(rot) ? [extX * fx, extY * fy] : [extX * fy, extY * fx]
    transformFields.offX.set(member, chOffX + (offX + extX / 2 - chOffX) * fx - wide / 2)
    transformFields.offY.set(member, chOffY + (offY + extY / 2 - chOffY) * fy - high / 2)
    transformFields.extX.set(member, wide)
    transformFields.extY.set(member, high)
  }
}

/** Returns all drawings in a group and in nested groups, or the drawing itself if it isn't a group. */
export const leavesOf = (drawing: GraphicObjectBase): readonly GraphicObjectBase[] =>
  drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing]
