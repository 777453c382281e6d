/**
 * Writes and reads the data of recorded workbook changes. Data are lists of numbered properties, each with a type code
 * in front of its value.
 */
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { Kind } from '../../../common/base/records/records'
import { dataClassByNumber, dataClassOf, KeptHere } from './data-classes'

const Tag = {
  Empty: 0,
  Unset: 1,
  SignedByte: 2,
  Byte: 3,
  Bool: 4,
  Int32: 5,
  UInt32: 6,
  Double: 7,
  Text: 8,
  Record: 9,
  Array: 10,
} as const

/** Written instead of a class number if there are no data, or if the kind of the property reads the record itself. */
const noClass = 0
/** Largest nesting depth of records and arrays. Valid data are never nested this deeply. */
const deepest = 32

/**
 * Writes the value of a property. `kind` is the kind of the property. It writes records that belong to no registered
 * class.
 */
export function writeValue(
  stream: MemoryStream,
  property: number,
  value: unknown,
  kind?: Kind<unknown, unknown>,
): void {
  stream.writeByte(property)
  if (value === undefined || kind instanceof KeptHere) {
    stream.writeByte(Tag.Unset)
  } else if (value === null) {
    stream.writeByte(Tag.Empty)
  } else if (typeof value === 'number') {
    writeNumber(stream, value)
  } else if (typeof value === 'boolean') {
    stream.writeByte(Tag.Bool)
    stream.writeBool(value)
  } else if (typeof value === 'string') {
    stream.writeByte(Tag.Text)
    stream.writeString(value)
  } else if (Array.isArray(value)) {
    stream.writeByte(Tag.Array)
    const start = stream.pos
    stream.skip(4)
    value.forEach((element, i) => writeValue(stream, i & 0xff, element))
    stream.writeLengthAt(start)
  } else if (typeof value === 'object') {
    stream.writeByte(Tag.Record)
    writeData(stream, value, kind)
  } else {
    throw new TypeError(`A change cannot hold a ${typeof value}`)
  }
}

function writeNumber(stream: MemoryStream, value: number): void {
  if (!Number.isInteger(value) || value < -0x80000000 || value > 0xffffffff || Object.is(value, -0)) {
    stream.writeByte(Tag.Double)
    stream.writeDouble(value)
  } else if (value >= -0x80 && value <= 0xff) {
    stream.writeByte(value <= 0x7f ? Tag.SignedByte : Tag.Byte)
    stream.writeByte(value)
  } else {
    stream.writeByte(value <= 0x7fffffff ? Tag.Int32 : Tag.UInt32)
    stream.writeInt32(value)
  }
}

/**
 * Writes the class number of the data, the number of bytes that follow, and the properties. If `data` is undefined, the
 * change has no data.
 */
export function writeData(stream: MemoryStream, data: object | undefined, kind?: Kind<unknown, unknown>): void {
  const dataClass = data && dataClassOf(data)
  if (data && !dataClass && !kind) throw new Error(`No data class is registered for ${data.constructor.name}`)
  stream.writeInt16(dataClass ? dataClass.number : noClass)
  const start = stream.pos
  stream.skip(4)
  if (dataClass) {
    const { properties } = dataClass
    for (let i = 0; i < properties.length; i++) {
      const property = properties[i]!
      writeValue(stream, i, property.get(data), property.kind)
    }
  } else if (data) {
    kind?.write(stream, data)
  }
  stream.writeLengthAt(start)
}

/**
 * Reads the data of a change. Returns undefined if there are none. If the data are invalid or of an unknown class, the
 * reader is marked as damaged, but still moves to their end.
 */
export function readData(reader: BinaryStreamReader): object | undefined {
  const data = readRecord(reader, undefined, 0)
  return data instanceof Object ? data : undefined
}

