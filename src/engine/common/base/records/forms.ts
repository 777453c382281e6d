import { Kind, PropValueType, type Field, type FieldRecord, type RecordType, type Rows } from './records'
import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'

/** What one form says about a field: its number or name there, and the kind in which this form stores it when that is another one. */
export type Places<R extends Rows, Place> = {
  readonly [F in keyof R]?: Place | readonly [Place, Kind<NonNullable<R[F]['value']>, unknown>]
}
interface Entry<Place> {
  readonly field: Field
  readonly place: Place
  readonly kind: Kind<unknown, unknown>
}

function entriesOf<R extends Rows, Place extends string | number>(
  type: { readonly fields: readonly Field[] },
  places: Places<R, Place>,
): Entry<Place>[] {
  const byName = new Map<string, Place | readonly [Place, Kind<unknown, unknown>] | undefined>(Object.entries(places))
  return type.fields.flatMap(field => {
    const given = byName.get(field.name)
    if (given === undefined) return []
    return typeof given === 'object'
      ? [{ field, place: given[0], kind: given[1] }]
      : [{ field, place: given, kind: field.kind }]
  })
}

/** A form is a kind too: a field that holds the record names it as its kind, and forms nest. */
export abstract class Form<Record extends FieldRecord> extends Kind<Record> {
  protected readonly byNumber: ReadonlyMap<number, Entry<number>>
  protected readonly type: new () => Record
  protected readonly entries: readonly Entry<number>[]

  constructor(type: new () => Record, entries: readonly Entry<number>[]) {
    super()
    this.type = type
    this.entries = entries
    this.byNumber = new Map(entries.map(entry => [entry.place, entry]))
  }
  abstract override read(stream: BinaryStreamReader, length?: number): Record
}

class PropertyList<Record extends FieldRecord> extends Form<Record> {
  write(stream: MemoryStream, record: Record): void {
    for (const { field, place, kind } of this.entries) {
      const value = field.get(record)
      if (value === undefined) continue
      stream.writeByte(place)
      stream.writeByte(kind.valueType)
      if (kind.valueType !== PropValueType.Variable) {
        kind.write(stream, value)
        continue
      }
      const start = stream.pos
      stream.skip(4)
      kind.sized.write(stream, value)
      const end = stream.pos
      stream.seek(start)
      stream.writeInt32(end - start - 4)
      stream.seek(end)
    }
  }
  read(stream: BinaryStreamReader, length = stream.left): Record {
    const record = new this.type(),
      end = stream.pos + Math.min(length, stream.left)
    if (length > stream.left) stream.damaged = true
    while (stream.pos < end) {
      const entry = this.byNumber.get(stream.readByte()),
        valueType = stream.readByte()
      const declared = valueType === PropValueType.Variable ? stream.readUInt32() : valueType,
        size = Math.min(declared, end - stream.pos),
        after = stream.pos + size
      if (declared > size) stream.damaged = true
      if (entry !== undefined && entry.kind.valueType === valueType)
        entry.field.set(record, entry.kind.sized.read(stream, size))
      stream.seek(after)
    }
    return record
  }
}
/** Entries of number, value type and value. What the table does not name is skipped. */
export function propertyList<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: Places<R, number>,
): Form<Record> {
  return new PropertyList(type, entriesOf(type, numbers))
}

/**
 * Reads the records of one file so that equal bytes give the same shared record: texts have few formats and many runs.
 * Only for records whose length is known before they are read.
 */
export class SharedReading<Record extends FieldRecord> {
  private readonly known = new Map<number, { readonly at: number; readonly length: number; readonly record: Record }>()
  private readonly form: Form<Record>

  constructor(form: Form<Record>) {
    this.form = form
  }
  read(stream: BinaryStreamReader, length: number): Record {
    const { data, pos: at } = stream,
      end = at + Math.min(length, stream.left)
    let hash = length
    for (let i = at; i < end; i++) hash = (Math.imul(hash, 31) + (data[i] ?? 0)) | 0
    const known = this.known.get(hash)
    if (known !== undefined && known.length === end - at && sameBytes(data, known.at, at, end - at)) {
      stream.seek(end)
      return known.record
    }
    const record = this.form.read(stream, length).share()
    this.known.set(hash, { at, length: end - at, record })
    return record
  }
}
function sameBytes(data: Uint8Array, a: number, b: number, length: number): boolean {
  for (let i = 0; i < length; i++) if (data[a + i] !== data[b + i]) return false
  return true
}

const AttributesStart = 0xfa,
  AttributesEnd = 0xfb
class AttributeBlock<Record extends FieldRecord> extends Form<Record> {
  write(stream: MemoryStream, record: Record): void {
    stream.writeByte(AttributesStart)
    for (const { field, place, kind } of this.entries) {
      const value = field.get(record)
      if (value !== undefined) {
        stream.writeByte(place)
        kind.write(stream, value)
      }
    }
    stream.writeByte(AttributesEnd)
  }
  read(stream: BinaryStreamReader): Record {
    const record = new this.type()
    stream.skip(1)
    for (
      let entry = this.byNumber.get(stream.readByte());
      entry !== undefined;
      entry = this.byNumber.get(stream.readByte())
    )
      entry.field.set(record, entry.kind.read(stream))
    return record
  }
}
/** Number and value between two markers. There are no widths: an unknown number ends the block. */
export function attributeBlock<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  numbers: Places<R, number>,
): Form<Record> {
  return new AttributeBlock(
    type,
    entriesOf(type, numbers).sort((a, b) => a.place - b.place),
  )
}

/** Names to texts, as XML attributes and plain JSON have them. A field stands under its own name unless told otherwise; a value that is the default is left out. */
export function attributes<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  names: Places<R, string> = {},
): { write(record: Record): Map<string, string>; read(from: ReadonlyMap<string, string>): Record } {
  const named = new Map(entriesOf(type, names).map(entry => [entry.field, entry]))
  const entries = type.fields.map(field => named.get(field) ?? { field, place: field.name, kind: field.kind })
  return {
    write: record =>
      new Map(
        entries.flatMap(({ field, place, kind }) => {
          const value = field.get(record)
          return value === undefined || value === field.kind.fallback ? [] : [[place, kind.toText(value)]]
        }),
      ),
    read(from) {
      const record = new type()
      for (const { field, place, kind } of entries) {
        const text = from.get(place)
        field.set(record, text === undefined ? field.kind.fallback : kind.fromText(text))
      }
      return record
    },
  }
}
