import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'

/**
 * What a field may hold, and how such values compare, merge, are written and read.
 * `Held` is what reading the field gives: a value or undefined, for parts always a record.
 */
export abstract class Kind<Value, Held = Value | undefined> {
  declare readonly held: Held
  declare readonly value: Value
  /** The default of the document, undefined when the field has none. */
  fallback: Value | undefined = undefined
  readonly valueType: number = 0
  /** False for fields that are stored and copied but do not count in isEqual and isEmpty. */
  compared = true

  abstract write(stream: MemoryStream, value: Value): void
  /** Undefined when the bytes hold no value of this kind. `length` is given where the form says how long the value is. */
  abstract read(stream: BinaryStreamReader, length?: number): Value | undefined
  /** The same value for forms that write the length themselves. */
  get sized(): Kind<Value, Held> {
    return this
  }
  toText(value: Value): string {
    return String(value)
  }
  fromText(_text: string): Value | undefined {
    return undefined
  }
  /** Only asked for values that are not identical. `exactly`: fields aside count too. */
  isSame(_a: Value, _b: Value, _exactly?: boolean): boolean {
    return false
  }
  merged(_lower: Value | undefined, upper: Value): Value | undefined {
    return upper
  }
  common(_a: Value, _b: Value): Value | undefined {
    return undefined
  }
  /** Runs when a record takes the value: from then on nobody changes it. */
  share(value: Value): Value | undefined {
    return value
  }

  default(value: Value): this {
    const row: this = Object.create(this)
    row.fallback = value
    return row
  }
  get aside(): this {
    const row: this = Object.create(this)
    row.compared = false
    return row
  }
}

/** How a value stands in a property list: 1, 4 or 8 bytes, or behind a length of its own. */
export const PropValueType = { Variable: 0, Byte: 1, Long: 4, Double: 8 } as const

class Scalar<Value> extends Kind<Value> {
  override readonly valueType: number
  readonly write: (stream: MemoryStream, value: Value) => void
  readonly read: (stream: BinaryStreamReader, length?: number) => Value | undefined
  override readonly fromText: (text: string) => Value | undefined

  constructor(
    valueType: number,
    write: (stream: MemoryStream, value: Value) => void,
    read: (stream: BinaryStreamReader, length?: number) => Value | undefined,
    fromText: (text: string) => Value | undefined,
  ) {
    super()
    this.valueType = valueType
    this.write = write
    this.read = read
    this.fromText = fromText
  }
}
const finite = (text: string): number | undefined => {
  const value = Number(text)
  return Number.isFinite(value) ? value : undefined
}
export const bool = new Scalar<boolean>(
  PropValueType.Byte,
  (stream, value) => stream.writeBool(value),
  stream => stream.readBool(),
  text => text === '1' || text === 'true',
)
export const byte = new Scalar<number>(
  PropValueType.Byte,
  (stream, value) => stream.writeByte(value),
  stream => stream.readByte(),
  finite,
)
export const int32 = new Scalar<number>(
  PropValueType.Long,
  (stream, value) => stream.writeInt32(value),
  stream => stream.readInt32(),
  finite,
)
export const double = new Scalar<number>(
  PropValueType.Double,
  (stream, value) => stream.writeDouble(value),
  stream => stream.readDouble(),
  finite,
)
const sizedString = new Scalar<string>(
  PropValueType.Variable,
  (stream, value) => stream.writeStringBytes(value),
  (stream, length = 0) => stream.readStringBytes(length),
  text => text,
)
class Text extends Scalar<string> {
  override get sized(): Kind<string> {
    return sizedString
  }
}
export const string = new Text(
  PropValueType.Variable,
  (stream, value) => stream.writeString(value),
  stream => stream.readString(),
  text => text,
)

/** A number that a form stores as value × factor, in whole numbers. */
export function scaled(kind: Kind<number>, factor: number): Kind<number> {
  const stored = (value: number): number => Math.round(value * factor)
  const held = (value: number | undefined): number | undefined => (value === undefined ? undefined : value / factor)
  const row = new Scalar<number>(
    kind.valueType,
    (stream, value) => kind.write(stream, stored(value)),
    stream => held(kind.read(stream)),
    text => held(kind.fromText(text)),
  )
  row.toText = value => String(stored(value))
  return row
}

