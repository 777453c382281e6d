import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import type { FieldRecord, RecordType, Rows } from './field-record'
import { Kind } from './kind'
import { StoredRecord } from './stored-record'

type Type<R extends FieldRecord> = new () => R

/** A nested record. It is always replaced as a whole. */
export function nested<R extends FieldRecord>(type: Type<R>): Kind<R, Readonly<R> | undefined> {
  return new Nested(() => type)
}

export type AnyRecord = Type<FieldRecord>

/**
 * A nested record whose class is defined later or is the containing class itself, as in `Before: later((): AnyRecord =>
 * RunProps)`. The class must then declare the type: `declare Before: Readonly<RunProps> | undefined`.
 */
export function later(type: () => AnyRecord): Kind<FieldRecord, Readonly<FieldRecord> | undefined> {
  return new Nested(type)
}

/**
 * A nested record that always exists, but can be empty. Merging and intersecting records also applies to its fields.
 */
export function part<R extends FieldRecord>(type: RecordType<R, Rows>): Kind<R, Readonly<R>> {
  return new Part(type)
}

/** An ordered list of values of one kind. It is always replaced as a whole. */
export function list<Value>(of: Kind<Value, unknown>): Kind<readonly Value[], readonly Readonly<Value>[] | undefined> {
  return new List(of)
}

/** A value that can also be null, which means an explicit "none". Merging ignores null. */
export function clearable<Value>(of: Kind<Value, unknown>): Kind<Value | null> {
  return new Clearable(of)
}

/** A value that can also be null. Merging treats null like any other value. */
export function nullable<Value>(of: Kind<Value, unknown>): Kind<Value | null> {
  return new Nullable(of)
}

/** A value that is stored as a value of another kind. If `fromStored` returns undefined, the field stays unset. */
export function converted<Value, Stored>(
  stored: Kind<Stored, unknown>,
  toStored: (value: Value) => Stored,
  fromStored: (stored: Stored) => Value | undefined,
): Kind<Value> {
  return new Converted(stored, toStored, fromStored)
}

class Converted<Value, Stored> extends Kind<Value> {
  override readonly valueType: number
  private readonly stored: Kind<Stored, unknown>
  private readonly toStored: (value: Value) => Stored
  private readonly fromStored: (stored: Stored) => Value | undefined

  constructor(
    stored: Kind<Stored, unknown>,
    toStored: (value: Value) => Stored,
    fromStored: (stored: Stored) => Value | undefined,
  ) {
    super()
    this.valueType = stored.valueType
    this.stored = stored
    this.toStored = toStored
    this.fromStored = fromStored
  }

  override get withoutLength(): Kind<Value> {
    return new Converted(this.stored.withoutLength, this.toStored, this.fromStored)
  }

  write(stream: MemoryStream, value: Value): void {
    const stored = this.toStored(value)
    passUnread(value, stored)
    this.stored.write(stream, stored)
  }

  read(stream: BinaryStreamReader, length?: number): Value | undefined {
    const stored = this.stored.read(stream, length)
    if (stored === undefined) return undefined
    const value = this.fromStored(stored)
    passUnread(stored, value)
    return value
  }
}

/** Copies the unread parts of a record to the record that it was converted to. */
function passUnread(from: unknown, to: unknown): void {
  if (from instanceof StoredRecord && from.unread !== undefined && to instanceof StoredRecord) to.unread ??= from.unread
}

export class Nested<R extends FieldRecord, FieldValue = Readonly<R> | undefined> extends Kind<R, FieldValue> {
  protected readonly type: () => Type<R>

  constructor(type: () => Type<R>) {
    super()
    this.type = type
  }

  write(stream: MemoryStream, value: R): void {
    value.write(stream)
  }

  read(stream: BinaryStreamReader): R | undefined {
    return stream.readNested(() => new (this.type())().read(stream))
  }

  override toPlain(value: R): unknown {
    return value.toObject()
  }

