/**
 * An immutable list that can end in any number of equal items, of which it stores only one. A whole column, for
 * example, has some rows with values and a million empty ones.
 */
export class LongList<Item> {
  /** The last stored item represents all items after it. */
  readonly stored: readonly Item[]
  readonly length: number

  constructor(stored: readonly Item[], length = stored.length) {
    this.stored = stored
    this.length = length
  }

  /** Returns the item at `index`, or undefined outside the list. */
  at(index: number): Item | undefined {
    return index < this.length ? this.stored[Math.min(index, this.stored.length - 1)] : undefined
  }

  map<Result>(convert: (item: Item) => Result): LongList<Result> {
    return new LongList(this.stored.map(convert), this.length)
  }

  /** Returns the items that `keeps` accepts. It is called for stored items only, with their index. */
  filter(keeps: (item: Item, index: number) => boolean): LongList<Item> {
    const { stored, length } = this
    const keptItems = stored.filter(keeps)
    const rest = length - stored.length
    const isRestKept = rest > 0 && keeps(stored.at(-1)!, stored.length - 1)
    return new LongList(keptItems, keptItems.length + (isRestKept ? rest : 0))
  }

  /** Returns the items from `start` up to, but not including, `end`. Both must be in the list or at its end. */
  slice(start: number, end: number): LongList<Item> {
    const { stored } = this
    return new LongList(stored.slice(Math.min(start, stored.length - 1), end).slice(0, end - start), end - start)
  }

  /** Returns the same list with at least `count` stored items, or with all items if there are fewer. */
  withStored(count: number): LongList<Item> {
    const { stored, length } = this
    const missing = Math.min(count, length) - stored.length
    return missing > 0 ? new LongList(stored.concat(new Array<Item>(missing).fill(stored.at(-1)!)), length) : this
  }

  toArray(): readonly Item[] {
    return this.withStored(this.length).stored
  }

  concat(other: LongList<Item>): LongList<Item> {
    return new LongList(this.toArray().concat(other.stored), this.length + other.length)
  }
}
