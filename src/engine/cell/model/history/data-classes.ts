import { Kind, type Field, type FieldRecord, type Rows } from '../../../common/base/records/records'

/** A class of which changes hold objects. Users exchange these by its number, as lists of numbered properties. */
interface DataClass {
  readonly number: number
  /** The number of a property is its place. */
  readonly properties: readonly DataProperty[]
  /** `values` in the order of the properties. */
  create(values: readonly unknown[]): object
}

interface DataProperty {
  readonly kind: Kind<unknown, unknown>
  /** Data without it are damaged. */
  readonly isRequired: boolean
  get(data: object): unknown
}

/** What undo needs of the page's own objects. It is not exchanged: others find or build theirs by the other properties. */
export class KeptHere<Value extends object> extends Kind<Value> {
  write(): void {}
  read(): undefined {}
}

const byNumber = new Map<number, DataClass>()
const byType = new Map<unknown, DataClass>()

/** Undefined for a class that is not registered. */
export function dataClassOf(data: object): DataClass | undefined {
  return byType.get(data.constructor)
}

/** Undefined for a number that is unknown. */
export function dataClassByNumber(number: number): DataClass | undefined {
  return byNumber.get(number)
}

/**
 * Registers record tables; the first gets `firstNumber`, each further one the next. Every subsystem has its block:
 *
 *     1  undo-data       40  cells      80  sheet elements
 *    20  cell formats    60  sheets    120  rules and protection
 */
export function registerDataRecords(
  firstNumber: number,
  ...types: readonly { new (): FieldRecord; readonly fields: readonly Field[] }[]
): void {
  types.forEach((type, i) => {
    const properties = type.fields.map(({ kind, get }) => ({ kind, isRequired: false, get }))
    add(type, {
      number: firstNumber + i,
      properties,
      create(values) {
        const data = new type()
        type.fields.forEach(({ set }, field) => set(data, values[field]))
        return data
      },
    })
  })
}

type FieldKinds<Data> = { readonly [Field in keyof Data]?: Kind<NonNullable<Data[Field]>, unknown> }

/**
 * Registers an ordinary class, for data of which there are too many for record tables. `required` and then `optional` are
 * its fields, in the order in which its constructor sets them.
 */
export function registerDataClass<Data extends object>(
  number: number,
  type: { readonly prototype: Data },
  required: FieldKinds<Data> & Rows,
  optional?: FieldKinds<Data> & Rows,
): void {
  const fields = Object.entries<Rows[string]>({ ...required, ...optional })
  add(type, {
    number,
    properties: fields.map(([name, kind]) => ({
      kind,
      isRequired: name in required,
      get(data: Readonly<Record<string, unknown>>) {
        return data[name]
      },
    })),
    create(values) {
      const data: object = Object.create(type.prototype)
      fields.forEach(([name], i) => Reflect.set(data, name, values[i]))
      return data
    },
  })
}

function add(type: unknown, dataClass: DataClass): void {
  const { number } = dataClass
  if (byNumber.has(number)) throw new Error(`The data class number ${number} is given twice`)
  byNumber.set(number, dataClass)
  byType.set(type, dataClass)
}
