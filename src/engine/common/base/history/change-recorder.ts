import { MemoryStream } from '../memory-stream'
import { objectRegistry, type RecordedObject } from '../object-registry'
import type { Change } from './change'
import { HistoryItem } from './history-point'
import { NewObjectChange } from './stream-only-changes'
import { isObjectClass } from './zyl-dfh'

/** A recorded change with the position of its bytes in the stream. */
interface WrittenItem {
  spanStart: number
  readonly spanLength: number
}

/** Base class of all histories. Manages user actions and the bytes of their changes, which are sent to other users. */
export abstract class ChangeRecorder {
  /** Bytes of all recorded changes. */
  readonly stream = new MemoryStream()
  /** Stream length, in bytes, below which unused bytes are never removed. */
  private readonly leastToClean: number
  /** Stream length, in bytes, at which `cleanStream` next looks for unused bytes. */
  private nextCleaning: number
  private draftKeepers: readonly (() => void)[] = []

  constructor(leastToClean = 1_048_576) {
    this.leastToClean = this.nextCleaning = leastToClean
  }

  abstract startAction(description: number): boolean
  abstract finishAction(): void
  abstract removeLastPoint(): void

  runAction<Result>(description: number, step: () => Result): Result {
    this.startAction(description)
    try {
      return step()
    } catch (error) {
      this.removeLastPoint()
      throw error
    } finally {
      this.finishAction()
    }
  }

  /**
   * Registers a function that adds a draft to the document, such as the empty text in which the cursor is. It is called
   * before each change of an object that other users don't have yet, because that object may be in the draft.
   */
  keepDraftWhenChanged(keepDraft: () => void): void {
    this.draftKeepers = [...this.draftKeepers, keepDraft]
  }

  /** Appends the bytes of the change to the stream. */
  protected abstract writeNewItem(change: Change): HistoryItem

  /**
   * Adds a change to `items`. New objects that it refers to are added before it, because other users don't have them
   * yet.
   */
  protected record(change: Change, items: { push(item: HistoryItem): unknown }): void {
    const { stream } = this
    if (objectRegistry.isNew(change.target)) {
      this.keepDrafts()
      this.announce(change.target, items)
    }
    const start = stream.pos
    let item = this.writeNewItem(change)
    const newObjects = objectRegistry.drainReferencedObjects()
    if (newObjects.length > 0) {
      stream.seek(start)
      for (const object of newObjects) this.announce(object, items)
      item = this.writeNewItem(change)
    }
    items.push(item)
  }

  private keepDrafts(): void {
    const { draftKeepers } = this
    // Adding a draft records changes too, which must not add the drafts again.
    this.draftKeepers = []
    for (const keepDraft of draftKeepers) keepDraft()
    this.draftKeepers = draftKeepers
  }

  /** Adds a new object to `items`, after any other new objects that it refers to. */
  private announce(object: RecordedObject, items: { push(item: HistoryItem): unknown }): void {
    if (!objectRegistry.isNew(object)) return
    if (!isObjectClass(object.classNumber)) throw new Error(`No object class is registered as ${object.classNumber}`)
    objectRegistry.markKnown(object)
    this.record(new NewObjectChange(object), items)
  }

  /**
   * Removes the bytes of dropped steps from the stream if they take up more than half of it. `getItems` must return all
   * items that are left. Can be called often, because it rarely does anything.
   */
  protected cleanStream(getItems: () => Iterable<WrittenItem>): void {
    const { stream } = this
    if (stream.pos <= this.nextCleaning) return
    const items = [...getItems()]
    const needed = items.reduce((sum, { spanLength }) => sum + spanLength, 0)
    if (needed < stream.pos / 2) {
      const { data } = stream
      stream.init(2 * needed)
      for (const item of items) {
        const { spanStart, spanLength } = item
        item.spanStart = stream.pos
        stream.writeBytes(data.subarray(spanStart, spanStart + spanLength))
      }
    }
    this.nextCleaning = Math.max(this.leastToClean, 2 * stream.pos)
  }
}

/** Calls `visit` for each new object whose record is among `items`. */
export function forEachNewObject(items: Iterable<object>, visit: (object: RecordedObject) => void): void {
  for (const item of items) {
    const change = item instanceof HistoryItem ? item.change : undefined
    if (change instanceof NewObjectChange && change.object) visit(change.object)
  }
}
