import { objectRegistry } from '../object-registry'
import { platform } from '../platform'
import { onResetEngine } from '../reset-engine'
import type { Change } from './change'
import { ChangeRecorder, forEachNewObject } from './change-recorder'
import { findStep, continuesTyping, HistoryItem, HistoryPoint, type HistoryStep } from './history-point'
import {
  collectRecalcData,
  filterParagraphs,
  RecalcData,
  RecalcEntryChange,
  type ParagraphFilter,
  type ParagraphSource,
  type RecalcEntry,
  type RecalcParagraph,
} from './recalc-data'
import { StreamOnlyChange } from './stream-only-changes'
import { absorbingDescriptions, ActionDescription } from './zyl-dfh'

/**
 * The parts of an undo history that models use. Spreadsheets have their own history, which also implements this
 * interface.
 */
export interface ModelHistory {
  /**
   * Records a change. Must be called before the target changes. Records nothing while `isOn` is false, such as before
   * the first point.
   */
  add(change: Change): void
  /** Whether changes are being recorded. */
  isOn(): boolean
  /** Number of reasons not to record changes. Nothing is recorded while it is above 0. */
  turnOffCount: number
  /** Registers a function that adds a draft to the document before the draft is changed. */
  keepDraftWhenChanged(keepDraft: () => void): void
  /** Whether changes are currently caused by undo or redo. */
  readonly inUndoRedo: boolean

  /**
   * Runs a user action. Its changes become one undo step. If `step` throws, its changes are undone. An action that
   * changes nothing leaves no step.
   */
  runAction<Result>(description: number, step: () => Result): Result
  /**
   * Begins an action, which lasts until `finishAction`. Use `runAction` if possible. In text documents, an action
   * inside another one gets its own undo step. On sheets, it belongs to the outermost action. Returns whether an undo
   * step was opened.
   */
  startAction(description: number, stateBefore?: unknown): boolean
  /** Ends the innermost action. */
  finishAction(): void
  /** Undoes everything that the innermost action has done. */
  removeLastPoint(): void
  /**
   * Key of a held step, such as everything that is done while a button is held down. While it is set, all actions
   * become one undo step.
   */
  heldStep: object | undefined
  canRedo(): boolean
  /**
   * Returns the last step that hasn't been undone, or the one that is `back` steps before it. Steps without changes are
   * not counted. Returns undefined if there are not that many.
   */
  getStep(back: number): HistoryStep | undefined

  /** Data for the next layout pass, in addition to the marks that changes leave in the objects. */
  readonly recalcData: RecalcData
  addRecalcData(entry: RecalcEntry): void
  /**
   * Begins a layout pass. Marks all objects that depend on what was changed, and returns what else must be
   * recalculated.
   */
  getRecalcData(): RecalcData
  /** Ends a layout pass. */
  resetRecalcIndex(): void
}

/** The document to which a history belongs. */
export interface HistoryDocument extends ParagraphSource {
  getSelectionState(): unknown
  setSelectionState(state: unknown): void
  /** Removes the selection. `isUndoRedo` is true if the document is about to be changed by undo or redo. */
  removeSelection(isUndoRedo: boolean): void
  onCreatePoint?(): void
}

/** State of the history that is saved during a preview. */
interface OuterHistory {
  /** Fields of the history that are restored after the preview. */
  readonly fields: Partial<History>
  readonly cutTail: HistoryPoint[]
  readonly outer: OuterHistory | undefined
  readonly state: object | undefined
  readonly streamPosition: number
}

/** A user action that has begun but not ended. */
interface OpenAction {
  readonly description: number
  readonly hasOwnPoint: boolean
  /** The point in which the action's changes begin. Undefined if there was no point yet. */
  readonly point: HistoryPoint | undefined
  /** Number of items that `point` already had when the action began. */
  readonly itemCount: number
  /** Selection in the document before the action. */
  readonly stateBefore: unknown
}

/**
 * The undo history of a text document or a presentation. Contains the changes of the model, grouped by user action, and
 * their bytes for other users.
 */
