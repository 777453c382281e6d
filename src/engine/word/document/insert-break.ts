import { getCurrentParagraph } from '../blocks/container-cursor'
import { addToParagraph } from '../blocks/container-typing'
import { addNewParagraph } from '../blocks/enter-and-delete'
import { isCursorAtEnd } from '../text/cursor/paragraph-selection'
import { elementBefore, typingPlace } from '../text/cursor/text-walk'
import { BreakKind } from '../text/item-contract'
import { CRunBreak } from '../text/run/simple-elements'
import type { Document } from './document'
import { currentText } from './position-types'

/**
 * Inserts a break at the cursor. The mark of a paragraph stays on the page of its last break. So that the cursor is on
 * the new page, a new paragraph begins after a break at the end of the document.
 */
export function insertBreak(document: Document, kind: BreakKind): void {
  const text = currentText(document)
  const added = new CRunBreak(kind)
  addToParagraph(text, added)
  const paragraph = getCurrentParagraph(text)
  if (kind === BreakKind.Line || !paragraph || paragraph !== document.content.at(-1) || !isCursorAtEnd(paragraph))
    return
  const place = typingPlace(paragraph)
  if (place && elementBefore(place)?.element === added) addNewParagraph(text)
}
