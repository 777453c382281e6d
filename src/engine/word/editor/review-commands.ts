import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { UserInfoParser } from '../../common/base/user-info-parser'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { isSelectionUse } from '../blocks/container-selection'
import { currentText } from '../document/position-types'
import type { DisplayModeInReview } from '../document/review/display-modes'
import { otherEndOfMove } from '../document/review/move-parts'
import { setDisplayModeInReview } from '../document/review/review-display'
import { reviewRevision, reviewSelection, revisionsAtCursor } from '../document/review/review-selection'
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

const reviewQueries = {
  /** Whether there are tracked changes, in whatever text. */
  zyl_HaveRevisionsChanges(editor: WordEditor, _inAllTexts?: boolean): boolean {
    return editor.document.isReviewPreview || hasRevisions(editor.document)
  },

  /** Or in what is selected. */
  zyl_hasChangeAtCursor(editor: WordEditor): boolean {
    return revisionsAtCursor(editor.document).length > 0
  },

  /** Whether what the user changes is recorded. */
  zyl_IsTrackRevisions(): boolean {
    return trackChanges.isOn
  },

  /** The user's own choice, which is not stored with the document. Who may only make proposals has none. */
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

  /** To where moved text was, or to where it is now. */
  zyl_FollowRevisionMove(editor: WordEditor, { revision }: RevisionChange): void {
    const other = otherEndOfMove(editor.document, revision)
    if (other) stepTo(editor.document, other)
  },
}

const reviewCommands = {
  /** Without a change, what is selected, or the change at the cursor. */
  zyl_AcceptChanges(editor: WordEditor, change?: RevisionChange): void {
    reviewChange(editor, 'accept', change?.revision)
  },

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

/** Who may only make proposals decides about none, and in a protected document nobody does. */
function mayReview({ document, isReviewOnly }: WordEditor): boolean {
  return !isReviewOnly && document.protection.editType === c_oZylEDocProtect.None
}

function reviewChange(editor: WordEditor, decision: ReviewDecision, given?: ShownRevision): void {
  const { document } = editor
  const { revisions } = document
  const found = revisionsAtCursor(document)
  const [atCursor] = found
  const isOneChange = !isSelectionUse(currentText(document)) || found.length === 1
  const revision = given ?? revisions.current ?? (isOneChange && atCursor ? revisions.asShown(atCursor) : undefined)
  // What is selected can be everybody's.
  const isAllowed = revision ? UserInfoParser.canEditReview(revision.userName) : !UserInfoParser.isReviewLimited
  if (!mayReview(editor) || !isAllowed) return editor.refuse()
  if (!revision) return void reviewSelection(document, decision)
  // The screens may not have heard yet that it is gone.
  if (!revisions.isCurrent(revision) || !reviewRevision(document, revision, decision)) return
  revisions.goesOn = true
  // A mark can have to wait for other changes, which come next.
  if (revisions.isCurrent(revision)) stepTo(document, revision)
  else revisions.current = undefined
}

registerCommands(WordEditor, 'none', reviewQueries)
registerCommands(WordEditor, 'edit', reviewCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof reviewQueries>, RestrictedCommandMethods<typeof reviewCommands> {}
}
