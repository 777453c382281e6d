import { MemoryStream } from '../memory-stream'
import { objectRegistry, type RecordedObject } from '../object-registry'
import { platform } from '../platform'
import { onResetEngine } from '../reset-engine'
import type { Change } from './change'
import { HistoryItem, HistoryPoint } from './history-point'
import {
  collectRecalcData,
  RecalcData,
  type ParagraphFilter,
  type ParagraphSource,
  type RecalcEntry,
  type RecalcParagraph,
} from './recalc-data'
import { NewObjectChange, StreamOnlyChange } from './stream-only-changes'
import { ActionDescription, isObjectClass, ZylDFH } from './zyl-dfh'

/** What models ask of the history of their editor. Spreadsheets have one of their own. */
export interface ModelHistory {
  /** Records a change, before the target changes. While `isOn` is false, as before the first point, nothing is recorded. */
  add(change: Change): void
  /** Changes are being recorded. */
  isOn(): boolean
  /** Above 0 nothing is recorded. */
  turnOffCount: number
  /** Changes come from an undo or a redo. */
  readonly inUndoRedo: boolean
  /** What is being collected for the next layout pass, beside the marks that changes leave in the objects. */
  readonly recalcData: RecalcData
  addRecalcData(entry: RecalcEntry): void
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

const streamCapacity = 1_048_576
/** Continued typing is undone in steps of at most so many changes. */
const maxJoinedItems = 64

/**
 * The undo history of a text document or a presentation: the changes of the model, grouped by user action, with their
 * bytes for other instances.
 */
export class History implements ModelHistory {
  /** Oldest first. Those above `index` can be redone. */
  points: HistoryPoint[] = []
  /** Of the current point; -1 when there is none. */
  index = -1
  /** Of the last point whose changes have been recalculated. */
  recalcIndex = -1
  turnOffCount = 0
  inUndoRedo = false
  /** While true, what is added needs no recalculation. */
  noRecalcMarks = false
  recalcData = new RecalcData()
  /** Recalculated beside the changes of the points, until `resetRecalcIndex`. */
  extraRecalcChanges: Change[] = []
  /** The bytes of all changes, in the order of recording. */
  readonly stream = new MemoryStream(streamCapacity)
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
  private nextIsSeparate = false
  private outer: OuterHistory | undefined

  constructor(document?: HistoryDocument) {
    this.document = document
  }

  isOn(): boolean {
    return this.turnOffCount === 0 && this.index >= 0
  }

  // Recording

  /** Opens the undo step of a user action; what could be redone is gone. False while recording is off. */
  createPoint(description: number = ActionDescription.Unnamed, stateBefore?: unknown): boolean {
    if (this.turnOffCount > 0) return false
    this.joinTyping()
    this.document?.onCreatePoint?.()
    const state = stateBefore === undefined ? this.document?.getSelectionState() : stateBefore
    if (!this.isLastPointEmpty()) this.cutTail = []
    if (this.canRedo()) this.cutTail = this.cutRedo()
    const isSeparate = this.nextIsSeparate || this.currentState === this.lastSent
    this.points.push(new HistoryPoint(description, platform.now(), state, isSeparate))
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
    if (this.index < this.points.length - 1) this.dropRedo()
    if (this.recalcIndex >= this.index) this.recalcIndex = this.index - 1
    if (this.savedIndex >= this.index) this.savedIndex = this.index - 1
    if (change) this.record(change, point.items)
    else if (entry) {
      const entryChange = new RecalcEntryChange(this, entry)
      point.items.push(new HistoryItem(entryChange, this.stream.pos, 0, !this.noRecalcMarks))
    }
  }

  private record(change: Change, items: HistoryItem[]): void {
    const { stream } = this
    if (objectRegistry.isNew(change.target)) this.announce(change.target, items)
    let start = stream.pos
    this.writeChange(change)
    const named = objectRegistry.takeNamed()
    if (named.length > 0) {
      stream.seek(start)
      for (const object of named) this.announce(object, items)
      start = stream.pos
      this.writeChange(change)
    }
    const needsRecalc = !this.noRecalcMarks && (change.needsRecalc?.() ?? true)
    items.push(new HistoryItem(change, start, stream.pos - start, needsRecalc))
  }

