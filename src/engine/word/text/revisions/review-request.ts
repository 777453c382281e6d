import type { CDocElementBase } from '../paragraph/doc-element-base'
import type { CTextRun } from '../run/text-run'
import type { c_oZylRevisionsChangeType, Revision } from './revision'

/** The document's list of tracked changes, as paragraphs use it. */
export interface RevisionList {
  addRevision(revision: Revision): void
  getRevisions(element: CDocElementBase): readonly Revision[]
  /** Called when the reviewed text contains a mark of a move other than the reviewed one. */
  reportMoveMark(name: string): void
  /** Called for a run that can contain marks of the reviewed move. */
  reviewMoveMarks(run: CTextRun): void
}

/** Which tracked changes to accept or reject. */
export interface ReviewRequest {
  /** Kind of the changes. Undefined for all kinds. */
  readonly kind?: c_oZylRevisionsChangeType | undefined
  /** Whether the whole text is reviewed, not only the selection. */
  readonly isWhole?: boolean
  readonly revisions?: RevisionList | undefined
}
