import type { BinaryStreamReader } from '../binary-stream-reader'
import { coEditing } from '../co-editing/co-editing-manager'
import type { MemoryStream } from '../memory-stream'
import type { Change, HistoryTarget, UserColor } from './change'
import { makeChange } from './history'
import { registerChange, type IsTarget } from './zyl-dfh'

/**
 * Describes a content list of model objects, such as the items of a paragraph, the rows of a table or the drawings of a
 * slide.
 */
type ContentList<Target extends HistoryTarget, Item> = ContentRules<Target, Item> &
  (PlainList<Target, Item> | KeptList<Target, Item>)

/** A list that can be changed directly, because nothing else depends on it. */
interface PlainList<Target, Item> {
  items(target: Target): Item[]
  readonly insert?: undefined
  readonly remove?: undefined
}

/**
 * A list that is changed only by its owner, together with everything that depends on it. `insert` and `remove` record
 * nothing.
 */
interface KeptList<Target, Item> {
  items(target: Target): readonly Item[]
  insert(target: Target, position: number, items: readonly Item[]): void
  remove(target: Target, position: number, count: number): void
}

interface ContentRules<Target extends HistoryTarget, Item> {
  /** Number of the change type for additions. */
  readonly addType: number
  /** Number of the change type for removals. */
  readonly removeType: number
  /** Checks whether an object has this content list. Often `ofClass(…)`. */
  readonly isTarget?: IsTarget
  readonly form: ItemForm<Item>
  /** Whether positions in the document use another content list of the same object. */
  readonly isSecondary?: boolean
  /** Returns whether an item added by another user may be inserted. By default, every item may. */
  accepts?(target: Target, item: Item): boolean
  /** Called after every change of the list, including undo and redo. */
  after?(target: Target): void
  /**
   * Returns the character code of an item, by which typing is recognised. Exists only for the elements of text runs.
   */
  codeOf?(item: Item): number | undefined
  /** Returns the colours that mark changes of other users in the list. */
  colorMarks?(target: Target): ColorMarks | undefined
}

/**
 * Writes and reads an item as part of a change. Every field type of `records` can be used, such as `reference` for
 * model objects.
 */
export interface ItemForm<Item> {
  write(stream: MemoryStream, item: Item): void
  read(stream: BinaryStreamReader): Item | undefined
  /** Whether `read` returns the object in the list itself, not a copy. */
  readonly isReference?: boolean
}

/** Colour marks of a content list. They move with its items. */
export interface ColorMarks {
  itemsAdded(position: number, count: number): void
  itemsRemoved(position: number, count: number): void
  mark(start: number, end: number, color: UserColor): void
}

/**
 * A content list whose additions and removals are recorded. Created once for each kind of list, when its module is
 * loaded.
 */
export class RecordedList<Target extends HistoryTarget, Item> {
  readonly list: ContentList<Target, Item>

  constructor(list: ContentList<Target, Item>) {
    this.list = list
    registerChange(list.addType, (target: Target) => new ContentChange(list, target, true, 0, []), list.isTarget)
    registerChange(list.removeType, (target: Target) => new ContentChange(list, target, false, 0, []), list.isTarget)
  }

  /**
   * Inserts items. The change keeps the array `items`, which must not be modified afterwards. Throws if the position is
   * outside the list, because undo would not find the items.
   */
  insert(target: Target, position: number, items: readonly Item[]): void {
    if (items.length === 0) return
    const { length } = this.list.items(target)
    if (!(position >= 0 && position <= length))
      throw new RangeError(`Position ${position} in a list of ${length} items`)
    makeChange(new ContentChange(this.list, target, true, position, items))
  }

  /** Removes items and returns them. */
  remove(target: Target, position: number, count = 1): readonly Item[] {
    const items = this.list.items(target).slice(position, position + count)
    if (items.length === 0) return items
    makeChange(new ContentChange(this.list, target, false, position, items))
    return items
  }
}

/**
 * The addition or removal of items in a content list. Also updates held positions, even if another user made the
 * change.
 */
