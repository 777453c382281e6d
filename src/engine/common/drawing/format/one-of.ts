import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { Kind, nested, type FieldRecord } from '../../base/records/records'

/** A record that is one of several kinds, and says which. */
export interface Variant extends FieldRecord {
  readonly type: number
}

/**
 * A field that holds one of several classes of records, stored with the code of its kind in front.
 * The classes register, so that the record with the field need not know them.
 */
export class OneOf<Held extends Variant> extends Kind<Held, Readonly<Held> | undefined> {
  private readonly classes = new Map<number, new () => Held>()
  private readonly bodies = new Map<number, Kind<Held, unknown>>()
  private readonly commonOf: (a: Held, b: Held) => Held | undefined

  /** `commonOf`: what two different records of the same kind have in common; otherwise their equal fields. */
  constructor(commonOf: (a: Held, b: Held) => Held | undefined = (a, b) => a.copy().intersect(b)) {
    super()
    this.commonOf = commonOf
  }

  register(...classes: readonly (new () => Held)[]): void {
    for (const type of classes) {
      const code = new type().type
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
    if (body !== undefined) return body.read(stream)
    stream.skip(Infinity)
    return undefined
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
  override common(a: Held, b: Held): Held | undefined {
    return a.type === b.type ? this.commonOf(a, b)?.share() : undefined
  }
  override share(value: Held): Held {
    return value.share()
  }
}

/** A record that merging replaces whole, while of two different ones something common may be left. */
export function comparable<Held extends FieldRecord>(
  type: new () => Held,
  commonOf: (a: Held, b: Held) => Held | undefined = (a, b) => a.copy().intersect(b),
): Kind<Held, Readonly<Held> | undefined> {
  const kind = nested(type)
  kind.common = (a, b) => commonOf(a, b)?.share()
  return kind
}

/** The history form of a field that may be missing, for records that write some of their fields otherwise. */
export function writeOptional<Value>(stream: MemoryStream, kind: Kind<Value, unknown>, value: Value | undefined): void {
  stream.writeBool(value !== undefined)
  if (value !== undefined) kind.write(stream, value)
}
export function readOptional<Value>(stream: BinaryStreamReader, kind: Kind<Value, unknown>): Value | undefined {
  return stream.readBool() ? kind.read(stream) : undefined
}
