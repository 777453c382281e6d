import { Part } from './composed-kinds'
import type { Field, FieldRecord, Fields, RecordType, Rows } from './field-record'
import type { Kind } from './kind'
import { getRow, setRow, StoredRecord, type Table } from './stored-record'

/**
 * Everything that the table of a record is written with:
 *
 *     export class TabStop extends record({ Pos: double, Kind: int32 }) {}
 *
 * Unset is undefined, cleared is null, anything else is set. What a record holds never changes: copy it, change the copy
 * and put that back. The class may have methods, but a copy starts without fields that are not in the table. Spreading,
 * `JSON.stringify` and `toEqual` see how a record is stored: take `copy`, `toObject` and `isEqual`.
 *
 * `forms.ts` gives records their place in files, XML and JSON, `recorded-fields.ts` setters that can be undone. The tests'
 * `history/outline.test-model.ts` is a whole small model.
 */
export * from './scalar-kinds'
export { Clearable, clearable, converted, later, list, nested, nullable, part, type AnyRecord } from './composed-kinds'
export * from './field-record'
export { Kind } from './kind'
export { reference } from './reference'

export interface RecordClass<R extends Rows> {
  new (given?: Partial<Fields<R>>): FieldRecord & Fields<R>
  readonly rows: R
  readonly fields: readonly Field[]
}

/** Refuses a field with the name of an operation; the type is what the compiler then says. */
type NoOperations = { readonly [Operation in keyof FieldRecord]?: 'Every record has an operation of this name' }

/**
 * The base class of a record with these fields. Their order is that of the history form, where a `mask` of the set fields
 * stands in front, or `flags`: one before every field.
 */
export function record<const R extends Rows>(rows: R & NoOperations, history?: 'mask' | 'flags'): RecordClass<R>
export function record(rows: Rows, history: 'mask' | 'flags' = 'mask'): RecordType<FieldRecord, Rows> {
  return tableRecord(rows, history)
}

function tableRecord(rows: Rows, history: 'mask' | 'flags'): RecordType<StoredRecord, Rows> {
  const entries = Object.entries(rows)
  // There are 32 bits: in a longer table the last stands for a record that holds the fields from the 32nd on.
  const direct = entries.length > 32 ? 31 : 32
  const fields = entries.slice(0, direct).map(([name, kind], row) => fieldInRow(name, kind, row))
  const kinds = fields.map(field => field.kind)
  if (entries.length > direct) {
    const Rest = tableRecord(Object.fromEntries(entries.slice(direct)), history)
    const rest = new Part(Rest)
    kinds.push(rest)
    fields.push(...fieldsInside(fieldInRow('rest', rest, direct), Rest))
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

/** The fields of the record that `outer` holds, as fields of the record that has `outer`. */
export function fieldsInside(
  outer: Field,
  type: { new (): FieldRecord; readonly fields: readonly Field[] },
): readonly Field[] {
  return type.fields.map(({ name, kind, get, set }) => ({
    name,
    kind,
    get(record) {
      const held = outer.get(record)
      return held instanceof type ? get(held) : undefined
    },
    set(record, value) {
      const held = outer.get(record)
      const changed = held instanceof type ? held.copy() : new type()
      set(changed, value)
      outer.set(record, changed)
    },
  }))
}

function rowBits(kinds: readonly Kind<unknown, unknown>[], holds: (kind: Kind<unknown, unknown>) => boolean): number {
  return kinds.reduce((bits, kind, row) => (holds(kind) ? bits | (1 << row) : bits), 0)
}

type Access = Pick<Field, 'get' | 'set'>

/** Fields in the same row share it, whatever their record: a page has thousands of them when it starts. */
const accessByRow: Access[] = []
function accessOfRow(row: number): Access {
  return (accessByRow[row] ??= {
    get: (target: StoredRecord) => getRow(target, row),
    set: (target: StoredRecord, value) => setRow(target, row, value),
  })
}

/** By how the field is read. */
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
