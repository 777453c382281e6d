import { c_oZylFill } from '../../base/constants/drawing-codes'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { normalizeAngle } from '../format/rotation'
import { CTransform2D } from '../format/transform'
import { DrawingBounds } from '../geometry/drawing-bounds'
import { copyDrawings } from '../objects/connector-ties'
import type { DrawingCopyOptions } from '../objects/copy-options'
import { getLock } from '../objects/drawing-locks'
import { drawingFields, shapeFields, transformFields } from '../objects/drawing-props'
import { type DrawingFrame, frameTransform } from '../objects/drawing-transform'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { Shape } from '../objects/shape'
import { getCompiledFill } from '../objects/shape-appearance'
import { applyTextXfrm } from '../objects/shape-copy'
import { addToGroup, CShapeGroup, removeFromGroup } from '../objects/shape-group'
import { outermostOf } from './command-protocol'
import type { GraphicObjectsController } from './controller'
import { getBoundsOfList } from './selection-bounds'
import { getOwnerDrawings } from './selection'
import { ensureOwnFrame, isSameLength, writeFrame } from './written-frame'

/** Placeholders belong to their page; tables and form controls stand by themselves. */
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

/** The selected drawings that can be grouped, from back to front. */
export function getGroupableDrawings(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  const selected = new Set(controller.selectedDrawings)
  return getOwnerDrawings(controller).filter(drawing => selected.has(drawing) && canGroup(drawing))
}

/** The selected groups that can be taken apart. */
export function getSelectedGroups({ selectedDrawings }: GraphicObjectsController): readonly CShapeGroup[] {
  return selectedDrawings
    .filter(drawing => drawing instanceof CShapeGroup)
    .filter(group => getLock(group, 'noUngrp') !== true)
}

/**
 * Puts drawings of a page into a new group, where they stay in place on the page. The caller takes them out of the page, and
 * puts the group there. Undefined for less than two.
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
 * Takes the members out of a group that stands on a page itself. Each keeps its place there, its size and its colours. The caller puts
 * them onto the page, and takes the group away. Part of a step.
 */
export function takeApart(group: CShapeGroup): readonly GraphicObjectBase[] {
  group.recalculate()
  const members = group.kind === 'smartArt' ? group.allDrawings : [...group.spTree]
  // While all are still inside: they show how large the group makes them.
  const frames = members.map(frameOnPage)
  for (const drawing of group.allDrawings) takeFillOfGroup(drawing)
  members.forEach((member, index) => {
    if (member.group) removeFromGroup(member.group, member)
    writeFrame(member, frames[index]!)
    leaveDiagram(member)
  })
  return members
}

/** Outside of its diagram, a shape is one like any other: its text stands in it again, and no data knows it. */
function leaveDiagram(drawing: GraphicObjectBase): void {
  if (drawing.props.modelId === undefined) return
  if (drawing instanceof Shape) applyTextXfrm(drawing)
  drawingFields.modelId.set(drawing, undefined)
}

/** What a drawing has from its group becomes its own, or that of its copy. */
function takeFillOfGroup(drawing: GraphicObjectBase, copy = drawing): void {
  const { fill } = drawing.props.spPr
  const shown = getCompiledFill(drawing)
  const isFromGroup = fill?.fill ? fill.type === c_oZylFill.FILL_TYPE_GROUP : drawing.kind === 'shape'
  if (shown && isFromGroup) shapeFields.fill.set(copy, shown)
}

/** Copies of members without their group: each stands where that is shown, and looks as it does there. Nobody knows them yet. */
export function copyMembers(
  members: readonly GraphicObjectBase[],
  options?: DrawingCopyOptions,
): readonly GraphicObjectBase[] {
  return runWithoutHistory(() => {
    const copies = copyDrawings(members, options)
    copies.forEach((copy, index) => {
      const member = members[index]!
      const held = withMembers(copy)
      withMembers(member).forEach((drawing, place) => takeFillOfGroup(drawing, held[place]))
      for (const drawing of held) leaveDiagram(drawing)
      writeFrame(copy, frameOnPage(member))
    })
    return copies
  })
}

/** The drawing itself; a group with all that stands in it. */
export function withMembers(drawing: GraphicObjectBase): readonly GraphicObjectBase[] {
  return drawing instanceof CShapeGroup ? [drawing, ...drawing.allDrawings] : [drawing]
}

/** Where a member of a group is shown, and how it is turned and mirrored there, with all groups around it. */
export function frameOnPage(member: GraphicObjectBase): DrawingFrame {
  const { extX, extY, transform } = member
  const [middleX, middleY] = [extX / 2, extY / 2]
  let { rot, flipH, flipV } = member
  for (let { group } = member; group; { group } = group) {
    // In a mirror, everything turns the other way.
    rot = group.rot + (group.flipH === group.flipV ? rot : -rot)
    flipH = flipH !== group.flipH
    flipV = flipV !== group.flipV
  }
  return {
    x: transform.mapX(middleX, middleY) - middleX,
    y: transform.mapY(middleX, middleY) - middleY,
    ...{ extX, extY, rot: normalizeAngle(rot), flipH, flipV },
  }
}

/**
 * Puts the box of a group, and those of all groups around it, around what is inside: something in there has been dragged. No
 * drawing leaves its place on the page.
 */
export function refitGroup(innermost: CShapeGroup): void {
  for (let group: CShapeGroup | undefined = innermost; group && !group.keepsFrame; { group } = group) {
    outermostOf(group).recalculate()
    refit(group)
  }
}

function refit(group: CShapeGroup): void {
  // In the group's own coordinates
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
  // The cells of a sheet tell how large the members are.
  group.drawingBase?.refreshFromTransform()
}
