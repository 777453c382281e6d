/** Most items of a document that opens wait for their layout: they share this one, which stays empty. */
const none: number[] = []

/**
 * Which part of an item's content stands in which line of the paragraph. Lines are counted from the item's first, and
 * consist of ranges where floating objects part them. Each range has the positions where it starts and ends; the end is
 * exclusive in a run, the last item in a container.
 */
export class LineRangeArray {
  /** For every line, where its first range begins in `pairs`. */
  private lines: number[] = none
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

  private pairOf(line: number, range: number): number {
    return (this.lines[line] ?? this.pairs.length) + 2 * range
  }

  /** Layout begins a range: it and those behind it are dropped. Answers where the range starts, the end of the one before. */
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

  /** The item is not laid out any more. */
  clear(): void {
    this.lines = none
    this.pairs = none
  }

  /** The line whose range holds the position, else the last one. */
  lineOf(position: number): number {
    for (let line = 0; line < this.lines.length; line++) {
      for (let range = this.rangeCount(line) - 1; range >= 0; range--) {
        if (this.getStart(line, range) <= position && position < this.getEnd(line, range)) return line
      }
    }
    return Math.max(this.lines.length - 1, 0)
  }

  /** The first line that can look different after a change there. Where lines were taken out, it is the first of these. */
  changedLineOf(position: number): number {
    for (let line = 0; line < this.lines.length; line++) {
      if (this.getEnd(line, this.rangeCount(line) - 1) >= position) return line
    }
    return Math.max(this.lines.length - 1, 0)
  }

  /** `isLast`: nothing stands behind what was added. */
  itemsAdded(position: number, count: number, isLast: boolean): void {
    const { pairs } = this
    const last = pairs.length - 1
    pairs.forEach((held, i) => {
      if (held > position || (isLast && i === last)) pairs[i] = held + count
    })
  }

  itemsRemoved(position: number, count: number): void {
    const { pairs } = this
    const end = position + count
    pairs.forEach((held, i) => {
      if (held >= end) pairs[i] = held - count
      else if (held > position) pairs[i] = position
    })
  }
}
