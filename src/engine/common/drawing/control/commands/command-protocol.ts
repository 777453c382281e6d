import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { getSelectedDrawings } from '../selection/selection'
import { restoreSelectionSnapshot, takeSelectionSnapshot } from '../selection/selection-snapshot'
import { syncTextCursor } from '../text/text-target'

interface CommandOptions {
  /** Name of the undo step, a value of `DrawingAction`. */
  readonly description?: number
  /** Whether selectionChanged() of the owner is not called afterwards. */
  readonly keepsScreens?: boolean
  /** Whether the command runs without requesting a lock for the drawings. */
  readonly skipsLock?: boolean
}

/** Returns the outermost group that contains a drawing, or the drawing itself. */
export function outermostOf(drawing: GraphicObjectBase): GraphicObjectBase {
  let outermost = drawing
  while (outermost.group) outermost = outermost.group
  return outermost
}

/**
 * Runs a command that changes drawings: requests the locks, creates one undo step, recalculates, and raises events.
 * Returns whether the locks were granted immediately, or undefined if another user has locked the whole document. In
 * that case the command is dropped.
 */
export function runObjectsCommand(
  controller: GraphicObjectsController,
  command: () => void,
  drawings: Iterable<GraphicObjectBase>,
  { description = DrawingAction.Command, keepsScreens = false, skipsLock = false }: CommandOptions = {},
): boolean | undefined {
  const { owner } = controller
  if (owner.isLocked) return undefined
  const locked = [...new Set(Array.from(drawings, outermostOf))]
  const snapshot = takeSelectionSnapshot(controller)
  const runAfterLock = (granted: boolean, immediate: boolean): void => {
    if (!granted) return
    owner.events?.raise('zyl_onUserActionStart')
    try {
      try {
        owner.runStep(description, () => {
          if (!immediate) {
            // The user may have selected something else while the lock was requested.
            restoreSelectionSnapshot(controller, snapshot)
            for (const drawing of locked) drawing.lock = 'own'
          }
          const watched = locked.map(drawing => drawing.watchMembers?.())
          command()
          for (const end of watched) end?.()
        })
      } finally {
        // Also after an error, so that the drawings look as before.
        owner.recalculate()
      }
      syncTextCursor(controller, { keepsHidden: true })
      owner.commandDone?.()
    } finally {
      owner.events?.raise('zyl_onUserActionEnd')
      controller.redrawOverlay()
      if (!keepsScreens) owner.selectionChanged()
    }
  }
  if (!skipsLock && owner.requestLock) return owner.requestLock(locked, runAfterLock)
  runAfterLock(true, true)
  return true
}

/** Runs a command like runObjectsCommand(), for the selected drawings and the `extra` ones that it also changes. */
export function runSelectionCommand(
  controller: GraphicObjectsController,
  command: () => void,
  { extra = [], ...options }: CommandOptions & { readonly extra?: readonly GraphicObjectBase[] } = {},
): boolean | undefined {
  return runObjectsCommand(controller, command, [...getSelectedDrawings(controller), ...extra], options)
}
