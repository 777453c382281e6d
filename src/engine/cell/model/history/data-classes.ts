import { Kind, type Field, type FieldRecord, type Rows } from '../../../common/base/records/records'

/**
 * Class of objects that can be part of a change. Other users receive the number of the class and a list of numbered
 * properties.
 */
interface DataClass {
  readonly number: number
  /** Properties of the class. The index of a property is its number. */
  readonly properties: readonly DataProperty[]
  /** Creates an object from the values of its properties, in their order. */
  create(values: readonly unknown[]): object
}

interface DataProperty {
  readonly kind: Kind<unknown, unknown>
  /** Whether data without the property are treated as damaged. */
  readonly isRequired: boolean
  get(data: object): unknown
}

/**
 * Property that is only needed for undo on this device. It isn't sent. Other users find or create their own objects
 * from the other properties.
 */
export class KeptHere<Value extends object> extends Kind<Value> {
  write(): void {}
  read(): undefined {}
}

const byNumber = new Map<number, DataClass>()
const byType = new Map<unknown, DataClass>()

/** Returns the registered class of the object, or undefined if it isn't registered. */
export function dataClassOf(data: object): DataClass | undefined {
  return byType.get(data.constructor)
}

/** Returns the class with this number, or undefined if it is unknown. */
export function dataClassByNumber(number: number): DataClass | undefined {
  return byNumber.get(number)
}

/**
 * Registers record types under consecutive numbers from `firstNumber` on. Each part of the program has its own range of
 * numbers:
 * - 1: undo data
 * - 20: cell formats
 * - 40: cells
 * - 60: sheets
 * - 80: sheet elements
 * - 120: rules and protection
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
 * Registers an ordinary class. Used for data with so many objects that records would need too much memory. `required`
 * and `optional` contain its fields, in the order in which the constructor sets them.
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
