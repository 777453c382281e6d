import {
  getTextTargetContent,
  getTextTargetDrawing,
  syncTextCursor,
} from '../../common/drawing/control/text/text-target'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import { isSelectionUse } from '../../word/blocks/container-selection'
import { updateInterfaceState } from '../../word/blocks/property-queries'
import { updateRulerMarkup } from '../../word/tables/table-markup'
import { textInterface } from '../../word/text/text-interface'
import type { CPresentation } from './presentation'

/**
 * Updates the caret or the selection and reports it to the screens. Does nothing within an action, because this is done
 * when the action ends.
 */
export function updateInterface(presentation: CPresentation): void {
  if (presentation.action.depth > 0) return
  const { currentDrawings: drawings, focus, editor } = presentation
  const text = drawings && focus !== 'thumbnails' ? getTextTargetContent(drawings.controller) : undefined
  if (drawings) syncTextCursor(drawings.controller)
  if (text) {
    updateInterfaceState(text)
    const frame = drawings && getTextTargetDrawing(drawings.controller)
    if (frame instanceof CTableFrame && frame.table) updateRulerMarkup(frame.table)
  } else textInterface?.onPlaceChanged()
  editor?.reportState()
  // While the user is still selecting, the selection is not final.
  if (text?.selection.isInProgress) return
  const isSelected = text ? isSelectionUse(text) : (drawings?.controller.selectedDrawings.length ?? 0) > 0
  editor?.raise(isSelected ? 'zyl_onSelectionEnd' : 'zyl_onCursorMove')
}
