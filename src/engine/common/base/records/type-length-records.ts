import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Kind } from './kind'

/** How a value stands in a property list: 1, 4 or 8 bytes, or behind a length of its own. */
export const PropValueType = { Variable: 0, Byte: 1, Long: 4, Double: 8 } as const

/** Answers of a body reader and of a whole loop. Whatever is neither ok nor unknown ends the loops around it too. */
export const ReadResult = {
  /** The body was read. */
  ReadOk: 0,
  /** The body was not read, and is skipped. */
  ReadUnknown: 1,
  ReadDamaged: 2,
} as const
export type ReadResult = (typeof ReadResult)[keyof typeof ReadResult]

/**
 * Reads the body of one record or property, `length` bytes from the stream's position. It cannot read past them, and may
 * leave the stream anywhere: the loop goes on behind the body.
 */
export type BodyReader = (type: number, length: number) => ReadResult

/**
 * Writes the records of spreadsheets, text documents and charts: type, length, then a value, further records or a list of
 * properties, each of type, value type and value.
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

  /** A length and what follows it: the body of a table, or a property of variable length. */
  writeItemWithLength(writeBody: () => void): void {
    this.stream.writeLengthPrefixed(undefined, writeBody)
  }

  /** A record whose body is one value. Nothing when the value is unset. */
  writeValue<Value>(type: number, kind: Kind<Value, unknown>, value: Value | undefined): void {
    if (value !== undefined) this.writeItem(type, () => kind.withoutLength.write(this.stream, value))
  }

  /** Nothing when the value is unset. */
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
   * Reads a length, then records of so many bytes. Only for tables that stand alone: inside a record, a damaged length
   * could lead past its end, and what follows would be read again and again.
   */
  readTable(read: BodyReader): ReadResult {
    if (this.stream.left < 4) return this.damaged()
    return this.readRecords(this.stream.readUInt32(), read)
  }

  readRecords(length: number, read: BodyReader): ReadResult {
    return this.readList(length, read, () => this.stream.readUInt32())
  }

  readProperties(length: number, read: BodyReader): ReadResult {
    return this.readList(length, read, () => this.readValueLength())
  }

  /** The word-processing format asks for its property lists under this name; their form is the same. */
  readPropertiesAlt(length: number, read: BodyReader): ReadResult {
    return this.readProperties(length, read)
  }

  private readList(length: number, read: BodyReader, readLength: () => number): ReadResult {
    const end = this.stream.pos + length
    if (length > this.stream.left) return this.damaged()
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
