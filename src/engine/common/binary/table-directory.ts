/**
 * Reads and writes the directory of tables at the start of a payload. It contains the number of tables (1 byte), and
 * for each its id (1 byte) and its position (4 bytes), counted from the start of the payload. A table consists of its
 * length and its content.
 */
import type { BinaryStreamReader } from '../base/binary-stream-reader'
import type { MemoryStream } from '../base/memory-stream'

const entryBytes = 5

/**
 * Writes the directory at the current position of the stream, and adds each table when it is written. The tables can
 * have any order.
 */
export class TableDirectoryWriter {
  private readonly stream: MemoryStream
  private readonly start: number
  private readonly most: number
  private count = 0

  /** Reserves space for `most` tables. */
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

  /** Reads the directory at the current position of the stream. */
  constructor(stream: BinaryStreamReader) {
    this.stream = stream
    for (let remaining = stream.readByte(); remaining > 0; remaining--) {
      const id = stream.readByte()
      this.positions.set(id, stream.readUInt32())
    }
  }

  get ids(): readonly number[] {
    return [...this.positions.keys()]
  }

  /** Returns the content of all tables that aren't `known`, so that it can be written again. */
  keepOthers(known: ReadonlySet<number>): ReadonlyMap<number, Uint8Array> {
    const { stream } = this
    const otherTables = new Map<number, Uint8Array>()
    // If the positions are damaged, the same bytes could otherwise be copied again and again.
    let room = stream.size
    for (const id of this.ids) {
      if (known.has(id)) continue
      this.readTable(id, () => {
        room -= stream.bytesLeft
        if (room >= 0) otherTables.set(id, stream.readBytes(stream.bytesLeft))
        else stream.damaged = true
      })
    }
    return otherTables
  }

  /**
   * Calls `readBody` at the start of a table. It can't read beyond the end of the table. Does nothing if there is no
   * such table.
   */
  readTable(id: number, readBody: () => void): void {
    const position = this.positions.get(id)
    if (position === undefined) return
    this.stream.seek(position)
    this.stream.readWithin(this.stream.readUInt32(), readBody)
  }
}
