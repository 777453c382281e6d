import type { Document } from '../document/document'
import { moveCursorToPlace } from '../document/field-edits'
import { loadDocumentState, saveDocumentState } from '../document/held-selection'
import type { TextPlace } from '../text/cursor/text-walk'

/** The user's cursor and selection are afterwards what they were, however the step ends. */
export function keepDocumentSelection<Result>(document: Document, step: () => Result): Result {
  const state = saveDocumentState(document)
  try {
    return step()
  } finally {
    loadDocumentState(document, state, false)
    state.release()
  }
}

/** For functions that work where the cursor stands. */
export function withCursor<Result>(document: Document, place: TextPlace, step: () => Result): Result {
  return keepDocumentSelection(document, () => {
    moveCursorToPlace(document, place)
    return step()
  })
}
