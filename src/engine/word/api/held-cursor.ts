import type { Document } from '../document/document'
import { moveCursorToPlace } from '../document/field-edits'
import { loadDocumentState, saveDocumentState } from '../document/held-selection'
import type { TextPlace } from '../text/cursor/text-walk'

/** Runs a step and then restores the user's cursor and selection, even after an error. */
export function keepDocumentSelection<Result>(document: Document, step: () => Result): Result {
  const state = saveDocumentState(document)
  try {
    return step()
  } finally {
    loadDocumentState(document, state, false)
    state.release()
  }
}

/** Runs a step that needs the cursor at a place. The user's cursor is restored afterwards. */
export function withCursor<Result>(document: Document, place: TextPlace, step: () => Result): Result {
  return keepDocumentSelection(document, () => {
    moveCursorToPlace(document, place)
    return step()
  })
}