function readRecord(reader: BinaryStreamReader, kind: Kind<unknown, unknown> | undefined, depth: number): unknown {
  const number = reader.readUInt16()
  const length = reader.readUInt32()
  return reader.readWithin(length, () => {
    const dataClass = dataClassByNumber(number)
    if (depth > deepest || (!dataClass && number !== noClass)) reader.damaged = true
    if (reader.damaged) return undefined
    if (!dataClass) return length > 0 ? kind?.read(reader, length) : undefined

    const { properties, create } = dataClass
    const values = new Array<unknown>(properties.length).fill(undefined)
    while (reader.bytesLeft > 0) {
      const index = reader.readByte()
      const property = properties[index]
      const value = readValue(reader, property?.kind, depth)
      if (property) values[index] = value
    }
    if (properties.some(({ isRequired }, i) => isRequired && values[i] === undefined)) reader.damaged = true
    return reader.damaged ? undefined : create(values)
  })
}

/** Reads the type code and value of a property. If the value doesn't match `kind`, the reader is marked as damaged. */
function readValue(reader: BinaryStreamReader, kind?: Kind<unknown, unknown>, depth = 0): unknown {
  const raw = readTagged(reader, kind, depth)
  if (raw === undefined || kind === undefined) return raw
  const value = kind.fromPlain(raw)
  if (value === undefined) reader.damaged = true
  return value
}

function readTagged(reader: BinaryStreamReader, kind: Kind<unknown, unknown> | undefined, depth: number): unknown {
  switch (reader.readByte()) {
    case Tag.Empty:
      return null
    case Tag.SignedByte:
      return reader.readSignedByte()
    case Tag.Byte:
      return reader.readByte()
    case Tag.Bool:
      return reader.readBool()
    case Tag.Int32:
      return reader.readInt32()
    case Tag.UInt32:
      return reader.readUInt32()
    case Tag.Double:
      return reader.readDouble()
    case Tag.Text:
      return reader.readString()
    case Tag.Record:
      return readRecord(reader, kind, depth + 1)
    case Tag.Array:
      return readArray(reader, depth + 1)
    default:
      return undefined
  }
}

function readArray(reader: BinaryStreamReader, depth: number): unknown {
  const length = reader.readUInt32()
  return reader.readWithin(length, () => {
    const elements: unknown[] = []
    if (depth > deepest) reader.damaged = true
    while (reader.bytesLeft > 0 && !reader.damaged) {
      reader.readByte()
      elements.push(readTagged(reader, undefined, depth))
    }
    return elements
  })
}

/** Kind of property that can have any value: plain values, objects of registered classes, and arrays of these. */
class Anything extends Kind<unknown> {
  write(stream: MemoryStream, value: unknown): void {
    writeValue(stream, 0, value)
  }

  read(reader: BinaryStreamReader): unknown {
    reader.readByte()
    return readValue(reader)
  }

  override fromPlain(plain: unknown): unknown {
    return plain
  }

  override isSame(a: unknown, b: unknown): boolean {
    return isSameData(a, b)
  }
}

export const anything = new Anything()

/** Kind of property whose values are objects of a certain registered class. */
export class InstanceOf<Value extends object> extends Kind<Value> {
  private readonly type: abstract new (...args: never[]) => Value

  constructor(type: abstract new (...args: never[]) => Value) {
    super()
    this.type = type
  }

  write(stream: MemoryStream, value: Value): void {
    anything.write(stream, value)
  }

  read(reader: BinaryStreamReader): Value | undefined {
    return this.fromPlain(anything.read(reader))
  }

  override fromPlain(plain: unknown): Value | undefined {
    return plain instanceof this.type ? plain : undefined
  }

  override isSame(a: Value, b: Value): boolean {
    return isSameData(a, b)
  }
}

/** Whether two values are equal in all properties that are sent to other users. */
export function isSameData(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((value, i) => isSameData(value, b[i]))
  const dataClass = dataClassOf(a)
  return (
    dataClass !== undefined &&
    dataClass === dataClassOf(b) &&
    dataClass.properties.every(({ kind, get }) => {
      const value = get(a)
      const other = get(b)
      return (
        kind instanceof KeptHere ||
        isSameData(value, other) ||
        (value !== undefined && other !== undefined && kind.isSame(value, other))
      )
    })
  )
}
