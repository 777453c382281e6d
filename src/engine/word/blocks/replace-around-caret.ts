import { isTextRun } from '../text/cursor/content-pos'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, cursorPlace, elementBefore, type TextPlace } from '../text/cursor/text-walk'
import type { CBlockContainer } from './block-container'
import { getCurrentContainer } from './container-cursor'
import { removeSelection } from './container-selection'
import { paragraphForTyping, typeTextIn } from './container-typing'
import { removeSelected } from './enter-and-delete'
import { type FoundText, replaceFoundText } from './replace-found-text'
import { textBefore, textBehind } from './text-around'

/**
 * Removes the selection and text around the caret, and types `text` there. Lengths are in UTF-16 units. Beyond its ends,
 * the paragraph is joined with its neighbours, as with Backspace and Delete.
 */
export function replaceAroundCaret(container: CBlockContainer, before: number, after: number, text: string): void {
  const paragraph = paragraphForTyping(container)
  const place = before + after > 0 ? paragraph && cursorPlace(paragraph) : undefined
  if (paragraph && place) {
    const [left, right] = [textBefore(place, before), textBehind(place, after)]
    const isWithin = left.text.length >= before && right.text.length >= after
    const last = elementBefore(right.place)
    if (isWithin && last && text !== '' && beginsItem(left.place)) {
      const end = { run: last.run, position: last.position + 1 }
      replaceInItem(getCurrentContainer(container), { start: left.place, end }, text)
      return
    }
    const direction = text === '' ? 'backwards' : 'forwards'
    const [start, end] = [contentPosOf(left.place), contentPosOf(right.place)]
    if (start && end && left.text.length + right.text.length > 0) {
      setSelectionContentPos(paragraph, start, end)
      paragraph.removeSelected(direction, { keepsLastMark: direction === 'forwards' })
    }
    for (let rest = before - left.text.length; rest > 0; rest--) removeSelected(container, 'backwards')
    for (let rest = after - right.text.length; rest > 0; rest--) removeSelected(container, 'forwards')
  }
  if (text !== '') typeTextIn(container, text)
}

/** Whether a place is at the start of a link or other item, or after a mark such as the start of a comment. */
function beginsItem({ run, position }: TextPlace): boolean {
  if (position > 0 || run.math || !run.parent) return false
  const previous = run.parent.content[run.parent.content.indexOf(run) - 1]
  return previous ? !isTextRun(previous) : run.parent !== run.paragraph
}

/** Replaces text that can be the whole text of a link or a comment. If it was removed first, they would be, too. */
function replaceInItem(container: CBlockContainer, found: FoundText, text: string): void {
  const entry = {
    currentText: () => container,
    removeSelection: () => removeSelection(container),
    // The text has the caret already.
    moveCursorToText() {},
  }
  replaceFoundText(entry, found, text)
}
