import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { UserInfoParser } from '../../common/base/user-info-parser'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import type { DisplayModeInReview } from '../document/review/display-modes'
import { otherEndOfMove } from '../document/review/move-parts'
import { setDisplayModeInReview } from '../document/review/review-display'
import {
  onlyRevision,
  reviewRevision,
  reviewSelection,
  revisionsAtCursor,
  selectedRevisions,
} from '../document/review/review-selection'
import { stepTo, stepToNext } from '../document/review/review-steps'
import {
  acceptAllRevisions,
  hasRevisions,
  rejectAllRevisions,
  type ReviewDecision,
} from '../document/revision-commands'
import type { ShownRevision } from '../revisions/moved-text-groups'
import { trackChanges } from '../text/props/track-changes-state'
import type { RevisionChange } from './revision-change'
import { WordEditor } from './word-editor'

const unrestricted = {
  /** Whether any text of the document has tracked changes. */
  zyl_HaveRevisionsChanges(editor: WordEditor, _inAllTexts?: boolean): boolean {
    return editor.document.isReviewPreview || hasRevisions(editor.document)
  },

  /** Whether there is a tracked change at the cursor or in the selection. */
  zyl_hasChangeAtCursor(editor: WordEditor): boolean {
    return revisionsAtCursor(editor.document).length > 0
  },

  /** Whether the user's changes are tracked. */
  zyl_IsTrackRevisions(): boolean {
    return trackChanges.isOn
  },

  /**
   * Turns tracking on or off by the user's own choice, which isn't stored in the document. Users who may only suggest
   * changes have no choice.
   */
  zyl_SetTrackRevisions(editor: WordEditor, isOn: boolean): void {
    editor.document.recordsByChoice = isOn
    editor.document.updateTracking()
  },

  zyl_SetDisplayModeInReview(editor: WordEditor, mode: DisplayModeInReview): void {
    setDisplayModeInReview(editor.document, mode)
  },

  zyl_GetNextRevisionsChange(editor: WordEditor): void {
    stepToNext(editor.document, 1)
  },

  zyl_GetPrevRevisionsChange(editor: WordEditor): void {
    stepToNext(editor.document, -1)
  },

  /** Moves from the old place of moved text to its new place, or back, and selects the change there. */
  zyl_FollowRevisionMove(editor: WordEditor, { revision }: RevisionChange): void {
    const other = otherEndOfMove(editor.document, revision)
    if (other) stepTo(editor.document, other)
  },
}

const reviewCommands = {
  /** Accepts a change. Without `change`, the selected changes or the change at the cursor are accepted. */
  zyl_AcceptChanges(editor: WordEditor, change?: RevisionChange): void {
    reviewChange(editor, 'accept', change?.revision)
  },

  /** Rejects a change. Without `change`, the selected changes or the change at the cursor are rejected. */
  zyl_RejectChanges(editor: WordEditor, change?: RevisionChange): void {
    reviewChange(editor, 'reject', change?.revision)
  },

  zyl_AcceptAllChanges(editor: WordEditor): void {
    if (mayReview(editor) && !UserInfoParser.isReviewLimited) acceptAllRevisions(editor.document)
    else editor.refuse()
  },

  zyl_RejectAllChanges(editor: WordEditor): void {
    if (mayReview(editor) && !UserInfoParser.isReviewLimited) rejectAllRevisions(editor.document)
    else editor.refuse()
  },
}

/**
 * Whether the user may accept and reject changes. Nobody may in a protected document, and neither may users who can
 * only suggest changes.
 */
function mayReview({ document, isReviewOnly }: WordEditor): boolean {
  return !isReviewOnly && document.protection.editType === c_oZylEDocProtect.None
}

function reviewChange(editor: WordEditor, decision: ReviewDecision, shownRevision?: ShownRevision): void {
  const { document } = editor
  const { revisions } = document
  const only = onlyRevision(document)
  const revision = shownRevision ?? revisions.current ?? (only && revisions.asShown(only))
  const reviewed = revision ? [revision] : selectedRevisions(document)
  const isAllowed = reviewed.every(({ userName }) => UserInfoParser.canEditReview(userName))
  if (!mayReview(editor) || !isAllowed) return editor.refuse()
  if (!revision) return void reviewSelection(document, decision)
  // The screens may not know yet that the change no longer exists.
  if (!revisions.isCurrent(revision) || !reviewRevision(document, revision, decision)) return
  revisions.continues = true
  // A paragraph mark may have to wait for other changes, which come next.
  if (revisions.isCurrent(revision)) stepTo(document, revision)
  else revisions.current = undefined
}

registerCommands(WordEditor, 'none', unrestricted)
registerCommands(WordEditor, 'edit', reviewCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof reviewCommands> {}
}
