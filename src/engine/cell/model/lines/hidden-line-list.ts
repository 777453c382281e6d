/** Counts hidden rows or columns without a walk. */
export class HiddenLineList {
  /** Lines that are not in the list are hidden. */
  readonly areOthersHidden: boolean
  private readonly lines: readonly number[]

  /** `lines`, in their order: those that are hidden, or those that are not when the others are. */
  constructor(lines: readonly number[], areOthersHidden: boolean) {
    this.lines = lines
    this.areOthersHidden = areOthersHidden
  }

  /** From `first` up to, and without, `end`. */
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
