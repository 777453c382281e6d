/** Building blocks for the JSON formats of the model's records. */
import { emuPerMillimetre, millimetresPerInch, millimetresPerPoint } from '../base/constants/units'
import { Nested } from '../base/records/composed-kinds'
import { entriesByKey } from '../base/records/form'
import {
  enumeration,
  int32,
  Kind,
  type Field,
  type FieldRecord,
  type PlainObject,
  type RecordType,
  type Rows,
} from '../base/records/records'
import type { Variant } from '../drawing/format/field-kinds'

export function isObject(plain: unknown): plain is Readonly<PlainObject> {
  return typeof plain === 'object' && plain !== null
}

/** Returns the value if it is a string, or undefined for anything else. */
export function asText(plain: unknown): string | undefined {
  return typeof plain === 'string' ? plain : undefined
}

export function asList(plain: unknown): readonly unknown[] {
  return Array.isArray(plain) ? plain : []
}

// Records

type HeldIn<R extends Rows, F extends keyof R> = NonNullable<R[F]['value']>
type Simple = string | number | boolean | null | Uint8Array
/**
 * Resolves to `never` for simple values. Other values contain objects of the model, which have no default JSON format.
 */
type HoldsObjects<Value> = Value extends Simple | readonly Simple[] ? never : true

/**
 * How a field is written in JSON: its name, its format or both, or false if it is left out. A dot in the name puts the
 * field into a nested object, such as "start.w".
 */
type JsonPlace<Value> =
  | false
  | Kind<Value, unknown>
  | readonly [string, Kind<Value, unknown>]
  | ([HoldsObjects<Value>] extends [never] ? string : never)

/**
 * Fields that must have an entry in `JsonNames`: those that begin with a capital letter, which have a different name in
 * JSON, and those that contain objects, which need a format.
 */
type NeedsEntry<R extends Rows, F extends keyof R> =
  F extends Capitalize<F & string> ? F : [HoldsObjects<HeldIn<R, F>>] extends [never] ? never : F

export type JsonNames<R extends Rows> = { readonly [F in keyof R]?: JsonPlace<HeldIn<R, F>> } & {
  readonly [F in keyof R as NeedsEntry<R, F>]: JsonPlace<HeldIn<R, F>>
}

/**
 * Creates the JSON format of a record type. The fields in `names` are written first, in that order. Other fields are
 * written under their own names. `type` is the value of the member "type".
 */
export function jsonObject<Record extends FieldRecord, R extends Rows>(
  recordType: RecordType<Record, R>,
  names: JsonNames<R>,
  type?: string,
): JsonObject<Record> {
  return new JsonObject(recordType, entriesOf(recordType, names), type)
}

interface JsonEntry {
  readonly field: Field
  /** Path under which the field is written, such as "ind" or "start.w". */
  readonly key: string
  readonly name: string
  /** Name in the nested object `name`, or undefined if the field isn't nested. */
  readonly inner: string | undefined
  readonly kind: Kind<unknown, unknown>
}

function entriesOf(type: { readonly fields: readonly Field[] }, names: object): readonly JsonEntry[] {
  const byName = new Map(type.fields.map(field => [field.name, field]))
  const order = [...new Set([...Object.keys(names), ...byName.keys()])]
  const entries = order.flatMap((fieldName): JsonEntry | readonly [] => {
    const field = byName.get(fieldName)
    const description: unknown = Reflect.get(names, fieldName) ?? fieldName
    if (!field || description === false) return []
    const [path, kind]: readonly unknown[] = Array.isArray(description)
      ? description
      : description instanceof Kind
        ? [fieldName, description]
        : [description, field.kind]
    const [name = '', inner] = String(path).split('.')
    return { field, key: String(path), name, inner, kind: kind instanceof Kind ? kind : field.kind }
  })
  entriesByKey(entries)
  return entries
}

export class JsonObject<Record extends FieldRecord> extends Nested<Record> {
  private readonly entries: readonly JsonEntry[]
  private readonly kindName: string | undefined

  constructor(type: new () => Record, entries: readonly JsonEntry[], kindName: string | undefined) {
    super(() => type)
    this.entries = entries
    this.kindName = kindName
  }

  override toPlain(record: Record): PlainObject {
    const object: PlainObject = {}
    for (const { field, name, inner, kind } of this.entries) {
      const value = field.get(record)
      if (value === undefined) continue
      const plain = value === null ? null : kind.toPlain(value)
      if (plain === undefined) continue
      if (inner === undefined) {
        object[name] = plain
        continue
      }
      const outer = object[name]
      object[name] = isObject(outer) ? { ...outer, [inner]: plain } : { [inner]: plain }
    }
    if (this.kindName !== undefined) object.type = this.kindName
    return object
  }

  /** Reads a record. Null clears a field that can be cleared, and is ignored for all others. */
  override fromPlain(plain: unknown): Record | undefined {
    if (!isObject(plain)) return undefined
    const record = new (this.type())()
    for (const { field, name, inner, kind } of this.entries) {
      const outer = plain[name]
      const plainValue = inner === undefined ? outer : isObject(outer) ? outer[inner] : undefined
      if (plainValue === undefined) continue
      const value = (plainValue === null ? field.kind : kind).fromPlain(plainValue)
      if (value !== undefined) field.set(record, value)
    }
    return record
  }
}

