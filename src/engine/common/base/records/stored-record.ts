import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { Field, FieldRecord, PlainObject } from './field-record'
import type { Kind } from './kind'

/** What a record's class knows of its rows. Row n has the nth bit. */
export interface Table {
  readonly kinds: readonly Kind<unknown, unknown>[]
  /** More than the rows when the last row holds a record with the rest of the fields. */
  readonly fields: readonly Field[]
  /** The bits of rows that count in `isEqual` and `isEmpty`. */
  readonly compared: number
  /** The bits of parts with fields aside: such a part can be there on one side only, and both are still equal. */
  readonly loose: number
  readonly history: 'mask' | 'flags'
}

const nothing: readonly unknown[] = []

/**
 * Keeps a bit for each row that is set, and the set values alone in the order of the rows. Every record so has the same
 * three properties, whatever is set; a loop over 30 named fields would cost many times the time and memory. `merge` and
 * `intersect` walk alike, but one loop that is given the rule for both takes up to half as long again.
 */
export class StoredRecord implements FieldRecord {
  declare ['constructor']: new (given: undefined, bits: number, values: readonly unknown[]) => this
  /** On the prototype. */
  declare readonly $table: Table
  $bits: number
  /** Never changed, only replaced: copies hold the same array. */
  $values: readonly unknown[]
  $shared = false
  /** Few records have any, so the others have no place for them. */
  declare unread?: Uint8Array | undefined

  constructor(given?: object, bits = 0, values = nothing) {
    this.$bits = bits
    this.$values = values
    if (given !== undefined) Object.assign(this, given)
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
    for (let left = bits | otherBits; left !== 0; left &= left - 1) {
      const bit = left & -left
      const a = bits & bit ? values[next++] : undefined
      const b = otherBits & bit ? otherValues[otherNext++] : undefined
      if (a === b || (compared & bit) === 0) continue
      if (typeof (a ?? b) !== 'object' || !kinds[lowestRow(left)]?.isSame(a, b, exactly)) return false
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
    for (let left = mergedBits; left !== 0; left &= left - 1) {
      const bit = left & -left
      let value = bits & bit ? values[next++] : undefined
      if (upperBits & bit) {
        const upper = upperValues[upperNext++]
        value = typeof upper === 'object' ? this.$table.kinds[lowestRow(left)]?.merged(value, upper) : upper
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
    const kept = new Array<unknown>(bitCount(keptBits))
    let next = 0
    let otherNext = 0
    let count = 0
    for (let left = keptBits; left !== 0; left &= left - 1) {
      const bit = left & -left
      const a = bits & bit ? values[next++] : undefined
      const b = otherBits & bit ? otherValues[otherNext++] : undefined
      const value = a === b ? a : this.commonValue(lowestRow(left), a, b)
      if (value === undefined) keptBits &= ~bit
      else kept[count++] = value
    }
    return this.replace(keptBits, kept, count)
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
      const given: unknown = Reflect.get(object, name)
      set(this, kind.fromPlain(given === undefined ? absent : given))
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
    for (let left = this.$bits; left !== 0; left &= left - 1) {
      kinds[lowestRow(left)]?.write(stream, this.$values[next++])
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
    for (let left = bits; left !== 0; left &= left - 1) {
      const kind = kinds[lowestRow(left)]
      let value = kind?.read(stream)
      if (typeof value === 'object') value = kind?.share(value)
      if (value === undefined) bits &= ~(left & -left)
      else values[count++] = value
    }
    return this.replace(bits, values, count)
  }

  /** The first `count` of `values` are those of the set bits; the record owns the array from now on. */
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

export function setRow(record: StoredRecord, row: number, given: unknown): void {
  const value = typeof given === 'object' ? record.$table.kinds[row]?.share(given) : given
  const bits = record.$bits
  const before = record.$values
  const bit = 1 << row
  if (value === undefined && (bits & bit) === 0 && !record.$shared) return
  const place = bitCount(bits & (bit - 1))
  const removed = bits & bit ? 1 : 0
  const added = value === undefined ? 0 : 1
  const after = new Array<unknown>(before.length - removed + added)
  let count = 0
  while (count < place) {
    after[count] = before[count]
    count++
  }
  if (added) after[count++] = value
  for (let i = place + removed; i < before.length; i++) after[count++] = before[i]
  record.replace(added ? bits | bit : bits & ~bit, after, count)
}

function bitCount(bits: number): number {
  const pairs = bits - ((bits >>> 1) & 0x55555555)
  const fours = (pairs & 0x33333333) + ((pairs >>> 2) & 0x33333333)
  return Math.imul((fours + (fours >>> 4)) & 0x0f0f0f0f, 0x01010101) >>> 24
}

/** The row of the lowest bit. */
function lowestRow(bits: number): number {
  return 31 - Math.clz32(bits & -bits)
}
