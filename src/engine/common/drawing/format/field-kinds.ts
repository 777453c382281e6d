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

/** A record that is one of several kinds, and says which. */
export interface Variant extends FieldRecord {
  readonly type: number
}

interface VariantClass<Code extends number, R extends Rows> {
  new (given?: Partial<Fields<R>>): FieldRecord & Fields<R> & { readonly type: Code }
  readonly rows: R
  readonly fields: readonly Field[]
}

/** The base class of one kind of record: its code and its fields. */
export function variant<const Code extends number, const R extends Rows>(type: Code, rows: R): VariantClass<Code, R>
export function variant(type: number, rows: Rows): RecordClass<Rows> {
  return class extends record(rows, 'flags') {
    get type(): number {
      return type
    }
  }
}

/**
 * A field that holds one of several kinds of records, stored with the code of its kind in front.
 * The kinds register, so that the record with the field need not know them.
 */
export class OneOf<Held extends Variant> extends Kind<Held, Readonly<Held> | undefined> {
  private readonly classes = new Map<number, new () => Held>()
  private readonly bodies = new Map<number, Kind<Held, unknown>>()
  private readonly commonOf: (a: Held, b: Held) => Held | undefined

  /** `commonOf`: what two different records of the same kind have in common; otherwise their equal fields. */
  constructor(commonOf: (a: Held, b: Held) => Held | undefined = equalFields) {
    super()
    this.commonOf = commonOf
  }

  register(...classes: readonly (new () => Held)[]): void {
    for (const type of classes) {
      // Making one of each would delay every start.
      const { type: code }: Held = type.prototype
      this.classes.set(code, type)
      this.bodies.set(code, nested(type))
    }
  }

  /** An empty record of that kind. */
  create(code: number): Held | undefined {
    const type = this.classes.get(code)
    return type && new type()
  }

  write(stream: MemoryStream, value: Held): void {
    stream.writeInt32(value.type)
    value.write(stream)
  }

  /** Nobody knows how long the body of an unknown kind is: the record that it stands in ends there. */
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

/** What remains of `a` when only the fields stay that are equal in `b`. */
export function equalFields<Held extends FieldRecord>(a: Held, b: Held): Held {
  return a.copy().intersect(b)
}

/** A record that merging replaces whole, while two different ones may have something in common. */
export function comparable<Held extends FieldRecord>(
  type: new () => Held,
  commonOf: (a: Held, b: Held) => Held | undefined = equalFields,
): Kind<Held, Readonly<Held> | undefined> {
  const kind = nested(type)
  kind.common = (a, b) => a && b && commonOf(a, b)?.share()
  return kind
}

/** The same, but merging goes inside too where both sides have one. Unlike a part, it may be missing. */
export function layered<Held extends FieldRecord>(
  type: new () => Held,
  commonOf?: (a: Held, b: Held) => Held | undefined,
): Kind<Held, Readonly<Held> | undefined> {
  const kind = comparable(type, commonOf)
  kind.merged = (lower, upper) => (lower ? lower.copy().merge(upper).share() : upper)
  return kind
}

/** A list that is either unset or has something in it. */
export function filledList<Value>(of: Kind<Value, unknown>): Kind<readonly Value[]> {
  const kind = list(of)
  const share = kind.share.bind(kind)
  return Object.assign(kind, {
    isFilledList: true,
    share: (values: readonly Value[]) => (values.length === 0 ? undefined : share(values)),
  })
}

/** The history form of a field that may be missing. */
export function writeOptional<Value>(stream: MemoryStream, kind: Kind<Value, unknown>, value: Value | undefined): void {
  stream.writeBool(value !== undefined)
  if (value !== undefined) kind.write(stream, value)
}

export function readOptional<Value>(stream: BinaryStreamReader, kind: Kind<Value, unknown>): Value | undefined {
  return stream.readBool() ? kind.read(stream) : undefined
}

/** The history form of records whose filled lists have no flag in front: a count of 0 says that they are missing. */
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
