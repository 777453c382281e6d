/*
 * Groups and ungroups the selection, each as one command that can be undone. Both functions choose
 * their drawings and check protection first, and change the page only inside the callback given to
 * runObjectsCommand(). There they clear the selection, swap drawings on the page and select the
 * result.
 */
import { drawingFields } from '../../objects/drawing-props'
import { runObjectsCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { buildGroup, getGroupableDrawings, getSelectedGroups, takeApart } from './grouping'
import { clearSelection, isObjectProtected, selectDrawing } from '../selection/selection'

/**
 * Combines the selected drawings into a group, which takes the place of the frontmost one. Does nothing if fewer than
 * two can be grouped.
 */
export function groupSelection(controller: GraphicObjectsController): void {
  const { owner } = controller
  const drawings = getGroupableDrawings(controller)
  const [first] = drawings
  if (!first || drawings.length < 2 || isObjectProtected(controller)) return
  const page = first.selectionPage
  const group = (): void => {
    clearSelection(controller)
    // The drawings run from back to front, so the last position is that of the frontmost one,
    // counted after those behind it are gone. With drawings at 1 and 3, it is 2, which puts the
    // group directly above the drawing that was between them.
    const positions = drawings.map(drawing => owner.removeDrawing(drawing))
    const built = buildGroup(drawings)
    if (!built) return
    owner.insertDrawing(built, page, positions.at(-1))
    selectDrawing(controller, built, page)
  }
  runObjectsCommand(controller, group, drawings, { description: DrawingAction.Group })
}

/** Ungroups the selected groups and selects their members instead of everything selected before. */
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
        // Counting up keeps the members' stacking order: three members of a group at 2 go to 2, 3
        // and 4.
        owner.insertDrawing(member, page, position < 0 ? undefined : position + index)
        selectDrawing(controller, member, page)
      })
    }
  }
  runObjectsCommand(controller, ungroup, groups, { description: DrawingAction.Ungroup })
}
