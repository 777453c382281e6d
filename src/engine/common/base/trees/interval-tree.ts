import { BalancedIntervalTree, type Interval } from './balanced-interval-tree'

export interface IntervalRecord<Data> extends Interval {
  readonly data: Data
}

export interface IdIntervalRecord<Data> extends IntervalRecord<Data> {
  readonly id: string | number
}

/** Finds data by intervals, whose bounds belong to them. Results are ordered by `low`, `high` and insertion. */
class IntervalLookup<Data, Entry extends IntervalRecord<Data>> {
  protected readonly tree: BalancedIntervalTree<Entry>

  constructor(isSame: (a: Entry, b: Entry) => boolean) {
    this.tree = new BalancedIntervalTree(isSame)
  }

  get count(): number {
    return this.tree.count
  }

  /** Puts the records that overlap the given interval at the end of `found`. */
  searchRecords(low: number, high: number, found?: Entry[]): Entry[] {
    return this.tree.search(low, high, found)
  }

  /** The data of the records that overlap the given interval. */
  search(low: number, high: number): Data[] {
    return this.tree.search(low, high).map(record => record.data)
  }

  /** What was inserted first with exactly these bounds. */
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

  /** Puts others in place of the records that begin at `low` or later. They must come in the same order, behind those that stay. */
  replaceFrom(low: number, replace: (record: IntervalRecord<Data>) => IntervalRecord<Data>): void {
    this.tree.replaceFrom(low, replace)
  }

  /** Takes out one record that has all of this; false when there is none. */
  remove(low: number, high: number, data: Data): boolean {
    return this.tree.remove({ low, high, data })
  }
}

/** Equal data with different ids are different records. */
export class IdIntervalTree<Data> extends IntervalLookup<Data, IdIntervalRecord<Data>> {
  constructor() {
    super((a, b) => a.data === b.data && a.id === b.id)
  }

  insert(low: number, high: number, data: Data, id: string | number): void {
    this.tree.insert({ low, high, data, id })
  }

  /** Takes out one record that has all of this; false when there is none. */
  remove(low: number, high: number, data: Data, id: string | number): boolean {
    return this.tree.remove({ low, high, data, id })
  }
}