// Values

class JsonValue<Value> extends Kind<Value> {
  override readonly toPlain: (value: Value) => unknown
  override readonly fromPlain: (plain: unknown) => Value | undefined

  constructor(toPlain: (value: Value) => unknown, fromPlain: (plain: unknown) => Value | undefined) {
    super()
    this.toPlain = toPlain
    this.fromPlain = fromPlain
  }

  write(): never {
    throw new Error('This form is that of JSON alone')
  }

  read(): never {
    return this.write()
  }
}

/** Creates a format for values that are only converted to and from JSON. */
export function jsonValue<Value>(
  toPlain: (value: Value) => unknown,
  fromPlain: (plain: unknown) => Value | undefined,
): Kind<Value> {
  return new JsonValue(toPlain, fromPlain)
}

/** Largest depth to which a record can contain others of its kind. Deeper JSON could overflow the stack. */
const deepest = 20

/** Creates a format that can contain itself. `form` returns it, and is only called when a value is converted. */
export function deferred<Value>(form: () => Kind<Value, unknown>): Kind<Value> {
  let depth = 0
  return jsonValue(
    value => form().toPlain(value),
    plain => {
      if (depth >= deepest) return undefined
      depth++
      try {
        return form().fromPlain(plain)
      } finally {
        depth--
      }
    },
  )
}

/** Creates a format for numbers that are multiplied by `factor` and written as integers. */
export function inUnits(factor: number): Kind<number> {
  return jsonValue<number>(
    value => (Number.isFinite(value) ? Math.round(value * factor) : undefined),
    plain => {
      const whole = int32.fromPlain(plain)
      return whole === undefined ? undefined : whole / factor
    },
  )
}

const pointsPerMillimetre = 1 / millimetresPerPoint

/** A length in mm, written in EMU. */
export const emu = inUnits(emuPerMillimetre)
/** A length in mm, written in twips. */
export const twips = inUnits(1440 / millimetresPerInch)
/** A length in mm, written in points. */
export const points = inUnits(pointsPerMillimetre)
/** A length in mm, written in half-points. */
export const halfPoints = inUnits(2 * pointsPerMillimetre)
/** A length in mm, written in eighths of a point. */
export const eighthsOfPoint = inUnits(8 * pointsPerMillimetre)
/** A font size in points, written in half-points. It can be fractional if text was fitted to its shape. */
export const fontSize: Kind<number> = jsonValue<number>(
  size => (Number.isFinite(size) ? Math.round(size * 200) / 100 : undefined),
  plain => (typeof plain === 'number' && Number.isFinite(plain) ? plain / 2 : undefined),
)

/**
 * The name of a guide, or a number that the model stores as text. Numbers are written as such, and both forms are read.
 */
export const textOrNumber: Kind<string> = jsonValue<string>(
  text => (text !== '' && String(Number(text)) === text ? Number(text) : text),
  plain => (typeof plain === 'number' && Number.isFinite(plain) ? String(plain) : asText(plain)),
)

/** Like `enumeration`, but writes null for values without a name. */
export function namedOrNull<Value extends number>(names: Readonly<Record<string, Value>>): Kind<Value> {
  const kind = enumeration(names)
  return jsonValue(
    value => kind.toPlain(value) ?? null,
    plain => kind.fromPlain(plain),
  )
}

/** Like `enumeration`, but writes values without a name as numbers. */
export function namedOrSame(names: Readonly<Record<string, number>>): Kind<number> {
  const kind = enumeration(names)
  return jsonValue(
    value => kind.toPlain(value) ?? value,
    plain => kind.fromPlain(plain) ?? int32.fromPlain(plain),
  )
}

/** Like `enumeration`, but reads unknown names as `other`. */
export function namedOr<Value extends number>(names: Readonly<Record<string, Value>>, other: Value): Kind<Value> {
  const kind = enumeration(names)
  return jsonValue(
    value => kind.toPlain(value),
    plain => kind.fromPlain(plain) ?? (typeof plain === 'string' ? other : undefined),
  )
}

/**
 * Creates a format for several record types, which the member `key` distinguishes in JSON. Types that aren't in `forms`
 * are left out.
 */
export function oneOf<Held extends Variant>(
  forms: Readonly<Record<string, readonly [type: Held['type'], form: Kind<Held, unknown>]>>,
  key = 'type',
): Kind<Held> {
  const byName = new Map(Object.entries(forms))
  const byType = new Map(Object.entries(forms).map(([name, [type, form]]) => [type, { name, form }]))
  return jsonValue<Held>(
    value => {
      const { name, form } = byType.get(value.type) ?? {}
      const plain = form?.toPlain(value)
      return isObject(plain) ? { ...plain, [key]: name } : undefined
    },
    plain => (isObject(plain) ? byName.get(asText(plain[key]) ?? '')?.[1].fromPlain(plain) : undefined),
  )
}
