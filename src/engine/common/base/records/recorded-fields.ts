import { history, type Change } from './history'
import type { FieldRecord, Kind, RecordType, Rows } from './records'
import type { BinaryStreamReader } from '../binary-stream-reader'
import type { MemoryStream } from '../memory-stream'

interface Identified {
  readonly id: string
}
/** Where a value lives in an object of the model. `after` follows every change, undo and redo included, unless a row names something else. */
export interface Place<Target, Value> {
  get(target: Target): Value
  put(target: Target, value: Value): void
  after?(target: Target): void
}

const byNumber = new Map<number, RecordedField<never, unknown>>()
const NewAbsent = 1,
  OldAbsent = 2

/** A place whose changes are recorded, each before the value changes. Itself a place, so that the fields of a part can have change numbers too. */
export class RecordedField<Target extends Identified, Value> implements Place<Target, Value> {
  readonly number: number
  readonly kind: Kind<unknown, unknown>
  private readonly place: Place<Target, Value>

  constructor(number: number, kind: Kind<unknown, unknown>, place: Place<Target, Value>) {
    this.number = number
    this.kind = kind
    this.place = place

    if (byNumber.has(number)) throw new Error(`Change number ${number} is given twice`)
    byNumber.set(number, this)
  }
  get(target: Target): Value {
    return this.place.get(target)
  }
  put(target: Target, value: Value): void {
    this.place.put(target, value)
    this.place.after?.(target)
  }
  set(target: Target, value: Value): void {
    const before = this.get(target)
    if (
      before === value ||
      (typeof value === 'object' && typeof before === 'object' && this.kind.isSame(before, value, true))
    )
      return
    if (typeof value === 'object') this.kind.share(value)
    history.add(new FieldChange(this, target, before, value))
    this.put(target, value)
  }
}

class FieldChange<Target extends Identified, Value> implements Change {
  readonly field: RecordedField<Target, Value>
  readonly target: Target
  private before: Value
  private now: Value

  constructor(field: RecordedField<Target, Value>, target: Target, before: Value, now: Value) {
    this.field = field
    this.target = target
    this.before = before
    this.now = now
  }
  get type(): number {
    return this.field.number
  }
  undo(): void {
    this.field.put(this.target, this.before)
  }
  redo(): void {
    this.field.put(this.target, this.now)
  }
  writeBody(stream: MemoryStream): void {
    const {
      before,
      now,
      field: { kind },
    } = this
    stream.writeInt32((now === undefined ? NewAbsent : 0) | (before === undefined ? OldAbsent : 0))
    if (now !== undefined) kind.write(stream, now)
    if (before !== undefined) kind.write(stream, before)
  }
  readBody(stream: BinaryStreamReader): void {
    const absent = stream.readInt32(),
      { kind } = this.field
    this.now = (absent & NewAbsent ? undefined : kind.read(stream)) as Value
    this.before = (absent & OldAbsent ? undefined : kind.read(stream)) as Value
  }
}

type Numbers<Target, R extends Rows> = {
  readonly [F in keyof R]?: number | readonly [number, (target: Target) => void]
}

/** The recorded fields of a record that an object holds: a change number for each, and what follows its change when that is not the place's `after`. */
export function recordedFields<
  Target extends Identified,
  Record extends FieldRecord,
  R extends Rows,
  const N extends Numbers<Target, R>,
>(
  type: RecordType<Record, R>,
  place: Place<Target, Record>,
  numbers: N,
): { readonly [F in keyof N & keyof Record]: RecordedField<Target, Record[F]> }
export function recordedFields<Target extends Identified>(
  type: RecordType<FieldRecord, Rows>,
  place: Place<Target, FieldRecord>,
  numbers: Numbers<Target, Rows>,
): { readonly [field: string]: RecordedField<Target, unknown> } {
  return Object.fromEntries(
    type.fields.flatMap(field => {
      const row = numbers[field.name]
      if (row === undefined) return []
      const [number, after = (target: Target) => place.after?.(target)] = typeof row === 'number' ? [row] : row
      return [
        [
          field.name,
          new RecordedField<Target, unknown>(number, field.kind, {
            get: target => Reflect.get(place.get(target), field.name),
            put(target, value) {
              const changed = place.get(target).copy()
              field.set(changed, value)
              place.put(target, changed.share())
            },
            after,
          }),
        ],
      ]
    }),
  )
}
