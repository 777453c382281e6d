type Comparison<Entry> = (entry: Entry, wanted: Entry) => boolean

interface Comparisons<Entry> {
  /** Which entry `pop` and `exist` mean. */
  readonly strongCompare?: Comparison<Entry>
  /** Which entry `get` means. */
  readonly weakCompare?: Comparison<Entry>
}

/** Long actions that are running; the last one begun is what the user sees. */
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

  /** Takes out the last matching entry. */
  pop(wanted: Entry): Entry | undefined {
    const index = this.entries.findLastIndex(entry => this.isSame(entry, wanted))
    return index < 0 ? undefined : this.entries.splice(index, 1)[0]
  }

  /** The last matching entry, which stays. */
  get(wanted: Entry): Entry | undefined {
    return this.entries.findLast(entry => this.isSimilar(entry, wanted))
  }

  exist(wanted: Entry): boolean {
    return this.entries.some(entry => this.isSame(entry, wanted))
  }
}

/** Objects are equal when their fields are, in the same order. */
function isEqual(a: unknown, b: unknown): boolean {
  const areObjects = typeof a === 'object' && typeof b === 'object' && a !== null && b !== null
  return areObjects ? JSON.stringify(a) === JSON.stringify(b) : a === b
}