/** One of the numbers of a constants object; what is not among them reads as unset. Its names are the texts of XML and JSON. */
export function enumeration<Value extends number>(
  values: Readonly<Record<string, Value>>,
  stored: Kind<number> = byte,
): Kind<Value> {
  const byName = new Map(Object.entries(values)),
    byNumber = new Map(Object.values(values).map(value => [Number(value), value]))
  const names = new Map(Object.entries(values).map(([name, value]) => [value, name]))
  const row = new Scalar<Value>(
    stored.valueType,
    (stream, value) => stored.write(stream, value),
    stream => byNumber.get(stored.read(stream) ?? NaN),
    text => byName.get(text),
  )
  row.toText = value => names.get(value) ?? ''
  return row
}

type Type<R extends FieldRecord> = new () => R

const deepest = 32
let depth = 0

class Nested<R extends FieldRecord, Held = Readonly<R> | undefined> extends Kind<R, Held> {
  readonly type: () => Type<R>

  constructor(type: () => Type<R>) {
    super()
    this.type = type
  }
  write(stream: MemoryStream, value: R): void {
    value.write(stream)
  }
  read(stream: BinaryStreamReader): R | undefined {
    if (depth === deepest) throw new Error('Records are nested too deeply')
    depth++
    try {
      return new (this.type())().read(stream)
    } finally {
      depth--
    }
  }
  override isSame(a: R, b: R, exactly?: boolean): boolean {
    return a.isEqual(b, exactly)
  }
  override share(value: R): R | undefined {
    return value.share()
  }
}
class Part<R extends FieldRecord> extends Nested<R, Readonly<R>> {
  readonly empty: R = new (this.type())().share()
  override merged(lower: R | undefined, upper: R): R | undefined {
    return this.share((lower ?? this.empty).copy().merge(upper))
  }
  override isSame(a: R | undefined, b: R | undefined, exactly?: boolean): boolean {
    return (a ?? this.empty).isEqual(b ?? this.empty, exactly)
  }
  override common(a: R, b: R): R | undefined {
    return this.share(a.copy().intersect(b))
  }
  override share(value: R): R | undefined {
    return value.hasAny() ? value.share() : undefined
  }
}
/** A record that is replaced whole. */
export function nested<R extends FieldRecord>(type: Type<R>): Kind<R, Readonly<R> | undefined> {
  return new Nested(() => type)
}
/**
 * A record whose class stands further down, or is the class itself: `Before: later((): AnyRecord => RunProps)`.
 * The class then names the type: `declare Before: Readonly<RunProps> | undefined`.
 */
export function later(type: () => AnyRecord): Kind<FieldRecord, Readonly<FieldRecord> | undefined> {
  return new Nested(type)
}
export type AnyRecord = Type<FieldRecord>
/** A record that is always there, perhaps empty; merge and intersect go inside. */
export function part<R extends FieldRecord>(type: Type<R>): Kind<R, Readonly<R>> {
  return new Part(() => type)
}

class List<Value> extends Kind<readonly Value[]> {
  readonly of: Kind<Value, unknown>

  constructor(of: Kind<Value, unknown>) {
    super()
    this.of = of
  }
  write(stream: MemoryStream, list: readonly Value[]): void {
    stream.writeInt32(list.length)
    for (const value of list) this.of.write(stream, value)
  }
  read(stream: BinaryStreamReader): readonly Value[] {
    const list: Value[] = []
    // Every item takes a byte at least, so a damaged count ends with the bytes.
    let count = stream.readUInt32()
    for (; count > 0 && stream.left > 0; count--) {
      const value = this.of.read(stream)
      if (value !== undefined) list.push(value)
    }
    if (count > 0) stream.damaged = true
    return list
  }
  override isSame(a: readonly Value[], b: readonly Value[], exactly?: boolean): boolean {
    return (
      a.length === b.length &&
      a.every((value, i) => {
        const other = b[i]
        return other !== undefined && (value === other || this.of.isSame(value, other, exactly))
      })
    )
  }
  override share(list: readonly Value[]): readonly Value[] {
    for (const value of list) this.of.share(value)
    return Object.freeze(list)
  }
}
export function list<Value>(of: Kind<Value, unknown>): Kind<readonly Value[]> {
  return new List(of)
}

