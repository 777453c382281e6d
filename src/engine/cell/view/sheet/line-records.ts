/** Places and sizes of the columns and rows that are laid out. A sheet can have a million rows, so there is no object for each. */

const blockBits = 6
const blockLines = 1 << blockBits
const blockMask = blockLines - 1

/** Lines one after the other, counted from the first line of the sheet. One that changes its size moves those behind it at little cost. */
class LineRecords {
  /** How many lines are laid out. */
  count = 0
  private sizes = new Float32Array(0)
  /** From the start of the line's block. */
  private places = new Float32Array(0)
  private blockStarts = new Float64Array(1)

  size(line: number): number {
    return line < this.count ? this.sizes[line]! : 0
  }

  /** Where the line begins; for the one behind the last, where that ends. */
  offset(line: number): number {
    if (line === 0) return 0
    const last = Math.min(line, this.count) - 1
    return last < 0 ? 0 : this.blockStarts[last >> blockBits]! + this.places[last]! + this.sizes[last]!
  }

  /** The line that has the place; one on a border is in the line behind it. At least 0, at most `count`. */
  lineAt(offset: number): number {
    let low = 0
    let high = this.count
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.offset(middle + 1) <= offset) low = middle + 1
      else high = middle
    }
    return low
  }

  /** The first line from this one on that is not hidden; at most `count`. A filter can hide very many. */
  nextShown(line: number): number {
    return line >= this.count || this.sizes[line]! > 0 ? line : this.lineAt(this.offset(line))
  }

  /** Lays out the lines from the first one on anew, up to a new count. */
  layOut(first: number, count: number, sizeOf: (line: number) => number): void {
    // Lines that come later find room without a new copy each time.
    if (count > this.sizes.length) this.grow(this.sizes.length === 0 ? count : Math.ceil(count * 1.125))
    const start = Math.min(first, this.count)
    this.count = count
    const { sizes } = this
    for (let line = start; line < count; line++) sizes[line] = sizeOf(line)
    this.place(start, count)
  }

  resize(line: number, size: number): void {
    if (line >= this.count || this.sizes[line] === size) return
    this.sizes[line] = size
    const end = Math.min((line | blockMask) + 1, this.count)
    this.place(line, end)
    const { blockStarts } = this
    const next = (line >> blockBits) + 1
    const shift = this.blockEnd(next - 1) - blockStarts[next]!
    for (let block = next; block << blockBits < this.count; block++) blockStarts[block]! += shift
  }

  protected grow(capacity: number): void {
    this.sizes = grown(this.sizes, new Float32Array(capacity))
    this.places = grown(this.places, new Float32Array(capacity))
    this.blockStarts = grown(this.blockStarts, new Float64Array((capacity >> blockBits) + 2))
  }

  private place(first: number, end: number): void {
    const { sizes, places, blockStarts } = this
    for (let line = first; line < end; line++) {
      if ((line & blockMask) === 0) {
        places[line] = 0
        if (line > 0) blockStarts[line >> blockBits] = this.blockEnd((line >> blockBits) - 1)
      } else {
        places[line] = places[line - 1]! + sizes[line - 1]!
      }
    }
  }

  private blockEnd(block: number): number {
    const last = ((block + 1) << blockBits) - 1
    return this.blockStarts[block]! + this.places[last]! + this.sizes[last]!
  }
}

function grown<Numbers extends Uint8Array | Float32Array | Float64Array>(from: Numbers, to: Numbers): Numbers {
  to.set(from)
  return to
}

/** Lengths are pixels of the canvas, at its zoom. */
export class ColumnRecords extends LineRecords {
  private unzoomed = new Float32Array(0)
  private at96 = new Float32Array(0)

  left(column: number): number {
    return this.offset(column)
  }

  /** 0 for a hidden column. */
  width(column: number): number {
    return this.size(column)
  }

  /** At zoom 1 and 96 pixels an inch, as the model counts widths. */
  unzoomedWidth(column: number): number {
    return this.unzoomed[column] ?? 0
  }

  /** The same from the width in characters alone, for printing. */
  width96(column: number): number {
    return this.at96[column] ?? 0
  }

  setWidths(column: number, unzoomed: number, at96: number): void {
    this.unzoomed[column] = unzoomed
    this.at96[column] = at96
  }

  protected override grow(capacity: number): void {
    super.grow(capacity)
    this.unzoomed = grown(this.unzoomed, new Float32Array(capacity))
    this.at96 = grown(this.at96, new Float32Array(capacity))
  }
}

export class RowRecords extends LineRecords {
  private points = new Float64Array(0)
  private descents = new Float32Array(0)
  private measured = new Uint8Array(0)

  top(row: number): number {
    return this.offset(row)
  }

  /** 0 for a hidden row. */
  height(row: number): number {
    return this.size(row)
  }

  /** In points; null for a row of default height, 0 for a hidden one. */
  heightPt(row: number): number | null {
    const height = this.points[row] ?? defaultHeight
    return height === defaultHeight ? null : height
  }

  /** What texts at the bottom leave free below their baseline, in pixels at zoom 1. */
  descent(row: number): number {
    return this.descents[row] ?? 0
  }

  setHeight(row: number, points: number | null): void {
    this.points[row] = points ?? defaultHeight
  }

  /** Whether somebody has looked how high the contents are since the row was laid out. */
  isMeasured(row: number): boolean {
    return this.measured[row] === 1
  }

  setMeasured(row: number, descent: number): void {
    this.measured[row] = 1
    this.descents[row] = descent
  }

  override layOut(first: number, count: number, sizeOf: (row: number) => number): void {
    super.layOut(first, count, sizeOf)
    this.measured.fill(0, first, count)
  }

  protected override grow(capacity: number): void {
    super.grow(capacity)
    this.points = grown(this.points, new Float64Array(capacity))
    this.descents = grown(this.descents, new Float32Array(capacity))
    this.measured = grown(this.measured, new Uint8Array(capacity))
  }
}

const defaultHeight = -1