export class ContentChange<Target extends HistoryTarget = HistoryTarget, Item = unknown> implements Change<Target> {
  readonly list: ContentList<Target, Item>
  readonly target: Target
  readonly isAdd: boolean
  /** Position of the first item. */
  position: number
  /**
   * Position at which each item was added or removed, one after the other. Undefined if the items form one block from
   * `position` on. Changes of other users can separate them.
   */
  positions: readonly number[] | undefined = undefined
  items: readonly Item[]

  constructor(
    list: ContentList<Target, Item>,
    target: Target,
    isAdd: boolean,
    position: number,
    items: readonly Item[],
  ) {
    this.list = list
    this.target = target
    this.isAdd = isAdd
    this.position = position
    this.items = items
  }

  get type(): number {
    return this.isAdd ? this.list.addType : this.list.removeType
  }

  undo(): void {
    this.apply(!this.isAdd)
  }

  redo(): void {
    this.apply(this.isAdd)
  }

  private apply(isAdd: boolean): void {
    const { positions, items } = this
    if (!positions) {
      if (isAdd) this.putIn(this.position, items, this)
      else this.takeOut(this.position, items.length, this)
    } else {
      for (let step = 0; step < items.length; step++) {
        const i = isAdd === this.isAdd ? step : items.length - 1 - step
        const position = positions[i] ?? this.position
        if (isAdd) this.putIn(position, items.slice(i, i + 1))
        else this.takeOut(position, 1)
      }
    }
    this.list.after?.(this.target)
  }

  /**
   * Applies another user's change. Its positions don't include the unsent changes of this user, so they are adjusted
   * first.
   */
  load(color: UserColor | null): void {
    if (this.isAdd) this.loadAdded(color)
    else this.loadRemoved()
    this.list.after?.(this.target)
  }

  private loadAdded(color: UserColor | null): void {
    let block: Item[] = []
    let start = 0
    const putInBlock = (): void => {
      if (block.length === 0) return
      const position = Math.min(start, this.list.items(this.target).length)
      this.putIn(position, block)
      if (color) this.list.colorMarks?.(this.target)?.mark(position, position + block.length, color)
    }
    const log = coEditing.pendingChanges(this.target, this.list)
    const recorded = this.itemPositions()
    this.items.forEach((item, i) => {
      const position = log.mapAddition(recorded[i] ?? this.position)
      if (position === start + block.length) {
        block.push(item)
        return
      }
      putInBlock()
      start = position
      block = [item]
    })
    putInBlock()
  }

  private loadRemoved(): void {
    let count = 0
    let start = 0
    const takeOutBlock = (): void => {
      if (count > 0) this.takeOut(start, count)
      count = 0
    }
    const log = coEditing.pendingChanges(this.target, this.list)
    const recorded = this.itemPositions()
    this.items.forEach((item, i) => {
      const position = log.mapRemoval(recorded[i] ?? this.position)
      if (position === undefined) return
      if (position !== start) takeOutBlock()
      start = position
      if (this.stands(item, start + count)) {
        count++
        return
      }
      takeOutBlock()
      const elsewhere = this.list.form.isReference ? this.list.items(this.target).lastIndexOf(item) : -1
      if (elsewhere >= 0) this.takeOut(elsewhere, 1)
    })
    takeOutBlock()
  }

  private stands(item: Item, position: number): boolean {
    const items = this.list.items(this.target)
    return this.list.form.isReference ? items[position] === item : position < items.length
  }

  private putIn(position: number, items: readonly Item[], change?: ContentChange<Target, Item>): void {
    const { list, target } = this
    if (list.insert) list.insert(target, position, items)
    else insertAt(list.items(target), position, items)
    list.colorMarks?.(target)?.itemsAdded(position, items.length)
    if (!list.isSecondary) coEditing.positions.itemsAdded(target, position, items.length, change)
  }

  private takeOut(position: number, count: number, change?: ContentChange<Target, Item>): void {
    const { list, target } = this
    if (list.remove) list.remove(target, position, count)
    else list.items(target).splice(position, count)
    list.colorMarks?.(target)?.itemsRemoved(position, count)
    if (!list.isSecondary) coEditing.positions.itemsRemoved(target, position, count, change)
  }

