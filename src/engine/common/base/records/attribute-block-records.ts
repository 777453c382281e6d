import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Kind } from './kind'

const attributesStart = 0xfa
const attributesEnd = 0xfb

/**
 * Writes the records of drawings and presentations: type, length, a block of attributes, then records inside. Nothing in
 * the bytes says of what kind an attribute is, so reader and writer use the same kinds.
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

  /** Nothing when the value is unset. */
  writeAttribute<Value>(index: number, kind: Kind<Value, unknown>, value: Value | undefined): void {
    if (value === undefined) return
    this.stream.writeByte(index)
    kind.write(this.stream, value)
  }

  /** A record for `object`, or nothing when there is none. */
  writeChild<Child>(type: number, object: Child | null | undefined, writeBody: (object: Child) => void): void {
    if (object === undefined || object === null) return
    this.startRecord(type)
    writeBody(object)
    this.endRecord()
  }

  /** A record with the count of `elements` and a record of the type `elementType` for each. */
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

  /** The body of an array record. */
  writeElements<Element>(
    elements: readonly Element[],
    writeElement: (element: Element) => void,
    elementType = 0,
  ): void {
    this.stream.writeInt32(elements.length)
    for (const element of elements) this.writeChild(elementType, element, writeElement)
  }
}

/** How a record is read. What is left out is not there in this kind of record. */
interface RecordContent {
  /** Reads the value of an attribute; false when there is no such attribute. */
  attribute?(index: number): boolean
  /** Reads a record inside, from its length on. It may stop anywhere: what it leaves is skipped, unknown types whole. */
  child?(type: number): void
}

export class DrawingBinaryReader {
  readonly stream: BinaryStreamReader

  constructor(stream: BinaryStreamReader) {
    this.stream = stream
  }

  /** Reads a record from its length on and ends behind it. */
  readRecord(content: RecordContent): void {
    this.stream.readWithin(this.stream.readUInt32(), () => {
      if (content.attribute) this.readAttributes(index => content.attribute?.(index) ?? false)
      if (content.child) this.readChildren(type => content.child?.(type))
    })
  }

  /** Attributes have no length, so at an unknown one the rest of the record is given up. */
  readAttributes(readValue: (index: number) => boolean): void {
    const { stream } = this
    if (stream.left === 0) return
    stream.skip(1)
    while (stream.left > 0) {
      const index = stream.readByte()
      if (index === attributesEnd) return
      if (!readValue(index)) stream.skip(stream.left)
    }
  }

  /** Reads an array record from its length on; `readElement` starts at the length of an element's record. */
  readArray<Element>(readElement: () => Element): Element[] {
    return this.stream.readWithin(this.stream.readUInt32(), () => this.readElements(readElement)) ?? []
  }

  /** The same without the length of the array, up to the end of the stream. */
  readElements<Element>(readElement: () => Element): Element[] {
    const elements: Element[] = []
    const count = this.stream.available(this.stream.readUInt32())
    this.readChildren(() => {
      if (elements.length < count) elements.push(readElement())
    })
    return elements
  }

  /** Reads records up to the end of the stream, each as `child` of a `RecordContent` does. */
  readChildren(readChild: (type: number) => void): void {
    const { stream } = this
    while (stream.left > 0) {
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
