import type { BinaryStreamReader } from '../binary-stream-reader'
import type { Field, FieldRecord, Rows } from './field-record'
import { Kind } from './kind'

/**
 * Describes how a format stores fields: the number or name of each, and its kind if that differs from the kind in the
 * record.
 */
export type FieldKeys<R extends Rows, Key> = {
  readonly [F in keyof R]?: Key | readonly [Key, Kind<NonNullable<R[F]['value']>, unknown>]
}

/**
 * Number of each field in a file. A field that contains records also needs their form. Otherwise they would be written
 * in their history form, which depends on the order in which their fields are declared.
 */
export type FileNumbers<R extends Rows> = {
  readonly [F in keyof R]?: FileNumber<NonNullable<R[F]['value']>>
}
type FileNumber<Value> =
  | readonly [number, Kind<Value, unknown>]
  | ([Value] extends [FieldRecord | readonly FieldRecord[]] ? never : number)

export interface Entry<Key> {
  readonly field: Field
  /** Number or name of the field in the format. */
  readonly key: Key
  readonly kind: Kind<unknown, unknown>
}

/** Returns the entries of the fields in `keys`, in the order of the record's table. */
export function entriesOf<R extends Rows, Key extends string | number | false>(
  type: { readonly fields: readonly Field[] },
  keys: FieldKeys<R, Key>,
): Entry<Key>[] {
  const byName = new Map<string, Key | readonly [Key, Kind<unknown, unknown>] | undefined>(Object.entries(keys))
  return type.fields.flatMap(field => {
    const description = byName.get(field.name)
    if (description === undefined) return []
    return typeof description === 'object'
      ? [{ field, key: description[0], kind: description[1] }]
      : [{ field, key: description, kind: field.kind }]
  })
}

/** All records that file formats contain, with the numbers of their fields. Tests look for missing fields here. */
export const fileTables: {
  readonly type: { readonly fields: readonly Field[] }
  readonly numbers: Readonly<Record<string, unknown>>
}[] = []

/**
 * Returns the entries of the fields in `numbers` for a file format. Their kinds can't represent null, because files
 * contain no cleared fields.
 */
export function fileEntriesOf<R extends Rows>(
  type: { readonly fields: readonly Field[] },
  numbers: FileNumbers<R>,
): Entry<number>[] {
  fileTables.push({ type, numbers })
  return entriesOf<R, number>(type, numbers).map(entry => ({ ...entry, kind: entry.kind.inFiles }))
}

/** Returns the value of a field for a file, or undefined if the file doesn't contain it. */
export function fileValue({ field }: Entry<unknown>, record: FieldRecord): unknown {
  return field.get(record) ?? undefined
}

/**
 * Returns the entries by number or name. Throws if one is used twice, because files would lose one of the two fields.
 */
export function entriesByKey<Key>(entries: readonly Entry<Key>[]): ReadonlyMap<Key, Entry<Key>> {
  const byKey = new Map<Key, Entry<Key>>()
  for (const entry of entries) {
    const { key, field } = entry
    const other = byKey.get(key)
    if (other) throw new Error(`The fields ${other.field.name} and ${field.name} both stand under ${key}`)
    byKey.set(key, entry)
  }
  return byKey
}

/**
 * Format of a record's body in a file, without its length. A form is also a kind, so that a field that contains such a
 * record can use it.
 */
export abstract class Form<Record extends FieldRecord> extends Kind<Record> {
  private readonly type: new () => Record

  constructor(type: new () => Record) {
    super()
    this.type = type
  }

  /** Creates an empty record for `readFields`. */
  create(): Record {
    return new this.type()
  }

  /** Reads `length` bytes, or all that are left if it isn't given. */
  read(stream: BinaryStreamReader, length = stream.bytesLeft): Record {
    const record = this.create()
    stream.readWithin(length, () => this.readFields(stream, record))
    return record
  }

  /** Reads the fields up to the end of the stream, which must also be the end of the record. */
  abstract readFields(stream: BinaryStreamReader, record: Record): void
}
