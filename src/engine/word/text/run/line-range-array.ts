/**
 * Array that all items without a layout share. Most items of a newly opened document have no layout. The array always
 * stays empty.
 */
const none: number[] = []

/**
 * Parts of an item's content in the lines of the paragraph. Lines are counted from the first line of the item. Floating
 * objects split a line into several ranges, each with a start and an end. In a run, the end is exclusive; in a
 * container, it is the index of the last item.
 */
export class LineRangeArray {
  /** Index in `pairs` at which the first range of each line begins. */
  private lines: number[] = none
  /** Start and end of every range, one after the other. */
  private pairs: number[] = none

  get lineCount(): number {
    return this.lines.length
  }

  rangeCount(line: number): number {
    return ((this.lines[line + 1] ?? this.pairs.length) - (this.lines[line] ?? this.pairs.length)) / 2
  }

  getStart(line: number, range: number): number {
    return this.pairs[this.pairOf(line, range)] ?? 0
  }

  getEnd(line: number, range: number): number {
    return this.pairs[this.pairOf(line, range) + 1] ?? 0
  }

  setRange(line: number, range: number, start: number, end: number): void {
    const pair = this.pairOf(line, range)
    this.pairs[pair] = start
    this.pairs[pair + 1] = end
  }

  /** End of the last range, or 0 if there is none. */
  get end(): number {
    return this.pairs.at(-1) ?? 0
  }

  private pairOf(line: number, range: number): number {
    return (this.lines[line] ?? this.pairs.length) + 2 * range
  }

  /**
   * Begins the layout of a range. The range and all later ones are dropped. Returns the start of the range, which is
   * the end of the one before.
   */
  resetLineRange(line: number, range: number): number {
    if (this.lines === none) {
      this.lines = []
      this.pairs = []
    }
    const pair = this.pairOf(line, range)
    this.pairs.length = pair
    if (this.lines.length > line) this.lines.length = line + 1
    else this.lines.push(pair)
    this.pairs.push(0, 0)
    return this.pairs[pair - 1] ?? 0
  }

  /** Drops all ranges, because the item is no longer laid out. */
  clear(): void {
    this.lines = none
    this.pairs = none
  }

  /** Returns the line with the position, or the last line if none contains it. */
  lineOf(position: number): number {
    for (let line = 0; line < this.lines.length; line++) {
      for (let range = this.rangeCount(line) - 1; range >= 0; range--) {
        if (this.getStart(line, range) <= position && position < this.getEnd(line, range)) return line
      }
    }
    return Math.max(this.lines.length - 1, 0)
  }

  /**
   * Returns the first line that a change at the position can affect. If lines have become empty there, it is the first
   * of these.
   */
  changedLineOf(position: number): number {
    for (let line = 0; line < this.lines.length; line++) {
      if (this.getEnd(line, this.rangeCount(line) - 1) >= position) return line
    }
    return Math.max(this.lines.length - 1, 0)
  }

  /** Adjusts the ranges to inserted items. `isLast` says that the items were added at the end. */
  itemsAdded(position: number, count: number, isLast: boolean): void {
    const { pairs } = this
    const last = pairs.length - 1
    pairs.forEach((edge, i) => {
      if (edge > position || (isLast && i === last)) pairs[i] = edge + count
    })
  }

  itemsRemoved(position: number, count: number): void {
    const { pairs } = this
    const end = position + count
    pairs.forEach((edge, i) => {
      if (edge >= end) pairs[i] = edge - count
      else if (edge > position) pairs[i] = position
    })
  }
}
