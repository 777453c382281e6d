import type { RevisionList } from '../text/revisions/review-request'
import type { Revision } from '../text/revisions/revision'

/** For those who only want to know which tracked changes there are. */
export const revisionListener = (addRevision: (revision: Revision) => void): RevisionList => ({
  addRevision,
  getRevisions: () => [],
  reportMoveMark() {},
  reviewMoveMarks() {},
})
