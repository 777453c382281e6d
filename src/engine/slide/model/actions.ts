import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { history } from '../../common/base/history/history'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { layOutChanges } from './layout-pass'
import { checkPages, type PagePart } from './page-locks'
import { pageFields } from './page-props'
import type { CPresentation } from './presentation'
import { deselectRemovedDrawings } from './selection-states'
import { updateInterface } from './interface-state'
import { settleEditedFields } from './slide-fields'
import type { SlidePage } from './slide-page'
import { watchTexts } from './timing/followed-texts'
import { CSlideTiming } from './timing/timing-tree'

/** State of the running action. */
export class ActionState {
  /** Number of running actions, one inside the other. */
  depth = 0
}

/** Pages that a command changes, in addition to the selected drawings. */
export interface LockedPages {
  readonly pages: Iterable<SlidePage>
  /** The part of each page that is changed. Without it, the whole pages are locked. */
  readonly part?: PagePart
}

/**
 * Runs a command of the user as one undo step. Rights and locks are checked first. Layout and screens are updated once,
 * at the end of the outermost action. If `step` throws, its changes are undone. Returns false if the command was
 * refused.
 */
export function runAction(
  presentation: CPresentation,
  description: number,
  step: () => void,
  locked?: LockedPages,
): boolean {
  const { action, editor } = presentation
  // Text that is still being composed becomes an undo step of its own.
  if (action.depth === 0 && description !== ActionDescription.ComposeText) editor?.input.acceptComposed()
  if (editor?.permits('edit') === false) {
    editor.refuse()
    return false
  }
  if (locked && coEditing.isLocked(check => checkPages(check, locked.pages, locked.part ?? 'page'))) return false
  runStep(presentation, description, step)
  return true
}

/**
 * Runs an undo step without checking rights and locks. Within another action, it belongs to the undo step of that
 * action, except for corrections of typed text.
 */
export function runStep(presentation: CPresentation, description: number, step: () => void): void {
  const { editor } = presentation
  editor?.raise('zyl_onUserActionStart')
  try {
    recordStep(presentation, description, step)
  } finally {
    refresh(presentation)
    editor?.raise('zyl_onUserActionEnd')
  }
}

/** Runs an undo step like runStep(), but leaves it to the caller to update layout and screens, and to raise events. */
export function recordStep(presentation: CPresentation, description: number, step: () => void): void {
  const { action } = presentation
  const isPart = action.depth > 0 && description !== ActionDescription.AutoCorrectText
  action.depth++
  try {
    if (isPart) return step()
    const { editedPage } = presentation
    const timing = editedPage?.props.timing
    const fitToTexts = timing instanceof CSlideTiming ? watchTexts(timing) : undefined
    history.runAction(description, () => {
      step()
      if (!editedPage) return
      settleEditedFields(editedPage.changedDrawings)
      const fitted = editedPage.props.timing === timing ? fitToTexts?.() : timing
      if (fitted !== timing) pageFields.timing.set(editedPage, fitted)
    })
  } finally {
    action.depth--
  }
}

/**
 * Lays out and shows everything that has changed. Does nothing within an action, because this is done when the action
 * ends.
 */
export function refresh(presentation: CPresentation): void {
  layOut(presentation)
  updateInterface(presentation)
}

/** Lays out everything that has changed, like refresh(), but doesn't update the screens. */
export function layOut(presentation: CPresentation): void {
  if (presentation.action.depth > 0) return
  deselectRemovedDrawings(presentation)
  layOutChanges(presentation)
}
