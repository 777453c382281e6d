import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import {
  Kind,
  list,
  nested,
  record,
  type Field,
  type FieldRecord,
  type Fields,
  type RecordClass,
  type Rows,
} from '../../base/records/records'

/** One of several types of record that a field can contain. `type` tells which one it is. */
export interface Variant extends FieldRecord {
  readonly type: number
}

interface VariantClass<Code extends number, R extends Rows> {
  new (given?: Partial<Fields<R>>): FieldRecord & Fields<R> & { readonly type: Code }
  readonly rows: R
  readonly fields: readonly Field[]
}

/** Creates the base class of a variant with the given type code and fields. */
export function variant<const Code extends number, const R extends Rows>(type: Code, rows: R): VariantClass<Code, R>
export function variant(type: number, rows: Rows): RecordClass<Rows> {
  return class extends record(rows, 'flags') {
    get type(): number {
      return type
    }
  }
}

/**
 * A field that contains one of several types of record, stored after its type code. The types are registered
 * separately, so that the record with the field doesn't depend on them.
 */
export class OneOf<Held extends Variant> extends Kind<Held, Readonly<Held> | undefined> {
  private readonly classes = new Map<number, new () => Held>()
  private readonly bodies = new Map<number, Kind<Held, unknown>>()
  private readonly commonOf: (a: Held, b: Held) => Held | undefined

  /**
   * `commonOf` returns what two different records of the same type have in common. By default, these are their equal
   * fields.
   */
  constructor(commonOf: (a: Held, b: Held) => Held | undefined = equalFields) {
    super()
    this.commonOf = commonOf
  }

  register(...classes: readonly (new () => Held)[]): void {
    for (const type of classes) {
      // The type code is read from the prototype, because creating an instance of each class would delay every start.
      const { type: code }: Held = type.prototype
      this.classes.set(code, type)
      this.bodies.set(code, nested(type))
    }
  }

  /** Creates an empty record of a type. Returns undefined if the type is unknown. */
  create(code: number): Held | undefined {
    const type = this.classes.get(code)
    return type && new type()
  }

  write(stream: MemoryStream, value: Held): void {
    stream.writeInt32(value.type)
    value.write(stream)
  }

  /**
   * Reads the type code and the record. For an unknown type, the rest of the surrounding record is skipped, because the
   * length isn't stored.
   */
  read(stream: BinaryStreamReader): Held | undefined {
    const body = this.bodies.get(stream.readInt32())
    if (body === undefined) stream.skip(Infinity)
    return body?.read(stream)
  }

  override toPlain(value: Held): unknown {
    return { type: value.type, ...value.toObject() }
  }

  override fromPlain(plain: unknown): Held | undefined {
    if (typeof plain !== 'object' || plain === null || !('type' in plain)) return undefined
    return typeof plain.type === 'number' ? this.bodies.get(plain.type)?.fromPlain(plain) : undefined
  }

  override isSame(a: Held, b: Held, exactly?: boolean): boolean {
    return a.type === b.type && a.isEqual(b, exactly)
  }

  override common(a: Held | undefined, b: Held | undefined): Held | undefined {
    return a && b && a.type === b.type ? this.commonOf(a, b)?.share() : undefined
  }

  override share(value: Held): Held {
    return value.share()
  }
}

/** Returns a copy of `a` that has only the fields with equal values in `b`. */
export function equalFields<Held extends FieldRecord>(a: Held, b: Held): Held {
  return a.copy().intersect(b)
}

/**
 * A nested record that merging replaces as a whole. Two different ones can have something in common, which `commonOf`
 * returns.
 */
export function comparable<Held extends FieldRecord>(
  type: new () => Held,
  commonOf: (a: Held, b: Held) => Held | undefined = equalFields,
): Kind<Held, Readonly<Held> | undefined> {
  const kind = nested(type)
  kind.common = (a, b) => a && b && commonOf(a, b)?.share()
  return kind
}

/**
 * A `comparable` record that merging combines field by field if both sides have one. Unlike a `part`, it can be
 * undefined.
 */
export function layered<Held extends FieldRecord>(
  type: new () => Held,
  commonOf?: (a: Held, b: Held) => Held | undefined,
): Kind<Held, Readonly<Held> | undefined> {
  const kind = comparable(type, commonOf)
  kind.merged = (lower, upper) => (lower ? lower.copy().merge(upper).share() : upper)
  return kind
}

/** A list that is never empty. Setting an empty list leaves the field unset. */
export function filledList<Value>(of: Kind<Value, unknown>): Kind<readonly Value[]> {
  const kind = list(of)
  const share = kind.share.bind(kind)
  return Object.assign(kind, {
    isFilledList: true,
    share: (values: readonly Value[]) => (values.length === 0 ? undefined : share(values)),
  })
}

/** Writes an optional value in the history form: a flag, then the value if it exists. */
export function writeOptional<Value>(stream: MemoryStream, kind: Kind<Value, unknown>, value: Value | undefined): void {
  stream.writeBool(value !== undefined)
  if (value !== undefined) kind.write(stream, value)
}

export function readOptional<Value>(stream: BinaryStreamReader, kind: Kind<Value, unknown>): Value | undefined {
  return stream.readBool() ? kind.read(stream) : undefined
}

/**
 * Writes fields in the history form. Fields of the kind `filledList` have no flag in front. If such a list is missing,
 * a count of 0 is written.
 */
export function writeWithLists(stream: MemoryStream, target: FieldRecord, fields: readonly Field[]): void {
  for (const { kind, get } of fields) {
    if ('isFilledList' in kind) kind.write(stream, get(target) ?? [])
    else writeOptional(stream, kind, get(target))
  }
}

export function readWithLists(stream: BinaryStreamReader, target: FieldRecord, fields: readonly Field[]): void {
  for (const { kind, set } of fields) {
    set(target, 'isFilledList' in kind ? kind.read(stream) : readOptional(stream, kind))
  }
}
