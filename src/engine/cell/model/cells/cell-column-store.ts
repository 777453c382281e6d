import { lastSheetRow } from '../cell-rectangle'

/**
 * Integer fields of a record, by their positions. `Head` is 0 for a row without a record. A record has 16 bytes, and
 * the last eight contain either a double or `Text`.
 */
export const RecordPart = { Head: 0, Formula: 1, Text: 2 } as const
export type RecordPart = (typeof RecordPart)[keyof typeof RecordPart]

const recordBytes = 16
const recordInts = 4
const pageBits = 8
const pageRows = 1 << pageBits
const slotMask = pageRows - 1
/**
 * Numbers of rows to which a page grows. Only the first page of a column begins with the smallest, because there can be
 * thousands of columns with only a few cells.
 */
const pageSizes = [4, 32, pageRows]

/** Records of consecutive rows. Both arrays are views of the same bytes. */
interface Page {
  readonly ints: Int32Array
  readonly doubles: Float64Array
}

/**
 * Cells of one column, with a record of 16 bytes for each row. The records are stored in pages, which only exist where
 * there are cells. Also used for the properties of a sheet's rows.
 */
export class CellColumnStore {
  /** First row with a record, or 0 if there is none. */
  firstRow = 0
  /** Last row with a record, or -1 if there is none. */
  lastRow = -1
  private readonly pages: (Page | undefined)[] = []
  private readonly onResize: (() => void) | undefined

  /** `onResize` is called when the first or last row with a record may have changed. */
  constructor(onResize?: () => void) {
    this.onResize = onResize
  }

  getInt(row: number, part: RecordPart): number {
    return this.pages[row >> pageBits]?.ints[(row & slotMask) * recordInts + part] ?? 0
  }

  getDouble(row: number): number {
    return this.pages[row >> pageBits]?.doubles[(row & slotMask) * 2 + 1] ?? 0
  }

  /**
   * Returns the number stored in a row if the upper bits of its head, `head >>> lowerBits`, are equal to `kind` and the
   * row has no formula. Otherwise returns undefined.
   */
  getDoubleOfKind(row: number, kind: number, lowerBits: number): number | undefined {
    const page = this.pages[row >> pageBits]
    if (!page) return undefined
    const index = (row & slotMask) * recordInts
    const { ints, doubles } = page
    const isWanted = ints[index]! >>> lowerBits === kind && ints[index + RecordPart.Formula] === 0
    return isWanted ? doubles[index / 2 + 1] : undefined
  }

  hasRecord(row: number): boolean {
    return this.getInt(row, RecordPart.Head) !== 0
  }

  /** Writes the first eight bytes of a record. `head` must not be 0. */
  setHead(row: number, head: number, formula: number): void {
    const { ints } = this.pageFor(row)
    const index = (row & slotMask) * recordInts
    ints[index] = head
    ints[index + RecordPart.Formula] = formula
    if (row < this.firstRow || row > this.lastRow) {
      this.firstRow = this.lastRow < 0 ? row : Math.min(row, this.firstRow)
      this.lastRow = Math.max(row, this.lastRow)
      this.onResize?.()
    }
  }

  setText(row: number, text: number): void {
    this.pageFor(row).ints[(row & slotMask) * recordInts + RecordPart.Text] = text
  }

  setDouble(row: number, value: number): void {
    this.pageFor(row).doubles[(row & slotMask) * 2 + 1] = value
  }

  /** Deletes the records of the rows from `first` up to, but not including, `end`. */
  clearRows(first: number, end: number): void {
    const last = Math.min(end, this.lastRow + 1)
    for (let row = Math.max(first, this.firstRow); row < last;) {
      const next = Math.min(last, nextPage(row))
      this.pages[row >> pageBits]?.ints.fill(0, (row & slotMask) * recordInts, recordIndexEnd(next))
      row = next
    }
    this.findEnds()
  }

  /**
   * Copies `count` rows from row `from` of `source` to row `to` of this store, including rows without a record.
   * `source` can be this store.
   */
  copyRows(source: CellColumnStore, from: number, to: number, count: number): void {
    const end = Math.min(from + count, lastSheetRow + 1 - to + from)
    const offset = to - from
    // If the blocks overlap, rows that would be overwritten are copied first.
    if (source === this && offset > 0) {
      for (let row = end; row > from;) {
        const start = Math.max(from, pageStart(row - 1), pageStart(row - 1 + offset) - offset)
        this.copyPiece(source, start, row, offset)
        row = start
      }
    } else {
      for (let row = from; row < end;) {
        const next = Math.min(end, nextPage(row), nextPage(row + offset) - offset)
        this.copyPiece(source, row, next, offset)
        row = next
      }
    }
    if (source.lastRow >= 0) {
      this.firstRow = Math.min(this.firstRow, Math.max(0, to))
      this.lastRow = Math.max(this.lastRow, Math.min(source.lastRow + offset, end - 1 + offset))
    }
    this.findEnds()
  }

