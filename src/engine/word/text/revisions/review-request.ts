import type { CDocElementBase } from '../paragraph/doc-element-base'
import type { CTextRun } from '../run/text-run'
import type { c_oZylRevisionsChangeType, Revision } from './revision'

/** What text asks of the document's list of tracked changes. */
export interface RevisionList {
  addRevision(revision: Revision): void
  getRevisions(element: CDocElementBase): readonly Revision[]
  /** A mark of another move than the reviewed one stands in the text that is reviewed. */
  reportMoveMark(name: string): void
  /** Takes the marks of the reviewed move out of a run. */
  reviewMoveMarks(run: CTextRun): void
}

/** Which changes are accepted or rejected. */
export interface ReviewRequest {
  /** Missing: changes of every kind. */
  readonly kind?: c_oZylRevisionsChangeType | undefined
  /** Everything, and not only what is selected. */
  readonly isWhole?: boolean
  readonly revisions?: RevisionList | undefined
}
