import { objectRegistry } from '../object-registry'
import { platform } from '../platform'
import { onResetEngine } from '../reset-engine'
import type { Change } from './change'
import { ChangeRecorder, forEachNewObject } from './change-recorder'
import { findStep, goesOnTyping, HistoryItem, HistoryPoint, type HistoryStep } from './history-point'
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

/** What models ask of the history of their editor. Spreadsheets have one of their own, which keeps the same contract. */
export interface ModelHistory {
  /** Records a change, before the target changes. While `isOn` is false, as before the first point, nothing is recorded. */
  add(change: Change): void
  /** Changes are being recorded. */
  isOn(): boolean
  /** Above 0 nothing is recorded. */
  turnOffCount: number
  /** Changes come from an undo or a redo. */
  readonly inUndoRedo: boolean

  /**
   * Runs one action of the user, whose changes are an undo step. What has failed is taken back; an action that changes nothing
   * leaves no step.
   */
  runAction<Result>(description: number, step: () => Result): Result
  /**
   * Begins an action for those who can't use `runAction`, until `finishAction`. Inside another one it gets a step of its own in
   * texts, and belongs to the outermost one on sheets. Answers whether a step was opened.
   */
  startAction(description: number, stateBefore?: unknown): boolean
  /** Ends the innermost action. */
  finishAction(): void
  /** Takes back all that the innermost action has done. */
  removeLastPoint(): void
  /** While it is there, all actions become one undo step, which it stands for. */
  heldStep: object | undefined
  canRedo(): boolean
  /** The last step that holds, or the one so many steps before it. Those without changes do not count. */
  getStep(back: number): HistoryStep | undefined

  /** What is being collected for the next layout pass, beside the marks that changes leave in the objects. */
  readonly recalcData: RecalcData
  addRecalcData(entry: RecalcEntry): void
  /** Begins a layout pass: marks everything that derives something from what was changed, and answers what else there is to do. */
  getRecalcData(): RecalcData
  /** Ends a layout pass. */
  resetRecalcIndex(): void
}

/** What the history asks of the document that it serves. */
export interface HistoryDocument extends ParagraphSource {
  getSelectionState(): unknown
  setSelectionState(state: unknown): void
  /** Called with true before an undo or redo changes what is selected. */
  removeSelection(isUndoRedo: boolean): void
  onCreatePoint?(): void
}

/** What a preview puts aside. */
interface OuterHistory {
  /** The fields of the history that come back. */
  readonly fields: Partial<History>
  readonly cutTail: HistoryPoint[]
  readonly outer: OuterHistory | undefined
  readonly state: object | undefined
  readonly streamPosition: number
}

/** A user action that has begun and not ended. */
interface OpenAction {
  readonly description: number
  readonly hasOwnPoint: boolean
  /** Where its changes begin: the point, and how many items that had before. Missing: there was no point yet. */
  readonly point: HistoryPoint | undefined
  readonly itemCount: number
  /** The document's selection before the action. */
  readonly stateBefore: unknown
}

/**
 * The undo history of a text document or a presentation: the changes of the model, grouped by user action, with their
 * bytes for other instances.
 */
export class History extends ChangeRecorder implements ModelHistory {
  /** Oldest first. Those above `index` can be redone. */
  points: HistoryPoint[] = []
  /** Of the current point; -1 when there is none. */
  index = -1
  /** Of the last point whose changes have been recalculated. */
  recalcIndex = -1
  turnOffCount = 0
  inUndoRedo = false
  heldStep: object | undefined
  /** While true, what is added needs no recalculation. */
  noRecalcMarks = false
  recalcData = new RecalcData()
  /** Recalculated beside the changes of the points, until `resetRecalcIndex`. */
  extraRecalcChanges: Change[] = []
  /** Every change in the stream begins with its length. */
  hasLengthPrefix = false
  /** Copied into every point description. */
  descriptionValueA = 0
  descriptionValueB = 0
  /** Called when an action begins and after an undo or redo: what the last action left on the screen is out of date. */
  readonly stepListeners = new Set<() => void>()
  readonly document: HistoryDocument | undefined

  /** Of the last point whose changes were sent; -1 when none were. */
  savedIndex = -1
  private lastSent: object | undefined
  /** What could be redone before the current point was created. */
  private cutTail: HistoryPoint[] = []
  /** From the outermost to the innermost. */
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
   * Begins a user action, until `finishAction`. It gets an undo step of its own, also inside another action: a correction
   * is undone without the typing that caused it. Only replacing all and scripts keep what happens inside of them in their own
   * step. Answers whether a point was created.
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

  /** Ends the innermost action. One that has changed nothing leaves no point. */
  finishAction(): void {
    const { point, hasOwnPoint } = this.openActions.pop() ?? {}
    if (!point || !hasOwnPoint || point.items.length > 0) return
    const position = this.positionOf(point)
    // It was taken back already.
    if (position < 0) return
    if (position === this.index) this.removePoints(position)
    else {
      // Actions inside of it did everything.
      this.points.splice(position, 1)
      if (this.recalcIndex >= position) this.recalcIndex--
      if (this.savedIndex >= position) this.savedIndex--
      this.index--
    }
  }

