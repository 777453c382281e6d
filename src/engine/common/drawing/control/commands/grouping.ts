import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { normalizeAngle } from '../../format/rotation'
import { CTransform2D } from '../../format/transform'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { copyDrawings } from '../../objects/shape/connector-ties'
import type { DrawingCopyOptions } from '../../objects/copy-options'
import { getLock } from '../../objects/drawing-locks'
import { drawingFields, shapeFields, transformFields } from '../../objects/drawing-props'
import { type DrawingFrame, frameTransform } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { Shape } from '../../objects/shape/shape'
import { getCompiledFill } from '../../objects/shape/shape-appearance'
import { applyTextXfrm } from '../../objects/shape/shape-copy'
import { addToGroup, CShapeGroup, removeFromGroup } from '../../objects/shape/shape-group'
import { outermostOf } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { getBoundsOfList } from '../selection/selection-bounds'
import { getOwnerDrawings } from '../selection/selection'
import { ensureOwnFrame, isSameLength, writeFrame } from './written-frame'

/**
 * Whether a drawing can be grouped. Placeholders, tables, form controls, members of groups and drawings that are locked
 * against grouping can't.
 */
function canGroup(drawing: GraphicObjectBase): boolean {
  const { kind, group, props } = drawing
  return (
    !group &&
    kind !== 'tableFrame' &&
    kind !== 'control' &&
    !props.nonVisual.nvPr.ph &&
    getLock(drawing, 'noGrp') !== true
  )
}

/** Returns the selected drawings that can be grouped, from back to front. */
export function getGroupableDrawings(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  const selected = new Set(controller.selectedDrawings)
  return getOwnerDrawings(controller).filter(drawing => selected.has(drawing) && canGroup(drawing))
}

/** Returns the selected groups that can be ungrouped. */
export function getSelectedGroups({ selectedDrawings }: GraphicObjectsController): readonly CShapeGroup[] {
  return selectedDrawings
    .filter(drawing => drawing instanceof CShapeGroup)
    .filter(group => getLock(group, 'noUngrp') !== true)
}

/**
 * Puts drawings of a page into a new group without moving them on the page. The caller must remove them from the page
 * before and add the group. Returns undefined if there are fewer than two.
 */
export function buildGroup(drawings: readonly GraphicObjectBase[]): CShapeGroup | undefined {
  for (const drawing of drawings) drawing.recalculate()
  const bounds = drawings.length > 1 ? getBoundsOfList(drawings) : undefined
  if (!bounds) return undefined
  const { left, top, w, h } = bounds.union
  const group = new CShapeGroup()
  const frame = { offX: left, offY: top, extX: w, extY: h }
  shapeFields.xfrm.set(group, new CTransform2D({ ...frame, chOffX: 0, chOffY: 0, chExtX: w, chExtY: h }))
  for (const drawing of drawings) {
    ensureOwnFrame(drawing)
    transformFields.offX.set(drawing, drawing.x - left)
    transformFields.offY.set(drawing, drawing.y - top)
    addToGroup(group, drawing)
  }
  drawingFields.deleted.set(group, false)
  return group
}

/**
 * Removes the members from a group that is directly on a page. They keep their positions on the page, their sizes and
 * colours. The caller must add them to the page and remove the group. Part of a running undo step.
 */
export function takeApart(group: CShapeGroup): readonly GraphicObjectBase[] {
  group.recalculate()
  const members = group.kind === 'smartArt' ? group.allDrawings : [...group.spTree]
  // Read while all members are still inside, because the group can scale them.
  const frames = members.map(frameOnPage)
  for (const drawing of group.allDrawings) copyFillOfGroup(drawing)
  members.forEach((member, index) => {
    if (member.group) removeFromGroup(member.group, member)
    writeFrame(member, frames[index]!)
    leaveDiagram(member)
  })
  return members
}

/**
 * Turns a shape from a diagram into an ordinary one: moves its separately placed text back inside the shape, and
 * removes its link to the diagram's data.
 */
function leaveDiagram(drawing: GraphicObjectBase): void {
  if (drawing.props.modelId === undefined) return
  if (drawing instanceof Shape) applyTextXfrm(drawing)
  drawingFields.modelId.set(drawing, undefined)
}