  /** Puts a new object, and before it those that it names itself, in front of the change that names it. */
  private announce(object: RecordedObject, items: HistoryItem[]): void {
    if (!objectRegistry.isNew(object)) return
    if (!isObjectClass(object.classNumber)) throw new Error(`No object class is registered as ${object.classNumber}`)
    objectRegistry.markKnown(object)
    this.record(new NewObjectChange(object), items)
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
   * Takes back the point of an action that changed nothing or failed, with all that it did. While recording is off the
   * action has got none, and the last point is another one's.
   */
  removeLastPoint(): void {
    const point = this.points[this.index]
    if (!point || this.turnOffCount > 0) return
    if (point.items.length > 0) {
      this.cutRedo()
      this.replay(() => {
        this.document?.removeSelection(true)
        undoItems(point, this.extraRecalcChanges)
        this.document?.setSelectionState(point.stateBefore)
      })
    }
    this.points.splice(this.index, 1)
    forEachNewObject([point], object => objectRegistry.markNew(object))
    this.index--
    this.recalcIndex = Math.min(this.recalcIndex, this.index)
    this.savedIndex = Math.min(this.savedIndex, this.index)
    this.points.push(...this.cutTail)
    forEachNewObject(this.cutTail, object => objectRegistry.markKnown(object))
    this.cutTail = []
    this.tellListeners()
  }

  /** The next point is undone on its own, even if it goes on typing. */
  separateNextPoint(): void {
    this.nextIsSeparate = true
  }

  /** Makes one undo step of the last two points when the second went on typing where the first had come to. */
  joinTyping(): void {
    const last = this.points[this.index]
    const earlier = this.points[this.index - 1]
    if (!last || !earlier || this.canRedo() || last.isSeparate || last.additional.size > 0) return
    if (!joinedDescriptions.has(last.description) || !joinedDescriptions.has(earlier.description)) return
    const lastChange = earlier.items.at(-1)?.change
    if (!lastChange || !last.items[0]?.change.continues?.(lastChange)) return
    if (earlier.items.length + last.items.length > maxJoinedItems) return

    earlier.items.push(...last.items)
    earlier.time = last.time
    this.points.pop()
    if (this.recalcIndex >= this.index - 1) this.recalcIndex--
    if (this.savedIndex >= this.index - 1) this.savedIndex--
    this.index--
  }

  dropRedo(): void {
    this.cutRedo()
    this.cutTail = []
  }

  private cutRedo(): HistoryPoint[] {
    const cut = this.points.splice(this.index + 1)
    forEachNewObject(cut, object => objectRegistry.markNew(object))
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
    this.joinTyping()
    const last = options?.all ? 0 : this.index
    return this.undoPoints(() => this.index >= last)
  }

  /** Takes back points, newest first, until `condition` is false for one. */
  undoWhile(condition?: (point: HistoryPoint) => boolean): Change[] {
    if (!condition || !this.canUndo()) return []
    this.joinTyping()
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
        undoItems(point, changes)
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
      forEachNewObject(this.points, object => objectRegistry.markNew(object))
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
    for (let index = this.index; index >= 0; index--) {
      const last = this.points[index]?.items.at(-1)
      if (last) return last
    }
    return undefined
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
    const recalculated = this.recalcData
    this.recalcData = new RecalcData()
    this.recalcData.takeOver(recalculated)
  }

  getAllParagraphs(filter?: ParagraphFilter): readonly RecalcParagraph[] {
    const paragraphs = this.document?.getAllParagraphs({ all: true }) ?? []
    if (!filter) return paragraphs
    if ('styleIds' in filter) {
      const styleIds = new Set<string | undefined>(filter.styleIds)
      return paragraphs.filter(({ styleId }) => styleId !== undefined && styleIds.has(styleId))
    }
    const { listId, level } = filter.list
    return paragraphs.filter(
      ({ listLevel }) => listLevel?.listId === listId && (level === undefined || listLevel.level === level),
    )
  }
}

const joinedDescriptions: ReadonlySet<number> = new Set([ActionDescription.TypeText, ActionDescription.TypeSpace])

function undoItems(point: HistoryPoint, changes: Change[]): void {
  for (let i = point.items.length - 1; i >= 0; i--) {
    const change = point.items[i]?.change
    if (!change || change instanceof StreamOnlyChange) continue
    change.undo()
    changes.push(change)
  }
}

function forEachNewObject(points: readonly HistoryPoint[], visit: (object: RecordedObject) => void): void {
  for (const { items } of points) {
    for (const { change } of items) if (change instanceof NewObjectChange && change.object) visit(change.object)
  }
}

/** Stands in a point for something to recalculate that no change tells of. */
class RecalcEntryChange implements Change {
  readonly target = objectRegistry
  readonly type = ZylDFH.RecalcEntry
  private readonly history: History
  private readonly entry: RecalcEntry

  constructor(history: History, entry: RecalcEntry) {
    this.history = history
    this.entry = entry
  }

  undo(): void {}
  redo(): void {}
  writeBody(): void {}
  readBody(): void {}
  addOwnRecalcData(): void {
    this.history.addRecalcData(this.entry)
  }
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
