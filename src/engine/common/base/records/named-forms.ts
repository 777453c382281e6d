import { Nested } from './composed-kinds'
import type { FieldRecord, RecordType, Rows } from './field-record'
import { entriesByPlace, entriesOf, type Entry, type Places } from './form'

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
