import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { acceptRevisions, rejectRevisions } from '../revisions/content-revisions'
import type { BlockElement } from '../text/block-element'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import type { RevisionList } from '../text/revisions/review-request'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { textsWithDrawings } from './document-texts'

/** Accepts every tracked change of the body, of headers, footers, notes and drawings. */
export function acceptAllRevisions(document: Document): boolean {
  return reviewAll(document, acceptRevisions)
}

export function rejectAllRevisions(document: Document): boolean {
  return reviewAll(document, rejectRevisions)
}

function reviewAll(document: Document, review: typeof acceptRevisions): boolean {
  const elements = changedElements(document)
  const parts = { elements, kind: LockCheckKind.CheckParaProps }
  const step = (): void => {
    if (elements.length > 0) document.removeSelection()
    const { revisions } = document
    runWithoutTrackedRevisions(() => {
      for (const text of textsWithDrawings(document)) review(text, { isWhole: true, revisions })
    })
  }
  return runAction(document, DocumentAction.Revisions, step, parts)
}

/** What stands in the texts of a document and has tracked changes. */
function changedElements(document: Document): readonly BlockElement[] {
  const found = new Set<BlockElement>()
  for (const text of textsWithDrawings(document)) {
    for (const element of text.content) {
      const revisions: RevisionList = {
        addRevision: () => found.add(element),
        getRevisions: () => [],
        reportMoveMark() {},
        reviewMoveMarks() {},
      }
      element.collectRevisions(revisions)
    }
  }
  return [...found]
}
