import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { FieldRecord, RecordType, Rows } from './field-record'
import { entriesOf, Form, type Entry, type Places } from './form'
import { Kind } from './kind'
import { BinaryCommonReader, BinaryCommonWriter, PropValueType, ReadResult } from './type-length-records'

/** Every field is an entry of number, value type and value. What the table does not name is skipped. */
export function propertyList<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: Places<R, number>,
): Form<Record> {
  return new PropertyList(type, entriesOf(type, numbers))
}

/** Every field is a record of type, length and value. What the table does not name is skipped. */
export function recordList<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: Places<R, number>,
): Form<Record> {
  return new RecordList(type, entriesOf(type, numbers))
}

/** A list whose every value is a record of the type `number`; records of other types are skipped. */
export function recordsOf<Value>(number: number, kind: Kind<Value, unknown>): Kind<readonly Value[]> {
  return new RecordsOf(number, kind)
}

abstract class NumberedForm<Record extends FieldRecord> extends Form<Record> {
  protected readonly entries: readonly Entry<number>[]
  private readonly byNumber: ReadonlyMap<number, Entry<number>>

  constructor(type: new () => Record, entries: readonly Entry<number>[]) {
    super(type)
    this.entries = entries
    this.byNumber = new Map(entries.map(entry => [entry.place, entry]))
  }

  protected readEntry(stream: BinaryStreamReader, record: Record, number: number, length: number): ReadResult {
    const entry = this.byNumber.get(number)
    if (entry === undefined || !fits(entry.kind, length)) return ReadResult.ReadUnknown
    entry.field.set(record, entry.kind.withoutLength.read(stream, length))
    return ReadResult.ReadOk
  }
}

class PropertyList<Record extends FieldRecord> extends NumberedForm<Record> {
  write(stream: MemoryStream, record: Record): void {
    const writer = new BinaryCommonWriter(stream)
    for (const { field, place, kind } of this.entries) writer.writeProperty(place, kind, field.get(record))
  }

  readFields(stream: BinaryStreamReader, record: Record): void {
    new BinaryCommonReader(stream).readProperties(stream.left, (number, length) =>
      this.readEntry(stream, record, number, length),
    )
  }
}

class RecordList<Record extends FieldRecord> extends NumberedForm<Record> {
  write(stream: MemoryStream, record: Record): void {
    const writer = new BinaryCommonWriter(stream)
    for (const { field, place, kind } of this.entries) writer.writeValue(place, kind, field.get(record))
  }

  readFields(stream: BinaryStreamReader, record: Record): void {
    new BinaryCommonReader(stream).readRecords(stream.left, (number, length) =>
      this.readEntry(stream, record, number, length),
    )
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

function fits(kind: Kind<unknown, unknown>, length: number): boolean {
  return kind.valueType === PropValueType.Variable || kind.valueType === length
}