  override fromPlain(plain: unknown): R | undefined {
    const type = this.type()
    if (plain instanceof type) return plain
    return typeof plain === 'object' && plain !== null ? new type().setFromObject(plain) : undefined
  }

  override isSame(a: R, b: R, exactly?: boolean): boolean {
    return a.isEqual(b, exactly)
  }

  override share(value: R): R | undefined {
    return value.share()
  }
}

export class Part<R extends FieldRecord> extends Nested<R, Readonly<R>> {
  /** Value of the field if nothing is set in it. */
  readonly empty: R
  readonly hasFieldsAside: boolean

  constructor(type: RecordType<R, Rows>) {
    super(() => type)
    this.empty = new type().share()
    this.hasFieldsAside = type.fields.some(
      ({ kind }) => !kind.compared || (kind instanceof Part && kind.hasFieldsAside),
    )
    this.fallback = this.share(new type().setDefaults())
  }

  override isSame(a: R | undefined, b: R | undefined, exactly?: boolean): boolean {
    return (a ?? this.empty).isEqual(b ?? this.empty, exactly)
  }

  override merged(lower: R | undefined, upper: R): R | undefined {
    return this.share((lower ?? this.empty).copy().merge(upper))
  }

  override common(a: R | undefined, b: R | undefined): R | undefined {
    return this.share((a ?? this.empty).copy().intersect(b ?? this.empty))
  }

  override share(value: R): R | undefined {
    value.share()
    return value.hasAny() ? value : undefined
  }
}

class List<Value> extends Kind<readonly Value[], readonly Readonly<Value>[] | undefined> {
  private readonly of: Kind<Value, unknown>

  constructor(of: Kind<Value, unknown>) {
    super()
    this.of = of
  }

  write(stream: MemoryStream, values: readonly Value[]): void {
    stream.writeInt32(values.length)
    for (const value of values) this.of.write(stream, value)
  }

  read(stream: BinaryStreamReader): readonly Value[] {
    const values: Value[] = []
    // The number of bytes left limits the count, because every value takes at least one byte.
    for (let count = stream.available(stream.readUInt32()); count > 0; count--) {
      if (stream.bytesLeft === 0) {
        stream.damaged = true
        break
      }
      const value = this.of.read(stream)
      if (value !== undefined) values.push(value)
    }
    return values
  }

  override toPlain(values: readonly Value[]): unknown {
    return values.map(value => this.of.toPlain(value))
  }

  override fromPlain(plain: unknown): readonly Value[] | undefined {
    if (!Array.isArray(plain)) return undefined
    return plain.map(value => this.of.fromPlain(value)).filter(value => value !== undefined)
  }

  override isSame(a: readonly Value[], b: readonly Value[], exactly?: boolean): boolean {
    return (
      a.length === b.length &&
      a.every((value, i) => {
        const other = b[i]
        return value === other || (other !== undefined && this.of.isSame(value, other, exactly))
      })
    )
  }

  override share(values: readonly Value[]): readonly Value[] {
    for (const value of values) this.of.share(value)
    return Object.freeze(values)
  }
}

export class Clearable<Value> extends Kind<Value | null> {
  protected readonly of: Kind<Value, unknown>

  constructor(of: Kind<Value, unknown>) {
    super()
    this.of = of
  }

  override get inFiles(): Kind<Value | null, unknown> {
    return this.of.inFiles
  }

  write(stream: MemoryStream, value: Value | null): void {
    stream.writeBool(value === null)
    if (value !== null) this.of.write(stream, value)
  }

  read(stream: BinaryStreamReader): Value | null | undefined {
    return stream.readBool() ? null : this.of.read(stream)
  }

  override toPlain(value: Value | null): unknown {
    return value === null ? null : this.of.toPlain(value)
  }

  override fromPlain(plain: unknown): Value | null | undefined {
    return plain === null ? null : this.of.fromPlain(plain)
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

class Nullable<Value> extends Clearable<Value> {
  override merged(lower: Value | null | undefined, upper: Value | null): Value | null | undefined {
    return upper === null ? null : super.merged(lower, upper)
  }
}
