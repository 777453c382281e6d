import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { addToParagraph } from '../blocks/container-typing'
import { addNewParagraph } from '../blocks/enter-and-delete'
import { ownTextAround } from '../text/containers/item-rows'
import { isCursorAtEnd } from '../text/cursor/paragraph-selection'
import { elementBefore, typingPlace, type PlacedElement } from '../text/cursor/text-walk'
import { BreakKind } from '../text/item-contract'
import type { CParagraph } from '../text/paragraph/paragraph'
import { CRunBreak } from '../text/run/simple-elements'
import { runAction } from './actions'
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
  const before = paragraph && beforeCursor(paragraph)
  // In an equation, a break ends the expression before it, as an operator does.
  if (before?.run.math) {
    const correct = (step: () => void): void => void runAction(document, ActionDescription.CorrectTypedText, step)
    ownTextAround(before.run)?.correctTyped?.(before, correct)
    return
  }
  if (kind === BreakKind.Line || !paragraph || paragraph !== document.content.at(-1) || !isCursorAtEnd(paragraph))
    return
  if (before?.element === added) addNewParagraph(text)
}

function beforeCursor(paragraph: CParagraph): PlacedElement | undefined {
  const place = typingPlace(paragraph)
  return place && elementBefore(place)
}