export class History extends ChangeRecorder implements ModelHistory {
  /** All points, oldest first. Those after `index` can be redone. */
  points: HistoryPoint[] = []
  /** Index of the current point, or -1 if there is none. */
  index = -1
  /** Index of the last point whose changes have been recalculated. */
  recalcIndex = -1
  turnOffCount = 0
  inUndoRedo = false
  heldStep: object | undefined
  /** Description of the point that was undone or redone last. Undefined if there is none. */
  replayedAction: number | undefined
  /** Whether added changes need no recalculation. */
  noRecalcMarks = false
  recalcData = new RecalcData()
  /** Changes that aren't in a point but must also be recalculated. Cleared by `resetRecalcIndex`. */
  extraRecalcChanges: Change[] = []
  /** Whether every change in the stream begins with its length in bytes. */
  hasLengthPrefix = false
  /** First of two values that are copied into every point description. */
  descriptionValueA = 0
  /** Second of two values that are copied into every point description. */
  descriptionValueB = 0
  /**
   * Functions that are called when an action begins, and after undo or redo. Paste options and other things that the
   * last action left on the screen are then outdated.
   */
  readonly stepListeners = new Set<() => void>()
  readonly document: HistoryDocument | undefined

  /** Index of the last point whose changes were sent, or -1 if there is none. */
  savedIndex = -1
  private lastSent: object | undefined
  /** Points that could be redone before the current point was created. */
  private cutTail: HistoryPoint[] = []
  /** Actions that haven't ended, from the outermost to the innermost. */
  private readonly openActions: OpenAction[] = []
  private nextIsSeparate = false
  private outer: OuterHistory | undefined

  constructor(document?: HistoryDocument) {
    super()
    this.document = document
  }

  isOn(): boolean {
    return this.turnOffCount === 0 && this.index >= 0
  }

  // Recording

  /**
   * Begins a user action, which lasts until `finishAction`. It gets its own undo step, even inside another action, so
   * that a correction can be undone without the typing that caused it. Only "replace all" and scripts include the
   * actions inside them in their own step. Returns whether a point was created.
   */
  startAction(description: number, stateBefore?: unknown): boolean {
    const isAbsorbed = absorbingDescriptions.has(this.openActions[0]?.description ?? ActionDescription.Unnamed)
    const hasOwnPoint = !isAbsorbed && this.createPoint(description, stateBefore)
    const point = this.points[this.index]
    this.openActions.push({
      description,
      hasOwnPoint,
      point,
      itemCount: point?.items.length ?? 0,
      stateBefore: hasOwnPoint ? point?.stateBefore : (stateBefore ?? this.document?.getSelectionState()),
    })
    return hasOwnPoint
  }

  /** Ends the innermost action. If it has changed nothing, its point is removed. */
  finishAction(): void {
    const { point, hasOwnPoint } = this.openActions.pop() ?? {}
    if (!point || !hasOwnPoint || point.items.length > 0) return
    const position = this.positionOf(point)
    // The point has already been removed.
    if (position < 0) return
    if (position === this.index) this.removePoints(position)
    else {
      // All changes were made by actions inside this one.
      this.points.splice(position, 1)
      if (this.recalcIndex >= position) this.recalcIndex--
      if (this.savedIndex >= position) this.savedIndex--
      this.index--
    }
  }

  /**
   * Creates the undo step of a user action. The steps that could be redone are dropped. Returns false while recording
   * is off.
   */
  createPoint(description: number = ActionDescription.Unnamed, stateBefore?: unknown): boolean {
    if (this.turnOffCount > 0) return false
    this.joinSteps()
    if (!this.outer) this.cleanStream(() => [...itemsOf(this.points), ...itemsOf(this.cutTail)])
    this.document?.onCreatePoint?.()
    const state = stateBefore === undefined ? this.document?.getSelectionState() : stateBefore
    if (!this.isLastPointEmpty()) this.cutTail = []
    if (this.canRedo()) this.cutTail = this.cutRedo()
    const { currentState: earlierState, heldStep } = this
    const isSeparate = this.nextIsSeparate || earlierState === this.lastSent
    this.points.push(new HistoryPoint(description, platform.now(), state, { isSeparate, earlierState, heldStep }))
    this.nextIsSeparate = false
    this.index++
    this.tellListeners()
    return true
  }

