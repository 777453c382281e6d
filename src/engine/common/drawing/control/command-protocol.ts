import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { GraphicObjectsController } from './controller'
import { DrawingAction } from './drawing-actions'
import { getSelectedDrawings } from './selection'
import { restoreSelectionSnapshot, takeSelectionSnapshot } from './selection-snapshot'
import { syncTextCursor } from './text-target'

interface CommandOptions {
  /** What the history calls the step. */
  readonly description?: number
  /** What the screens show of the selected drawings stays as it is. */
  readonly keepsScreens?: boolean
  /** Nobody is asked whether the drawings are free. */
  readonly skipsLock?: boolean
}

/** The drawing that stands on the page: the outermost group around a member. */
export function outermostOf(drawing: GraphicObjectBase): GraphicObjectBase {
  let outermost = drawing
  while (outermost.group) outermost = outermost.group
  return outermost
}

/**
 * Every change of drawings goes this way: their locks, one undo step, recalculation, news. Answers what the lock check does at
 * once; undefined when somebody holds the whole document, and the command is dropped.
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
  const proceed = (granted: boolean, immediate: boolean): void => {
    if (!granted) return
    owner.events?.raise('zyl_onUserActionStart')
    try {
      owner.runStep(description, () => {
        if (!immediate) {
          // The user may have selected something else while the answer was on its way.
          restoreSelectionSnapshot(controller, snapshot)
          for (const drawing of locked) drawing.lock = 'own'
        }
        const watched = locked.map(drawing => drawing.watchMembers?.())
        command()
        for (const end of watched) end?.()
      })
      owner.recalculate()
      syncTextCursor(controller, { keepsHidden: true })
      owner.commandDone?.()
    } finally {
      owner.events?.raise('zyl_onUserActionEnd')
      controller.redrawOverlay()
      if (!keepsScreens) owner.selectionChanged()
    }
  }
  if (!skipsLock && owner.requestLock) return owner.requestLock(locked, proceed)
  proceed(true, true)
  return true
}

/** The same for what is selected, and `extra` drawings that change with it. */
export function runSelectionCommand(
  controller: GraphicObjectsController,
  command: () => void,
  { extra = [], ...options }: CommandOptions & { readonly extra?: readonly GraphicObjectBase[] } = {},
): boolean | undefined {
  return runObjectsCommand(controller, command, [...getSelectedDrawings(controller), ...extra], options)
}
