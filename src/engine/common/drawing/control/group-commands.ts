import { c_oZylFill } from '../../base/constants/drawing-codes'
import { normalizeAngle } from '../format/rotation'
import { drawingFields, shapeFields } from '../objects/drawing-props'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { getLock } from '../objects/drawing-locks'
import { getCompiledFill } from '../objects/shape-appearance'
import { CShapeGroup, removeFromGroup } from '../objects/shape-group'
import { runObjectsCommand } from './command-protocol'
import type { GraphicObjectsController } from './controller'
import { DrawingAction } from './drawing-actions'
import { buildGroup, getGroupableDrawings } from './grouping'
import { clearSelection, isObjectProtected, selectDrawing } from './selection'
import { writeFrame } from './written-frame'

/** The selected drawings become one, where the frontmost of them lies. Nothing happens with less than two that can be grouped. */
export function groupSelection(controller: GraphicObjectsController): void {
  const { owner } = controller
  const drawings = getGroupableDrawings(controller)
  const [first] = drawings
  if (!first || drawings.length < 2 || isObjectProtected(controller)) return
  const page = first.selectionPage
  const group = (): void => {
    clearSelection(controller)
    const places = drawings.map(drawing => owner.removeDrawing(drawing))
    const built = buildGroup(drawings)
    if (!built) return
    owner.insertDrawing(built, page, places.at(-1))
    selectDrawing(controller, built, page)
  }
  runObjectsCommand(controller, group, drawings, { description: DrawingAction.Group })
}

/** Those that can be taken apart. */
export function getSelectedGroups({ selectedDrawings }: GraphicObjectsController): readonly CShapeGroup[] {
  return selectedDrawings
    .filter(drawing => drawing instanceof CShapeGroup)
    .filter(group => getLock(group, 'noUngrp') !== true)
}

/** The selected groups are taken apart, and what stood in them is selected. Other drawings are not any more. */
export function ungroupSelection(controller: GraphicObjectsController): void {
  const { owner } = controller
  const groups = getSelectedGroups(controller)
  if (groups.length === 0 || isObjectProtected(controller)) return
  const ungroup = (): void => {
    clearSelection(controller)
    for (const group of groups) {
      const page = group.selectionPage
      const members = takeApart(group)
      const position = owner.removeDrawing(group)
      drawingFields.deleted.set(group, true)
      members.forEach((member, index) => {
        owner.insertDrawing(member, page, position < 0 ? undefined : position + index)
        selectDrawing(controller, member, page)
      })
    }
  }
  runObjectsCommand(controller, ungroup, groups, { description: DrawingAction.Ungroup })
}

/**
 * Takes the members out of a group that stands on a page itself. Each keeps its place there, its size and its colours. The caller puts
 * them onto the page, and takes the group away. Part of a step.
 */
export function takeApart(group: CShapeGroup): readonly GraphicObjectBase[] {
  group.recalculate()
  const members = [...group.spTree]
  // While all are still inside: they show how large the group makes them.
  const frames = members.map(member => frameOnPage(group, member))
  group.allDrawings.forEach(keepFill)
  members.forEach((member, index) => {
    removeFromGroup(group, member)
    writeFrame(member, frames[index]!)
  })
  return members
}

/** What a drawing has from its group becomes its own. */
function keepFill(drawing: GraphicObjectBase): void {
  const { fill } = drawing.props.spPr
  const shown = getCompiledFill(drawing)
  const isFromGroup = fill?.fill ? fill.type === c_oZylFill.FILL_TYPE_GROUP : drawing.kind === 'shape'
  if (shown && isFromGroup) shapeFields.fill.set(drawing, shown)
}

function frameOnPage(group: CShapeGroup, member: GraphicObjectBase): Parameters<typeof writeFrame>[1] {
  const { extX, extY, transform, flipH, flipV } = member
  const [middleX, middleY] = [extX / 2, extY / 2]
  // In a mirror, everything turns the other way.
  const rot = group.flipH === group.flipV ? member.rot : -member.rot
  return {
    x: transform.mapX(middleX, middleY) - middleX,
    y: transform.mapY(middleX, middleY) - middleY,
    extX,
    extY,
    rot: normalizeAngle(group.rot + rot),
    flipH: flipH !== group.flipH,
    flipV: flipV !== group.flipV,
  }
}
