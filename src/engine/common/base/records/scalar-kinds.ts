/*
 * Converts single values between the model, the bytes of a stream and plain values. A `Scalar`
 * gets its conversions from the constructor, while `scaled` and `enumeration` wrap another kind
 * and leave the bytes to it. In all of them `fromPlain` returns undefined for unusable input
 * instead of throwing. A fixed `valueType` is also the stored size in bytes, which list readers
 * compare with the actual length, so it must match what `write` produces.
 */
import type { BinaryStreamReader } from '../binary-stream-reader'
import { lazy } from '../lazy'
import type { MemoryStream } from '../memory-stream'
import { Kind } from './kind'
import { PropValueType } from './type-length-records'

class Scalar<Value> extends Kind<Value> {
  override readonly valueType: number
  readonly write: (stream: MemoryStream, value: Value) => void
  readonly read: (stream: BinaryStreamReader, length?: number) => Value | undefined
  override readonly fromPlain: (plain: unknown) => Value | undefined

  constructor(
    valueType: number,
    write: (stream: MemoryStream, value: Value) => void,
    read: (stream: BinaryStreamReader, length?: number) => Value | undefined,
    fromPlain: (plain: unknown) => Value | undefined,
  ) {
    super()
    this.valueType = valueType
    this.write = write
    this.read = read
    this.fromPlain = fromPlain
  }
}

const { Byte, Long, Double, Variable } = PropValueType

/**
 * The lookup runs only when a value is parsed, so `truthTexts` can be declared further down. Texts
 * must match exactly: 'on' gives true, but 'TRUE' and the number 1 give undefined.
 */
export const bool = new Scalar<boolean>(
  Byte,
  (stream, value) => stream.writeBool(value),
  stream => stream.readBool(),
  plain => (typeof plain === 'boolean' ? plain : truthTexts.get(plain)),
)

const truthTexts: ReadonlyMap<unknown, boolean> = new Map([
  ['1', true],
  ['true', true],
  ['on', true],
  ['0', false],
  ['false', false],
  ['off', false],
])

export const byte = new Scalar<number>(
  Byte,
  (stream, value) => stream.writeByte(value),
  stream => stream.readByte(),
  wholeNumber(0, 0xff),
)

export const sbyte = new Scalar<number>(
  Byte,
  (stream, value) => stream.writeSignedByte(value),
  stream => stream.readSignedByte(),
  wholeNumber(-0x80, 0x7f),
)

export const int32 = new Scalar<number>(
  Long,
  (stream, value) => stream.writeInt32(value),
  stream => stream.readInt32(),
  wholeNumber(-0x80000000, 0x7fffffff),
)

/**
 * Has the size of `int32`, but is read without a sign and has another range for plain values:
 * 4294967295 is accepted here and gives undefined there.
 */
export const uint32 = new Scalar<number>(
  Long,
  (stream, value) => stream.writeInt32(value),
  stream => stream.readUInt32(),
  wholeNumber(0, 0xffffffff),
)

/**
 * NaN and infinities in the data are read as undefined. Plain values can also be numeric texts,
 * such as '0.5'.
 */
export const double = new Scalar<number>(
  Double,
  (stream, value) => stream.writeDouble(value),
  stream => finiteNumber(stream.readDouble()),
  finiteNumber,
)

export const real64 = double

class Text extends Scalar<string> {
  /**
   * Records and properties already store a length in front of the body, so the text inside must
   * not bring its own.
   */
  override get withoutLength(): Kind<string> {
    return bareText
  }
}

const asText = (plain: unknown): string | undefined => (typeof plain === 'string' ? plain : undefined)

/**
 * The bytes don't tell where the text ends. Without a given length, reading takes the rest of the
 * stream.
 */
const bareText = new Scalar<string>(
  Variable,
  (stream, value) => stream.writeStringBytes(value),
  (stream, length = stream.bytesLeft) => stream.readStringBytes(length),
  asText,
)

export const string = new Text(
  Variable,
  (stream, value) => stream.writeString(value),
  stream => stream.readString(),
  asText,
)

