import type { BinaryStreamReader } from '../binary-stream-reader'
import type { Field, FieldRecord, Rows } from './field-record'
import { Kind } from './kind'

/**
 * What one form says about the fields that it has: the number or name of each there, and the kind in which this form
 * stores it when that is another one than the record's.
 */
export type Places<R extends Rows, Place> = {
  readonly [F in keyof R]?: Place | readonly [Place, Kind<NonNullable<R[F]['value']>, unknown>]
}

/**
 * The number of each field in a file. A field that holds records needs the form that they have there as well: by itself a
 * record writes its history form, whose bytes change with the order of the rows.
 */
export type FileNumbers<R extends Rows> = {
  readonly [F in keyof R]?: FileNumber<NonNullable<R[F]['value']>>
}
type FileNumber<Value> =
  | readonly [number, Kind<Value, unknown>]
  | ([Value] extends [FieldRecord | readonly FieldRecord[]] ? never : number)

export interface Entry<Place> {
  readonly field: Field
  readonly place: Place
  readonly kind: Kind<unknown, unknown>
}

/** The entries of the fields that `places` names, in the order of the record's table. */
export function entriesOf<R extends Rows, Place extends string | number | false>(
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

/** The same for files. A cleared field does not stand there, so its kind needs no sign for it. */
export function fileEntriesOf<R extends Rows>(
  type: { readonly fields: readonly Field[] },
  numbers: FileNumbers<R>,
): Entry<number>[] {
  return entriesOf<R, number>(type, numbers).map(entry => ({ ...entry, kind: entry.kind.inFiles }))
}

/** The value that a file has for the field; undefined when it has none. */
export function fileValue({ field }: Entry<unknown>, record: FieldRecord): unknown {
  return field.get(record) ?? undefined
}

/** The entries by number or name. One that is given twice fails: files would lose one of the two fields. */
export function entriesByPlace<Place>(entries: readonly Entry<Place>[]): ReadonlyMap<Place, Entry<Place>> {
  const byPlace = new Map<Place, Entry<Place>>()
  for (const entry of entries) {
    const { place, field } = entry
    const other = byPlace.get(place)
    if (other) throw new Error(`The fields ${other.field.name} and ${field.name} both stand under ${place}`)
    byPlace.set(place, entry)
  }
  return byPlace
}

/**
 * The body of a record in a file. Its length stands outside, in front of it. A form is a kind too: a field that holds the
 * record names it as its kind, so forms nest.
 */
export abstract class Form<Record extends FieldRecord> extends Kind<Record> {
  private readonly type: new () => Record

  constructor(type: new () => Record) {
    super()
    this.type = type
  }

  /** An empty record, for `readFields`. */
  create(): Record {
    return new this.type()
  }

  /** Reads `length` bytes, all that are left when none is given. */
  read(stream: BinaryStreamReader, length = stream.left): Record {
    const record = this.create()
    stream.readWithin(length, () => this.readFields(stream, record))
    return record
  }

  /** Reads up to the end of the stream, which is that of the record. */
  abstract readFields(stream: BinaryStreamReader, record: Record): void
}
