import type { FieldRecord } from '../../../common/base/records/records'
import { SerialDate } from '../../format/numbers/serial-date'
import type { FileLists } from '../xml/pivot-xml-reader'
import { KeptHere } from '../../model/history/data-classes'

/** Kind of field for immutable values that aren't sent to other users, who receive the XML of the record instead. */
export class HeldValue<Value extends object> extends KeptHere<Value> {
  private readonly areSame: (a: Value, b: Value) => boolean

  constructor(areSame: (a: Value, b: Value) => boolean = () => false) {
    super()
    this.areSame = areSame
  }

  override isSame(a: Value, b: Value): boolean {
    return this.areSame(a, b)
  }
}

/** Attributes and children of an XML element for which its record has no fields. They are written back unchanged. */
export interface KeptMarkup {
  readonly attributes: ReadonlyMap<string, string>
  /** Markup by the position among the known children of the element: see `ElementForm`. */
  readonly children: readonly (string | undefined)[]
}

const textOf = ({ attributes, children }: KeptMarkup): string => JSON.stringify([[...attributes], children])

export const keptMarkup = new HeldValue<KeptMarkup>((a, b) => textOf(a) === textOf(b))

/** A date with time, which files write as "2024-05-01T00:00:00". */
class MomentKind extends HeldValue<SerialDate> {
  constructor() {
    super((a, b) => a.time === b.time)
  }

  override toPlain(value: SerialDate): string {
    return isoText(value)
  }

  override fromPlain(plain: unknown): SerialDate | undefined {
    if (plain instanceof SerialDate) return plain
    return typeof plain === 'string' ? SerialDate.fromIsoText(plain) : undefined
  }
}

export const moment = new MomentKind()

/** Returns a date with time as ISO text, without fractions of a second and without a time zone. */
export function isoText(date: SerialDate): string {
  const text = new Date(date.time).toISOString()
  // Years after 9999 and before 0 have a sign, so the length of the text varies.
  return text.slice(0, text.indexOf('.'))
}

/** Returns the serial number of a date in a file, or undefined if the text isn't a date. */
export function serialOfIsoText(text: string): number | undefined {
  const serial = SerialDate.fromIsoText(text)?.toSerialWithTime()
  // Other programs write a time without a date as a time on the day before serial number 0.
  return serial !== undefined && serial < 0 ? serial + 1 : serial
}

const defaults = new WeakMap<new () => FieldRecord, FieldRecord>()

/** Creates a record with the default values of files, except for the given fields. */
export function withDefaults<Record extends FieldRecord>(type: new () => Record, values: Partial<Record> = {}): Record {
  let known = defaults.get(type)
  if (!known) defaults.set(type, (known = new type().setDefaults().share()))
  const newRecord = known.copy()
  return newRecord instanceof type ? Object.assign(newRecord, values) : new type()
}

/**
 * The definition of a pivot table or cache from a file that has been read only in part. The record that holds it has
 * the fields that are always needed, and its other fields are unset.
 */
export interface LateDefinition<Record> {
  /** The complete record as in the file. It is read on first access, and undefined if the XML is damaged. */
  readonly whole: Readonly<Record> | undefined
  /** Returns the XML of the record. These are the original bytes, unless the fields that were read have changed. */
  write(record: Readonly<Record>, lists: FileLists): Uint8Array
}
