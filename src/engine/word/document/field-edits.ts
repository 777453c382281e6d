import { isBlockElement, type CBlockContainer } from '../blocks/block-container'
import { addElements, removeElements } from '../blocks/container-content'
import { getCurrentContainer, getCurrentParagraph } from '../blocks/container-cursor'
import { enterControls } from '../blocks/element-controls'
import { moveCursorInto, selectTextBetween, textsAround, type TextEntry } from '../blocks/text-entry'
import { getContentPos } from '../text/cursor/paragraph-selection'
import type { TextPlace } from '../text/cursor/text-walk'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { Document } from './document'
import { currentText, makeTextCurrent } from './position-types'

/** The element of the body that holds a paragraph, by its index; 0 for one in a header or a note. */
export function elementOfBody(document: Document, paragraph: CParagraph): number {
  const [text, index] = [...textsAround(paragraph)].at(-1) ?? []
  return text === document ? (index ?? 0) : 0
}

/** Whether the selection was begun behind its end: what extends it moves its start. */
export function isSelectedBackwards(text: CBlockContainer): boolean {
  const inner = getCurrentContainer(text)
  const { start, end } = inner.selection
  if (start !== end) return start > end
  const paragraph = getCurrentParagraph(inner)
  if (!paragraph) return false
  return getContentPos(paragraph, 'selectionStart').compare(getContentPos(paragraph, 'selectionEnd')) > 0
}

/** How the cursor comes into another text of the document. */
export function textEntryOf(document: Document): TextEntry {
  return {
    currentText: () => currentText(document),
    removeSelection: () => document.removeSelection(),
    enterText(outermost) {
      if (outermost.isInShape()) document.drawings?.enterText(outermost)
      else makeTextCurrent(document, outermost)
    },
  }
}

/**
 * Selects what lies between two places of one text; of tables that one of them stands in, whole rows or cells. The cursor comes
 * into that text: to the end, or backwards to the start.
 */
export function selectBetween(
  document: Document,
  start: TextPlace,
  end: TextPlace,
  options?: { readonly isBackwards?: boolean },
): void {
  selectTextBetween(textEntryOf(document), start, end, options)
}

/** Puts the cursor at a place of any text, without a selection. */
export function moveCursorToPlace(document: Document, place: TextPlace): void {
  moveCursorInto(textEntryOf(document), place)
}

/** The text of a field goes on in them, in the same content controls. */
export function insertParagraphsBehind(behind: CParagraph, added: readonly CParagraph[]): void {
  const container = containerOf(behind.parent)
  for (const paragraph of added) enterControls(paragraph, behind.controls)
  if (container) addElements(container, behind.index + 1, added)
}

export function removeElementsOfText(removed: readonly CDocElementBase[]): void {
  for (const element of removed) {
    const container = containerOf(element.parent)
    if (container && isBlockElement(element)) removeElements(container, element.index)
  }
}
