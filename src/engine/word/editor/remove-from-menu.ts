import { removeSelected } from '../blocks/enter-and-delete'
import type { Document } from '../document/document'
import { currentText } from '../document/position-types'
import type { DeleteDirection } from '../text/typing/typing'

/** Removes the selection. Unlike a key, this also removes a selected control that nobody has filled in. */
export function removeFromMenu(document: Document, direction: DeleteDirection): void {
  document.isEditingControls = !document.isFillingForms
  try {
    removeSelected(currentText(document), direction)
  } finally {
    document.isEditingControls = false
  }
}
