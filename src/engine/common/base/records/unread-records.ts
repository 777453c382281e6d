/** What newer versions and other programs put into a record, and nobody here knows. The next file has it again. */
import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { FieldRecord } from './field-record'

/** The type and the length of a record. */
const recordHead = 5

/** Gathers the unknown records inside of one. */
export class UnreadRecords {
  private readonly stream: BinaryStreamReader
  private readonly parts: Uint8Array[] = []

  constructor(stream: BinaryStreamReader) {
    this.stream = stream
  }

  /** The record whose type was just read. The stream is behind it then. */
  add(): void {
    const { stream } = this
    const start = stream.pos - 1
    const length = stream.available(stream.readUInt32())
    stream.seek(start)
    this.parts.push(stream.readBytes(recordHead + length))
  }

  /** All of them, one behind the other. */
  get bytes(): Uint8Array | undefined {
    const [first] = this.parts
    if (first === undefined || this.parts.length === 1) return first
    const all = new Uint8Array(this.parts.reduce((length, part) => length + part.length, 0))
    let position = 0
    for (const part of this.parts) {
      all.set(part, position)
      position += part.length
    }
    return all
  }

  addTo(record: FieldRecord): void {
    const { bytes, stream } = this
    if (bytes === undefined) return
    record.unread = bytes
    stream.pictures?.keepAll?.()
  }
}

/** All records that are left in the stream are unknown. */
export function keepRest(stream: BinaryStreamReader, record: FieldRecord): void {
  if (stream.left === 0) return
  record.unread = stream.readBytes(stream.left)
  stream.pictures?.keepAll?.()
}

/** Writes them behind what the record's fields have written. */
export function writeUnread(stream: MemoryStream, { unread }: FieldRecord): void {
  if (unread !== undefined) stream.writeBytes(unread)
}
