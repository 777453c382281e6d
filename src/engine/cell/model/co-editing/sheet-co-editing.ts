import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import type { CellRectangle } from '../cell-rectangle'

/** Something that a command is going to change: an object such as a drawing, a whole sheet, or cells. */
export interface SheetLock {
  /** Id of the sheet, or undefined for something that belongs to the workbook. */
  readonly sheetId?: string
  readonly objectId?: string
  readonly range?: CellRectangle
}

/**
 * Locks on the parts of a workbook that commands change. This is the version for a single user: nobody else holds a
 * lock.
 */
export class SheetCoEditing {
  /** Whether all commands are currently blocked. */
  readonly isGloballyLocked = false

  /** Whether users see each other's changes at once, without locks on what they edit. */
  get isFastMode(): boolean {
    return coEditing.isFastMode()
  }

  /** Requests the locks. `done` receives the result, possibly later. Returns true if the locks were granted at once. */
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
}

function nameOf({ sheetId = '', objectId = '', range }: SheetLock): string {
  return [sheetId, objectId, range?.toA1() ?? ''].join('/')
}
