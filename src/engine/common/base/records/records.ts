import { Part } from './composed-kinds'
import type { Field, FieldRecord, Fields, RecordType, Rows } from './field-record'
import type { Kind } from './kind'
import { getRow, setRow, StoredRecord, type Table } from './stored-record'

/**
 * Everything that is needed to define records, as in `class TabStop extends record({ Pos: double, Kind: int32 }) {}`.
 *
 * A field is unset if it is undefined, and cleared if it is null. Values inside a record are read-only: copy such a
 * value, change the copy and assign it again. The class can have methods, but fields that aren't in the table are not
 * copied. Use `copy`, `toObject` and `isEqual` instead of spreading, `JSON.stringify` and `toEqual`, which would use
 * the internal storage.
 *
 * `forms.ts` describes how records are stored in files, XML and JSON. `recorded-fields.ts` provides setters that can be
 * undone. `history/outline.test-model.ts` is a small but complete example of a model.
 */
export * from './scalar-kinds'
export { Clearable, clearable, converted, later, list, nested, nullable, part, type AnyRecord } from './composed-kinds'
export * from './field-record'
export { Kind } from './kind'
export { reference } from './reference'

export interface RecordClass<R extends Rows> {
  new (fields?: Partial<Fields<R>>): FieldRecord & Fields<R>
  readonly rows: R
  readonly fields: readonly Field[]
}

/** Rejects fields with the name of a record operation. The text is displayed in the compiler's message. */
type NoOperations = { readonly [Operation in keyof FieldRecord]?: 'Every record has an operation of this name' }

/**
 * Creates the base class of a record with the given fields. Their order also applies to the history form. It begins
 * with a bit mask of the set fields if `history` is "mask", or has a flag before every field if it is "flags".
 */
export function record<const R extends Rows>(rows: R & NoOperations, history?: 'mask' | 'flags'): RecordClass<R>
export function record(rows: Rows, history: 'mask' | 'flags' = 'mask'): RecordType<FieldRecord, Rows> {
  return tableRecord(rows, history)
}

function tableRecord(rows: Rows, history: 'mask' | 'flags'): RecordType<StoredRecord, Rows> {
  const entries = Object.entries(rows)
  // A mask has 32 bits. In a longer table, the last bit is for a nested record that contains all fields from the 32nd
  // on.
  const directCount = entries.length > 32 ? 31 : 32
  const fields = entries.slice(0, directCount).map(([name, kind], row) => fieldInRow(name, kind, row))
  const kinds = fields.map(field => field.kind)
  if (entries.length > directCount) {
    const Rest = tableRecord(Object.fromEntries(entries.slice(directCount)), history)
    const rest = new Part(Rest)
    kinds.push(rest)
    fields.push(...fieldsInside(fieldInRow('rest', rest, directCount), Rest))
  }

  class TableRecord extends StoredRecord {
    static readonly rows = rows
    static readonly fields = fields
  }
  const table: Table = {
    kinds,
    fields,
    history,
    compared: rowBits(kinds, kind => kind.compared),
    loose: rowBits(kinds, kind => kind instanceof Part && kind.hasFieldsAside),
  }
  Object.defineProperty(TableRecord.prototype, '$table', { value: table })
  for (const field of fields) Object.defineProperty(TableRecord.prototype, field.name, propertyOf(field))
  return TableRecord
}

function fieldInRow(name: string, kind: Kind<unknown, unknown>, row: number): Field {
  return { name, kind, ...accessOfRow(row) }
}

/** Returns the fields of the nested record in `outer` as fields of the record that contains it. */
export function fieldsInside(
  outer: Field,
  type: { new (): FieldRecord; readonly fields: readonly Field[] },
): readonly Field[] {
  return type.fields.map(({ name, kind, get, set }) => ({
    name,
    kind,
    get(record) {
      const innerRecord = outer.get(record)
      return innerRecord instanceof type ? get(innerRecord) : undefined
    },
    set(record, value) {
      const innerRecord = outer.get(record)
      const changed = innerRecord instanceof type ? innerRecord.copy() : new type()
      set(changed, value)
      outer.set(record, changed)
    },
  }))
}

function rowBits(kinds: readonly Kind<unknown, unknown>[], holds: (kind: Kind<unknown, unknown>) => boolean): number {
  return kinds.reduce((bits, kind, row) => (holds(kind) ? bits | (1 << row) : bits), 0)
}

type Access = Pick<Field, 'get' | 'set'>

/** Accessors by row. All records share them, because a page has thousands of fields when it starts. */
const accessByRow: Access[] = []
function accessOfRow(row: number): Access {
  return (accessByRow[row] ??= {
    get: (target: StoredRecord) => getRow(target, row),
    set: (target: StoredRecord, value) => setRow(target, row, value),
  })
}

/** Property descriptors by the function that reads the field. */
const properties = new Map<Field['get'], PropertyDescriptor>()
function propertyOf({ kind, get, set }: Field): PropertyDescriptor {
  if (kind instanceof Part) return property(target => get(target) ?? kind.empty, set)
  let known = properties.get(get)
  if (!known) properties.set(get, (known = property(get, set)))
  return known
}

function property(get: Field['get'], set: Field['set']): PropertyDescriptor {
  return {
    get(this: StoredRecord) {
      return get(this)
    },
    set(this: StoredRecord, value: unknown) {
      set(this, value)
    },
  }
}
