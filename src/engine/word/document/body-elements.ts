import { addElement, removeElements } from '../blocks/container-content'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import type { Document } from './document'

/** Inserts an element into the body. Does nothing if there is no such index. */
export function addBodyElement(document: Document, index: number, element: BlockElement, corrects = true): void {
  addElement(document, index, element, { corrects })
  if (corrects) correctBodyEnd(document)
}

/** Deletes elements of the body. */
export function removeBodyElements(document: Document, index: number, count: number, corrects = true): void {
  removeElements(document, index, count, { corrects })
  correctBodyEnd(document, corrects)
}

/** Makes sure that the body ends with a paragraph outside a frame. Otherwise there would be no place for text below. */
export function correctBodyEnd(document: Document, addsParagraph = true): void {
  const last = document.content.at(-1)
  if (isParagraph(last)) {
    if (last.pr.FramePr) paragraphFields.FramePr.set(last, undefined)
  } else if (addsParagraph) {
    addElement(document, document.content.length, document.createParagraph())
  }
}
