/*
 * Deletes what is selected, and takes the surrounding inline control along if it shows its
 * placeholder. That needs a control with a paragraph, settings that allow deletion and a document
 * that isn't being filled in as a form; otherwise the ordinary deletion runs.
 */
import { getCurrentParagraph } from '../blocks/container-cursor'
import { removeSelection } from '../blocks/container-selection'
import { removeSelected } from '../blocks/enter-and-delete'
import { isControlDeletable } from '../controls/control-locks'
import { controlsAround } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { removeItem } from '../text/containers/item-rows'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { placeAt } from '../text/cursor/text-walk'
import { correctContent } from '../text/paragraph/content-correction'
import type { DeleteDirection } from '../text/typing/typing'
import type { Document } from './document'
import { currentText } from './position-types'

/** Removes the selection. Unlike a key, this also removes a selected control that nobody has filled in. */
export function removeFromMenu(document: Document, direction: DeleteDirection): void {
  const text = currentText(document)
  const control = selectedPlaceholder(document)
  // Taken before the control is removed, because its content is corrected afterwards.
  const { paragraph } = control ?? {}
  if (!control || !paragraph || document.isFillingForms || !isControlDeletable(control.settings)) {
    removeSelected(text, direction)
    return
  }
  removeSelection(text)
  removeItem(control)
  correctContent(paragraph)
}

/** Returns the control that shows its placeholder and contains the whole selection. */
function selectedPlaceholder(document: Document): CInlineContentControl | undefined {
  const text = currentText(document)
  // The index doubles as the side: 0 takes the start of the selection in the first paragraph, 1
  // the end in the last.
  const [start, end] = (['first', 'last'] as const).map((inSelection, side) => {
    const paragraph = getCurrentParagraph(text, { inSelection })
    return controlsAround(paragraph && placeAt(paragraph, selectionEnds(paragraph)[side]!)?.run)
  })
  // If the start is in controls A and B but the end only in B, only B qualifies.
  return start?.find(control => control.isPlaceholder() && end?.includes(control))
}
