import { CDocumentComparator } from './document-comparator'
import { isAddition, isRemoval, pendingRevision } from './pending-revisions'
import type { RevisionRules } from './revision-rules'

/**
 * Writes what another copy of the open document has otherwise into it, and keeps the tracked changes of both, each under the name of
 * its author. Text that only one of them has, and nobody has added or removed, counts as changed by the current user.
 */
export class CDocumentMerger extends CDocumentComparator {
  protected override createRules(): RevisionRules {
    const own = super.createRules()
    return {
      removed: before => (isAddition(before) || isRemoval(before) ? before : own.removed(before)),
      added: info => (isRemoval(info) ? 'dropped' : isAddition(info) ? info : own.added(info)),
      common: (before, second) => pendingRevision(before, second),
    }
  }

  merge(): void {
    this.compare()
  }
}
