import { acceptRevisions, rejectRevisions } from '../revisions/content-revisions'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { textsOf } from './document-texts'

/** Accepts every tracked change of the body, of headers, footers and notes. */
export function acceptAllRevisions(document: Document): boolean {
  return reviewAll(document, acceptRevisions)
}

export function rejectAllRevisions(document: Document): boolean {
  return reviewAll(document, rejectRevisions)
}

function reviewAll(document: Document, review: typeof acceptRevisions): boolean {
  return runAction(document, DocumentAction.Revisions, () => {
    document.removeSelection()
    const { revisions } = document
    runWithoutTrackedRevisions(() => {
      for (const text of textsOf(document)) review(text, { isWhole: true, revisions })
    })
  })
}
