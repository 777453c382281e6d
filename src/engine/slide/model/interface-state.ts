import { getTextTargetContent, syncTextCursor } from '../../common/drawing/control/text-target'
import { updateInterfaceState } from '../../word/blocks/property-queries'
import { textInterface } from '../../word/text/text-interface'
import type { CPresentation } from './presentation'

/** Shows the caret or the selection, and tells the screens what stands there. Inside of an action its end does that. */
export function updateInterface(presentation: CPresentation): void {
  if (presentation.action.depth > 0) return
  const { currentDrawings: drawings, focus, editor } = presentation
  const text = drawings && focus !== 'thumbnails' ? getTextTargetContent(drawings.controller) : undefined
  if (drawings) syncTextCursor(drawings.controller)
  if (text) updateInterfaceState(text)
  else textInterface?.onPlaceChanged()
  editor?.reportState()
}
