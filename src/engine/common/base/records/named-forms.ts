import { Nested } from './composed-kinds'
import type { FieldRecord, PlainObject, RecordType, Rows } from './field-record'
import { entriesByPlace, entriesOf, type Entry, type Places } from './form'
import type { Kind } from './kind'

/** A field stands under its own name unless told otherwise; false leaves it out. */
export type Names<R extends Rows> = Places<R, string | false>

/** Both ways the values are readable texts: those of `XmlPullReader` go through `decodeXmlText` first. */
export interface Attributes<Record extends FieldRecord> {
  write(record: Record): Map<string, string>
  read(from: ReadonlyMap<string, string>): Record
}

/**
 * XML attributes, by name. A value that is the field's default is not written, and a missing one reads as the default. Fails
 * where a field holds a record, which is an element of its own: the table leaves it out with false.
 */
export function attributes<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  names: Names<R> = {},
): Attributes<Record> {
  const entries = namedEntries(type, names)
  const inner = entries.find(({ kind }) => kind instanceof Nested)
  if (inner) throw new Error(`${inner.field.name} holds a record: no attribute can`)
  return {
    write(record) {
      const texts = new Map<string, string>()
      for (const { field, place, kind } of entries) {
        const value = field.get(record) ?? undefined
        if (value !== undefined && value !== field.kind.fallback) texts.set(place, attributeText(kind.toPlain(value)))
      }
      return texts
    },
    read(from) {
      const record = new type()
      for (const { field, place, kind } of entries) {
        const text = from.get(place)
        field.set(record, text === undefined ? field.kind.fallback : kind.fromPlain(text))
      }
      return record
    },
  }
}

/** The object that JSON has for the record, with the fields that are set. It is the kind of a field that holds the record. */
export function plainObject<Record extends FieldRecord, R extends Rows>(
  type: RecordType<Record, R>,
  names: Names<R> = {},
): Kind<Record, unknown> {
  return new PlainObjectForm(type, namedEntries(type, names))
}

class PlainObjectForm<Record extends FieldRecord> extends Nested<Record> {
  private readonly entries: readonly Entry<string>[]

  constructor(type: new () => Record, entries: readonly Entry<string>[]) {
    super(() => type)
    this.entries = entries
  }

  override toPlain(record: Record): PlainObject {
    const object: PlainObject = {}
    for (const { field, place, kind } of this.entries) {
      const value = field.get(record)
      if (value !== undefined) object[place] = value === null ? null : kind.toPlain(value)
    }
    return object
  }

  override fromPlain(plain: unknown): Record | undefined {
    if (typeof plain !== 'object' || plain === null) return undefined
    const record = new (this.type())()
    for (const { field, place, kind } of this.entries) {
      const value: unknown = Reflect.get(plain, place)
      field.set(record, (value === null ? field.kind : kind).fromPlain(value))
    }
    return record
  }
}

function namedEntries<R extends Rows>(type: RecordType<FieldRecord, R>, names: Names<R>): Entry<string>[] {
  const given = new Map(entriesOf(type, names).map(entry => [entry.field, entry]))
  const entries = type.fields.flatMap((field): Entry<string>[] => {
    const { place, kind } = given.get(field) ?? { place: field.name, kind: field.kind }
    return place === false ? [] : [{ field, place, kind }]
  })
  return [...entriesByPlace(entries).values()]
}

function attributeText(plain: unknown): string {
  return typeof plain === 'boolean' ? String(Number(plain)) : String(plain)
}
