import { lastSheetRow } from '../cell-rectangle'

/**
 * The parts of a record that are whole numbers. `Head` is 0 for a row without a record. The last eight of the sixteen
 * bytes hold either a double or `Text`.
 */
export const RecordPart = { Head: 0, Formula: 1, Text: 2 } as const
export type RecordPart = (typeof RecordPart)[keyof typeof RecordPart]

const recordBytes = 16
const recordInts = 4
const pageBits = 8
const pageRows = 1 << pageBits
const slotMask = pageRows - 1
/** A column with a few cells needs no whole page. */
const smallPageRows = 16

/** The same bytes, once as whole numbers and once as doubles. */
interface Page {
  readonly ints: Int32Array
  readonly doubles: Float64Array
}

/**
 * The cells of one column: a record of 16 bytes for each row, in pages that exist where cells are. Sheets keep the
 * properties of their rows in the same way.
 */
export class CellColumnStore {
  /** Of the rows with a record; the last one is -1 when there is none. */
  firstRow = 0
  lastRow = -1
  private readonly pages: (Page | undefined)[] = []
  private readonly onResize: (() => void) | undefined

  /** `onResize` is called when there is another first or last row. */
  constructor(onResize?: () => void) {
    this.onResize = onResize
  }

  getInt(row: number, part: RecordPart): number {
    return this.pages[row >> pageBits]?.ints[(row & slotMask) * recordInts + part] ?? 0
  }

  getDouble(row: number): number {
    return this.pages[row >> pageBits]?.doubles[(row & slotMask) * 2 + 1] ?? 0
  }

  /** The double of a row without a formula whose head is `kind` above its lower bits; undefined for any other row. */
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

  /** Writes all but the last eight bytes. The head is not 0. */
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

  /** The records of rows from `first` up to, and without, `end` are gone. */
  clearRows(first: number, end: number): void {
    const last = Math.min(end, this.lastRow + 1)
    for (let row = Math.max(first, this.firstRow); row < last;) {
      const next = Math.min(last, nextPage(row))
      this.pages[row >> pageBits]?.ints.fill(0, (row & slotMask) * recordInts, recordIndexEnd(next))
      row = next
    }
    this.findEnds()
  }

  /** Takes over a block of rows, those without a record too. The source may be this store. */
  copyRows(source: CellColumnStore, from: number, to: number, count: number): void {
    const end = Math.min(from + count, lastSheetRow + 1 - to + from)
    const offset = to - from
    // Of overlapping blocks, the rows that would be overwritten go first.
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

  /** Rows without records come in front of `at`; what would leave the sheet is lost. */
  insertRows(at: number, count: number): void {
    const first = Math.max(at, this.firstRow)
    if (first > this.lastRow) return
    this.copyRows(this, first, first + count, this.lastRow + 1 - first)
    this.clearRows(first, first + count)
  }

  /** The rows below move up. */
  removeRows(at: number, count: number): void {
    const { lastRow } = this
    if (at > lastRow) return
    if (at + count <= lastRow) this.copyRows(this, at + count, at, lastRow + 1 - at - count)
    this.clearRows(Math.max(at, lastRow + 1 - count), lastRow + 1)
  }

  /** What stood in row `from[i]` stands in `to[i]` afterwards; both name the same rows. */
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

  /** Both the rows and their places after the offset lie in one page each. */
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
    const grown = newPage(slot < smallPageRows ? smallPageRows : pageRows)
    if (page) grown.ints.set(page.ints)
    while (this.pages.length < index) this.pages.push(undefined)
    this.pages[index] = grown
    return grown
  }

  /** To be called when there may be fewer rows with records than before. */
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

/** The index in its page behind the records of the rows up to `end`. */
function recordIndexEnd(end: number): number {
  return (((end - 1) & slotMask) + 1) * recordInts
}
