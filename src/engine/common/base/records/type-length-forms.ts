import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { FieldRecord, RecordType, Rows } from './field-record'
import { entriesByKey, fileEntriesOf, fileValue, Form, type Entry, type FileNumbers } from './form'
import { Kind } from './kind'
import { UnreadRecords, writeUnread } from './unread-records'
import { BinaryCommonReader, BinaryCommonWriter, PropValueType, ReadResult } from './type-length-records'

/**
 * Describes a property list of spreadsheets, text documents and charts. Each field is stored as number, value type and
 * value. Unknown fields are skipped.
 */
export function propertyList<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: FileNumbers<R>,
): Form<Record> {
  return new TypeLengthForm(type, fileEntriesOf(type, numbers), 'properties')
}

/** Describes a record list. Each field is a record of type, length and value. Unknown records are skipped. */
export function recordList<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: FileNumbers<R>,
): Form<Record> {
  return new TypeLengthForm(type, fileEntriesOf(type, numbers), 'records')
}

/** Describes the nested records of a drawing record. Unknown records are kept with it. */
export function childRecords<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: FileNumbers<R>,
): Form<Record> {
  return new TypeLengthForm(type, fileEntriesOf(type, numbers), 'records', true)
}

/** A list that is stored as records of the type `number`. Records of other types are skipped. */
export function recordsOf<Value>(number: number, kind: Kind<Value, unknown>): Kind<readonly Value[]> {
  return new RecordsOf(number, kind)
}

/**
 * A list whose values are stored as separate fields of a `recordList`, `childRecords` or an `attributeBlock`, all with
 * the number of the list's field.
 */
export function repeated<Value>(kind: Kind<Value, unknown>): Kind<readonly Value[]> {
  return new Repeated(kind)
}

export class Repeated<Value> extends Kind<readonly Value[]> {
  readonly of: Kind<Value, unknown>

  constructor(of: Kind<Value, unknown>) {
    super()
    this.of = of
  }

  write(): never {
    throw new Error('Repeated values stand among the fields of a record only')
  }

  read(): never {
    return this.write()
  }
}

class TypeLengthForm<Record extends FieldRecord> extends Form<Record> {
  private readonly entries: readonly Entry<number>[]
  private readonly byNumber: ReadonlyMap<number, Entry<number>>
  private readonly content: 'properties' | 'records'
  private readonly keepsUnread: boolean

  constructor(
    type: new () => Record,
    entries: readonly Entry<number>[],
    content: 'properties' | 'records',
    keepsUnread = false,
  ) {
    super(type)
    this.entries = entries
    this.byNumber = entriesByKey(entries)
    this.content = content
    this.keepsUnread = keepsUnread
  }

  write(stream: MemoryStream, record: Record): void {
    const writer = new BinaryCommonWriter(stream)
    for (const entry of this.entries) {
      const { key, kind } = entry
      const value = fileValue(entry, record)
      if (kind instanceof Repeated) for (const each of asList(value)) writer.writeValue(key, kind.of, each)
      else if (this.content === 'properties') writer.writeProperty(key, kind, value)
      else writer.writeValue(key, kind, value)
    }
    if (!this.keepsUnread) return
    writeUnread(stream, record, number => {
      const entry = this.byNumber.get(number)
      return entry !== undefined && fileValue(entry, record) !== undefined
    })
  }

  readFields(stream: BinaryStreamReader, record: Record): void {
    if (stream.bytesLeft === 0) return
    const reader = new BinaryCommonReader(stream)
    let lists: Map<Entry<number>, unknown[]> | undefined
    let unread: UnreadRecords | undefined
    const readField = (number: number, length: number): ReadResult => {
      const entry = this.byNumber.get(number)
      const start = stream.pos
      const keep = (): ReadResult => {
        if (!this.keepsUnread) return ReadResult.ReadUnknown
        // Go back to the length, where an unread record begins.
        stream.seek(start - 4)
        unread ??= new UnreadRecords(stream)
        unread.add(entry === undefined)
        return ReadResult.ReadOk
      }
      if (entry === undefined) return keep()
      const kind = entry.kind instanceof Repeated ? entry.kind.of : entry.kind
      if (!fits(kind, length)) return ReadResult.ReadUnknown
      const value = kind.withoutLength.read(stream, length)
      if (value === undefined && kind.preserved) return keep()
      if (entry.kind === kind) entry.field.set(record, value)
      else if (value !== undefined) {
        lists ??= new Map()
        const values = lists.get(entry)
        if (values) values.push(value)
        else lists.set(entry, [value])
      }
      return ReadResult.ReadOk
    }
    if (this.content === 'properties') reader.readProperties(stream.bytesLeft, readField)
    else reader.readRecords(stream.bytesLeft, readField)
    for (const [{ field }, values] of lists ?? []) field.set(record, values)
    unread?.addTo(record)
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

  read(stream: BinaryStreamReader, length = stream.bytesLeft): readonly Value[] {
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

export function asList(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : []
}

/** Whether a value of this length can be read. Values whose stored size differs from that of their kind are skipped. */
function fits(kind: Kind<unknown, unknown>, length: number): boolean {
  return kind.valueType === PropValueType.Variable || kind.valueType === length
}
