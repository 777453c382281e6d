import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { insertAt, RecordedList } from '../../base/history/content-change'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { MemoryStream } from '../../base/memory-stream'
import { objectRegistry, type RegisteredObject } from '../../base/object-registry'
import { reference } from '../../base/records/records'
import type { RendererBase } from '../../graphics/renderer-base'
import { isNormalRotation } from '../format/rotation'
import type { CTransform2D } from '../format/transform'
import { copyDrawings } from './connector-ties'
import { copyDrawingProps, type DrawingCopyOptions } from './copy-options'
import { DrawingObjectDFH } from './drawing-object-dfh'
import { deepestNesting, drawingFields, transformFields } from './drawing-props'
import { drawingRules } from './drawing-rules'
import { Stale, StaleAfter } from './drawing-staleness'
import { defaultFrame, hasGroupFrame, updateTransform } from './drawing-transform'
import { GraphicObjectBase, type DrawingKind } from './graphic-object-base'
import { GroupSelection } from './group-walks'

interface ScaleCoefficients {
  readonly cx: number
  readonly cy: number
}

/**
 * Drawings that are placed, turned and sized as one. They are measured in the group's own space, which its transform record
 * tells.
 */
export class CShapeGroup extends GraphicObjectBase {
  get kind(): DrawingKind {
    return 'group'
  }

  get classNumber(): number {
    return DrawingObjectDFH.Group
  }

  /** From back to front. `addToGroup` and `removeFromGroup` change it. */
  readonly spTree: GraphicObjectBase[] = []
  /** What is selected inside while the group is entered. */
  readonly selection = new GroupSelection()
  private scale: ScaleCoefficients | undefined = undefined
  /** It stands on a sheet. */
  private isPlaced = false

  /** Its frame, and those around it, stay whatever happens to its members. */
  get keepsFrame(): boolean {
    return false
  }

  /** What stands in the group and in the groups inside, from back to front. */
  get allDrawings(): readonly GraphicObjectBase[] {
    return this.spTree.flatMap(member => (member instanceof CShapeGroup ? member.allDrawings : [member]))
  }

  override getFrame(): Readonly<CTransform2D> {
    const { xfrm } = this.props.spPr
    return hasGroupFrame(xfrm) ? xfrm : defaultFrame
  }

  /** By how much members are larger than they say. */
  getScaleCoefficients(): ScaleCoefficients {
    return (this.scale ??= this.calculateScale())
  }

  private calculateScale(): ScaleCoefficients {
    const { drawingBase, group, parent } = this
    const { extX = 0, extY = 0, chExtX = 0, chExtY = 0, rot = 0 } = this.getFrame()
    let [width, height] = [extX, extY]
    // The cells of a sheet measure the group as it stands there.
    if (drawingBase && !group && hasGroupFrame(this.props.spPr.xfrm)) {
      const { width: across, height: down } = drawingBase
      // Nobody has measured the cells of a sheet that is not shown.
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
    // Members are recalculated with the bounds around them.
    super.markStale(stale | Stale.Bounds)
    this.scale = undefined
    for (const member of this.spTree) member.markStale(stale)
  }

  /** Something inside has changed. */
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

  /** The cells give a group that lies on its side another size, and so its members. */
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

  /** Around all members, and the group's own frame. */
  protected override recalculateBounds(): void {
    super.recalculateBounds()
    const bounds = this.bounds.copy()
    for (const member of this.spTree) {
      member.recalculate()
      if (!member.deleted) bounds.add(member.bounds)
    }
    this.bounds = bounds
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
    // Some leave the group.
    for (const member of [...this.spTree]) member.onPasted?.(isFromHere)
  }

  /** Members have come into the group, or left it. */
  onMembersMoved(members: readonly GraphicObjectBase[], isThere: boolean): void {
    if (this.isPlaced) for (const member of members) member.onPlaced?.(isThere)
  }

  /** The member waits for a picture, which its fill then shows: diagrams have such places. */
  isPicturePlace(member: GraphicObjectBase): boolean {
    return this.group?.isPicturePlace(member) ?? false
  }

  override watchMembers(): (() => void) | undefined {
    const ends = this.spTree.flatMap(member => member.watchMembers?.() ?? [])
    return ends.length > 0 ? () => ends.forEach(end => end()) : undefined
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

  /** Fills a new group with copies of all members. Connectors between them are tied to the copies. */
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

/** How many groups stand in each other, the drawing itself included. */
function nestingOf(drawing: GraphicObjectBase): number {
  return drawing instanceof CShapeGroup ? 1 + Math.max(0, ...drawing.spTree.map(nestingOf)) : 0
}

/** A group never holds itself, not even deep inside. */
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

/** Puts a drawing that is in no group into one, in front of all others or at `position`. False when it can't go there. */
export function addToGroup(group: CShapeGroup, drawing: GraphicObjectBase, position = group.spTree.length): boolean {
  if (drawing.group || !canHold(group, drawing)) return false
  members.insert(group, position, [drawing])
  drawingFields.group.set(drawing, group)
  return true
}

/** The drawing keeps its place in the group's space: `normalize` it before. */
export function removeFromGroup(group: CShapeGroup, drawing: GraphicObjectBase): void {
  const position = group.spTree.indexOf(drawing)
  if (position < 0) return
  members.remove(group, position)
  drawingFields.group.set(drawing, undefined)
}

/** Stretches the members over the group's space. Those that lie on their side grow in width when that grows in height. */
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
