import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import { PropValueType } from './type-length-records'

/**
 * What a field may hold, and how such values compare, merge, are written and read.
 * `Held` is what reading the field gives: a value or undefined, for parts always a record.
 */
export abstract class Kind<Value, Held = Value | undefined> {
  declare readonly value: Value
  declare readonly held: Held

  /** The default of the document, undefined when the field has none. */
  fallback: Value | undefined = undefined
  /** False for fields that are stored and copied but do not count in `isEqual` and `isEmpty`. */
  compared = true
  /** Operations on whole records that pass over the field, by the names that the record gives them. */
  passedOverBy: readonly string[] = []
  /** How the value stands in a property list. */
  readonly valueType: number = PropValueType.Variable

  abstract write(stream: MemoryStream, value: Value): void

  /** Undefined when the bytes hold no value of this kind. `length` is given where the form says how long the value is. */
  abstract read(stream: BinaryStreamReader, length?: number): Value | undefined

  /** The same values for places where their length stands in front of them anyway. */
  get withoutLength(): Kind<Value, unknown> {
    return this
  }

  /** The same values for files, where a field that is unset or cleared does not stand. */
  get inFiles(): Kind<Value, unknown> {
    return this
  }

  /** The value as JSON has it; XML attributes take its text. */
  toPlain(value: Value): unknown {
    return value
  }

  /** The value that a script, a JSON file or the text of an XML attribute gives; undefined when it is none of this kind. */
  fromPlain(_plain: unknown): Value | undefined {
    return undefined
  }

  /** Only asked for values that are not identical. `exactly`: fields aside count too. */
  isSame(_a: Value, _b: Value, _exactly?: boolean): boolean {
    return false
  }

  /** What `upper` leaves of the value below it. Only asked when `upper` is an object or null: others replace it. */
  merged(_lower: Value | undefined, upper: Value): Value | undefined {
    return upper
  }

  /** What two values that are not the same have in common. Only asked for objects; one side may be unset. */
  common(_a: Value | undefined, _b: Value | undefined): Value | undefined {
    return undefined
  }

  /** Runs when a record takes an object: from then on nobody changes it. Undefined leaves the field unset. */
  share(value: Value): Value | undefined {
    return value
  }

  default(value: Value): this {
    return this.with({ fallback: value })
  }

  get aside(): this {
    return this.with({ compared: false })
  }

  /** Operations on whole records take every field, also one that is added later, unless it says otherwise here. */
  notFor(...operations: readonly string[]): this {
    return this.with({ passedOverBy: operations })
  }

  private with(changes: Partial<Pick<Kind<Value, Held>, 'fallback' | 'compared' | 'passedOverBy'>>): this {
    return Object.assign(Object.create(Object.getPrototypeOf(this)), this, changes)
  }
}
