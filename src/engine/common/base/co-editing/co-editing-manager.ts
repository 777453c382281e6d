import type { Change } from '../history/change'
import type { FieldChange } from '../records/recorded-fields'
import { onResetEngine } from '../reset-engine'
import { ContentChangeLog } from './content-change-log'
import { HeldPositions, type PositionLevel } from './held-positions'
import { LockCheck } from './object-lock'

/** Changes of this user that other users don't have yet. */
interface PendingChanges {
  /** Changes of content lists, by owner and list. */
  readonly logs: ReadonlyMap<object, ReadonlyMap<object, ContentChangeLog>>
  /** Changes of fields by owner, in the order in which they were made. */
  readonly fields: ReadonlyMap<object, readonly FieldChange[]>
}

/** The text cursor of another user. */
interface RemoteCursor {
  /** Position in a run. It is updated when the text changes. */
  readonly textPosition: PositionLevel
  /** Short user id, displayed beside the cursor if there is no room for a name. */
  readonly shortId: string
  /** Whether the user's name is displayed, because the cursor has just moved. */
  readonly isShown: boolean
}

/**
 * Manages the editing of one document by several users. This class is for a single user: it grants every lock and
 * reports no other users. A manager that talks to a server extends it and is set with `useCoEditing`.
 */
export class CoEditingManager {
  /** Positions in the document that are updated when the content changes. */
  readonly positions = new HeldPositions()
  /**
   * Changes of other users. They are kept for the whole session, because the users can undo them and their objects must
   * then be found.
   */
  readonly loadedChanges: Change[] = []
  /** Cursors of other users by user id. */
  private readonly heldCursors = new Map<string, RemoteCursor>()
  private pending: PendingChanges | undefined

  isSingleUser(): boolean {
    return true
  }

  /** Whether several users can type in the same text without locking it. */
  isFastMode(): boolean {
    return false
  }

  /**
   * Requests locks for all objects that `gather` adds. Returns whether a lock was refused. The command must then change
   * nothing.
   */
  isLocked(gather: (check: LockCheck) => void): boolean {
    const check = new LockCheck()
    gather(check)
    if (check.isRefused()) return true
    let granted = true
    if (check.idsToLock.size > 0) this.requestLocks(check.idsToLock, answer => (granted = answer))
    return !granted
  }

  /** Calls `answer` with the result, possibly later. Until then, the command is allowed to continue. */
  requestLocks(_ids: ReadonlySet<string>, answer: (granted: boolean) => void): void {
    answer(true)
  }

  get cursors(): ReadonlyMap<string, RemoteCursor> {
    return this.heldCursors
  }

  /** Adds the cursor of a user and removes the previous one. */
  showCursor(userId: string, cursor: RemoteCursor): void {
    this.removeCursor(userId)
    this.positions.hold([cursor.textPosition])
    this.heldCursors.set(userId, cursor)
  }

  removeCursor(userId: string): void {
    const cursor = this.heldCursors.get(userId)
    if (cursor) this.positions.release([cursor.textPosition])
    this.heldCursors.delete(userId)
  }

  /** Whether changes of other users are being applied. */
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

  /** Returns the log that adjusts positions in a list to this user's unsent changes. */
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
