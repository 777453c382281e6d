/** Describes how the fields of records are stored in files: their numbers and the kinds of their values. */
import type { BinaryStreamReader } from '../base/binary-stream-reader'
import type { MemoryStream } from '../base/memory-stream'
import { type Field, type FieldRecord, Kind } from '../base/records/records'

/**
 * Returns the number of each field, together with its kind if `kinds` has one. All other fields are stored in the kind
 * that their record declares.
 */
export function numbered<
  const Numbers extends Readonly<Record<string, number>>,
  const Kinds extends { readonly [Name in keyof Numbers]?: unknown },
>(
  numbers: Numbers,
  kinds: Kinds,
): {
  readonly [Name in keyof Numbers]: Name extends keyof Kinds
    ? readonly [number, NonNullable<Kinds[Name]>]
    : Numbers[Name]
}
export function numbered(
  numbers: Readonly<Record<string, number>>,
  kinds: Readonly<Record<string, unknown>>,
): Readonly<Record<string, unknown>> {
  return Object.fromEntries(
    Object.entries(numbers).map(([name, number]) => [name, name in kinds ? [number, kinds[name]] : number]),
  )
}

/** Returns the number of each field together with `kind`, in which all of them are stored. */
export function allIn<Name extends string, Value>(
  numbers: Readonly<Record<Name, number>>,
  kind: Kind<Value>,
): Readonly<Record<Name, readonly [number, Kind<Value>]>>
export function allIn(numbers: Readonly<Record<string, number>>, kind: unknown): Readonly<Record<string, unknown>> {
  return Object.fromEntries(Object.entries(numbers).map(([name, number]) => [name, [number, kind]]))
}

/**
 * Converts a record to another class. Copies the fields that both classes have, and the data that was preserved without
 * being read.
 */
export function copyFields<Record extends FieldRecord>(
  type: { new (): Record; readonly fields: readonly Field[] },
  source: FieldRecord,
): Record {
  const result = new type()
  for (const { name, set } of type.fields) set(result, Reflect.get(source, name))
  if (source.unread !== undefined) result.unread = source.unread
  return result
}

/** Returns a kind that is only looked up when it is used. A kind can thus contain values of its own kind. */
export function deferred<Value>(kind: () => Kind<Value>): Kind<Value> {
  return new Deferred(kind)
}

class Deferred<Value> extends Kind<Value> {
  private readonly kind: () => Kind<Value>

  constructor(kind: () => Kind<Value>) {
    super()
    this.kind = kind
  }

  write(stream: MemoryStream, value: Value): void {
    this.kind().write(stream, value)
  }

  read(stream: BinaryStreamReader, length?: number): Value | undefined {
    return this.kind().read(stream, length)
  }
}

/** Bytes that are preserved unchanged, or read later. */
class RawBytes extends Kind<Uint8Array> {
  write(stream: MemoryStream, bytes: Uint8Array): void {
    stream.writeBytes(bytes)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): Uint8Array {
    return stream.readBytes(length)
  }
}

export const rawBytes = new RawBytes()
