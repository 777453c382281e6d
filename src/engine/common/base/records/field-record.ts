import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Kind } from './kind'

/** Operations that every record has. */
export interface FieldRecord {
  /**
   * Unknown child records that a file has inside this record. They are also copied, but the history and other users
   * only get the fields.
   */
  unread?: Uint8Array | undefined
  /** Returns a new record that can be changed. Nested records and lists are shared, because they never change. */
  copy(): this
  /** Makes this record read-only, so that several places can hold it. To change it, change a copy. */
  share(): Readonly<this>
  /** Whether the fields are equal. Fields marked "aside" are only compared if `exactly` is true. */
  isEqual(other: this, exactly?: boolean): boolean
  /** Whether no field is set, apart from fields marked "aside". */
  isEmpty(): boolean
  /** Whether anything is set, including fields marked "aside" and "unread" records. */
  hasAny(): boolean
  /** Overwrites the fields of this record with those that are set in `other`. */
  merge(other: this): this
  /** Keeps only what both records have in common. */
  intersect(other: this): this
  clear(): this
  setDefaults(): this
  /**
   * Returns the set fields as a plain object. Nested records are plain objects too, and enumeration values are names.
   */
  toObject(): PlainObject
  /**
   * Sets all fields from a plain object. Enumeration values can be numbers or names. Fields that are missing or have a
   * value of the wrong kind are unset. If `missing` is "cleared", they become null if their kind allows it.
   */
  setFromObject(object: object, missing?: 'unset' | 'cleared'): this
  /**
   * Writes the history form: a bit mask of the set fields followed by their values, or for every field a flag followed
   * by its value if it is set.
   */
  write(stream: MemoryStream): void
  read(stream: BinaryStreamReader): this
}

export type PlainObject = { [name: string]: unknown }

/** Names and kinds of the fields of a record. */
export type Rows = { readonly [field: string]: Kind<unknown, unknown> }

export type Fields<R extends Rows> = { -readonly [Field in keyof R]: R[Field]['fieldValue'] }

/** Changes to a record as a plain object. Null removes a field, and missing fields stay as they are. */
export type ChangeRequest<R extends Rows> = { readonly [Field in keyof R]?: R[Field]['value'] | null }

/** A field of a record, for code that handles records of any type. */
export interface Field {
  readonly name: string
  readonly kind: Kind<unknown, unknown>
  /** Returns the value, or undefined if it is a nested record without content. */
  get(record: FieldRecord): unknown
  set(record: FieldRecord, value: unknown): void
}

/** Returns the fields that an operation on whole records includes. */
export function fieldsFor(type: { readonly fields: readonly Field[] }, operation: string): readonly Field[] {
  return type.fields.filter(({ kind }) => !kind.passedOverBy.includes(operation))
}

/** The class of a record, for code that handles records of any type. */
export interface RecordType<Record extends FieldRecord, R extends Rows> {
  new (): Record
  readonly rows: R
  readonly fields: readonly Field[]
}