  add(change: Change): void
  /** Records something to recalculate that doesn't belong to a change. */
  add(change: null, entry: RecalcEntry): void
  add(change: Change | null, entry?: RecalcEntry): void {
    change?.prepareForAdd?.()
    const point = this.points[this.index]
    if (!point || this.turnOffCount > 0) return
    if (this.recalcIndex >= this.index) this.recalcIndex = this.index - 1
    if (change) {
      if (this.index < this.points.length - 1) this.dropRedo()
      if (this.savedIndex >= this.index) this.savedIndex = this.index - 1
      this.record(change, point.items)
    } else if (entry) {
      const entryChange = new RecalcEntryChange(this, entry)
      point.items.push(new HistoryItem(entryChange, this.stream.pos, 0, !this.noRecalcMarks))
    }
  }

  protected writeNewItem(change: Change): HistoryItem {
    const start = this.stream.pos
    this.writeChange(change)
    const needsRecalc = !this.noRecalcMarks && (change.needsRecalc?.() ?? true)
    return new HistoryItem(change, start, this.stream.pos - start, needsRecalc)
  }

  /** Appends the bytes of a change to the stream. */
  writeChange(change: Change): void {
    const { stream } = this
    const start = stream.pos
    if (this.hasLengthPrefix) stream.skip(4)
    stream.writeString(change.target.id)
    stream.writeInt32(change.type)
    change.writeBody(stream)
    if (this.hasLengthPrefix) stream.writeLengthAt(start)
  }

  isLastPointEmpty(): boolean {
    return !this.points[this.index]?.items.length
  }

  /**
   * Undoes and removes the innermost open action or, if there is none, the last point. Used for actions that failed or
   * changed nothing. Does nothing while recording is off, because the last point then belongs to another action.
   */
  removeLastPoint(): void {
    if (this.turnOffCount > 0) return
    const action = this.openActions.at(-1)
    const point = action ? action.point : this.points[this.index]
    const position = this.positionOf(point)
    if (!point || position < 0) return
    const itemCount = action?.itemCount ?? 0
    if (position < this.index || point.items.length > itemCount) {
      this.cutRedo()
      this.replay(() => {
        this.document?.removeSelection(true)
        for (let i = this.index; i > position; i--) this.takeBackItems(i, 0)
        this.takeBackItems(position, itemCount)
        this.document?.setSelectionState((action ?? point).stateBefore)
      })
    }
    this.removePoints(action && !action.hasOwnPoint ? position + 1 : position)
    this.tellListeners()
  }

  /** Undoes the items from `first` on in the point at `position` and removes them. */
  private takeBackItems(position: number, first: number): void {
    const items = this.points[position]?.items.splice(first) ?? []
    if (items.length === 0) return
    undoItems(items, this.extraRecalcChanges)
    forEachNewObject(items, object => objectRegistry.markNew(object))
    this.savedIndex = Math.min(this.savedIndex, position - 1)
  }

  /**
   * Removes empty points from `first` to the current one. Steps that could be redone before can then be redone again.
   */
  private removePoints(first: number): void {
    const count = this.index + 1 - first
    if (count === 0) return
    this.points.splice(first, count)
    this.index = first - 1
    this.recalcIndex = Math.min(this.recalcIndex, this.index)
    this.savedIndex = Math.min(this.savedIndex, this.index)
    for (const point of this.cutTail) this.points.push(point)
    forEachNewObject(itemsOf(this.cutTail), object => objectRegistry.markKnown(object))
    this.cutTail = []
  }

  /** Returns the index of a point, or -1 if it doesn't exist or was undone. */
  private positionOf(point: HistoryPoint | undefined): number {
    for (let index = this.index; point && index >= 0; index--) if (this.points[index] === point) return index
    return -1
  }

  /** Makes sure that the next point is undone on its own, even if it continues typing. */
  separateNextPoint(): void {
    this.nextIsSeparate = true
  }

