import { LockCheck, LockCheckKind } from '../../common/base/co-editing/object-lock'
import { leaveFieldForInput } from '../text/fields/field-edges'
import type { ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { propsForTyping } from '../text/paragraph/neighbour-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { applyMarkProps } from '../text/paragraph/paragraph-mark'
import { typingPlace } from '../text/cursor/text-walk'
import { propsOfNewLine, turnForText } from '../text/typing/typed-direction'
import { acceptsItems, addAtCursor, typeTextAtCursor } from '../text/typing/typing'
import { textElements } from '../text/run/run-content'
import type { CRunElement } from '../text/run/run-element'
import { reviewInfoOfNewText } from '../text/run/run-review'
import { CTextPrItem } from '../text/run/text-pr-item'
import { CTextRun } from '../text/run/text-run'
import type { CBlockContainer } from './block-container'
import { getCurrentContainer, getCurrentParagraph, moveCursorToElement } from './container-cursor'
import { isSelectionUse, selectedMarkers, visitTargets } from './container-selection'
import { removeSelectedText, splitAtCursor } from './enter-and-delete'
import { checkLock } from './text-queries'

/**
 * Adds something at the cursor. Run properties format everything that is selected, or the text that is typed next.
 * Anything else replaces the selection.
 */
export function addToParagraph(container: CBlockContainer, added: CTextPrItem | CRunElement | ParagraphItem): void {
  if (added instanceof CTextPrItem) {
    const markers = selectedMarkers(container)
    if (!markers) visitTargets(container, paragraph => addAtCursor(paragraph, added))
    else for (const paragraph of markers.paragraphs) applyMarkProps(paragraph, added.request)
    return
  }
  const paragraph = paragraphForTyping(container)
  if (paragraph) addAtCursor(paragraph, added)
}

/**
 * Whether not only text, but also links, fields and drawings can be inserted at the cursor or instead of the selection.
 */
export function acceptsItemsAtCursor(container: CBlockContainer): boolean {
  const check = new LockCheck()
  if (isSelectionUse(container)) checkLock(container, check, LockCheckKind.CheckInsertion)
  if (check.isRefused()) return false
  const paragraph = getCurrentParagraph(container)
  return !paragraph || acceptsItems(paragraph)
}

/** Removes the selection, and returns the paragraph with the cursor. */
export function paragraphForTyping(container: CBlockContainer): CParagraph | undefined {
  removeSelectedText(container)
  const { content, cursor } = getCurrentContainer(container)
  const element = content[cursor.index]
  return isParagraph(element) ? element : undefined
}

/**
 * Types text, which replaces the selection. Line ends begin new paragraphs with the formatting of the one with the
 * cursor. All new paragraphs are inserted in one change.
 */
export function typeTextIn(container: CBlockContainer, text: string): void {
  const [first = '', ...lines] = text.split(/\r\n|[\n\r\u2029]/)
  const paragraph = paragraphForTyping(container)
  if (!paragraph) return
  if (first !== '') typeLine(paragraph, first)
  const last = lines.pop()
  if (last === undefined) return
  const inner = getCurrentContainer(container)
  const place = typingPlace(paragraph)
  const runProps = place ? propsForTyping(place) : paragraph.markPr
  let above = paragraph
  const createLine = (line: string): CParagraph => {
    const added = inner.createParagraph()
    added.pr = propsOfNewLine(paragraph, line, above)
    above = added
    added.markPr = paragraph.markPr
    const end = endRunOf(added)
    // The mark determines the height of an empty line.
    if (end) end.pr = paragraph.markPr
    const run = new CTextRun(added)
    run.pr = runProps
    run.reviewInfo = reviewInfoOfNewText(added)
    run.fill(textElements(line))
    added.fill([run])
    return added
  }
  const next = splitAtCursor(inner, paragraph, { createBetween: () => lines.map(createLine) })
  moveCursorToElement(inner, next, 'start')
  if (last !== '') typeLine(next, last)
}

function typeLine(paragraph: CParagraph, text: string): void {
  turnForText(paragraph, text)
  leaveFieldForInput(paragraph, text)
  typeTextAtCursor(paragraph, text)
}
