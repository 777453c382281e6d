import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../blocks/block-container'
import { acceptRevisions, rejectRevisions } from '../revisions/content-revisions'
import { revisionListener } from '../revisions/revision-list'
import type { BlockElement } from '../text/block-element'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import type { ReviewRequest } from '../text/revisions/review-request'
import { runAction } from './actions'
import type { Document } from './document'
import { DocumentAction } from './document-dfh'
import { textsWithDrawings } from './document-texts'

export type ReviewDecision = 'accept' | 'reject'

/** Accepts all tracked changes in the body, headers, footers, notes and drawings. */
export function acceptAllRevisions(document: Document): boolean {
  return reviewAll(document, 'accept')
}

export function rejectAllRevisions(document: Document): boolean {
  return reviewAll(document, 'reject')
}

function reviewAll(document: Document, decision: ReviewDecision): boolean {
  const elements = [...changedElements(textsWithDrawings(document))]
  const step = (): void => {
    if (elements.length > 0) document.removeSelection()
    reviewAllTexts(document, decision)
  }
  return runAction(document, DocumentAction.Revisions, step, { elements, kind: LockCheckKind.CheckParaProps })
}

export function reviewText(text: CBlockContainer, decision: ReviewDecision, request: ReviewRequest): void {
  if (decision === 'accept') acceptRevisions(text, request)
  else rejectRevisions(text, request)
}

/** Accepts or rejects the changes of all texts. Doesn't check rights or locks, and creates no undo step. */
export function reviewAllTexts(document: Document, decision: ReviewDecision): void {
  // If a section mark is deleted, its headers can't be found again until the next layout.
  const texts = textsWithDrawings(document)
  const reviewTexts = (): void => {
    for (const text of texts) reviewText(text, decision, { isWhole: true })
  }
  runWithoutTrackedRevisions(() => {
    reviewTexts()
    // Text that one user added and another one removed is an addition again after the first pass.
    if (decision === 'reject' && hasChanges(texts)) reviewTexts()
  })
}

export function hasRevisions(document: Document): boolean {
  return hasChanges(textsWithDrawings(document))
}

const hasChanges = (texts: readonly CBlockContainer[]): boolean => changedElements(texts).next().done !== true

/** Yields the elements that contain tracked changes. */
function* changedElements(texts: readonly CBlockContainer[]): Generator<BlockElement> {
  for (const text of texts) {
    for (const element of text.content) {
      let isChanged = false
      element.collectRevisions(revisionListener(() => void (isChanged = true)))
      if (isChanged) yield element
    }
  }
}
