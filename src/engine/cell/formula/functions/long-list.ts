/**
 * A list that can end in countless equal items, of which it stores one: a whole column is some rows with values and a million empty
 * ones. It never changes.
 */
export class LongList<Item> {
  /** The last one stands for all behind it. */
  readonly stored: readonly Item[]
  readonly length: number

  constructor(stored: readonly Item[], length = stored.length) {
    this.stored = stored
    this.length = length
  }

  /** Undefined outside the list. */
  at(index: number): Item | undefined {
    return index < this.length ? this.stored[Math.min(index, this.stored.length - 1)] : undefined
  }

  map<Result>(convert: (item: Item) => Result): LongList<Result> {
    return new LongList(this.stored.map(convert), this.length)
  }

  /** `keeps` sees each stored item, with its place. */
  filter(keeps: (item: Item, index: number) => boolean): LongList<Item> {
    const { stored, length } = this
    const kept = stored.filter(keeps)
    const rest = length - stored.length
    const isRestKept = rest > 0 && keeps(stored.at(-1)!, stored.length - 1)
    return new LongList(kept, kept.length + (isRestKept ? rest : 0))
  }

  /** Both places lie in the list or at its end. */
  slice(start: number, end: number): LongList<Item> {
    const { stored } = this
    return new LongList(stored.slice(Math.min(start, stored.length - 1), end).slice(0, end - start), end - start)
  }

  /** The same list with at least so many stored items, as far as it has them. */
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