  /** Inserts `count` rows without records in front of row `at`. Rows that are pushed off the sheet are lost. */
  insertRows(at: number, count: number): void {
    const first = Math.max(at, this.firstRow)
    if (first > this.lastRow) return
    this.copyRows(this, first, first + count, this.lastRow + 1 - first)
    this.clearRows(first, first + count)
  }

  /** Removes `count` rows, starting with row `at`. The rows below move up. */
  removeRows(at: number, count: number): void {
    const { lastRow } = this
    if (at > lastRow) return
    if (at + count <= lastRow) this.copyRows(this, at + count, at, lastRow + 1 - at - count)
    this.clearRows(Math.max(at, lastRow + 1 - count), lastRow + 1)
  }

  /** Moves the record of each row `from[i]` to row `to[i]`. Both arrays must contain the same rows. */
  reorderRows(from: readonly number[], to: readonly number[]): void {
    if (this.lastRow < 0) return
    const moved = new Int32Array(from.length * recordInts)
    for (let i = 0; i < from.length; i++) {
      const row = from[i]!
      const ints = this.pages[row >> pageBits]?.ints
      const start = (row & slotMask) * recordInts
      if (!ints || start >= ints.length) continue
      for (let part = 0; part < recordInts; part++) moved[i * recordInts + part] = ints[start + part]!
    }
    for (let i = 0; i < to.length; i++) {
      const row = to[i]!
      const isEmpty = moved[i * recordInts] === 0
      if (isEmpty && !this.hasRecord(row)) continue
      const { ints } = this.pageFor(row)
      const start = (row & slotMask) * recordInts
      for (let part = 0; part < recordInts; part++) ints[start + part] = moved[i * recordInts + part]!
      if (isEmpty) continue
      this.firstRow = Math.min(this.firstRow, row)
      this.lastRow = Math.max(this.lastRow, row)
    }
    this.findEnds()
  }

  /**
   * Copies the rows from `first` up to, but not including, `end`. The source rows must lie in one page, and so must the
   * target rows.
   */
  private copyPiece(source: CellColumnStore, first: number, end: number, offset: number): void {
    const from = source.pages[first >> pageBits]?.ints.subarray((first & slotMask) * recordInts, recordIndexEnd(end))
    const start = first + offset
    const index = (start & slotMask) * recordInts
    if (from && from.length > 0) this.pageFor(end - 1 + offset).ints.set(from, index)
    this.pages[start >> pageBits]?.ints.fill(0, index + (from?.length ?? 0), recordIndexEnd(end + offset))
  }

  private pageFor(row: number): Page {
    const index = row >> pageBits
    const page = this.pages[index]
    const slot = row & slotMask
    if (page && slot * recordInts < page.ints.length) return page
    const grown = newPage(pageSizes.find((rows, size) => slot < rows && (size > 0 || index === 0))!)
    if (page) grown.ints.set(page.ints)
    while (this.pages.length < index) this.pages.push(undefined)
    this.pages[index] = grown
    return grown
  }

  /** Updates `firstRow` and `lastRow`. Must be called when records may have been deleted. */
  private findEnds(): void {
    this.onResize?.()
    while (this.lastRow >= this.firstRow && !this.hasRecord(this.lastRow)) {
      this.lastRow = this.pages[this.lastRow >> pageBits] ? this.lastRow - 1 : pageStart(this.lastRow) - 1
    }
    if (this.lastRow < this.firstRow) {
      this.firstRow = 0
      this.lastRow = -1
      this.pages.length = 0
      return
    }
    while (!this.hasRecord(this.firstRow)) {
      this.firstRow = this.pages[this.firstRow >> pageBits] ? this.firstRow + 1 : nextPage(this.firstRow)
    }
  }
}

function newPage(rows: number): Page {
  const bytes = new ArrayBuffer(rows * recordBytes)
  return { ints: new Int32Array(bytes), doubles: new Float64Array(bytes) }
}

function pageStart(row: number): number {
  return row & ~slotMask
}

function nextPage(row: number): number {
  return pageStart(row) + pageRows
}

/** Returns the index, within its page, at which the record of row `end - 1` ends. */
function recordIndexEnd(end: number): number {
  return (((end - 1) & slotMask) + 1) * recordInts
}
