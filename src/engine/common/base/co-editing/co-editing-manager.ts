import type { Change } from '../history/change'
import type { FieldChange } from '../records/recorded-fields'
import { onResetEngine } from '../reset-engine'
import { ContentChangeLog } from './content-change-log'
import { HeldPositions, type PositionLevel } from './held-positions'
import { LockCheck } from './object-lock'

/** The own changes that the others don't have yet. */
interface PendingChanges {
  /** By owner and content list. */
  readonly logs: ReadonlyMap<object, ReadonlyMap<object, ContentChangeLog>>
  /** By owner, in the order in which they were made. */
  readonly fields: ReadonlyMap<object, readonly FieldChange[]>
}

/** Where another user writes. */
interface RemoteCursor {
  /** In a run. Changes move it. */
  readonly place: PositionLevel
  /** Stands beside the cursor where there is no room for a name. */
  readonly shortId: string
  /** It is to be seen: its user has just moved it. */
  readonly isShown: boolean
}

/**
 * The document as several users share it, here for a user who is alone with it: every lock is granted at once and
 * nobody else is reported. A manager that talks to a server extends this one and takes its place with `useCoEditing`.
 */
export class CoEditingManager {
  /** Whoever keeps a place in the document holds it here. */
  readonly positions = new HeldPositions()
  /** What others have changed. They can take it back, so the objects in it have to be found as long as the session lasts. */
  readonly loadedChanges: Change[] = []
  /** By the ids of their users. */
  private readonly heldCursors = new Map<string, RemoteCursor>()
  private pending: PendingChanges | undefined

  isSingleUser(): boolean {
    return true
  }

  /** Several users type without locking what they type into. */
  isFastMode(): boolean {
    return false
  }

  /** Asks for everything that `gather` names. A command that gets the answer true must not change anything. */
  isLocked(gather: (check: LockCheck) => void): boolean {
    const check = new LockCheck()
    gather(check)
    if (check.isRefused()) return true
    let granted = true
    if (check.wanted.size > 0) this.requestLocks(check.wanted, answer => (granted = answer))
    return !granted
  }

  /** `answer` may come later; until then the command goes on. */
  requestLocks(_ids: ReadonlySet<string>, answer: (granted: boolean) => void): void {
    answer(true)
  }

  get cursors(): ReadonlyMap<string, RemoteCursor> {
    return this.heldCursors
  }

  /** In the place of the one that the user had. */
  showCursor(userId: string, cursor: RemoteCursor): void {
    this.removeCursor(userId)
    this.positions.hold([cursor.place])
    this.heldCursors.set(userId, cursor)
  }

  removeCursor(userId: string): void {
    const cursor = this.heldCursors.get(userId)
    if (cursor) this.positions.release([cursor.place])
    this.heldCursors.delete(userId)
  }

  /** Changes of other users are being applied. */
  isLoadingChanges(): boolean {
    return this.pending !== undefined
  }

  whileLoadingChanges<Result>(pending: PendingChanges, load: () => Result): Result {
    this.pending = pending
    try {
      return load()
    } finally {
      this.pending = undefined
    }
  }

  /** Maps the positions of the changes that are being loaded. */
  pendingChanges(owner: object, list: object): ContentChangeLog {
    return this.pending?.logs.get(owner)?.get(list) ?? new ContentChangeLog()
  }

  pendingFieldChanges(owner: object): readonly FieldChange[] {
    return this.pending?.fields.get(owner) ?? []
  }
}

export let coEditing = new CoEditingManager()

export function useCoEditing(manager: CoEditingManager): void {
  coEditing = manager
}

onResetEngine(() => useCoEditing(new CoEditingManager()))
