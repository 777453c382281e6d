import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Kind } from './kind'

const attributesStart = 0xfa
const attributesEnd = 0xfb

/**
 * Writes records of drawings and presentations. A record consists of a type, a length, a block of attributes and nested
 * records. The types of the attributes are not stored, so reader and writer must use the same kinds.
 */
export class DrawingBinaryWriter {
  readonly stream: MemoryStream
  private readonly openRecords: number[] = []

  constructor(stream: MemoryStream) {
    this.stream = stream
  }

  startRecord(type: number): void {
    this.stream.writeByte(type)
    this.openRecords.push(this.stream.pos)
    this.stream.skip(4)
  }

  endRecord(): void {
    const start = this.openRecords.pop()
    if (start === undefined) throw new Error('There is no open record')
    this.stream.writeLengthAt(start)
  }

  startAttributes(): void {
    this.stream.writeByte(attributesStart)
  }

  endAttributes(): void {
    this.stream.writeByte(attributesEnd)
  }

  /** Writes an attribute. Does nothing if `value` is undefined. */
  writeAttribute<Value>(index: number, kind: Kind<Value, unknown>, value: Value | undefined): void {
    if (value === undefined) return
    this.stream.writeByte(index)
    kind.write(this.stream, value)
  }

  /** Writes a record for `object`. Does nothing if `object` is null or undefined. */
  writeChild<Child>(type: number, object: Child | null | undefined, writeBody: (object: Child) => void): void {
    if (object === undefined || object === null) return
    this.startRecord(type)
    writeBody(object)
    this.endRecord()
  }

  /** Writes a record that contains the number of `elements` and a record of type `elementType` for each of them. */
  writeArray<Element>(
    type: number,
    elements: readonly Element[],
    writeElement: (element: Element) => void,
    elementType = 0,
  ): void {
    this.startRecord(type)
    this.writeElements(elements, writeElement, elementType)
    this.endRecord()
  }

  /** Writes the body of an array record. */
  writeElements<Element>(
    elements: readonly Element[],
    writeElement: (element: Element) => void,
    elementType = 0,
  ): void {
    this.stream.writeInt32(elements.length)
    for (const element of elements) this.writeChild(elementType, element, writeElement)
  }
}

/**
 * Functions that read the parts of a record. A missing function means that this kind of record doesn't have that part.
 */
interface RecordContent {
  /** Reads the value of an attribute. Returns false if the attribute is unknown. */
  attribute?(index: number): boolean
  /** Reads a nested record, beginning with its length. Unread parts and unknown types are skipped. */
  child?(type: number): void
}

export class DrawingBinaryReader {
  readonly stream: BinaryStreamReader

  constructor(stream: BinaryStreamReader) {
    this.stream = stream
  }

  /** Reads a record, beginning with its length, and moves to its end. */
  readRecord(content: RecordContent): void {
    this.stream.readWithin(this.stream.readUInt32(), () => {
      if (content.attribute) this.readAttributes(index => content.attribute?.(index) ?? false)
      if (content.child) this.readChildren(type => content.child?.(type))
    })
  }

  /** Reads a block of attributes. An unknown attribute ends the record, because its length isn't stored. */
  readAttributes(readValue: (index: number) => boolean): void {
    const { stream } = this
    if (stream.bytesLeft === 0) return
    stream.skip(1)
    while (stream.bytesLeft > 0) {
      const index = stream.readByte()
      if (index === attributesEnd) return
      if (!readValue(index)) stream.skip(stream.bytesLeft)
    }
  }

  /** Reads an array record, beginning with its length. `readElement` begins at the length of an element's record. */
  readArray<Element>(readElement: () => Element): Element[] {
    return this.stream.readWithin(this.stream.readUInt32(), () => this.readElements(readElement)) ?? []
  }

  /** Reads the body of an array record, up to the end of the stream. */
  readElements<Element>(readElement: () => Element): Element[] {
    const elements: Element[] = []
    const count = this.stream.available(this.stream.readUInt32())
    this.readChildren(() => {
      if (elements.length < count) elements.push(readElement())
    })
    return elements
  }

  /** Reads records up to the end of the stream. `readChild` works like `child` in `RecordContent`. */
  readChildren(readChild: (type: number) => void): void {
    const { stream } = this
    while (stream.bytesLeft > 0) {
      const type = stream.readByte()
      const start = stream.pos
      stream.skipRecord()
      const end = stream.pos
      stream.seek(start)
      readChild(type)
      stream.seek(end)
    }
  }
}
