import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { history } from '../../common/base/history/history'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { layOutChanges } from './layout-pass'
import { checkPages, type PagePart } from './page-locks'
import { pageFields } from './page-props'
import type { CPresentation } from './presentation'
import { leaveGoneDrawings } from './selection-states'
import { updateInterface } from './interface-state'
import { settleEditedFields } from './slide-fields'
import type { SlidePage } from './slide-page'
import { watchTexts } from './timing/followed-texts'
import { CSlideTiming } from './timing/timing-tree'

/** What is known of the action that is open. */
export class ActionState {
  /** How many are open inside of each other. */
  depth = 0
}

/** What a command changes besides the selected drawings. */
export interface LockedPages {
  readonly pages: Iterable<SlidePage>
  /** Missing: all of them. */
  readonly part?: PagePart
}

/**
 * Does what the user has asked for as one undo step: checks rights and locks, changes the model, lays out and tells the screens,
 * once, at the end of the outermost action. What fails half-way is taken back. False when it was refused.
 */
export function runAction(
  presentation: CPresentation,
  description: number,
  step: () => void,
  locked?: LockedPages,
): boolean {
  const { action, editor } = presentation
  // What is still being composed is a step of its own.
  if (action.depth === 0 && description !== ActionDescription.ComposeText) editor?.input.takeComposed()
  if (editor?.permits('edit') === false) {
    editor.refuse()
    return false
  }
  if (locked && coEditing.isLocked(check => checkPages(check, locked.pages, locked.part ?? 'page'))) return false
  runStep(presentation, description, step)
  return true
}

/** The same once rights and locks are known. Inside of another action it belongs to that, but for corrections of what is typed. */
export function runStep(presentation: CPresentation, description: number, step: () => void): void {
  const { action, editor } = presentation
  const isPart = action.depth > 0 && description !== ActionDescription.AutoCorrectText
  editor?.raise('zyl_onUserActionStart')
  action.depth++
  try {
    if (isPart) step()
    else {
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
    }
  } finally {
    action.depth--
    refresh(presentation)
    editor?.raise('zyl_onUserActionEnd')
  }
}

/** Lays out what has changed and shows it. Inside of an action its end does that. */
export function refresh(presentation: CPresentation): void {
  if (presentation.action.depth > 0) return
  leaveGoneDrawings(presentation)
  layOutChanges(presentation)
  updateInterface(presentation)
}
