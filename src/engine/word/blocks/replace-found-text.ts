import { CParagraphNearPos } from '../text/cursor/content-pos'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import { isTracked } from '../text/run/run-review'
import { getCurrentParagraph } from './container-cursor'
import { enterText } from './container-typing'
import { removeSelectedText } from './enter-and-delete'
import { moveCursorInto, selectTextBetween, type TextEntry } from './text-entry'

/** Where the found text begins, and behind which letter it ends. */
export interface FoundText {
  readonly start: TextPlace
  readonly end: TextPlace
}

/**
 * Puts a text in the place of a found one, with the look of its first letter. The cursor stands behind it. To be called inside
 * an action.
 */
export function replaceFoundText(entry: TextEntry, { start, end }: FoundText, text: string): void {
  const remove = (): void => {
    const current = entry.currentText()
    if (current) removeSelectedText(current)
  }
  const enter = (): void => {
    const current = entry.currentText()
    if (current && text !== '') enterText(current, text)
  }
  if (isTracked(start.run.paragraph)) {
    // The old text stays as it is, and the new one stands behind it.
    selectTextBetween(entry, start, end)
    remove()
    enter()
    return
  }
  const first = new CParagraphNearPos(start.run, start.position)
  // Typed behind the first letter, the new text belongs to its run.
  const behindFirst = { run: start.run, position: start.position + 1 }
  const isOneLetter = end.run === behindFirst.run && end.position === behindFirst.position
  if (!isOneLetter) {
    selectTextBetween(entry, behindFirst, end)
    remove()
  }
  moveCursorInto(entry, behindFirst)
  enter()
  const current = entry.currentText()
  const paragraph = current && getCurrentParagraph(current)
  const cursor = paragraph && placeAt(paragraph, getContentPos(paragraph))
  const last = cursor && new CParagraphNearPos(cursor.run, cursor.position)
  if (first.run) {
    const letter = { run: first.run, position: first.position }
    selectTextBetween(entry, letter, { ...letter, position: letter.position + 1 })
    remove()
  }
  if (last?.run) moveCursorInto(entry, { run: last.run, position: last.position })
  first.release()
  last?.release()
}
