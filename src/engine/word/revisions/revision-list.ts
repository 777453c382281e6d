import type { RevisionList } from '../text/revisions/review-request'
import type { Revision } from '../text/revisions/revision'

/** Returns a list that only passes tracked changes on to `addRevision`, and ignores the marks of moves. */
export const revisionListener = (addRevision: (revision: Revision) => void): RevisionList => ({
  addRevision,
  getRevisions: () => [],
  reportMoveMark() {},
  reviewMoveMarks() {},
})