class Clearable<Value> extends Kind<Value | null> {
  readonly of: Kind<Value, unknown>

  constructor(of: Kind<Value, unknown>) {
    super()
    this.of = of
  }
  write(stream: MemoryStream, value: Value | null): void {
    stream.writeBool(value === null)
    if (value !== null) this.of.write(stream, value)
  }
  read(stream: BinaryStreamReader): Value | null | undefined {
    return stream.readBool() ? null : this.of.read(stream)
  }
  override isSame(a: Value | null, b: Value | null, exactly?: boolean): boolean {
    return a !== null && b !== null && this.of.isSame(a, b, exactly)
  }
  override merged(lower: Value | null | undefined, upper: Value | null): Value | null | undefined {
    return upper === null ? lower : this.of.merged(lower ?? undefined, upper)
  }
  override share(value: Value | null): Value | null | undefined {
    return value === null ? null : this.of.share(value)
  }
}
/** May also hold null, an explicit "none". Merging skips it. */
export function clearable<Value>(of: Kind<Value, unknown>): Kind<Value | null> {
  return new Clearable(of)
}

export type Rows = { readonly [field: string]: Kind<unknown, unknown> }
/** No field has the name of an operation. */
type NoOperations = { readonly [Operation in keyof FieldRecord]?: never }
export type Fields<R extends Rows> = { -readonly [Field in keyof R]: R[Field]['held'] }
/** What shall change in a record, as a plain object: null removes a field, what is missing stays. */
export type ChangeRequest<R extends Rows> = { readonly [Field in keyof R]?: R[Field]['value'] | null }

/** The operations of every record. */
export interface FieldRecord {
  /** A new record that may be changed. What it holds is shared, not copied: held records never change. */
  copy(): this
  /** From now on this record is a value that many may hold; whoever wants to change it changes a copy. */
  share(): this
  /** Fields aside count only when it has to be `exactly` the same. */
  isEqual(other: this, exactly?: boolean): boolean
  /** No field is set, those aside not counted. */
  isEmpty(): boolean
  hasAny(): boolean
  /** Takes every field that `other` has set. */
  merge(other: this): this
  /** Keeps what both have in common. */
  intersect(other: this): this
  clear(): this
  setDefaults(): this
  /** The history form: a mask of the set fields, then their values; or for every field a flag, then the value if it is set. */
  write(stream: MemoryStream): void
  read(stream: BinaryStreamReader): this
}

interface Table {
  readonly rows: readonly Kind<unknown, unknown>[]
  readonly compared: number
  /** A bit when the hidden part has fields aside: then it can be there on one side only, and both still be equal. */
  readonly loose: number
  /** The fields of a record whose history form has a flag in front of every field. */
  readonly flagged: readonly Field[] | undefined
}

function bitCount(bits: number): number {
  bits -= (bits >>> 1) & 0x55555555
  bits = (bits & 0x33333333) + ((bits >>> 2) & 0x33333333)
  return Math.imul((bits + (bits >>> 4)) & 0x0f0f0f0f, 0x01010101) >>> 24
}
const lowest = (bits: number): number => 31 - Math.clz32(bits & -bits)

const nothing: readonly unknown[] = []

/** Keeps a bit for each row that is set and the set values in the order of the rows. */
class StoredRecord implements FieldRecord {
  declare ['constructor']: new (given: undefined, bits: number, values: readonly unknown[]) => this
  declare readonly $table: Table
  $bits: number
  /** As long as there are values, never changed, only replaced: copies hold the same array. */
  $values: readonly unknown[]
  $shared: boolean

  constructor(given?: object, bits = 0, values = nothing) {
    this.$bits = bits
    this.$values = values
    this.$shared = false
    if (given !== undefined) Object.assign(this, given)
  }

  copy(): this {
    return new this.constructor(undefined, this.$bits, this.$values)
  }
  share(): this {
    this.$shared = true
    return this
  }

