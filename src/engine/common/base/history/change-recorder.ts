import { MemoryStream } from '../memory-stream'
import { objectRegistry, type RecordedObject } from '../object-registry'
import type { Change } from './change'
import { HistoryItem } from './history-point'
import { NewObjectChange } from './stream-only-changes'
import { isObjectClass } from './zyl-dfh'

/** Something recorded, with the place of its bytes in the stream. */
interface WrittenItem {
  spanStart: number
  readonly spanLength: number
}

/** What all histories do in the same way: with actions, and with the bytes of their changes, which other instances get. */
export abstract class ChangeRecorder {
  /** The bytes of all changes. */
  readonly stream = new MemoryStream()
  /** Shorter streams are never looked through. */
  private readonly leastToClean: number
  /** The length of the stream at which it is looked through for bytes that no step needs any more. */
  private nextCleaning: number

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

  /** Appends the bytes of the change to the stream. */
  protected abstract writeNewItem(change: Change): HistoryItem

  /** Adds the change to the items, behind the objects that it names and others don't have. */
  protected record(change: Change, items: { push(item: HistoryItem): unknown }): void {
    const { stream } = this
    if (objectRegistry.isNew(change.target)) this.announce(change.target, items)
    const start = stream.pos
    let item = this.writeNewItem(change)
    const named = objectRegistry.takeNamed()
    if (named.length > 0) {
      stream.seek(start)
      for (const object of named) this.announce(object, items)
      item = this.writeNewItem(change)
    }
    items.push(item)
  }

  /** Puts a new object, and before it those that it names itself, in front of the change that names it. */
  private announce(object: RecordedObject, items: { push(item: HistoryItem): unknown }): void {
    if (!objectRegistry.isNew(object)) return
    if (!isObjectClass(object.classNumber)) throw new Error(`No object class is registered as ${object.classNumber}`)
    objectRegistry.markKnown(object)
    this.record(new NewObjectChange(object), items)
  }

  /**
   * Dropped steps leave their bytes behind. When they are more than those of the items, which are all that there are, these
   * move together. To be called often: it seldom does anything.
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

/** Visits the objects that the items have announced to other instances. */
export function forEachNewObject(items: Iterable<object>, visit: (object: RecordedObject) => void): void {
  for (const item of items) {
    const change = item instanceof HistoryItem ? item.change : undefined
    if (change instanceof NewObjectChange && change.object) visit(change.object)
  }
}
