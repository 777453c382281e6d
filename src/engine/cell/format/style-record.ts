import {
  record,
  type Field,
  type FieldRecord,
  type Fields,
  type RecordClass,
  type Rows,
} from '../../common/base/records/records'

/** A style record that cells share. `StyleCache` keeps one record for each key. */
export interface StyleRecord extends FieldRecord {
  /** Returns a new record with the fields of this one, and those of `lower` that are not set here. */
  over(lower: Readonly<this>): this
  /** Not available. Styles only have `over`, so that it is always clear which of two records takes precedence. */
  merge: never
  /** Number of the record in `StyleCache`, or 0 if it isn't there yet. */
  id: number
  /** Returns a text that is the same for equal records of a class, and different for others. */
  getKey(): string
}

interface StyleRecordClass<R extends Rows> {
  new (given?: Partial<Fields<R>>): StyleRecord & Fields<R>
  readonly rows: R
  readonly fields: readonly Field[]
}

/** Creates the base class of a style record with the given fields. */
export function styleRecord<const R extends Rows>(rows: R): StyleRecordClass<R>
export function styleRecord(rows: Rows): RecordClass<Rows> {
  class TableStyleRecord extends record(rows) {
    id = 0
    private isValue = false
    private key: string | undefined

    getKey(): string {
      const key = this.key ?? joinKeys(TableStyleRecord.fields.map(({ get }) => get(this)))
      if (this.isValue) this.key = key
      return key
    }

    over(lower: this): this {
      return lower.copy().merge(this)
    }

    override share(): this {
      this.isValue = true
      return super.share()
    }
  }
  return TableStyleRecord
}

/**
 * Joins the keys of several values so that different values always have different keys. Unset values are empty, nested
 * records are in parentheses, and texts follow their length.
 */
export function joinKeys(values: readonly unknown[]): string {
  return values.map(keyOf).join('|')
}

function keyOf(value: unknown): string {
  if (value === undefined) return ''
  if (Array.isArray(value)) return value.map(keyOf).join(';')
  if (typeof value === 'string') return `${value.length}:${value}`
  return isKeyed(value) ? `(${value.getKey()})` : String(value)
}

export function isKeyed(value: unknown): value is { getKey(): string } {
  return typeof value === 'object' && value !== null && 'getKey' in value
}