  /**
   * Joins the last two points if the second one continues typing where the first ended, or if both belong to the same
   * held step.
   */
  joinSteps(): void {
    const last = this.points[this.index]
    const earlier = this.points[this.index - 1]
    if (!last || !earlier || this.openActions.length > 0 || this.canRedo()) return
    if (last.isSeparate || last.additional.size > 0) return
    const isHeld = last.heldStep !== undefined && last.heldStep === earlier.heldStep
    if (!isHeld && !continuesTyping(earlier, last)) return

    for (const item of last.items) earlier.items.push(item)
    earlier.time = last.time
    this.points.pop()
    if (this.recalcIndex >= this.index - 1) this.recalcIndex--
    if (this.savedIndex >= this.index - 1) this.savedIndex--
    this.index--
    // Nested actions can have left several points.
    if (isHeld) this.joinSteps()
  }

  getStep(back: number): HistoryStep | undefined {
    return findStep(this.points, this.index, back)
  }

  /** Whether a held step has been undone only in part. */
  get isInHeldStep(): boolean {
    const heldStep = this.points[this.index + 1]?.heldStep
    return heldStep !== undefined && this.points[this.index]?.heldStep === heldStep
  }

  dropRedo(): void {
    this.cutRedo()
    this.cutTail = []
  }

  private cutRedo(): HistoryPoint[] {
    const cut = this.points.splice(this.index + 1)
    forEachNewObject(itemsOf(cut), object => objectRegistry.markNew(object))
    this.recalcIndex = Math.min(this.recalcIndex, this.index)
    this.savedIndex = Math.min(this.savedIndex, this.index)
    return cut
  }

  // Undo and redo

  canUndo(): boolean {
    return this.index >= 0 && !this.outer
  }

  canRedo(): boolean {
    return this.index < this.points.length - 1 && !this.outer
  }

  /** Undoes the current point, or all points. Returns the undone changes, or null if there is nothing to undo. */
  undo(options?: { readonly all?: boolean }): Change[] | null {
    if (!this.canUndo()) return null
    this.joinSteps()
    const last = options?.all ? 0 : this.index
    return this.undoPoints(() => this.index >= last)
  }

  /** Undoes points, newest first, until `condition` returns false for one. Returns the undone changes. */
  undoWhile(condition?: (point: HistoryPoint) => boolean): Change[] {
    if (!condition || !this.canUndo()) return []
    this.joinSteps()
    return this.undoPoints(condition)
  }

  private undoPoints(continues: (point: HistoryPoint) => boolean): Change[] {
    const changes: Change[] = []
    let point = this.points[this.index]
    if (!point || !continues(point)) return changes
    this.cutTail = []
    this.replay(() => {
      let state = this.document?.getSelectionState()
      this.document?.removeSelection(true)
      while (point && continues(point)) {
        undoItems(point.items, changes)
        this.replayedAction = point.description
        point.stateAfter = state
        state = point.stateBefore
        point = this.points[--this.index]
      }
      this.recalcIndex = Math.min(this.recalcIndex, this.index)
      this.document?.setSelectionState(state)
    })
    this.tellListeners()
    return changes
  }

  /** Redoes the next point and returns its changes. Returns an empty array if there is nothing to redo. */
  redo(): Change[] {
    const changes: Change[] = []
    const point = this.canRedo() ? this.points[this.index + 1] : undefined
    if (!point) return changes
    this.replay(() => {
      this.document?.removeSelection(true)
      for (const { change } of point.items) {
        if (change instanceof StreamOnlyChange) continue
        change.redo()
        changes.push(change)
      }
      this.index++
      this.replayedAction = point.description
      this.document?.setSelectionState(point.stateAfter)
    })
    this.tellListeners()
    return changes
  }

  /** Runs a step that undoes or redoes changes. Changes that the model makes during it are not recorded. */
  private replay(step: () => void): void {
    this.turnOffCount++
    this.inUndoRedo = true
    try {
      step()
    } finally {
      this.inUndoRedo = false
      this.turnOffCount--
    }
  }

  // Previews

  /**
   * Begins a preview. Changes are recorded until `endPreview`, which undoes them. During the preview, nothing can be
   * undone or redone, and the document doesn't count as modified.
   */
  beginPreview(): void {
    const { points, index, recalcIndex, savedIndex, turnOffCount, cutTail, outer } = this
    this.outer = {
      fields: { points, index, recalcIndex, savedIndex, turnOffCount },
      cutTail,
      outer,
      state: this.currentState,
      streamPosition: this.stream.pos,
    }
    this.points = []
    this.index = this.recalcIndex = this.savedIndex = -1
    this.turnOffCount = 0
    this.cutTail = []
    this.createPoint()
  }

