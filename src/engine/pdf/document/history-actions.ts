import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { history } from '../../common/base/history/history'
import type { HistoryStep } from '../../common/base/history/history-point'
import type { CommandRight } from '../../common/editor/editor-base'
import type { PdfPageObject } from './page-object'
import type { CPdfDocument } from './pdf-document'

/** State of the actions that are running. */
export class ActionState {
  /** Number of running actions, nested inside each other. */
  depth = 0
  /** Whether everything is undone at the end of the outermost action. */
  isCancelled = false
  stepBefore: HistoryStep | undefined = undefined
}

interface ActionOptions {
  /** Permission that the user needs. */
  readonly right?: CommandRight
  /** Objects that the action changes. It is refused if another user has locked one of them. */
  readonly objects?: readonly PdfPageObject[]
}

/**
 * Runs a user action: checks permissions and locks, and shows what has changed. Returns the result of `step`, or false
 * if the action was refused. If `step` throws, its changes are undone.
 */
export function doAction<Result>(
  document: CPdfDocument,
  description: number,
  step: () => Result,
  { right = 'edit', objects = [] }: ActionOptions = {},
): Result | false {
  const { editor } = document
  if (editor?.permits(right) === false) {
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

/** Returns the permission to check before annotations are changed. The user needs the right to edit or to comment. */
export function markingRight({ editor }: CPdfDocument): CommandRight {
  return editor?.permits('comment') === false ? 'edit' : 'comment'
}

/** Begins an action. An action inside another one gets its own undo step. */
export function startAction(document: CPdfDocument, description: number): void {
  const { action, editor } = document
  editor?.raise('zyl_onUserActionStart')
  if (action.depth++ === 0) {
    action.isCancelled = false
    action.stepBefore = history.getStep(0)
  }
  history.startAction(description)
}

/**
 * Ends the innermost action. Returns whether the outermost action has changed anything so far, or false if it was
 * cancelled.
 */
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

/**
 * Cancels the running actions: at the end of the outermost one, everything that it and its nested actions did is
 * undone.
 */
export function cancelAction({ action }: CPdfDocument): void {
  action.isCancelled = true
}

/** Lays out and repaints what has changed. Does nothing inside an action, because the end of the action does it. */
export function refresh(document: CPdfDocument): void {
  if (document.action.depth > 0) return
  document.showChanges()
  document.editor?.reportState()
}
