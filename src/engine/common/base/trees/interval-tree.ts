import { BalancedIntervalTree, type Interval } from './balanced-interval-tree'

export interface IntervalRecord<Data> extends Interval {
  readonly data: Data
}

export interface IdIntervalRecord<Data> extends IntervalRecord<Data> {
  readonly id: string | number
}

/**
 * Finds data by intervals, which include their bounds. Results are ordered by `low`, then by `high`, then by insertion.
 */
class IntervalLookup<Data, Entry extends IntervalRecord<Data>> {
  protected readonly tree: BalancedIntervalTree<Entry>

  constructor(isSame: (a: Entry, b: Entry) => boolean) {
    this.tree = new BalancedIntervalTree(isSame)
  }

  get count(): number {
    return this.tree.count
  }

  /** Appends all records that overlap the given interval to `found` and returns it. */
  searchRecords(low: number, high: number, found?: Entry[]): Entry[] {
    return this.tree.search(low, high, found)
  }

  /** Returns the data of all records that overlap the given interval. */
  search(low: number, high: number): Data[] {
    return this.tree.search(low, high).map(record => record.data)
  }

  /** Returns the data that was inserted first with exactly these bounds, or undefined if there is none. */
  exact(low: number, high: number): Data | undefined {
    return this.tree.exact(low, high)?.data
  }

  anyOverlap(low: number, high: number): Data | undefined {
    return this.tree.anyOverlap(low, high)?.data
  }
}

export class IntervalTree<Data> extends IntervalLookup<Data, IntervalRecord<Data>> {
  constructor() {
    super((a, b) => a.data === b.data)
  }

  insert(low: number, high: number, data: Data): void {
    this.tree.insert({ low, high, data })
  }

  /**
   * Replaces all records that begin at `low` or later. The new ones must have the same order, and must come after the
   * remaining ones.
   */
  replaceFrom(low: number, replace: (record: IntervalRecord<Data>) => IntervalRecord<Data>): void {
    this.tree.replaceFrom(low, replace)
  }

  /** Removes one record with exactly these values. Returns false if there is none. */
  remove(low: number, high: number, data: Data): boolean {
    return this.tree.remove({ low, high, data })
  }
}

/** An interval tree whose records also have an id. Records with equal data but different ids are different. */
export class IdIntervalTree<Data> extends IntervalLookup<Data, IdIntervalRecord<Data>> {
  constructor() {
    super((a, b) => a.data === b.data && a.id === b.id)
  }

  insert(low: number, high: number, data: Data, id: string | number): void {
    this.tree.insert({ low, high, data, id })
  }

  /** Removes one record with exactly these values. Returns false if there is none. */
  remove(low: number, high: number, data: Data, id: string | number): boolean {
    return this.tree.remove({ low, high, data, id })
  }
}
