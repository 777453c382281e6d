import { history } from '../../common/base/history/history'
import { filledBands, layOutTyped } from '../blocks/typed-lines'
import type { Document } from '../document/document'
import { updateNotes } from '../document/document-notes'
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

/**
 * Brings paragraphs up to date in which text was typed, when nothing moves by it, and tells the view port where. False when
 * columns have to be filled anew.
 */
function layOutFast(document: Document): boolean {
  const { firstChanged, hasOtherElements, viewPort, flow, pages } = document
  if (firstChanged === Infinity) return flow.isFinished
  // Where the layout has not come yet, it will find the change.
  const typed = hasOtherElements ? undefined : layOutTyped(document, flow.reachedElement(pages))
  for (const paragraph of typed ?? []) {
    for (const { page, top, bottom } of filledBands(paragraph)) viewPort?.pageChanged(page, { top, bottom })
  }
  return typed !== undefined
}