/** Sets the fill that a drawing gets from its group as the drawing's own fill, or as that of `copy`. */
function copyFillOfGroup(drawing: GraphicObjectBase, copy = drawing): void {
  const { fill } = drawing.props.spPr
  const shown = getCompiledFill(drawing)
  const isFromGroup = fill?.fill ? fill.type === c_oZylFill.FILL_TYPE_GROUP : drawing.kind === 'shape'
  if (shown && isFromGroup) shapeFields.fill.set(copy, shown)
}

/**
 * Copies members without their group. The copies have the positions and appearance that the members have on the page,
 * and are not added to it.
 */
export function copyMembers(
  members: readonly GraphicObjectBase[],
  options?: DrawingCopyOptions,
): readonly GraphicObjectBase[] {
  return runWithoutHistory(() => {
    const copies = copyDrawings(members, options)
    copies.forEach((copy, index) => {
      const member = members[index]!
      const copiedDrawings = withMembers(copy)
      withMembers(member).forEach((drawing, position) => copyFillOfGroup(drawing, copiedDrawings[position]))
      for (const drawing of copiedDrawings) leaveDiagram(drawing)
      writeFrame(copy, frameOnPage(member))
    })
    return copies
  })
}

/** Returns the drawing, followed by all members if it is a group. */
export function withMembers(drawing: GraphicObjectBase): readonly GraphicObjectBase[] {
  return drawing instanceof CShapeGroup ? [drawing, ...drawing.allDrawings] : [drawing]
}

/** Returns position, size, rotation and flips of a drawing on the page, including those of all groups around it. */
export function frameOnPage(member: GraphicObjectBase): DrawingFrame {
  const { extX, extY, transform } = member
  const [middleX, middleY] = [extX / 2, extY / 2]
  let { rot, flipH, flipV } = member
  for (let { group } = member; group; { group } = group) {
    // A flip reverses the direction of rotation.
    rot = group.rot + (group.flipH === group.flipV ? rot : -rot)
    flipH = flipH !== group.flipH
    flipV = flipV !== group.flipV
  }
  return {
    x: transform.mapX(middleX, middleY) - middleX,
    y: transform.mapY(middleX, middleY) - middleY,
    extX,
    extY,
    rot: normalizeAngle(rot),
    flipH,
    flipV,
  }
}

/**
 * Adapts the boxes of a group and of all groups around it to their members, after these have changed. Drawings keep
 * their positions on the page.
 */
export function refitGroup(innermost: CShapeGroup): void {
  for (let group: CShapeGroup | undefined = innermost; group && !group.keepsFrame; { group } = group) {
    outermostOf(group).recalculate()
    refit(group)
  }
}

function refit(group: CShapeGroup): void {
  // These bounds are in the group's own coordinates.
  const [first, ...others] = group.spTree.map(member =>
    new DrawingBounds(0, 0, member.extX, member.extY).transform(frameTransform(member)),
  )
  if (!first) return
  const { left, top, right, bottom, w, h } = others.reduce((union, bounds) => union.add(bounds), first)
  const { extX, extY, rot, flipH, flipV } = group
  if (isSameLength(left, 0) && isSameLength(top, 0) && isSameLength(right, extX) && isSameLength(bottom, extY)) return
  const { cx, cy } = group.getScaleCoefficients()
  const { chOffX = 0, chOffY = 0 } = group.getFrame()
  const toOuter = frameTransform(group)
  const [middleX, middleY] = [(left + right) / 2, (top + bottom) / 2]
  const x = toOuter.mapX(middleX, middleY) - w / 2
  const y = toOuter.mapY(middleX, middleY) - h / 2
  writeFrame(group, { x, y, extX: w, extY: h, rot, flipH, flipV })
  transformFields.chOffX.set(group, chOffX + left / cx)
  transformFields.chOffY.set(group, chOffY + top / cy)
  transformFields.chExtX.set(group, w / cx)
  transformFields.chExtY.set(group, h / cy)
  // On a sheet, the group's size comes from the cells of its anchor, so these must match the new box.
  group.drawingBase?.refreshFromTransform()
}
