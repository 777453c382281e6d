import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { RegisteredObject } from '../object-registry'

/** A model object whose changes are recorded. */
export interface HistoryTarget extends RegisteredObject {
  /**
   * Adds to the history's recalculation data what a layout pass has to do after `change`, besides laying out what the
   * change itself has marked.
   */
  refreshRecalcData?(change: Change): void
}

/**
 * One recorded change of one model object. It is added to the history before the object changes. `registerChange` says
 * how it is built from its target alone, for `readBody` to fill it.
 */
export interface Change<Target extends HistoryTarget = HistoryTarget> {
  readonly target: Target
  /** The number under which the change is registered. */
  readonly type: number
  undo(): void
  redo(): void
  /** Old and new value both: whoever reads the change can undo it too. */
  writeBody(stream: MemoryStream): void
  readBody(stream: BinaryStreamReader): void
  /** Applies a change that another user made. Missing: `redo`. */
  load?(color: UserColor | null): void
  /** False when nothing has to be recalculated after the change. Missing: true. */
  needsRecalc?(): boolean
  /** Adds the change's recalculation data. Missing: the target's `refreshRecalcData` does. */
  addOwnRecalcData?(): void
  /** Locks the context when undoing the change would touch what another user holds. */
  checkLock?(context: UndoLockContext): void
  /** The change goes on typing where `earlier` had come to. */
  continues?(earlier: Change): boolean
  /** Called before anything else when the change is added, also while recording is off. */
  prepareForAdd?(): void
}

/** Marks what another user changed. */
export interface UserColor {
  readonly r: number
  readonly g: number
  readonly b: number
}

export interface UndoLockContext {
  readonly document: unknown
  isLocked(): boolean
  lock(): void
  /** The change lies where the nesting of its point (see `HistoryPoint`) has come down to 0. */
  isOutsideNesting(): boolean
}
