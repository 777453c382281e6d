import { Nested } from './composed-kinds'
import type { FieldRecord, RecordType, Rows } from './field-record'
import { entriesByKey, entriesOf, type Entry, type FieldKeys } from './form'

/** Names of the fields in XML. A missing entry means the field's own name, and false omits the field. */
export type Names<R extends Rows> = FieldKeys<R, string | false>

/**
 * Converts records to and from XML attributes. All values are unescaped, so those of `XmlPullReader` must be passed
 * through `decodeXmlText` first.
 */
export interface Attributes<Record extends FieldRecord> {
  write(record: Record): Map<string, string>
  read(from: ReadonlyMap<string, string>): Record
}

/**
 * Describes the XML attributes of a record. Default values are not written, and missing attributes are read as the
 * default. Throws if a field contains a record, because that is a separate XML element. Such a field must be set to
 * false in `names`.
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
      for (const { field, key, kind } of entries) {
        const value = field.get(record) ?? undefined
        if (value !== undefined && value !== field.kind.fallback) texts.set(key, attributeText(kind.toPlain(value)))
      }
      return texts
    },
    read(from) {
      const record = new type()
      for (const { field, key, kind } of entries) {
        const text = from.get(key)
        field.set(record, text === undefined ? field.kind.fallback : kind.fromPlain(text))
      }
      return record
    },
  }
}

function namedEntries<R extends Rows>(type: RecordType<FieldRecord, R>, names: Names<R>): Entry<string>[] {
  const described = new Map(entriesOf(type, names).map(entry => [entry.field, entry]))
  const entries = type.fields.flatMap((field): Entry<string>[] => {
    const { key, kind } = described.get(field) ?? { key: field.name, kind: field.kind }
    return key === false ? [] : [{ field, key, kind }]
  })
  return [...entriesByKey(entries).values()]
}

function attributeText(plain: unknown): string {
  return typeof plain === 'boolean' ? String(Number(plain)) : String(plain)
}
