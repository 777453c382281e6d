import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Field, FieldRecord, PlainObject } from './field-record'
import type { Kind } from './kind'

/** The fields of a record class by row. In the bit masks, row n has bit n. */
export interface Table {
  readonly kinds: readonly Kind<unknown, unknown>[]
  /** All fields. There are more fields than rows if the last row holds a nested record with the remaining fields. */
  readonly fields: readonly Field[]
  /** Bits of the rows that `isEqual` and `isEmpty` consider. */
  readonly compared: number
  /**
   * Bits of the nested records that have fields marked "aside". Two records can be equal even if only one of them has
   * such a nested record.
   */
  readonly loose: number
  readonly history: 'mask' | 'flags'
}

const nothing: readonly unknown[] = []

/**
 * Stores one bit for each set row, and only the set values, in the order of the rows. This way every record has the
 * same three properties, whatever is set. A loop over 30 named fields would need many times the time and memory.
 * `merge` and `intersect` have similar loops, but a shared loop with a callback takes up to 50% longer.
 */
export class StoredRecord implements FieldRecord {
  declare ['constructor']: new (fields: undefined, bits: number, values: readonly unknown[]) => this
  /** Defined on the prototype. */
  declare readonly $table: Table
  $bits: number
  /** Set values in the order of their rows. The array is replaced instead of changed, because copies share it. */
  $values: readonly unknown[]
  $shared = false
  /** Declared without a value, so that the many records without unread data don't need memory for it. */
  declare unread?: Uint8Array | undefined

  constructor(fields?: object, bits = 0, values = nothing) {
    this.$bits = bits
    this.$values = values
    if (fields !== undefined) Object.assign(this, fields)
  }

  copy(): this {
    const copy = new this.constructor(undefined, this.$bits, this.$values)
    if (this.unread !== undefined) copy.unread = this.unread
    return copy
  }

  share(): Readonly<this> {
    this.$shared = true
    return this
  }

  isEqual(other: this, exactly = false): boolean {
    const bits = this.$bits
    const otherBits = other.$bits
    const values = this.$values
    const otherValues = other.$values
    if (values === otherValues && bits === otherBits) return true

    const { kinds, loose } = this.$table
    const compared = exactly ? -1 : this.$table.compared
    if (((bits ^ otherBits) & compared & ~loose) !== 0) return false

    let next = 0
    let otherNext = 0
    for (let remaining = bits | otherBits; remaining !== 0; remaining &= remaining - 1) {
      const bit = remaining & -remaining
      const a = bits & bit ? values[next++] : undefined
      const b = otherBits & bit ? otherValues[otherNext++] : undefined
      if (a === b || (compared & bit) === 0) continue
      if (typeof (a ?? b) !== 'object' || !kinds[lowestRow(remaining)]?.isSame(a, b, exactly)) return false
    }
    return true
  }

  isEmpty(): boolean {
    const { compared, loose } = this.$table
    return (this.$bits & compared) === 0 || (loose !== 0 && this.isEqual(new this.constructor(undefined, 0, nothing)))
  }

  hasAny(): boolean {
    return this.$bits !== 0 || this.unread !== undefined
  }

  merge(other: this): this {
    const bits = this.$bits
    const upperBits = other.$bits
    const values = this.$values
    const upperValues = other.$values
    let mergedBits = bits | upperBits
    const merged = new Array<unknown>(bitCount(mergedBits))
    let next = 0
    let upperNext = 0
    let count = 0
    for (let remaining = mergedBits; remaining !== 0; remaining &= remaining - 1) {
      const bit = remaining & -remaining
      let value = bits & bit ? values[next++] : undefined
      if (upperBits & bit) {
        const upper = upperValues[upperNext++]
        value = typeof upper === 'object' ? this.$table.kinds[lowestRow(remaining)]?.merged(value, upper) : upper
      }
      if (value === undefined) mergedBits &= ~bit
      else merged[count++] = value
    }
    return this.replace(mergedBits, merged, count)
  }

  intersect(other: this): this {
    const bits = this.$bits
    const otherBits = other.$bits
    const values = this.$values
    const otherValues = other.$values
    let keptBits = bits | otherBits
    const keptValues = new Array<unknown>(bitCount(keptBits))
    let next = 0
    let otherNext = 0
    let count = 0
    for (let remaining = keptBits; remaining !== 0; remaining &= remaining - 1) {
      const bit = remaining & -remaining
      const a = bits & bit ? values[next++] : undefined
      const b = otherBits & bit ? otherValues[otherNext++] : undefined
      const value = a === b ? a : this.commonValue(lowestRow(remaining), a, b)
      if (value === undefined) keptBits &= ~bit
      else keptValues[count++] = value
    }
    return this.replace(keptBits, keptValues, count)
  }

