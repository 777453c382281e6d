import { platform } from '../../common/base/platform'
import type { Document } from '../document/document'
import { movedTextOf } from '../document/review/move-parts'
import { revisionsAtCursor } from '../document/review/review-selection'
import { leaveReviewed } from '../document/review/review-steps'
import { hasSelection } from '../document/selected-texts'
import type { ShownRevision } from '../revisions/moved-text-groups'
import { RevisionChange } from './revision-change'
import type { WordEditor } from './word-editor'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** The tracked changes at the cursor; the first is the one that a review is about. Not visible beside a selection. */
    zyl_onShowRevisionsChange: [changes: readonly RevisionChange[], isVisible: boolean]
  }
}

/** Tells the screens which changes there are at the cursor: once a frame, and only when they are others. */
export function followRevisions(editor: WordEditor): void {
  let isWaiting = false
  const tell = (): void => {
    isWaiting = false
    const { document } = editor
    const { revisions } = document
    leaveReviewed(document)
    const isVisible = revisions.current !== undefined || !hasSelection(document)
    if (!revisions.update(revisionsAtCursor(document), isVisible)) return
    editor.raise(
      'zyl_onShowRevisionsChange',
      revisions.shown.map(revision => new RevisionChange(revision, { isMovedDown: isMovedDown(document, revision) })),
      isVisible,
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
