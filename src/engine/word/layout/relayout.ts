import { history } from '../../common/base/history/history'
import type { Document } from '../document/document'
import { updateNotes } from '../document/document-notes'
import type { BlockElement } from '../text/block-element'
import { recalculateFastRange } from '../text/layout/fast-range'
import type { PageBand } from '../../common/page/view-port'
import { drawnHeights } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { layOutVisible, showPages } from './layout-slices'

/** Lays out what changes have marked since the last time, and tells the view port what looks different. */
export function layOutChanges(document: Document): void {
  history.getRecalcData()
  document.updateListNumbers()
  updateNotes(document)
  document.headersFooters.layOutChanged()
  if (document.changedPages.size > 0) document.floats?.texts.headersChanged()
  if (!layOutFast(document)) layOutVisible(document)
  else if (document.changedPages.size > 0) showPages(document)
  document.hasOtherElements = false
  history.resetRecalcIndex()
}

/** More paragraphs are laid out just as fast with their pages. */
const mostParagraphs = 4

/**
 * Brings paragraphs up to date in which text was typed, when nothing moves by it, and tells the view port where. False when
 * columns have to be filled anew.
 */
function layOutFast(document: Document): boolean {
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
  if (paragraphs.map(recalculateFastRange).includes(-1)) return false
  document.firstChanged = document.unchangedAtEnd = Infinity
  document.changedElements = undefined
  for (const paragraph of paragraphs) {
    for (const { page, top, bottom } of filledBands(paragraph)) viewPort?.pageChanged(page, { top, bottom })
  }
  return true
}

/** Where the lines that were filled last stand, with letters that reach out of them. */
function filledBands({ pages, lines, layoutMemory }: CParagraph): (PageBand & { readonly page: number })[] {
  const { first, last } = layoutMemory!.filledLines
  return pages.flatMap(({ page, y, firstLine, lastLine }) => {
    const filled = lines.slice(Math.max(first, firstLine), Math.min(last, lastLine) + 1).map(drawnHeights)
    if (filled.length === 0) return []
    const top = Math.min(...filled.map(drawn => drawn.top))
    const bottom = Math.max(...filled.map(drawn => drawn.bottom))
    return [{ page, top: y + top, bottom: y + bottom }]
  })
}
