type Comparison<Entry> = (entry: Entry, other: Entry) => boolean

interface Comparisons<Entry> {
  /** Comparison by which `pop` and `exist` find an entry. */
  readonly strongCompare?: Comparison<Entry>
  /** Comparison by which `get` finds an entry. */
  readonly weakCompare?: Comparison<Entry>
}

/** Running long actions. The user sees the one that began last. */
export class LongActionsStack<Entry> {
  private readonly entries: Entry[] = []
  private readonly isSame: Comparison<Entry>
  private readonly isSimilar: Comparison<Entry>

  constructor({ strongCompare = isEqual, weakCompare = isEqual }: Comparisons<Entry> = {}) {
    this.isSame = strongCompare
    this.isSimilar = weakCompare
  }

  push(entry: Entry): void {
    this.entries.push(entry)
  }

  /** Removes and returns the last matching entry. */
  pop(soughtEntry: Entry): Entry | undefined {
    const index = this.entries.findLastIndex(entry => this.isSame(entry, soughtEntry))
    return index < 0 ? undefined : this.entries.splice(index, 1)[0]
  }

  /** Returns the last matching entry without removing it, or undefined if there is none. */
  get(soughtEntry: Entry): Entry | undefined {
    return this.entries.findLast(entry => this.isSimilar(entry, soughtEntry))
  }

  exist(soughtEntry: Entry): boolean {
    return this.entries.some(entry => this.isSame(entry, soughtEntry))
  }
}

/** Whether two values are equal. Objects are equal if they have the same fields in the same order. */
function isEqual(a: unknown, b: unknown): boolean {
  const areObjects = typeof a === 'object' && typeof b === 'object' && a !== null && b !== null
  return areObjects ? JSON.stringify(a) === JSON.stringify(b) : a === b
}