  isEqual(other: this, exactly?: boolean): boolean {
    const mine = this.$values,
      theirs = other.$values,
      bits = this.$bits,
      otherBits = other.$bits
    if (mine === theirs && bits === otherBits) return true
    const { rows, loose } = this.$table,
      compared = exactly ? -1 : this.$table.compared
    if (((bits ^ otherBits) & compared & ~loose) !== 0) return false
    let i = 0,
      j = 0
    for (let left = bits | otherBits; left !== 0; left &= left - 1) {
      const bit = left & -left
      const a = bits & bit ? mine[i++] : undefined,
        b = otherBits & bit ? theirs[j++] : undefined
      if (
        a !== b &&
        (compared & bit) !== 0 &&
        (typeof (a ?? b) !== 'object' || !rows[lowest(left)]?.isSame(a, b, exactly))
      )
        return false
    }
    return true
  }
  isEmpty(): boolean {
    return (
      (this.$bits & this.$table.compared) === 0 ||
      (this.$table.loose !== 0 && this.isEqual(new this.constructor(undefined, 0, nothing)))
    )
  }
  hasAny(): boolean {
    return this.$bits !== 0
  }

  merge(other: this): this {
    const mine = this.$values,
      upper = other.$values,
      bits = this.$bits,
      upperBits = other.$bits
    let result = bits | upperBits,
      i = 0,
      j = 0,
      count = 0
    const merged = new Array<unknown>(bitCount(result))
    for (let left = result; left !== 0; left &= left - 1) {
      const bit = left & -left
      let value = bits & bit ? mine[i++] : undefined
      if (upperBits & bit) {
        const above = upper[j++]
        value = typeof above === 'object' ? this.$table.rows[lowest(left)]?.merged(value, above) : above
      }
      if (value === undefined) result &= ~bit
      else merged[count++] = value
    }
    return this.replace(result, merged, count)
  }
  intersect(other: this): this {
    const mine = this.$values,
      theirs = other.$values,
      bits = this.$bits,
      otherBits = other.$bits,
      kept = new Array<unknown>(mine.length)
    const { rows } = this.$table
    let result = bits,
      i = 0,
      j = 0,
      count = 0
    for (let left = bits | otherBits; left !== 0; left &= left - 1) {
      const bit = left & -left
      const b = otherBits & bit ? theirs[j++] : undefined
      if ((bits & bit) === 0) continue
      let a = mine[i++]
      if (a !== b) {
        const row = rows[lowest(left)]
        a = typeof a !== 'object' || b === undefined ? undefined : row?.isSame(a, b) ? a : row?.common(a, b)
      }
      if (a === undefined) result &= ~bit
      else kept[count++] = a
    }
    return this.replace(result, kept, count)
  }
  clear(): this {
    return this.replace(0, [], 0)
  }
  setDefaults(): this {
    this.$table.rows.forEach((row, i) => put(this, i, row.fallback))
    return this
  }

  write(stream: MemoryStream): void {
    const { rows, flagged } = this.$table,
      bits = this.$bits,
      values = this.$values
    if (flagged !== undefined) {
      for (const field of flagged) {
        const value = field.get(this)
        stream.writeBool(value !== undefined)
        if (value !== undefined) field.kind.write(stream, value)
      }
      return
    }
    stream.writeInt32(bits)
    let i = 0
    for (let left = bits; left !== 0; left &= left - 1) rows[lowest(left)]?.write(stream, values[i++])
  }
  read(stream: BinaryStreamReader): this {
    const { rows, flagged } = this.$table
    if (flagged !== undefined) {
      this.clear()
      for (const field of flagged) if (stream.readBool()) field.set(this, field.kind.read(stream))
      return this
    }
    let bits = stream.readInt32(),
      count = 0
    const read = new Array<unknown>(bitCount(bits))
    for (let left = bits; left !== 0; left &= left - 1) {
      const row = rows[lowest(left)]
      let value = row?.read(stream)
      if (typeof value === 'object') value = row?.share(value)
      if (value === undefined) bits &= ~(left & -left)
      else read[count++] = value
    }
    return this.replace(bits, read, count)
  }

  replace(bits: number, values: unknown[], count: number): this {
    checkOpen(this)
    if (count < values.length) values.length = count
    this.$bits = bits
    this.$values = values
    return this
  }
}

