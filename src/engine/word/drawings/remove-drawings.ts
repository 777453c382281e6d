import { removeSelectedDrawings as removeSelectedMembers } from '../../common/drawing/control/remove-drawings'
import { clearSelection } from '../../common/drawing/control/selection'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { removeFromParagraph } from '../text/floating/drawing-moves'
import { holderOf } from './drawing-holders'
import { leaveDrawings } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'

/**
 * Removes what is selected: members leave their group, drawings their text. While changes are tracked, those stay and are marked
 * as removed. Part of a step.
 */
export function removeSelectedDrawings(manager: WordDrawingsManager): void {
  if (manager.activeGroup || manager.activeChart) {
    removeSelectedMembers(manager)
    return
  }
  const drawings = [...manager.selectedDrawings]
  leaveDrawings(manager)
  removeDrawings(manager, drawings)
}

/** Takes drawings out of their text. Part of a step. */
export function removeDrawings(manager: WordDrawingsManager, drawings: readonly GraphicObjectBase[]): void {
  if (drawings.some(drawing => manager.selectedDrawings.includes(drawing))) clearSelection(manager)
  for (const drawing of drawings) {
    const holder = holderOf(drawing)
    if (!holder) continue
    removeFromParagraph(holder)
    if (!holder.run) drawingFields.deleted.set(drawing, true)
  }
}
