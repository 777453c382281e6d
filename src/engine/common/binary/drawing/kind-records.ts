import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import type { Form } from '../../base/records/forms'
import { int32, Kind, scaled } from '../../base/records/records'
import { emuPerMillimetre } from '../../base/constants/units'
import type { Variant } from '../../drawing/format/field-kinds'

/** A length in mm, stored in EMU. */
export const emu: Kind<number> = scaled(int32, emuPerMillimetre)
/** A number that is rounded to an integer when it is stored. */
export const whole: Kind<number> = scaled(int32, 1)

/** A value that is one of several types of records, stored as one record with that type. */
export class KindRecord<Held extends Variant> extends Kind<Held> {
  private readonly forms: ReadonlyMap<number, Form<Held>>

  constructor(forms: readonly (readonly [type: number, form: Form<Held>])[]) {
    super()
    this.forms = new Map(forms)
  }

  write(stream: MemoryStream, value: Held): void {
    stream.writeByte(value.type)
    stream.writeLengthPrefixed(undefined, () => this.forms.get(value.type)?.write(stream, value))
  }

  /** Returns undefined if there is no record or its type is unknown. */
  read(stream: BinaryStreamReader): Held | undefined {
    if (stream.bytesLeft === 0) return undefined
    const form = this.forms.get(stream.readByte())
    const length = stream.readUInt32()
    if (form) return form.read(stream, length)
    stream.skip(length)
    return undefined
  }
}

/** Returns the form of a value inside an additional record. `type` is written, but not checked on reading. */
export function inRecord<Value>(type: number, kind: Kind<Value, unknown>): Kind<Value> {
  return new InRecord(type, kind)
}

class InRecord<Value> extends Kind<Value> {
  private readonly type: number
  private readonly kind: Kind<Value, unknown>

  constructor(type: number, kind: Kind<Value, unknown>) {
    super()
    this.type = type
    this.kind = kind.withoutLength
  }

  write(stream: MemoryStream, value: Value): void {
    stream.writeByte(this.type)
    stream.writeLengthPrefixed(undefined, () => this.kind.write(stream, value))
  }

  read(stream: BinaryStreamReader): Value | undefined {
    if (stream.bytesLeft === 0) return undefined
    stream.skip(1)
    const length = stream.readUInt32()
    return stream.readWithin(length, () => this.kind.read(stream, stream.bytesLeft))
  }
}

/** Returns the form of a record with a single attribute, which has the number 0. */
export function oneAttribute<Value>(kind: Kind<Value, unknown>): Kind<Value> {
  return new OneAttribute(kind)
}

const blockStart = 0xfa
const blockEnd = 0xfb

class OneAttribute<Value> extends Kind<Value> {
  private readonly kind: Kind<Value, unknown>

  constructor(kind: Kind<Value, unknown>) {
    super()
    this.kind = kind
  }

  write(stream: MemoryStream, value: Value): void {
    stream.writeByte(blockStart)
    stream.writeByte(0)
    this.kind.write(stream, value)
    stream.writeByte(blockEnd)
  }

  read(stream: BinaryStreamReader): Value | undefined {
    stream.skip(1)
    return stream.readByte() === 0 ? this.kind.read(stream) : undefined
  }
}
