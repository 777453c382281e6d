import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Kind } from './kind'

/**
 * Types of values in a property list. `Byte`, `Long` and `Double` are the value's size in bytes. `Variable` values
 * begin with their length.
 */
export const PropValueType = { Variable: 0, Byte: 1, Long: 4, Double: 8 } as const

/**
 * Result of reading one body or a whole list. Any value other than ReadOk and ReadUnknown also ends the surrounding
 * loops.
 */
export const ReadResult = {
  /** The body was read. */
  ReadOk: 0,
  /** The body was not read and must be skipped. */
  ReadUnknown: 1,
  ReadDamaged: 2,
} as const
export type ReadResult = (typeof ReadResult)[keyof typeof ReadResult]

/**
 * Reads the body of one record or property, which is `length` bytes long. It can't read past the end, and needn't read
 * everything, because the loop continues after the body in any case.
 */
export type BodyReader = (type: number, length: number) => ReadResult

/**
 * Writes the records of spreadsheets, text documents and charts. A record consists of a type, a length and a body. The
 * body is a value, further records, or a list of properties with type, value type and value.
 */
export class BinaryCommonWriter {
  readonly stream: MemoryStream

  constructor(stream: MemoryStream) {
    this.stream = stream
  }

  writeItem(type: number, writeBody: () => void): void {
    this.stream.writeByte(type)
    this.writeItemWithLength(writeBody)
  }

  /** Writes a length and the content after it, such as the body of a table or a property of variable length. */
  writeItemWithLength(writeBody: () => void): void {
    this.stream.writeLengthPrefixed(undefined, writeBody)
  }

  /** Writes a record that contains one value. Does nothing if `value` is undefined. */
  writeValue<Value>(type: number, kind: Kind<Value, unknown>, value: Value | undefined): void {
    if (value !== undefined) this.writeItem(type, () => kind.withoutLength.write(this.stream, value))
  }

  /** Writes a property. Does nothing if `value` is undefined. */
  writeProperty<Value>(type: number, kind: Kind<Value, unknown>, value: Value | undefined): void {
    if (value === undefined) return
    this.stream.writeByte(type)
    this.stream.writeByte(kind.valueType)
    if (kind.valueType === PropValueType.Variable) {
      this.writeItemWithLength(() => kind.withoutLength.write(this.stream, value))
    } else {
      kind.write(this.stream, value)
    }
  }
}

export class BinaryCommonReader {
  readonly stream: BinaryStreamReader

  constructor(stream: BinaryStreamReader) {
    this.stream = stream
  }

  /**
   * Reads a length and the records in that many bytes. Only for tables that aren't inside another record. Inside one, a
   * damaged length could reach past its end, and the following data would be read repeatedly.
   */
  readTable(read: BodyReader): ReadResult {
    if (this.stream.bytesLeft < 4) return this.damaged()
    return this.readRecords(this.stream.readUInt32(), read)
  }

  readRecords(length: number, read: BodyReader): ReadResult {
    return this.readList(length, read, () => this.stream.readUInt32())
  }

  readProperties(length: number, read: BodyReader): ReadResult {
    return this.readList(length, read, () => this.readValueLength())
  }

  /** Reads a property list of the word-processing format, which is the same as in other formats. */
  readPropertiesAlt(length: number, read: BodyReader): ReadResult {
    return this.readProperties(length, read)
  }

  private readList(length: number, read: BodyReader, readLength: () => number): ReadResult {
    const end = this.stream.pos + length
    if (length > this.stream.bytesLeft) return this.damaged()
    return this.stream.readNested(() => this.readBodies(end, read, readLength)) ?? ReadResult.ReadDamaged
  }

  private readBodies(end: number, read: BodyReader, readLength: () => number): ReadResult {
    const { stream } = this
    const { size: outerEnd } = stream
    try {
      while (stream.pos < end) {
        const type = stream.readByte()
        const length = readLength()
        const start = stream.pos
        if (length > end - start) return this.damaged()
        stream.endAt(start + length)
        const result = read(type, length)
        stream.endAt(outerEnd)
        if (result !== ReadResult.ReadOk && result !== ReadResult.ReadUnknown) return result
        stream.seek(start + length)
      }
      return ReadResult.ReadOk
    } finally {
      stream.endAt(outerEnd)
    }
  }

  private readValueLength(): number {
    switch (this.stream.readByte()) {
      case PropValueType.Byte:
        return 1
      case PropValueType.Long:
        return 4
      case PropValueType.Double:
        return 8
      case PropValueType.Variable:
        return this.stream.readUInt32()
      default:
        return Infinity
    }
  }

  private damaged(): ReadResult {
    this.stream.damaged = true
    return ReadResult.ReadDamaged
  }
}
