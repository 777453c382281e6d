import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { Kind } from '../../../common/base/records/records'
import { lastSheetRow } from '../cell-rectangle'

/**
 * Set of rows that is stored with one bit per row. This is compact even if a filter hides every second row of a very
 * long list.
 */
export class RowSet {
  static readonly none = new RowSet(0, new Uint8Array())
  /** Row of the first bit. */
  readonly first: number
  private readonly bits: Uint8Array

  constructor(first: number, bits: Uint8Array) {
    this.first = first
    this.bits = bits
  }

  /** Returns the rows from `first` to `last` for which `isIn` returns true, or undefined if there are none. */
  static collect(first: number, last: number, isIn: (row: number) => boolean): RowSet | undefined {
    let start = first
    while (start <= last && !isIn(start)) start++
    let end = last
    while (end > start && !isIn(end)) end--
    if (start > last) return undefined
    const bits = new Uint8Array(((end - start) >> 3) + 1)
    for (let row = start; row <= end; row++) if (isIn(row)) bits[(row - start) >> 3]! |= 1 << ((row - start) & 7)
    return new RowSet(start, bits)
  }

  has(row: number): boolean {
    const bitIndex = row - this.first
    return bitIndex >= 0 && ((this.bits[bitIndex >> 3] ?? 0) & (1 << (bitIndex & 7))) !== 0
  }

  /** Upper limit of the rows in the set. The row itself isn't necessarily included. */
  get last(): number {
    return Math.min(lastSheetRow, this.first + this.bits.length * 8 - 1)
  }

  forEach(visit: (row: number) => void): void {
    for (let row = this.first; row <= this.last; row++) if (this.has(row)) visit(row)
  }

  /** Calls `visit` for each group of consecutive rows. */
  forEachRun(visit: (first: number, last: number) => void): void {
    let start: number | undefined
    for (let row = this.first; row <= this.last + 1; row++) {
      if (this.has(row)) start ??= row
      else if (start !== undefined) {
        visit(start, row - 1)
        start = undefined
      }
    }
  }

  /**
   * Returns the set with all rows moved by `move`, or undefined if no rows are left. Rows for which `move` returns
   * undefined are left out.
   */
  map(move: (row: number) => number | undefined): RowSet | undefined {
    const rows = new Set<number>()
    this.forEach(row => {
      const moved = move(row)
      if (moved !== undefined) rows.add(moved)
    })
    let [first, last] = [lastSheetRow, -1]
    for (const row of rows) [first, last] = [Math.min(first, row), Math.max(last, row)]
    return RowSet.collect(first, last, row => rows.has(row))
  }

  isEqual(other: RowSet): boolean {
    return (
      this.first === other.first &&
      this.bits.length === other.bits.length &&
      this.bits.every((byte, i) => byte === other.bits[i])
    )
  }

  write(stream: MemoryStream): void {
    stream.writeInt32(this.first)
    stream.writeInt32(this.bits.length)
    stream.writeBytes(this.bits)
  }

  static read(reader: BinaryStreamReader): RowSet | undefined {
    const first = reader.readInt32()
    const bits = reader.readBytes(reader.readInt32())
    return first >= 0 && first <= lastSheetRow ? new RowSet(first, bits) : undefined
  }
}

class RowSetKind extends Kind<RowSet> {
  write(stream: MemoryStream, rows: RowSet): void {
    rows.write(stream)
  }

  read(reader: BinaryStreamReader): RowSet | undefined {
    return RowSet.read(reader)
  }

  override fromPlain(plain: unknown): RowSet | undefined {
    return plain instanceof RowSet ? plain : undefined
  }

  override isSame(one: RowSet, other: RowSet): boolean {
    return one.isEqual(other)
  }
}

export const rowSet = new RowSetKind()
