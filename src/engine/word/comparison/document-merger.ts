import { CDocumentComparator } from './document-comparator'
import { isAddition, isRemoval, pendingRevision } from '../text/revisions/pending-revisions'
import type { RevisionRules } from './revision-rules'

/**
 * Merges another copy of the open document into it and keeps the tracked changes of both copies with their authors.
 * Text that exists in only one copy, and that no tracked change explains, is marked as changed by the current user.
 */
export class CDocumentMerger extends CDocumentComparator {
  protected override createRules(): RevisionRules {
    const comparisonRules = super.createRules()
    return {
      removed: before => (isAddition(before) || isRemoval(before) ? before : comparisonRules.removed(before)),
      added: info => (isRemoval(info) ? 'dropped' : isAddition(info) ? info : comparisonRules.added(info)),
      common: (before, second) => pendingRevision(before, second),
    }
  }

  merge(): void {
    this.compare()
  }
}
