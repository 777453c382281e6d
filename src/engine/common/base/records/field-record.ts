import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Kind } from './kind'

/** The operations of every record. */
export interface FieldRecord {
  /**
   * The records that a file of drawings has in this one and nobody here knows. Copies have them too; the history and other
   * users get the fields alone.
   */
  unread?: Uint8Array | undefined
  /** A new record that may be changed. What it holds is shared, not copied: held records never change. */
  copy(): this
  /** From now on this record is a value that many may hold; whoever wants to change it changes a copy. */
  share(): Readonly<this>
  /** Fields aside count only when it has to be `exactly` the same. */
  isEqual(other: this, exactly?: boolean): boolean
  /** No field is set, those aside not counted. */
  isEmpty(): boolean
  /** Some field is set, be it aside. */
  hasAny(): boolean
  /** Takes every field that `other` has set. */
  merge(other: this): this
  /** Keeps what both have in common. */
  intersect(other: this): this
  clear(): this
  setDefaults(): this
  /** The set fields under their own names. Records in them are plain objects too, enumerated values are names. */
  toObject(): PlainObject
  /**
   * Takes over what a plain object holds, the values of enumerations as numbers or names. What it lacks is unset
   * afterwards, or `cleared` where the field can be. Values that are none of the field's kind count as lacking.
   */
  setFromObject(object: object, missing?: 'unset' | 'cleared'): this
  /** The history form: a mask of the set fields, then their values; or for every field a flag, then the value if it is set. */
  write(stream: MemoryStream): void
  read(stream: BinaryStreamReader): this
}

export type PlainObject = { [name: string]: unknown }

/** The table of a record: field names and what they hold. */
export type Rows = { readonly [field: string]: Kind<unknown, unknown> }

export type Fields<R extends Rows> = { -readonly [Field in keyof R]: R[Field]['held'] }

/** What shall change in a record, as a plain object: null removes a field, what is missing stays. */
export type ChangeRequest<R extends Rows> = { readonly [Field in keyof R]?: R[Field]['value'] | null }

/** A field of a record, for code that serves all tables. `get` answers undefined for a part without content. */
export interface Field {
  readonly name: string
  readonly kind: Kind<unknown, unknown>
  get(record: FieldRecord): unknown
  set(record: FieldRecord, value: unknown): void
}

/** The fields that an operation on whole records takes. */
export function fieldsFor(type: { readonly fields: readonly Field[] }, operation: string): readonly Field[] {
  return type.fields.filter(({ kind }) => !kind.passedOverBy.includes(operation))
}

/** A record's class as code that serves all tables sees it. */
export interface RecordType<Record extends FieldRecord, R extends Rows> {
  new (): Record
  readonly rows: R
  readonly fields: readonly Field[]
}