function get(record: StoredRecord, row: number): unknown {
  const bits = record.$bits,
    bit = 1 << row
  return bits & bit ? record.$values[bitCount(bits & (bit - 1))] : undefined
}
function put(record: StoredRecord, row: number, given: unknown): void {
  const value = typeof given === 'object' ? record.$table.rows[row]?.share(given) : given
  const bits = record.$bits,
    before = record.$values,
    bit = 1 << row,
    at = bitCount(bits & (bit - 1))
  const held = bits & bit ? 1 : 0,
    added = value === undefined ? 0 : 1
  const after = new Array<unknown>(before.length - held + added)
  let count = 0
  while (count < at) {
    after[count] = before[count]
    count++
  }
  if (added) after[count++] = value
  for (let i = at + held; i < before.length; i++) after[count++] = before[i]
  record.replace(added ? bits | bit : bits & ~bit, after, count)
}
function checkOpen(record: StoredRecord): void {
  if (record.$shared)
    throw new Error(`This ${record.constructor.name} is held elsewhere: change a copy and put it back`)
}

/** A field of a record, for code that serves all tables. `get` answers undefined for a part without content. */
export interface Field {
  readonly name: string
  readonly kind: Kind<unknown, unknown>
  get(record: FieldRecord): unknown
  set(record: FieldRecord, value: unknown): void
}
/** A record's class as code that serves all tables sees it. */
export interface RecordType<Record extends FieldRecord, R extends Rows> {
  new (): Record
  readonly rows: R
  readonly fields: readonly Field[]
}
export interface RecordClass<R extends Rows> {
  new (given?: Partial<Fields<R>>): FieldRecord & Fields<R>
  readonly rows: R
  readonly fields: readonly Field[]
}

/** The base class of a record: its fields in their order, which is the order of the history form. */
export function record<const R extends Rows>(
  rows: R & NoOperations,
  history: 'mask' | 'flags' = 'mask',
): RecordClass<R> {
  return build(rows, history) as unknown as RecordClass<R>
}

function build(rows: Rows, history: 'mask' | 'flags'): { new (): StoredRecord; readonly fields: readonly Field[] } {
  const entries = Object.entries(rows)
  // A mask has 32 bits: in a longer table the last stands for a record that holds the fields from the 32nd on.
  const direct = entries.length > 32 ? 31 : 32
  const fields: Field[] = entries.slice(0, direct).map(([name, kind], row) => ({
    name,
    kind,
    get: (record: StoredRecord) => get(record, row),
    set: (record: StoredRecord, value) => put(record, row, value),
  }))
  const kinds = fields.map(field => field.kind)
  let loose = 0
  if (entries.length > direct) {
    const Rest = build(Object.fromEntries(entries.slice(direct)), history),
      rest = new Part(() => Rest)
    const held = (record: StoredRecord): StoredRecord => {
      const value = get(record, direct)
      return value instanceof StoredRecord ? value : rest.empty
    }
    kinds.push(rest)
    if (Rest.fields.some(field => !field.kind.compared)) loose = 1 << direct
    fields.push(
      ...Rest.fields.map((field): Field => ({
        ...field,
        get: (record: StoredRecord) => field.get(held(record)),
        set: (record: StoredRecord, value) => {
          const copy = held(record).copy()
          field.set(copy, value)
          put(record, direct, copy)
        },
      })),
    )
  }
  class Record extends StoredRecord {
    static readonly rows = rows
    static readonly fields = fields
  }
  const compared = kinds.reduce((bits, kind, i) => (kind.compared ? bits | (1 << i) : bits), 0)
  Object.defineProperty(Record.prototype, '$table', {
    value: { rows: kinds, compared, loose, flagged: history === 'flags' ? fields : undefined } satisfies Table,
  })
  for (const field of fields) Object.defineProperty(Record.prototype, field.name, accessor(field))
  return Record
}
function accessor({ kind, get, set }: Field): PropertyDescriptor {
  return {
    get:
      kind instanceof Part
        ? function (this: StoredRecord) {
            return get(this) ?? kind.empty
          }
        : function (this: StoredRecord) {
            return get(this)
          },
    set(this: StoredRecord, value: unknown) {
      set(this, value)
    },
  }
}
