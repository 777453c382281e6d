/** Counts hidden rows or columns quickly, without visiting each of them. */
export class HiddenLineList {
  /** Whether the rows or columns that are not in the list are hidden. Otherwise those in the list are. */
  readonly areOthersHidden: boolean
  private readonly lines: readonly number[]

  /**
   * Creates a list from the sorted indexes of all hidden rows or columns. If `areOthersHidden` is true, `lines`
   * contains the visible ones instead.
   */
  constructor(lines: readonly number[], areOthersHidden: boolean) {
    this.lines = lines
    this.areOthersHidden = areOthersHidden
  }

  /** Returns the number of hidden rows or columns from `first` up to but not including `end`. */
  count(first: number, end: number): number {
    const listed = Math.max(0, this.countBefore(end) - this.countBefore(first))
    return this.areOthersHidden ? Math.max(0, end - first) - listed : listed
  }

  private countBefore(line: number): number {
    let low = 0
    let high = this.lines.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.lines[middle]! < line) low = middle + 1
      else high = middle
    }
    return low
  }
}
