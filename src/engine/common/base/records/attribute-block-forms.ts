import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import { DrawingBinaryReader, DrawingBinaryWriter } from './attribute-block-records'
import type { FieldRecord, RecordType, Rows } from './field-record'
import { entriesByKey, fileEntriesOf, fileValue, Form, type Entry, type FileNumbers } from './form'
import { Kind } from './kind'
import { childRecords, asList, Repeated } from './type-length-forms'

/**
 * Describes a record of the drawing format. Fields in `attributes` are written into the attribute block as number and
 * value, without a length. Fields in `children` are written after the block as separate records. For a record without a
 * block, use `childRecords`.
 */
export function attributeBlock<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  attributes: FileNumbers<R>,
  children: FileNumbers<R> = {},
): Form<Record> {
  return new AttributeBlock(type, fileEntriesOf(type, attributes), childRecords(type, children))
}

/** Describes only the attribute block of a record. Another form must write the rest, and read it after `readFields`. */
export function attributesAlone<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  attributes: FileNumbers<R>,
): Form<Record> {
  return new AttributeBlock(type, fileEntriesOf(type, attributes), undefined)
}

/**
 * A list in the drawing format: the number of values, then one record for each value. These records have the type
 * `elementType`, which is ignored when they are read.
 */
export function countedRecords<Value>(kind: Kind<Value, unknown>, elementType = 0): Kind<readonly Value[]> {
  return new CountedRecords(kind, elementType)
}

class AttributeBlock<Record extends FieldRecord> extends Form<Record> {
  private readonly attributes: readonly Entry<number>[]
  private readonly byIndex: ReadonlyMap<number, Entry<number>>
  private readonly children: Form<Record> | undefined

  constructor(type: new () => Record, attributes: readonly Entry<number>[], children: Form<Record> | undefined) {
    super(type)
    this.attributes = attributes.toSorted((a, b) => a.key - b.key)
    this.byIndex = entriesByKey(attributes)
    this.children = children
  }

  write(stream: MemoryStream, record: Record): void {
    const writer = new DrawingBinaryWriter(stream)
    writer.startAttributes()
    for (const entry of this.attributes) {
      const { key, kind } = entry
      const value = fileValue(entry, record)
      if (kind instanceof Repeated) for (const each of asList(value)) writer.writeAttribute(key, kind.of, each)
      else writer.writeAttribute(key, kind, value)
    }
    writer.endAttributes()
    this.children?.write(stream, record)
  }

  readFields(stream: BinaryStreamReader, record: Record): void {
    new DrawingBinaryReader(stream).readAttributes(index => {
      const entry = this.byIndex.get(index)
      if (!entry) return false
      const { field, kind } = entry
      if (kind instanceof Repeated) field.set(record, [...asList(field.get(record)), kind.of.read(stream)])
      else field.set(record, kind.read(stream))
      return true
    })
    this.children?.readFields(stream, record)
  }
}

class CountedRecords<Value> extends Kind<readonly Value[]> {
  private readonly kind: Kind<Value, unknown>
  private readonly elementType: number

  constructor(kind: Kind<Value, unknown>, elementType: number) {
    super()
    this.kind = kind.withoutLength
    this.elementType = elementType
  }

  write(stream: MemoryStream, values: readonly Value[]): void {
    new DrawingBinaryWriter(stream).writeElements(values, value => this.kind.write(stream, value), this.elementType)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): readonly Value[] {
    const readElement = () => this.kind.read(stream, stream.readUInt32())
    const values = stream.readWithin(length, () => new DrawingBinaryReader(stream).readElements(readElement))
    return values?.filter(value => value !== undefined) ?? []
  }
}
