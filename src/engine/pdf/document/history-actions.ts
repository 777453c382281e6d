import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { history } from '../../common/base/history/history'
import type { HistoryStep } from '../../common/base/history/history-point'
import type { CommandEffect } from '../../common/editor/editor-base'
import type { PdfPageObject } from './page-object'
import type { CPdfDocument } from './pdf-document'

/** What is known of the action that is open. */
export class ActionState {
  /** How many are open inside of each other. */
  depth = 0
  /** At the end of the outermost one, all is taken back. */
  isCancelled = false
  stepBefore: HistoryStep | undefined = undefined
}

interface ActionOptions {
  /** The right that the user needs for it. */
  readonly effect?: CommandEffect
  /** What is changed: nobody else may hold it. */
  readonly objects?: readonly PdfPageObject[]
}

/**
 * Does what the user has asked for: checks rights and locks, and shows what has changed. Answers what `step` answers, or false when
 * it was refused. What fails half-way is taken back.
 */
export function doAction<Result>(
  document: CPdfDocument,
  description: number,
  step: () => Result,
  { effect = 'edit', objects = [] }: ActionOptions = {},
): Result | false {
  const { editor } = document
  if (editor?.permits(effect) === false) {
    editor.refuse()
    return false
  }
  const isLocked = coEditing.isLocked(check => {
    for (const { lock, id } of objects) if (lock) check.add(lock, id)
  })
  if (isLocked) return false
  startAction(document, description)
  try {
    return step()
  } catch (error) {
    history.removeLastPoint()
    throw error
  } finally {
    finishAction(document)
  }
}

/** Who may edit a file can mark it too, and who may comment on it. */
export function markingRight({ editor }: CPdfDocument): CommandEffect {
  return editor?.permits('comment') === false ? 'edit' : 'comment'
}

/** One inside of another gets a step of its own. */
export function startAction(document: CPdfDocument, description: number): void {
  const { action, editor } = document
  editor?.raise('zyl_onUserActionStart')
  if (action.depth++ === 0) {
    action.isCancelled = false
    action.stepBefore = history.getStep(0)
  }
  history.startAction(description)
}

/** False when nothing is left of it: it has changed nothing, or was cancelled. */
export function finishAction(document: CPdfDocument): boolean {
  const { action, editor } = document
  if (action.depth === 0) return false
  const isCancelled = action.depth === 1 && action.isCancelled
  try {
    if (isCancelled) history.removeLastPoint()
    history.finishAction()
  } finally {
    action.depth--
    refresh(document)
    editor?.raise('zyl_onUserActionEnd')
  }
  if (isCancelled) editor?.reportError(c_oZylError.ID.ActionCancelledError)
  return history.getStep(0) !== action.stepBefore
}

/** Something in the document refuses what the user does: at its end the action is taken back, with all inside of it. */
export function cancelAction({ action }: CPdfDocument): void {
  action.isCancelled = true
}

/** Lays out what has changed and shows it. Inside of an action its end does that. */
export function refresh(document: CPdfDocument): void {
  if (document.action.depth > 0) return
  document.showChanges()
  document.editor?.reportState()
}
