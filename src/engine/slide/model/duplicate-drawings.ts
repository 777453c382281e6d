import { runSelectionCommand } from '../../common/drawing/control/commands/command-protocol'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { refitGroup } from '../../common/drawing/control/commands/grouping'
import {
  clearSelection,
  fromBackToFront,
  getSelectedDrawings,
  selectDrawing,
  selectMember,
} from '../../common/drawing/control/selection/selection'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { copyDrawings } from '../../common/drawing/objects/shape/connector-ties'
import { memberSpace } from '../../common/drawing/objects/drawing-transform'
import { addToGroup } from '../../common/drawing/objects/shape/shape-group'
import { SlideAction } from './slide-dfh'

/** Distance from a drawing to its copy, to the right and down, in mm. */
const distance = 5

/**
 * Copies the selected drawings and selects the copies. These are next to their originals, and in the same group if the
 * originals are in one.
 */
export function duplicateSelection(controller: GraphicObjectsController): void {
  const { activeGroup, owner } = controller
  const sources = [...fromBackToFront(controller, getSelectedDrawings(controller))]
  if (sources.length === 0) return
  const duplicate = (): void => {
    for (const source of sources) source.recalculate()
    const copies = copyDrawings(sources)
    clearSelection(controller)
    copies.forEach((copy, index) => {
      const { x, y, extX, extY, rot, flipH, flipV, group } = sources[index]!
      if (group) addToGroup(group, copy)
      else owner.insertDrawing(copy, 0)
      writeFrame(copy, { x: x + distance, y: y + distance, extX, extY, rot, flipH, flipV }, memberSpace(group))
      if (activeGroup) selectMember(controller, activeGroup, copy, 0)
      else selectDrawing(controller, copy, 0)
    })
    if (activeGroup) refitGroup(activeGroup)
  }
  runSelectionCommand(controller, duplicate, { description: SlideAction.Drawings })
}
