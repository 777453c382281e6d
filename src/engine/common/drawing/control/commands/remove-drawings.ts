import { drawingFields } from '../../objects/drawing-props'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup, leavesOf, removeFromGroup } from '../../objects/shape/shape-group'
import { runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { refitGroup } from './grouping'
import { clearSelection, getSelectedUnits, isObjectProtected } from '../selection/selection'
import { selectionLevel } from '../text/text-target'

/**
 * Removes the selected drawings, members of a group, or part of a chart. Returns false if none is selected, if they are
 * protected, or if their lock isn't granted immediately.
 */
export function removeSelectedDrawings(controller: GraphicObjectsController): boolean {
  const { owner, activeGroup } = controller
  const drawings = [...getSelectedUnits(controller)]
  const { activeChart } = selectionLevel(controller)
  if (drawings.length === 0 || isObjectProtected(controller)) return false
  const members = drawings.flatMap(leavesOf)
  const slicers = members.filter(({ kind }) => kind === 'slicer')
  const remove = (): void => {
    if (activeChart?.innerSelection?.removeSelected()) return
    clearSelection(controller)
    if (activeGroup && !drawings.includes(activeGroup)) removeMembers(controller, activeGroup, drawings)
    else for (const drawing of drawings) if (drawing.kind !== 'slicer') removeDrawing(controller, drawing)
    // Slicers belong to the workbook, which removes them itself.
    if (slicers.length > 0) owner.removeSlicers?.(slicers)
  }
  return runSelectionCommand(controller, remove, { description: DrawingAction.Remove }) === true
}

/** Removes a drawing from its page. Part of a running undo step. */
export function removeDrawing({ owner }: GraphicObjectsController, drawing: GraphicObjectBase): void {
  owner.removeDrawing(drawing)
  drawingFields.deleted.set(drawing, true)
}

/** Removes members from their groups. Groups that become empty are removed as well. Part of a running undo step. */
export function removeMembers(
  controller: GraphicObjectsController,
  outermost: CShapeGroup,
  members: readonly GraphicObjectBase[],
): void {
  const groups = new Set<CShapeGroup>()
  const removeMember = (member: GraphicObjectBase): void => {
    let emptied = member
    let { group } = member
    while (group) {
      removeFromGroup(group, emptied)
      drawingFields.deleted.set(emptied, true)
      if (group.spTree.length > 0) break
      emptied = group
      groups.delete(group)
      ;({ group } = group)
    }
    if (group) groups.add(group)
  }
  const endWatch = outermost.watchMembers?.()
  for (const member of members) removeMember(member)
  // A diagram without boxes also loses its lines and arrows.
  endWatch?.()
  for (const group of [...groups]) if (group.spTree.length === 0) removeMember(group)
  if (outermost.spTree.length === 0) return removeDrawing(controller, outermost)
  for (const group of groups) if (!group.deleted) refitGroup(group)
  controller.owner.placed?.([outermost], 'resize')
}
