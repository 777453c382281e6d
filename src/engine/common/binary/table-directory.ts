/**
 * A payload begins with a list of its tables: their number in a byte, then for each its id in a byte and its place in 32
 * bits, counted from the payload's first byte. A table is a length and so many bytes.
 */
import type { BinaryStreamReader } from '../base/binary-stream-reader'
import type { MemoryStream } from '../base/memory-stream'

const entryBytes = 5

/** Writes the list at the stream's place and fills it as the tables are written, in whatever order. */
export class TableDirectoryWriter {
  private readonly stream: MemoryStream
  private readonly start: number
  private readonly most: number
  private count = 0

  /** Leaves room for `most` tables. */
  constructor(stream: MemoryStream, most: number) {
    this.stream = stream
    this.start = stream.pos
    this.most = most
    stream.writeByte(0)
    stream.skip(most * entryBytes)
  }

  writeTable(id: number, writeBody: () => void): void {
    if (this.count === this.most) throw new Error(`There is no room for table ${id}`)
    const { stream, start } = this
    const position = stream.pos
    stream.seek(start + 1 + this.count++ * entryBytes)
    stream.writeByte(id)
    stream.writeInt32(position)
    stream.seek(start)
    stream.writeByte(this.count)
    stream.seek(position)
    stream.writeLengthPrefixed(undefined, writeBody)
  }
}

export class TableDirectory {
  private readonly stream: BinaryStreamReader
  private readonly positions = new Map<number, number>()

  /** Reads the list from the stream's place. */
  constructor(stream: BinaryStreamReader) {
    this.stream = stream
    for (let left = stream.readByte(); left > 0; left--) {
      const id = stream.readByte()
      this.positions.set(id, stream.readUInt32())
    }
  }

  get ids(): readonly number[] {
    return [...this.positions.keys()]
  }

  /** The tables that are not `known`, for the next file. */
  keepOthers(known: ReadonlySet<number>): ReadonlyMap<number, Uint8Array> {
    const { stream } = this
    const kept = new Map<number, Uint8Array>()
    // Damaged positions could have the same bytes kept over and over.
    let room = stream.size
    for (const id of this.ids) {
      if (known.has(id)) continue
      this.readTable(id, () => {
        room -= stream.left
        if (room >= 0) kept.set(id, stream.readBytes(stream.left))
        else stream.damaged = true
      })
    }
    return kept
  }

  /** `readBody` cannot read past the table's end. Without such a table nothing happens. */
  readTable(id: number, readBody: () => void): void {
    const position = this.positions.get(id)
    if (position === undefined) return
    this.stream.seek(position)
    this.stream.readWithin(this.stream.readUInt32(), readBody)
  }
}
