/** What the records of the model need to stand in JSON under their published names. */
import { emuPerMillimetre, millimetresPerInch, millimetresPerPoint } from '../base/constants/units'
import { Nested } from '../base/records/composed-kinds'
import { entriesByPlace } from '../base/records/form'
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

/** The text; undefined for anything else. */
export function textOf(plain: unknown): string | undefined {
  return typeof plain === 'string' ? plain : undefined
}

export function listOf(plain: unknown): readonly unknown[] {
  return Array.isArray(plain) ? plain : []
}

// Records

type HeldIn<R extends Rows, F extends keyof R> = NonNullable<R[F]['value']>
type Simple = string | number | boolean | null | Uint8Array
/** Objects of the model have no JSON of their own. */
type HoldsObjects<Value> = Value extends Simple | readonly Simple[] ? never : true

/**
 * Where a field stands: its name, its form there, or both. With a dot in the name it stands in an object of its own. False: JSON
 * does not have it.
 */
type JsonPlace<Value> =
  | false
  | Kind<Value, unknown>
  | readonly [string, Kind<Value, unknown>]
  | ([HoldsObjects<Value>] extends [never] ? string : never)

/** Fields with a capital have another name in JSON, and objects a form: neither can be forgotten. */
type MustStand<R extends Rows, F extends keyof R> =
  F extends Capitalize<F & string> ? F : [HoldsObjects<HeldIn<R, F>>] extends [never] ? never : F

export type JsonNames<R extends Rows> = { readonly [F in keyof R]?: JsonPlace<HeldIn<R, F>> } & {
  readonly [F in keyof R as MustStand<R, F>]: JsonPlace<HeldIn<R, F>>
}

/**
 * The form of a record. What the table names comes first, in its order; other fields stand under their own names. `type` is what
 * the object says that it is.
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
  readonly place: string
  readonly name: string
  /** Its name in the object that stands under `name`. */
  readonly inner: string | undefined
  readonly kind: Kind<unknown, unknown>
}

function entriesOf(type: { readonly fields: readonly Field[] }, names: object): readonly JsonEntry[] {
  const byName = new Map(type.fields.map(field => [field.name, field]))
  const order = [...new Set([...Object.keys(names), ...byName.keys()])]
  const entries = order.flatMap((fieldName): JsonEntry | readonly [] => {
    const field = byName.get(fieldName)
    const given: unknown = Reflect.get(names, fieldName) ?? fieldName
    if (!field || given === false) return []
    const [place, kind]: readonly unknown[] = Array.isArray(given)
      ? given
      : given instanceof Kind
        ? [fieldName, given]
        : [given, field.kind]
    const [name = '', inner] = String(place).split('.')
    return { field, place: String(place), name, inner, kind: kind instanceof Kind ? kind : field.kind }
  })
  entriesByPlace(entries)
  return entries
}

export class JsonObject<Record extends FieldRecord> extends Nested<Record> {
  /** The names under which something can stand. */
  readonly places: readonly string[]
  private readonly entries: readonly JsonEntry[]
  private readonly kindName: string | undefined

  constructor(type: new () => Record, entries: readonly JsonEntry[], kindName: string | undefined) {
    super(() => type)
    this.entries = entries
    this.places = entries.map(({ place }) => place)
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

  /** Null clears a field that can be cleared. Elsewhere it means as little as a missing value. */
  override fromPlain(plain: unknown): Record | undefined {
    if (!isObject(plain)) return undefined
    const record = new (this.type())()
    for (const { field, name, inner, kind } of this.entries) {
      const outer = plain[name]
      const given = inner === undefined ? outer : isObject(outer) ? outer[inner] : undefined
      if (given === undefined) continue
      const value = (given === null ? field.kind : kind).fromPlain(given)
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

/** Values that only JSON has in this form. */
export function jsonValue<Value>(
  toPlain: (value: Value) => unknown,
  fromPlain: (plain: unknown) => Value | undefined,
): Kind<Value> {
  return new JsonValue(toPlain, fromPlain)
}

/** So deep may a record stand in another of its kind. Texts from outside can go on until the stack ends. */
const deepest = 20

/** For a form that holds itself again. */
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

/** Whole numbers in the place of value × factor. */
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

// Of lengths in mm
export const emu = inUnits(emuPerMillimetre)
export const twips = inUnits(1440 / millimetresPerInch)
export const points = inUnits(pointsPerMillimetre)
export const halfPoints = inUnits(2 * pointsPerMillimetre)
export const eighthsOfPoint = inUnits(8 * pointsPerMillimetre)
/** The model has points. Text that was made to fit its shape has sizes between them. */
export const fontSize: Kind<number> = jsonValue<number>(
  size => (Number.isFinite(size) ? Math.round(size * 200) / 100 : undefined),
  plain => (typeof plain === 'number' && Number.isFinite(plain) ? plain / 2 : undefined),
)

/** The name of a guide or a number as text; JSON has numbers for the latter, and both are read. */
export const textOrNumber: Kind<string> = jsonValue<string>(
  text => (text !== '' && String(Number(text)) === text ? Number(text) : text),
  plain => (typeof plain === 'number' && Number.isFinite(plain) ? String(plain) : textOf(plain)),
)

/** Like `enumeration`, with null for values that have no name. */
export function namedOrNull<Value extends number>(names: Readonly<Record<string, Value>>): Kind<Value> {
  const kind = enumeration(names)
  return jsonValue(
    value => kind.toPlain(value) ?? null,
    plain => kind.fromPlain(plain),
  )
}

/** Like `enumeration`, but numbers without a name stand as they are. */
export function namedOrSame(names: Readonly<Record<string, number>>): Kind<number> {
  const kind = enumeration(names)
  return jsonValue(
    value => kind.toPlain(value) ?? value,
    plain => kind.fromPlain(plain) ?? int32.fromPlain(plain),
  )
}

/** Like `enumeration`, and any other text stands for `other`. */
export function namedOr<Value extends number>(names: Readonly<Record<string, Value>>, other: Value): Kind<Value> {
  const kind = enumeration(names)
  return jsonValue(
    value => kind.toPlain(value),
    plain => kind.fromPlain(plain) ?? (typeof plain === 'string' ? other : undefined),
  )
}

/** One of several records, by what it says under `key`. Those that are not named are left out. */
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
    plain => (isObject(plain) ? byName.get(textOf(plain[key]) ?? '')?.[1].fromPlain(plain) : undefined),
  )
}
