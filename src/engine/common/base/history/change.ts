import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { RegisteredObject } from '../object-registry'

/** A model object whose changes are recorded. */
export interface HistoryTarget extends RegisteredObject {
  /**
   * Adds to the history's recalculation data what `change` touches. `change` is a change record, or the data of an item
   * that was added without one.
   */
  refreshRecalcData?(change: unknown): void
}

/** An RGB colour that marks what another user changed. */
export interface UserColor {
  readonly r: number
  readonly g: number
  readonly b: number
}

/** What a change asks, and answers, when it is checked whether undoing it would touch what another user holds. */
export interface LockContext {
  isLocked(): boolean
  lock(): void
  /** True when the change lies at the outermost level of its action. */
  isOutermost(): boolean
}

/**
 * One recorded change of one model object. It is added to the history before the object changes. The factory (see
 * `registerChange`) builds it from its target alone, and `readBody` fills it.
 */
export interface Change<Target extends HistoryTarget = HistoryTarget> {
  readonly target: Target
  /** The number under which the change is registered. */
  readonly type: number
  undo(): void
  redo(): void
  /** Old and new value both, so that the reader can undo the change too. */
  writeBody(stream: MemoryStream): void
  readBody(stream: BinaryStreamReader): void
  /** Applies a change that another user made. Missing: `redo`. */
  load?(color: UserColor | null): void
  /** False when nothing has to be recalculated after the change. Missing: the target is asked for its recalculation data. */
  needsRecalc?(): boolean
  /** Adds its recalculation data when a list of changes is recalculated. Missing: the target's `refreshRecalcData`. */
  addOwnRecalcData?(): void
  checkLock?(context: LockContext): void
  /** Called before anything else when the change is added, also while recording is off. */
  prepareForAdd?(): void
  /** Set on changes that add to or remove from a list of content. */
  readonly isContentChange?: boolean
}
