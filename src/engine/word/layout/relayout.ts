import { history } from '../../common/base/history/history'
import { filledBands, layOutTyped } from '../blocks/typed-lines'
import type { Document } from '../document/document'
import { updateNotes } from '../document/document-notes'
import { finishLayout, layOutVisible, showPages } from './layout-slices'

/**
 * Lays out the changes since the last call, and reports changed pages to the view. Pages below the visible ones can
 * follow later.
 */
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

/** Lays out the whole document, including the changes since the last layout. */
export function layOutAll(document: Document): void {
  layOutChanges(document)
  finishLayout(document)
}

/**
 * Lays out paragraphs in which text was typed, if nothing else moves, and reports the changed areas to the view.
 * Returns false if columns have to be filled again.
 */
function layOutFast(document: Document): boolean {
  const { firstChanged, hasOtherElements, viewPort, flow, columns } = document
  if (firstChanged === Infinity) return flow.isFinished
  // Text that hasn't been laid out yet is left out, because the running layout will get there.
  const typed = hasOtherElements ? undefined : layOutTyped(document, flow.reachedElement(columns))
  for (const paragraph of typed ?? []) {
    for (const { page, top, bottom } of filledBands(paragraph)) viewPort?.pageChanged(page, { top, bottom })
  }
  return typed !== undefined
}
