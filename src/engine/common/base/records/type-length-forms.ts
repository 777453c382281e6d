import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { FieldRecord, RecordType, Rows } from './field-record'
import { entriesByPlace, fileEntriesOf, fileValue, Form, type Entry, type FileNumbers } from './form'
import { Kind } from './kind'
import { BinaryCommonReader, BinaryCommonWriter, PropValueType, ReadResult } from './type-length-records'

/**
 * A property list of spreadsheets, text documents and charts: every field is an entry of number, value type and value. What
 * the table does not name is skipped.
 */
export function propertyList<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: FileNumbers<R>,
): Form<Record> {
  return new TypeLengthForm(type, fileEntriesOf(type, numbers), 'properties')
}

/** A record list: every field is a record of type, length and value. What the table does not name is skipped. */
export function recordList<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: FileNumbers<R>,
): Form<Record> {
  return new TypeLengthForm(type, fileEntriesOf(type, numbers), 'records')
}

/** A list whose every value is a record of the type `number`; records of other types are skipped. */
export function recordsOf<Value>(number: number, kind: Kind<Value, unknown>): Kind<readonly Value[]> {
  return new RecordsOf(number, kind)
}

class TypeLengthForm<Record extends FieldRecord> extends Form<Record> {
  private readonly entries: readonly Entry<number>[]
  private readonly byNumber: ReadonlyMap<number, Entry<number>>
  private readonly content: 'properties' | 'records'

  constructor(type: new () => Record, entries: readonly Entry<number>[], content: 'properties' | 'records') {
    super(type)
    this.entries = entries
    this.byNumber = entriesByPlace(entries)
    this.content = content
  }

  write(stream: MemoryStream, record: Record): void {
    const writer = new BinaryCommonWriter(stream)
    for (const entry of this.entries) {
      const { place, kind } = entry
      const value = fileValue(entry, record)
      if (this.content === 'properties') writer.writeProperty(place, kind, value)
      else writer.writeValue(place, kind, value)
    }
  }

  readFields(stream: BinaryStreamReader, record: Record): void {
    const reader = new BinaryCommonReader(stream)
    const readField = (number: number, length: number): ReadResult => {
      const entry = this.byNumber.get(number)
      if (entry === undefined || !fits(entry.kind, length)) return ReadResult.ReadUnknown
      entry.field.set(record, entry.kind.withoutLength.read(stream, length))
      return ReadResult.ReadOk
    }
    if (this.content === 'properties') reader.readProperties(stream.left, readField)
    else reader.readRecords(stream.left, readField)
  }
}

class RecordsOf<Value> extends Kind<readonly Value[]> {
  private readonly number: number
  private readonly kind: Kind<Value, unknown>

  constructor(number: number, kind: Kind<Value, unknown>) {
    super()
    this.number = number
    this.kind = kind
  }

  write(stream: MemoryStream, values: readonly Value[]): void {
    const writer = new BinaryCommonWriter(stream)
    for (const value of values) writer.writeValue(this.number, this.kind, value)
  }

  read(stream: BinaryStreamReader, length = stream.left): readonly Value[] {
    const values: Value[] = []
    new BinaryCommonReader(stream).readRecords(length, (number, valueLength) => {
      if (number !== this.number || !fits(this.kind, valueLength)) return ReadResult.ReadUnknown
      const value = this.kind.withoutLength.read(stream, valueLength)
      if (value !== undefined) values.push(value)
      return ReadResult.ReadOk
    })
    return values
  }
}

/** A value that is stored in another width than its kind is not read. */
function fits(kind: Kind<unknown, unknown>, length: number): boolean {
  return kind.valueType === PropValueType.Variable || kind.valueType === length
}
