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

/** Returns the index of the body element that contains a paragraph, or 0 for a paragraph outside the body. */
export function elementOfBody(document: Document, paragraph: CParagraph): number {
  const [text, index] = [...textsAround(paragraph)].at(-1) ?? []
  return text === document ? (index ?? 0) : 0
}

/** Whether the selection was made backwards, so that extending it moves the end that comes first in the text. */
export function isSelectedBackwards(text: CBlockContainer): boolean {
  const inner = getCurrentContainer(text)
  const { start, end } = inner.selection
  if (start !== end) return start > end
  const paragraph = getCurrentParagraph(inner)
  if (!paragraph) return false
  return getContentPos(paragraph, 'selectionStart').compare(getContentPos(paragraph, 'selectionEnd')) > 0
}

/** Returns the functions that move the cursor into another text of the document. */
export function textEntryOf(document: Document): TextEntry {
  return {
    currentText: () => currentText(document),
    removeSelection: () => document.removeSelection(),
    moveCursorToText(outermost) {
      if (outermost.isInShape()) document.drawings?.moveCursorToText(outermost)
      else makeTextCurrent(document, outermost)
    },
  }
}

/**
 * Selects the text between two places of one text. In tables that contain only one of the places, whole rows or cells
 * are selected. Moves the cursor into that text, to the end of the selection or, with `isBackwards`, to the start.
 */
export function selectBetween(
  document: Document,
  start: TextPlace,
  end: TextPlace,
  options?: { readonly isBackwards?: boolean },
): void {
  selectTextBetween(textEntryOf(document), start, end, options)
}

/** Removes the selection and moves the cursor to a place in any text. */
export function moveCursorToPlace(document: Document, place: TextPlace): void {
  moveCursorInto(textEntryOf(document), place)
}

/** Inserts paragraphs after another one and puts them into the same content controls. */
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
