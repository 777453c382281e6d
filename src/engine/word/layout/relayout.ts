import { history } from '../../common/base/history/history'
import { History } from '../../common/base/history/history'
import type { Document } from '../document/document'
import { updateNotes } from '../document/document-notes'
import { layOutFast } from './fast-layout'
import { layOutVisible, showPages } from './layout-slices'

/** Lays out what changes have marked since the last time, and tells the view port what looks different. */
export function layOutChanges(document: Document): void {
  if (history instanceof History) history.getRecalcData()
  document.updateListNumbers()
  updateNotes(document)
  document.headersFooters.layOutChanged()
  if (document.changedPages.size > 0) document.floats?.headersChanged()
  if (!layOutFast(document)) layOutVisible(document)
  else if (document.changedPages.size > 0) showPages(document)
  document.hasOtherElements = false
  if (history instanceof History) history.resetRecalcIndex()
}