  /**
   * Ends a preview and restores the document and the history. Returns the undone changes, so that they can be
   * recalculated.
   */
  endPreview(): Change[] {
    const { outer } = this
    if (!outer) return []
    try {
      return this.undoPoints(() => true)
    } finally {
      forEachNewObject(itemsOf(this.points), object => objectRegistry.markNew(object))
      this.stream.seek(outer.streamPosition)
      Object.assign(this, outer.fields)
      this.cutTail = outer.cutTail
      this.outer = outer.outer
    }
  }

  // Sent state

  /**
   * Identifies the current state of the document by the last change that hasn't been undone. Undefined before the first
   * change.
   */
  get currentState(): object | undefined {
    if (this.outer) return this.outer.state
    const point = this.points[this.index]
    return point?.items.findLast(({ change }) => !changesNothing(change)) ?? point?.earlierState
  }

  /**
   * The state that was last sent or saved. Later typing becomes a separate step, so that undo can return to this state.
   */
  get sentState(): object | undefined {
    return this.lastSent
  }

  set sentState(state: object | undefined) {
    this.lastSent = state
    this.savedIndex = this.points.findLastIndex(({ items }) => items.some(item => item === state))
  }

  private tellListeners(): void {
    for (const listener of this.stepListeners) listener()
  }

  // Recalculation

  addRecalcData(entry: RecalcEntry): void {
    this.recalcData.add(entry)
  }

  /**
   * Begins a layout pass. Changes have already marked the objects that they affect. This also marks everything that
   * depends on a changed style, list, theme or drawing. Returns the entries added since the last pass and those of the
   * changes `first` to `last` in `source`. Without `source`, all changes since the last pass are used. If `source` is a
   * `RecalcData`, it replaces the collected entries.
   */
  getRecalcData(source?: RecalcData | readonly Change[], first = 0, last = Infinity): RecalcData {
    if (source instanceof RecalcData) {
      if (source !== this.recalcData) source.takeOver(this.recalcData)
      this.recalcData = source
    } else if (source) {
      for (const change of source.slice(first, last + 1)) collectRecalcData(change)
    } else {
      for (const change of this.extraRecalcChanges) collectRecalcData(change)
      for (let index = this.recalcIndex + 1; index <= this.index; index++) {
        for (const { change, needsRecalc } of this.points[index]?.items ?? []) {
          if (needsRecalc) collectRecalcData(change)
        }
      }
    }
    this.recalcData.refreshDerived(this.document)
    return this.recalcData
  }

  /** Ends a layout pass. Everything up to the current point has then been recalculated. */
  resetRecalcIndex(): void {
    this.recalcIndex = this.index
    this.extraRecalcChanges = []
    this.recalcData = this.recalcData.next()
  }

  getAllParagraphs(filter?: ParagraphFilter): readonly RecalcParagraph[] {
    const paragraphs = this.document?.getAllParagraphs({ all: true }) ?? []
    return filter ? filterParagraphs(paragraphs, filter) : paragraphs
  }
}

function undoItems(items: readonly HistoryItem[], changes: Change[]): void {
  for (let i = items.length - 1; i >= 0; i--) {
    const change = items[i]?.change
    if (!change || change instanceof StreamOnlyChange) continue
    change.undo()
    changes.push(change)
  }
}

function* itemsOf(points: readonly HistoryPoint[]): Iterable<HistoryItem> {
  for (const { items } of points) yield* items
}

function changesNothing(change: Change): boolean {
  return change instanceof StreamOnlyChange || change instanceof RecalcEntryChange
}

/** The current editor's history. Every recorded setter adds its changes to it. */
export let history: ModelHistory = new History()

/** Sets the current history and returns it. An editor must call this before it creates its document. */
export function useHistory<Next extends ModelHistory>(next: Next): Next {
  history = next
  return next
}

onResetEngine(() => void useHistory(new History()))

/** Records a change and applies it to the model. */
export function makeChange(change: Change): void {
  history.add(change)
  change.redo()
}
