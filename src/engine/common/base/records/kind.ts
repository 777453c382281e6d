import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'
import { PropValueType } from './type-length-records'

/**
 * Type of a field. Defines its possible values, and how they are compared, merged, written and read. `FieldValue` is
 * the type of the field when it is read: a value or undefined, but always a record for nested records that are "parts".
 */
export abstract class Kind<Value, FieldValue = Value | undefined> {
  declare readonly value: Value
  declare readonly fieldValue: FieldValue

  /** Default value in a new document, or undefined if the field has none. */
  fallback: Value | undefined = undefined
  /** Whether `isEqual` and `isEmpty` consider the field. It is stored and copied in any case. */
  compared = true
  /** Names of the operations on whole records that skip the field, such as "write". */
  passedOverBy: readonly string[] = []
  /** Whether `childRecords` preserve a record of the field that contains no value of this kind. */
  preserved = false
  /** How the length of the value is stored in a property list. */
  readonly valueType: number = PropValueType.Variable

  abstract write(stream: MemoryStream, value: Value): void

  /**
   * Returns undefined if the bytes contain no value of this kind. `length` is given if the format stores the length of
   * the value.
   */
  abstract read(stream: BinaryStreamReader, length?: number): Value | undefined

  /** The same kind without a length of its own, for formats that already store the length before the value. */
  get withoutLength(): Kind<Value, unknown> {
    return this
  }

  /** The same kind for files, which store neither unset nor cleared fields. */
  get inFiles(): Kind<Value, unknown> {
    return this
  }

  /** Returns the value in its JSON form. XML attributes use it as text. */
  toPlain(value: Value): unknown {
    return value
  }

  /**
   * Converts a value from a script, a JSON file or the text of an XML attribute. Returns undefined if it is not of this
   * kind.
   */
  fromPlain(_plain: unknown): Value | undefined {
    return undefined
  }

  /** Whether two values that are not identical are equal. With `exactly`, fields marked "aside" are compared too. */
  isSame(_a: Value, _b: Value, _exactly?: boolean): boolean {
    return false
  }

  /**
   * Returns the result of merging `upper` over `lower`. Only called if `upper` is an object or null, because other
   * values simply replace the lower one.
   */
  merged(_lower: Value | undefined, upper: Value): Value | undefined {
    return upper
  }

  /**
   * Returns what two different values have in common, or undefined for nothing. Only called for objects. One of them
   * can be unset.
   */
  common(_a: Value | undefined, _b: Value | undefined): Value | undefined {
    return undefined
  }

  /**
   * Makes an object read-only when a record takes it as a value. Returns undefined if the field should be unset
   * instead.
   */
  share(value: Value): Value | undefined {
    return value
  }

  /** Returns the same kind with a default value. */
  default(value: Value): this {
    return this.with({ fallback: value })
  }

  /**
   * The same kind for a field of `childRecords` whose record is preserved if it contains no value of this kind. It is
   * saved again, unless the field has a value by then.
   */
  get orUnread(): this {
    return this.with({ preserved: true })
  }

  /** The same kind for a field that `isEqual` and `isEmpty` ignore. */
  get aside(): this {
    return this.with({ compared: false })
  }

  /**
   * Returns the same kind for a field that the given operations on whole records skip. By default they include every
   * field.
   */
  notFor(...operations: readonly string[]): this {
    return this.with({ passedOverBy: operations })
  }

  private with(
    changes: Partial<Pick<Kind<Value, FieldValue>, 'fallback' | 'compared' | 'passedOverBy' | 'preserved'>>,
  ): this {
    return Object.assign(Object.create(Object.getPrototypeOf(this)), this, changes)
  }
}