  private commonValue(row: number, a: unknown, b: unknown): unknown {
    if (typeof (a ?? b) !== 'object') return undefined
    const kind = this.$table.kinds[row]
    return a !== undefined && b !== undefined && kind?.isSame(a, b) ? a : kind?.common(a, b)
  }

  clear(): this {
    if (this.unread !== undefined) this.unread = undefined
    return this.replace(0, [], 0)
  }

  setDefaults(): this {
    for (const field of this.$table.fields) field.set(this, field.kind.fallback)
    return this
  }

  toObject(): PlainObject {
    const object: PlainObject = {}
    for (const { name, kind, get } of this.$table.fields) {
      const value = get(this)
      if (value !== undefined) object[name] = kind.toPlain(value)
    }
    return object
  }

  setFromObject(object: object, missing: 'unset' | 'cleared' = 'unset'): this {
    const absent = missing === 'cleared' ? null : undefined
    for (const { name, kind, set } of this.$table.fields) {
      const plain: unknown = Reflect.get(object, name)
      set(this, kind.fromPlain(plain === undefined ? absent : plain))
    }
    return this
  }

  write(stream: MemoryStream): void {
    const { kinds, fields, history } = this.$table
    if (history === 'flags') {
      for (const { kind, get } of fields) {
        const value = get(this)
        stream.writeBool(value !== undefined)
        if (value !== undefined) kind.write(stream, value)
      }
      return
    }
    stream.writeInt32(this.$bits)
    let next = 0
    for (let remaining = this.$bits; remaining !== 0; remaining &= remaining - 1) {
      kinds[lowestRow(remaining)]?.write(stream, this.$values[next++])
    }
  }

  read(stream: BinaryStreamReader): this {
    const { kinds, fields, history } = this.$table
    if (history === 'flags') {
      this.clear()
      for (const { kind, set } of fields) if (stream.readBool()) set(this, kind.read(stream))
      return this
    }
    let bits = stream.readInt32()
    const values = new Array<unknown>(bitCount(bits))
    let count = 0
    for (let remaining = bits; remaining !== 0; remaining &= remaining - 1) {
      const kind = kinds[lowestRow(remaining)]
      let value = kind?.read(stream)
      if (typeof value === 'object') value = kind?.share(value)
      if (value === undefined) bits &= ~(remaining & -remaining)
      else values[count++] = value
    }
    return this.replace(bits, values, count)
  }

  /**
   * Sets all values at once. The first `count` entries of `values` belong to the set bits. The record takes ownership
   * of the array.
   */
  replace(bits: number, values: unknown[], count: number): this {
    if (this.$shared) {
      throw new Error(`This ${this.constructor.name} is held elsewhere: change a copy and put it back`)
    }
    if (count < values.length) values.length = count
    this.$bits = bits
    this.$values = values
    return this
  }
}

export function getRow(record: StoredRecord, row: number): unknown {
  const bit = 1 << row
  return record.$bits & bit ? record.$values[bitCount(record.$bits & (bit - 1))] : undefined
}

export function setRow(record: StoredRecord, row: number, fieldValue: unknown): void {
  const value = typeof fieldValue === 'object' ? record.$table.kinds[row]?.share(fieldValue) : fieldValue
  const bits = record.$bits
  const before = record.$values
  const bit = 1 << row
  if (value === undefined && (bits & bit) === 0 && !record.$shared) return
  const index = bitCount(bits & (bit - 1))
  const removed = bits & bit ? 1 : 0
  const added = value === undefined ? 0 : 1
  const after = new Array<unknown>(before.length - removed + added)
  let count = 0
  while (count < index) {
    after[count] = before[count]
    count++
  }
  if (added) after[count++] = value
  for (let i = index + removed; i < before.length; i++) after[count++] = before[i]
  record.replace(added ? bits | bit : bits & ~bit, after, count)
}

function bitCount(bits: number): number {
  const pairs = bits - ((bits >>> 1) & 0x55555555)
  const fours = (pairs & 0x33333333) + ((pairs >>> 2) & 0x33333333)
  return Math.imul((fours + (fours >>> 4)) & 0x0f0f0f0f, 0x01010101) >>> 24
}

/** Returns the row of the lowest set bit. */
function lowestRow(bits: number): number {
  return 31 - Math.clz32(bits & -bits)
}