  /** Opens the undo step of a user action; what could be redone is gone. False while recording is off. */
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
  /** Something to recalculate that no change tells of. */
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
   * Takes back an action that changed nothing or failed, with all that it did and its point. That is the innermost open
   * action, or else the last point. While recording is off nothing happens: the last point is another action's.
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

  /** Of the point at `position`, the items from `first` on. */
  private takeBackItems(position: number, first: number): void {
    const items = this.points[position]?.items.splice(first) ?? []
    if (items.length === 0) return
    undoItems(items, this.extraRecalcChanges)
    forEachNewObject(items, object => objectRegistry.markNew(object))
    this.savedIndex = Math.min(this.savedIndex, position - 1)
  }

  /** Removes empty points from `first` to the current one. What could be redone before they came can be redone again. */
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

  /** -1 for a point that is not there, or was undone. */
  private positionOf(point: HistoryPoint | undefined): number {
    for (let index = this.index; point && index >= 0; index--) if (this.points[index] === point) return index
    return -1
  }

  /** The next point is undone on its own, even if it goes on typing. */
  separateNextPoint(): void {
    this.nextIsSeparate = true
  }

  /**
   * Makes one undo step of the last two actions when the second went on typing where the first had come to, and of all that
   * belong to one held step.
   */
  joinSteps(): void {
    const last = this.points[this.index]
    const earlier = this.points[this.index - 1]
    if (!last || !earlier || this.openActions.length > 0 || this.canRedo()) return
    if (last.isSeparate || last.additional.size > 0) return
    const isHeld = last.heldStep !== undefined && last.heldStep === earlier.heldStep
    if (!isHeld && !goesOnTyping(earlier, last)) return

    for (const item of last.items) earlier.items.push(item)
    earlier.time = last.time
    this.points.pop()
    if (this.recalcIndex >= this.index - 1) this.recalcIndex--
    if (this.savedIndex >= this.index - 1) this.savedIndex--
    this.index--
    // Actions inside of others have left several.
    if (isHeld) this.joinSteps()
  }

  getStep(back: number): HistoryStep | undefined {
    return findStep(this.points, this.index, back)
  }

  /** Of a held step, the document has a part. */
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

  /** Takes back the current point, or all. Answers the changes that were undone; null when there are none. */
  undo(options?: { readonly all?: boolean }): Change[] | null {
    if (!this.canUndo()) return null
    this.joinSteps()
    const last = options?.all ? 0 : this.index
    return this.undoPoints(() => this.index >= last)
  }

  /** Takes back points, newest first, until `condition` is false for one. */
  undoWhile(condition?: (point: HistoryPoint) => boolean): Change[] {
    if (!condition || !this.canUndo()) return []
    this.joinSteps()
    return this.undoPoints(condition)
  }

  private undoPoints(goesOn: (point: HistoryPoint) => boolean): Change[] {
    const changes: Change[] = []
    let point = this.points[this.index]
    if (!point || !goesOn(point)) return changes
    this.cutTail = []
    this.replay(() => {
      let state = this.document?.getSelectionState()
      this.document?.removeSelection(true)
      while (point && goesOn(point)) {
        undoItems(point.items, changes)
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

  /** Makes the next point's changes again. Answers them; none when there is no next point. */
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
      this.document?.setSelectionState(point.stateAfter)
    })
    this.tellListeners()
    return changes
  }

  /** What the model does while changes are replayed is not recorded. */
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
   * From here on everything is recorded, but only for `endPreview`. Until then nothing can be undone or redone, and the
   * document doesn't count as modified.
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

  /** Document and history are what they were before the preview. Answers the changes taken back, for recalculation. */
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

  // What was sent

  /** Names the state that the document is in: the last change that holds, undefined before the first. */
  get currentState(): object | undefined {
    if (this.outer) return this.outer.state
    const point = this.points[this.index]
    return point?.items.findLast(({ change }) => !changesNothing(change)) ?? point?.earlierState
  }

  /** The state that was sent or saved last. It can be reached again: typing that goes on from it is a step of its own. */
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
   * Begins a layout pass. Changes have marked what they touched already; now everything is marked that derives something
   * from a changed style, list, theme or drawing. Answers what else the pass has to do: the entries that were added since
   * the last one, and those of the given changes from `first` to `last`; without them, of all changes since the last pass.
   * Data that were collected elsewhere take the place of the entries.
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

  /** Ends a layout pass: everything up to the current point has been recalculated. */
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

/** The page's history: every recorded setter adds its changes here. */
export let history: ModelHistory = new History()

/** An editor puts its own history in place before it builds its document. Answers it. */
export function useHistory<Next extends ModelHistory>(next: Next): Next {
  history = next
  return next
}

onResetEngine(() => void useHistory(new History()))

/** Changes the model as the change says; it is recorded before. */
export function makeChange(change: Change): void {
  history.add(change)
  change.redo()
}