  /** Returns a change that reverts this one. */
  createReverse(): ContentChange<Target, Item> {
    const { positions, items } = this
    const reverse = new ContentChange(this.list, this.target, !this.isAdd, this.position, items)
    if (positions) {
      reverse.items = items.toReversed()
      reverse.positions = positions.toReversed()
    }
    return reverse
  }

  /** Returns the position at which each item was added or removed, one after the other. */
  itemPositions(): readonly number[] {
    return this.positions ?? this.items.map((_, i) => (this.isAdd ? this.position + i : this.position))
  }

  /** Sets the current position of each item. Items without a position are removed from the change. */
  moveItems(positions: readonly (number | undefined)[]): void {
    this.items = this.items.filter((_, i) => positions[i] !== undefined)
    this.positions = positions.filter(position => position !== undefined)
    this.position = this.positions[0] ?? 0
  }

  /** Returns one change for each item, in the order in which they can be applied. */
  splitByItem(): ContentChange<Target, Item>[] {
    const positions = this.itemPositions()
    return this.items.map(
      (item, i) => new ContentChange(this.list, this.target, this.isAdd, positions[i] ?? this.position, [item]),
    )
  }

  /** Whether both changes affect the same content list. */
  isRelated(other: Change): boolean {
    return other instanceof ContentChange && other.target === this.target && other.list === this.list
  }

  /** Whether this change continues typing at the position where `earlier` ended. */
  continues(earlier: Change): boolean {
    return (
      this.isTypedText &&
      earlier instanceof ContentChange &&
      earlier.isTypedText &&
      earlier.target === this.target &&
      this.position === earlier.position + earlier.items.length
    )
  }

  /** Whether elements were added to a text run. */
  get isTypedText(): boolean {
    return this.isAdd && this.list.codeOf !== undefined
  }

  writeBody(stream: MemoryStream): void {
    const { positions, items, list } = this
    stream.writeInt32(items.length)
    stream.writeBool(positions !== undefined)
    if (positions) for (const position of positions) stream.writeInt32(position)
    else stream.writeInt32(this.position)
    for (const item of items) list.form.write(stream, item)
  }

  /** Reads the change. Items that can't be read, or that the list doesn't accept, are left out. */
  readBody(stream: BinaryStreamReader): void {
    const count = stream.available(stream.readUInt32())
    const positions = stream.readBool() ? Array.from({ length: count }, () => stream.readUInt32()) : undefined
    this.position = positions ? (positions[0] ?? 0) : stream.readUInt32()
    const items: Item[] = []
    const positionsOfItems: number[] = []
    const refuses = this.refusal()
    for (let i = 0; i < count && !stream.damaged; i++) {
      const item = this.list.form.read(stream)
      if (item === undefined || refuses?.(item)) continue
      items.push(item)
      positionsOfItems.push(positions?.[i] ?? 0)
    }
    this.items = items
    this.positions = positions && positionsOfItems
  }

  /**
   * Returns a function that tells whether an item must be left out, or undefined if all are accepted. Repeated items
   * are left out too, because an object can't be in a list twice.
   */
  private refusal(): ((item: Item) => boolean) | undefined {
    const { list, target } = this
    if (!this.isAdd || !list.accepts) return undefined
    const accepted = new Set<Item>()
    return item => {
      if (accepted.has(item) || !list.accepts?.(target, item)) return true
      accepted.add(item)
      return false
    }
  }
}

/**
 * Inserts items into a list. Long arrays are inserted one by one, because the number of arguments of a call is limited.
 */
export function insertAt<Item>(list: Item[], position: number, items: readonly Item[]): void {
  if (list.length === 0) {
    // Setting the length first avoids spare capacity, which would be most of a small list's memory. Documents have many
    // small lists.
    list.length = items.length
    items.forEach((item, index) => (list[index] = item))
    return
  }
  const piece = 10_000
  if (items.length <= piece) {
    list.splice(position, 0, ...items)
    return
  }
  const behind = list.splice(position)
  for (const item of items) list.push(item)
  for (const item of behind) list.push(item)
}
