/**
 * Positions and sizes of the columns and rows that are laid out. A sheet can have a million rows, so there is no object
 * for each.
 */

const blockBits = 6
const blockLines = 1 << blockBits
const blockMask = blockLines - 1

/**
 * Positions and sizes of successive columns or rows ("lines"), measured from the first line of the sheet. Resizing a
 * line moves the following ones at little cost.
 */
class LineRecords {
  /** Number of lines that are laid out. */
  count = 0
  private sizes = new Float32Array(0)
  /** Positions of the lines, relative to the start of their block. */
  private offsetsInBlock = new Float32Array(0)
  private blockStarts = new Float64Array(1)

  size(line: number): number {
    return line < this.count ? this.sizes[line]! : 0
  }

  /** Returns where a line begins. For the line after the last one, it is where the last one ends. */
  offset(line: number): number {
    if (line === 0) return 0
    const last = Math.min(line, this.count) - 1
    return last < 0 ? 0 : this.blockStarts[last >> blockBits]! + this.offsetsInBlock[last]! + this.sizes[last]!
  }

  /** Returns the line at an offset, from 0 to `count`. An offset between two lines belongs to the second one. */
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

  /**
   * Returns the first line from `line` on that isn't hidden, or `count`. It is fast even if a filter hides thousands of
   * lines.
   */
  nextShown(line: number): number {
    return line >= this.count || this.sizes[line]! > 0 ? line : this.lineAt(this.offset(line))
  }

  /** Lays out the lines again from `first` on, so that there are `count` lines. */
  layOut(first: number, count: number, sizeOf: (line: number) => number): void {
    // The arrays get extra room, so that they aren't copied each time lines are added.
    if (count > this.sizes.length) this.grow(this.sizes.length === 0 ? count : Math.ceil(count * 1.125))
    const start = Math.min(first, this.count)
    this.count = count
    const { sizes } = this
    for (let line = start; line < count; line++) sizes[line] = sizeOf(line)
    this.placeLines(start, count)
  }

  resize(line: number, size: number): void {
    if (line >= this.count || this.sizes[line] === size) return
    this.sizes[line] = size
    const end = Math.min((line | blockMask) + 1, this.count)
    this.placeLines(line, end)
    const { blockStarts } = this
    const next = (line >> blockBits) + 1
    const shift = this.blockEnd(next - 1) - blockStarts[next]!
    for (let block = next; block << blockBits < this.count; block++) blockStarts[block]! += shift
  }

  protected grow(capacity: number): void {
    this.sizes = grown(this.sizes, new Float32Array(capacity))
    this.offsetsInBlock = grown(this.offsetsInBlock, new Float32Array(capacity))
    this.blockStarts = grown(this.blockStarts, new Float64Array((capacity >> blockBits) + 2))
  }

  private placeLines(first: number, end: number): void {
    const { sizes, offsetsInBlock, blockStarts } = this
    for (let line = first; line < end; line++) {
      if ((line & blockMask) === 0) {
        offsetsInBlock[line] = 0
        if (line > 0) blockStarts[line >> blockBits] = this.blockEnd((line >> blockBits) - 1)
      } else {
        offsetsInBlock[line] = offsetsInBlock[line - 1]! + sizes[line - 1]!
      }
    }
  }

  private blockEnd(block: number): number {
    const last = ((block + 1) << blockBits) - 1
    return this.blockStarts[block]! + this.offsetsInBlock[last]! + this.sizes[last]!
  }
}

function grown<Numbers extends Uint8Array | Float32Array | Float64Array>(from: Numbers, to: Numbers): Numbers {
  to.set(from)
  return to
}

/** Positions and widths of columns, in canvas pixels at the current zoom. */
export class ColumnRecords extends LineRecords {
  private unzoomed = new Float32Array(0)
  private at96 = new Float32Array(0)

  left(column: number): number {
    return this.offset(column)
  }

  /** Returns the width of a column, or 0 if it is hidden. */
  width(column: number): number {
    return this.size(column)
  }

  /** Returns the width of a column at zoom 1 and 96 pixels per inch. */
  unzoomedWidth(column: number): number {
    return this.unzoomed[column] ?? 0
  }

  /**
   * Returns the width of a column for printing, at 96 pixels per inch. It is calculated from the width in characters
   * alone.
   */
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

/** Positions and heights of rows, in canvas pixels at the current zoom. */
export class RowRecords extends LineRecords {
  private points = new Float64Array(0)
  private descents = new Float32Array(0)
  private measured = new Uint8Array(0)

  top(row: number): number {
    return this.offset(row)
  }

  /** Returns the height of a row, or 0 if it is hidden. */
  height(row: number): number {
    return this.size(row)
  }

  /** Returns the height of a row in points. Null for a row of default height, and 0 for a hidden one. */
  heightPt(row: number): number | null {
    const height = this.points[row] ?? defaultHeight
    return height === defaultHeight ? null : height
  }

  /** Returns the space that bottom-aligned texts leave free below their baseline, in pixels at zoom 1. */
  descent(row: number): number {
    return this.descents[row] ?? 0
  }

  setHeight(row: number, points: number | null): void {
    this.points[row] = points ?? defaultHeight
  }

  /** Whether the contents of a row were measured since it was laid out. */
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
