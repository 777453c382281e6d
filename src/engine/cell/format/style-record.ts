import {
  record,
  type Field,
  type FieldRecord,
  type Fields,
  type RecordClass,
  type Rows,
} from '../../common/base/records/records'

/** A record that cells share: `StyleCache` keeps one for each key. */
export interface StyleRecord extends FieldRecord {
  /** A new record: this one, completed by `lower` where it says nothing. */
  over(lower: Readonly<this>): this
  /** For styles there is only `over`: which of two records wins must not depend on the word. */
  merge: never
  /** Its number in `StyleCache`; 0 until it stands there. */
  id: number
  /** Records of one class are equal when their keys are. */
  getKey(): string
}

interface StyleRecordClass<R extends Rows> {
  new (given?: Partial<Fields<R>>): StyleRecord & Fields<R>
  readonly rows: R
  readonly fields: readonly Field[]
}

/** The base class of a style record with these fields. */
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

/** Unset values are empty, records stand in brackets, and texts behind their length: whatever is in them, keys differ. */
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
