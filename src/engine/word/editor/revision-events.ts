import { platform } from '../../common/base/platform'
import type { Document } from '../document/document'
import { movedTextOf } from '../document/review/move-parts'
import { reviewAnchor, revisionsAtCursor } from '../document/review/review-selection'
import { leaveReviewed } from '../document/review/review-steps'
import { hasSelection } from '../document/selected-texts'
import type { ShownRevision } from '../revisions/moved-text-groups'
import type { ReviewAnchor } from '../text/revisions/revisions-collector'
import { RevisionChange } from './revision-change'
import type { WordEditor } from './word-editor'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the tracked changes at the cursor are no longer the same. Review commands apply to the first one.
     * `isVisible` is false if text is selected, unless the user has stepped to a change.
     */
    zyl_onShowRevisionsChange: [changes: readonly RevisionChange[], isVisible: boolean, anchor?: ReviewAnchor]
    /** Called when the change that the user has stepped to is now in a different place. */
    zyl_onMoveRevisionsChange: [anchor: ReviewAnchor]
  }
}

/** Notifies the screens of the tracked changes at the cursor, at most once per frame and only if they are different. */
export function followRevisions(editor: WordEditor): void {
  let isWaiting = false
  let shownFor = editor.document
  const tell = (): void => {
    isWaiting = false
    const { document } = editor
    const { revisions } = document
    leaveReviewed(document)
    const isVisible = revisions.current !== undefined || !hasSelection(document)
    const anchor = reviewAnchor(document)
    const hasMoved = revisions.moveAnchor(anchor)
    const isNews = revisions.update(revisionsAtCursor(document), isVisible) || document !== shownFor
    shownFor = document
    if (!isNews) {
      if (anchor && hasMoved) editor.raise('zyl_onMoveRevisionsChange', anchor)
      return
    }
    editor.raise(
      'zyl_onShowRevisionsChange',
      revisions.shown.map(revision => new RevisionChange(revision, { isMovedDown: isMovedDown(document, revision) })),
      isVisible,
      anchor,
    )
  }
  const wait = (): void => {
    if (!isWaiting) platform.requestFrame(tell)
    isWaiting = true
  }
  for (const event of ['zyl_onCursorMove', 'zyl_onSelectionEnd', 'zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const) {
    editor.zyl_registerCallback(event, wait)
  }
}

function isMovedDown(document: Document, revision: ShownRevision): boolean {
  const { from, to } = movedTextOf(document, revision) ?? {}
  const { fields } = document
  return !!from && !!to && fields.indexOf(from.start.paragraph) < fields.indexOf(to.start.paragraph)
}
