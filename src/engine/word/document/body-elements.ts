import { addElement, removeElements } from '../blocks/container-content'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import type { Document } from './document'

/** Puts an element into the body. An index that is not there does nothing. */
export function addBodyElement(document: Document, index: number, element: BlockElement, corrects = true): void {
  addElement(document, index, element, { corrects })
  if (corrects) correctBodyEnd(document)
}

/** Removes elements of the body for good. */
export function removeBodyElements(document: Document, index: number, count: number, corrects = true): void {
  removeElements(document, index, count, { corrects })
  correctBodyEnd(document, corrects)
}

/** The body ends with a paragraph, and never with one in a frame: there would be no place below. */
export function correctBodyEnd(document: Document, addsParagraph = true): void {
  const last = document.content.at(-1)
  if (isParagraph(last)) {
    if (last.pr.FramePr) paragraphFields.FramePr.set(last, undefined)
  } else if (addsParagraph) {
    addElement(document, document.content.length, document.createParagraph())
  }
}
