/**
 * Keeps unknown records of files that newer versions or other programs have written. They are written again when the
 * file is saved.
 */
import { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { FieldRecord } from './field-record'

/** Size of a record's type and length, in bytes. */
const recordHead = 5

/** Collects the unknown records inside another record. */
export class UnreadRecords {
  private readonly stream: BinaryStreamReader
  private readonly parts: Uint8Array[] = []
  private canHavePictures = false

  constructor(stream: BinaryStreamReader) {
    this.stream = stream
  }

  /** Adds the record whose type was just read, and moves to its end. Unknown records can refer to pictures. */
  add(canHavePictures = true): void {
    const { stream } = this
    this.canHavePictures ||= canHavePictures
    const start = stream.pos - 1
    const length = stream.available(stream.readUInt32())
    stream.seek(start)
    this.parts.push(stream.readBytes(recordHead + length))
  }

  /** The bytes of all collected records, or undefined if there are none. */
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
    if (this.canHavePictures) stream.pictures?.keepAll?.()
  }
}

/** Keeps everything that is left in the stream as unknown records of `record`. */
export function keepRest(stream: BinaryStreamReader, record: FieldRecord): void {
  if (stream.bytesLeft === 0) return
  record.unread = stream.readBytes(stream.bytesLeft)
  stream.pictures?.keepAll?.()
}

/**
 * Writes the kept records, except for types that `isReplaced` accepts. Must be called after the fields of the record have
 * been written.
 */
export function writeUnread(
  stream: MemoryStream,
  { unread }: FieldRecord,
  isReplaced?: (type: number) => boolean,
): void {
  if (unread === undefined) return
  if (!isReplaced) return stream.writeBytes(unread)
  const records = new BinaryStreamReader(unread)
  while (records.bytesLeft > 0) {
    const start = records.pos
    const type = records.readByte()
    records.skipRecord()
    if (!isReplaced(type)) stream.writeBytes(unread.subarray(start, records.pos))
  }
}
