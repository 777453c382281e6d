import type { Document } from '../document/document'
import type { BlockElement } from '../text/block-element'
import { recalculateFastRange } from '../text/layout/fast-range'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'

/** More paragraphs are laid out just as fast with their pages. */
const mostParagraphs = 4

/**
 * Brings paragraphs up to date in which text was typed, when nothing moves by it, and tells the view port where. False when
 * columns have to be filled anew.
 */
export function layOutFast(document: Document): boolean {
  const { firstChanged, hasOtherElements, changedElements, viewPort, flow, pages } = document
  if (firstChanged === Infinity) return flow.isFinished
  if (hasOtherElements || !changedElements || changedElements.size > mostParagraphs) return false
  const paragraphs: (BlockElement & CParagraph)[] = []
  for (const { index, parent } of changedElements) {
    const element = document.content[index]
    // Where the layout has not come yet, it will find the change.
    if (parent?.id !== document.id || !isParagraph(element) || index >= flow.reachedElement(pages)) return false
    paragraphs.push(element)
  }
  const changedPages = paragraphs.map(recalculateFastRange)
  if (changedPages.includes(-1)) return false
  document.firstChanged = document.unchangedAtEnd = Infinity
  document.changedElements = undefined
  paragraphs.forEach((paragraph, i) => {
    // The line behind the changed one can stand on the next page.
    for (const { page, bounds } of paragraph.pages.slice(changedPages[i], changedPages[i]! + 2)) {
      viewPort?.pageChanged(page, { top: bounds.top, bottom: bounds.bottom })
    }
  })
  return true
}
