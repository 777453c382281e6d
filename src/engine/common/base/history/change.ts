import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { RegisteredObject } from '../object-registry'

/** A model object whose changes are recorded. */
export interface HistoryTarget extends RegisteredObject {
  /**
   * Adds to the history's recalculation data what the next layout pass must do after `change`. Parts that the change
   * itself has marked are laid out anyway.
   */
  refreshRecalcData?(change: Change): void
}

/**
 * A recorded change of one model object. It is added to the history before the object changes. `registerChange`
 * registers how to create it from its target alone. `readBody` then fills it.
 */
export interface Change<Target extends HistoryTarget = HistoryTarget> {
  readonly target: Target
  /** Number under which this type of change is registered. */
  readonly type: number
  undo(): void
  redo(): void
  /** Writes both the old and the new value, so that the change can also be undone by its reader. */
  writeBody(stream: MemoryStream): void
  readBody(stream: BinaryStreamReader): void
  /** Applies a change that another user made. By default, `redo` is used. */
  load?(color: UserColor | null): void
  /** Whether the layout must be recalculated after the change. By default, it must. */
  needsRecalc?(): boolean
  /** Adds the change's recalculation data. By default, the target's `refreshRecalcData` does this. */
  addOwnRecalcData?(): void
  /** Locks the context if undoing the change would affect an object that another user has locked. */
  checkLock?(context: UndoLockContext): void
  /** Whether this change continues typing at the place where `earlier` ended. */
  continues?(earlier: Change): boolean
  /** Called first when the change is added, even while recording is off. */
  prepareForAdd?(): void
}

/** Colour that marks the changes of another user. */
export interface UserColor {
  readonly r: number
  readonly g: number
  readonly b: number
}

export interface UndoLockContext {
  readonly document: unknown
  isLocked(): boolean
  lock(): void
  /** Whether the nesting of the history point (see `HistoryPoint`) is 0 or less at this change. */
  isOutsideNesting(): boolean
}
