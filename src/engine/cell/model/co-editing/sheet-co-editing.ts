import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { CellRectangle } from '../cell-rectangle'

/** What a command is going to change: an object such as a drawing, a whole sheet, or cells. */
export interface SheetLock {
  /** Undefined for what belongs to the workbook. */
  readonly sheetId?: string
  readonly objectId?: string
  readonly range?: CellRectangle
}

/**
 * What the view of a workbook asks about other users, here for a user who is alone: nobody else holds a lock, and nothing that
 * was sent can be taken back.
 */
export class SheetCoEditing {
  /** While true no command changes anything. */
  readonly isGloballyLocked = false

  /** Users see each other's changes at once, without locks on what they edit. */
  get isFastMode(): boolean {
    return coEditing.isFastMode()
  }

  /** Asks for all of these, and calls back with the answer, perhaps later. True when they were granted at once. */
  lock(locks: readonly SheetLock[], done?: (granted: boolean) => void): boolean {
    let isGranted = false
    coEditing.requestLocks(new Set(locks.map(nameOf)), granted => {
      isGranted = granted
      done?.(granted)
    })
    return isGranted
  }

  isLockedByOthers(_lock: SheetLock): boolean {
    return false
  }

  canUndoSentChanges(): boolean {
    return false
  }
}

function nameOf({ sheetId = '', objectId = '', range }: SheetLock): string {
  return [sheetId, objectId, range?.toA1() ?? ''].join('/')
}
