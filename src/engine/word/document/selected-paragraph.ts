import { getCurrentParagraph, moveCursorRight } from '../blocks/container-cursor'
import { leaveOtherNotes } from '../sections/notes/note-selection'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { placeAt } from '../text/cursor/text-walk'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { Document } from './document'
import { selectBetween } from './field-edits'
import { currentText } from './position-types'
import { hasSelection, notesWithCursor, selectedTexts } from './selected-texts'

/** Returns the paragraph with the cursor or the whole selection. Undefined if several paragraphs are selected. */
export function selectedParagraph(document: Document): CParagraph | undefined {
  const [text, ...others] = selectedTexts(document)
  const [first, last] = (['first', 'last'] as const).map(
    inSelection => text && getCurrentParagraph(text, { inSelection }),
  )
  return first === last && others.length === 0 ? first : undefined
}

/**
 * Prepares for an item that can only enclose text of one paragraph, such as a link, and returns the paragraph. If
 * several are selected, the item is inserted after them, so the cursor moves there. Instead of a cell, its text is
 * selected.
 */
export function selectWithinParagraph(document: Document): CParagraph | undefined {
  const only = selectedParagraph(document)
  if (!only) {
    const notes = notesWithCursor(document)
    if (notes) leaveOtherNotes(notes, 1)
    moveCursorRight(currentText(document))
  } else if (!only.selection.isUsed && hasSelection(document)) {
    const [start, end] = selectionEnds(only).map(position => placeAt(only, position))
    if (start && end) selectBetween(document, start, end)
  }
  return getCurrentParagraph(currentText(document))
}