/** A number that is stored as a whole number after multiplication by `factor`. */
export function scaled(kind: Kind<number>, factor: number): Kind<number> {
  return new Scaled(kind, factor)
}

class Scaled extends Kind<number> {
  override readonly valueType: number
  private readonly kind: Kind<number>
  private readonly factor: number

  constructor(kind: Kind<number>, factor: number) {
    super()
    this.valueType = kind.valueType
    this.kind = kind
    this.factor = factor
  }

  /**
   * With a factor of 100, 1.25 is stored as 125. Finer differences are lost: 1.254 becomes 125
   * too.
   */
  write(stream: MemoryStream, value: number): void {
    this.kind.write(stream, Math.round(value * this.factor))
  }

  read(stream: BinaryStreamReader): number | undefined {
    return this.unscaled(this.kind.read(stream))
  }

  override toPlain(value: number): number {
    return Math.round(value * this.factor)
  }

  /**
   * Expects the multiplied number that `toPlain` returns. Fractions aren't rounded yet: with a
   * factor of 100, '12.5' gives 0.125, which `write` then rounds to 13.
   */
  override fromPlain(plain: unknown): number | undefined {
    return this.unscaled(finiteNumber(plain))
  }

  private unscaled(stored: number | undefined): number | undefined {
    return stored === undefined ? undefined : stored / this.factor
  }
}

/**
 * One of the values in a constants object. Unknown values are read as unset. The names are used in XML and JSON. A
 * format with other names needs its own constants object, as in `enumeration({ start: Jc.Left })`.
 */
export function enumeration<Value extends number>(
  values: Readonly<Record<string, Value>>,
  stored: Kind<number> = byte,
): Kind<Value> {
  return new Enumeration(values, stored)
}

class Enumeration<Value extends number> extends Kind<Value> {
  override readonly valueType: number
  private readonly stored: Kind<number>
  private readonly constants: () => Constants<Value>

  constructor(values: Readonly<Record<string, Value>>, stored: Kind<number>) {
    super()
    this.valueType = stored.valueType
    this.stored = stored
    this.constants = lazy(() => new Constants(values))
  }

  write(stream: MemoryStream, value: Value): void {
    this.stored.write(stream, value)
  }

  read(stream: BinaryStreamReader): Value | undefined {
    return this.constants().values.get(this.stored.read(stream))
  }

  override toPlain(value: Value): string | undefined {
    return this.constants().names.get(value)
  }

  /**
   * Accepts a name or the number itself, but not the number as text: with `{ left: 1 }`, 'left'
   * and 1 give 1, while '1' gives undefined.
   */
  override fromPlain(plain: unknown): Value | undefined {
    return this.constants().values.get(plain)
  }
}

/**
 * Names and values of an enumeration. Created on first use, because a document doesn't need most of a page's
 * enumerations.
 */
class Constants<Value extends number> {
  readonly names = new Map<Value, string>()
  /** The values by number and by name. */
  readonly values = new Map<unknown, Value>()

  constructor(values: Readonly<Record<string, Value>>) {
    for (const [name, value] of Object.entries(values)) {
      // If several names share a value, the first is used for output, but all are understood as
      // input.
      if (!this.names.has(value)) this.names.set(value, name)
      this.values.set(name, value).set(value, value)
    }
  }
}

function finiteNumber(plain: unknown): number | undefined {
  // `Number` would convert an empty text to 0.
  const value = typeof plain === 'string' && plain.trim() !== '' ? Number(plain) : plain
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined
}

/** Returns a parser that rounds fractions and returns undefined for numbers outside the range. */
function wholeNumber(least: number, most: number): (plain: unknown) => number | undefined {
  return plain => {
    // NaN stands for unusable input and fails both comparisons below. The range applies after
    // rounding: for `byte`, 255.4 is accepted as 255, but 255.5 becomes 256 and is rejected.
    const value = Math.round(finiteNumber(plain) ?? NaN)
    return value >= least && value <= most ? value : undefined
  }
}
