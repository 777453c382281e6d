import { removeSelectedText } from '../../blocks/enter-and-delete'
import { enterText } from '../../blocks/container-typing'
import { CParagraphNearPos } from '../../text/cursor/content-pos'
import { getCurrentParagraph } from '../../blocks/container-cursor'
import { getContentPos } from '../../text/cursor/paragraph-selection'
import { placeAt } from '../../text/cursor/text-walk'
import { isTracked } from '../../text/run/run-review'
import type { Document } from '../document'
import { moveCursorToPlace, selectBetween } from '../field-edits'
import { currentText } from '../position-types'
import type { FoundText } from './document-search'

/**
 * Puts a text in the place of a found one, with the look of its first letter. The cursor stands behind it. To be called inside
 * an action.
 */
export function replaceFoundText(document: Document, { start, end }: FoundText, text: string): void {
  if (isTracked(start.run.paragraph)) {
    // The old text stays as it is, and the new one stands behind it.
    selectBetween(document, start, end)
    removeSelectedText(currentText(document))
    if (text !== '') enterText(currentText(document), text)
    return
  }
  const first = new CParagraphNearPos(start.run, start.position)
  // Typed behind the first letter, the new text belongs to its run.
  const behindFirst = { run: start.run, position: start.position + 1 }
  const isOneLetter = end.run === behindFirst.run && end.position === behindFirst.position
  if (!isOneLetter) {
    selectBetween(document, behindFirst, end)
    removeSelectedText(currentText(document))
  }
  moveCursorToPlace(document, behindFirst)
  if (text !== '') enterText(currentText(document), text)
  const paragraph = getCurrentParagraph(currentText(document))
  const cursor = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const last = cursor && new CParagraphNearPos(cursor.run, cursor.position)
  if (first.run) {
    const letter = { run: first.run, position: first.position }
    selectBetween(document, letter, { ...letter, position: letter.position + 1 })
    removeSelectedText(currentText(document))
  }
  if (last?.run) moveCursorToPlace(document, { run: last.run, position: last.position })
  first.release()
  last?.release()
}
