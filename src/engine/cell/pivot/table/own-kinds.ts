import type { FieldRecord } from '../../../common/base/records/records'
import { SerialDate } from '../../format/numbers/serial-date'
import type { FileLists } from '../xml/pivot-xml-reader'
import { KeptHere } from '../../model/history/data-classes'

/** Values that never change, and only stand here: others get the XML of the record that holds them. */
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

/** What an element has that its record doesn't: it is written back as it stands in the file. */
export interface KeptMarkup {
  readonly attributes: ReadonlyMap<string, string>
  /** By the place among the children that the element's form knows; see `ElementForm`. */
  readonly children: readonly (string | undefined)[]
}

const textOf = ({ attributes, children }: KeptMarkup): string => JSON.stringify([[...attributes], children])

export const keptMarkup = new HeldValue<KeptMarkup>((a, b) => textOf(a) === textOf(b))

/** A moment, which files have as "2024-05-01T00:00:00". */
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

/** Without parts of a second and without a zone. */
export function isoText(date: SerialDate): string {
  const text = new Date(date.time).toISOString()
  // Behind the year 9999 and before 0 it has a sign.
  return text.slice(0, text.indexOf('.'))
}

/** The serial number of a date in a file; undefined when the text is none. */
export function serialOfIsoText(text: string): number | undefined {
  const serial = SerialDate.fromIsoText(text)?.toSerialWithTime()
  // Other programs write a time without a day as one of the day before all days.
  return serial !== undefined && serial < 0 ? serial + 1 : serial
}

const defaults = new WeakMap<new () => FieldRecord, FieldRecord>()

/** A new record, with the defaults of files where nothing is given. */
export function withDefaults<Record extends FieldRecord>(type: new () => Record, given: Partial<Record> = {}): Record {
  let known = defaults.get(type)
  if (!known) defaults.set(type, (known = new type().setDefaults().share()))
  const made = known.copy()
  return made instanceof type ? Object.assign(made, given) : new type()
}

/**
 * What came of a table or a cache out of a file, of which so far only little was read. A record that has this one holds what
 * everybody asks for; the rest is unset.
 */
export interface LateDefinition<Record> {
  /** All of it, as the file has it. Read once; undefined when it proves damaged. */
  readonly whole: Readonly<Record> | undefined
  /** The XML of the record that has this definition: the bytes that came, unless what it holds is another by now. */
  write(record: Readonly<Record>, lists: FileLists): Uint8Array
}
