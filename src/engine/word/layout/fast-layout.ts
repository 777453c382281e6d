import type { Document } from '../document/document'

/**
 * Brings paragraphs up to date in which text was typed, when nothing below moves by it. False when the pages have to be filled
 * anew.
 */
export function layOutFast(document: Document): boolean {
  const { changedElements, hasOtherElements, pages, flow } = document
  if (document.firstChanged === Infinity) return flow.isFinished
  if (hasOtherElements || !changedElements || changedElements.size > mostParagraphs || pages.length === 0) return false
  return false
}

const mostParagraphs = 4
