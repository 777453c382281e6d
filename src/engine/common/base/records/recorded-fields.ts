import type { BinaryStreamReader } from '../binary-stream-reader'
import { coEditing } from '../co-editing/co-editing-manager'
import type { Change, HistoryTarget } from '../history/change'
import { makeChange } from '../history/history'
import { registerChange, type IsTarget } from '../history/zyl-dfh'
import type { MemoryStream } from '../memory-stream'
import type { FieldRecord, RecordType, Rows } from './field-record'
import type { Kind } from './kind'

/** Reads and writes a value of a model object. `after` is called after every change, including undo and redo. */
export interface Accessor<Target, Value> {
  get(target: Target): Value
  put(target: Target, value: Value): void
  after?(target: Target): void
  /**
   * Checks whether an object has this value. Often `ofClass(…)`. Only needed if the class of the stored record doesn't
   * show it.
   */
  readonly isTarget?: IsTarget | undefined
}

/**
 * An accessor whose changes are recorded in the history before they are made. `put` alone records nothing. It can also
 * be used as the accessor of a nested record.
 */
export interface RecordedField<Target, Value> extends Accessor<Target, Value> {
  readonly number: number
  /** Records and makes the change. Does nothing if the value is the same as before. */
  set(target: Target, value: Value): void
}

/**
 * Change number of each field. A function can be added, which is then called after each change instead of the
 * accessor's `after`.
 */
type ChangeNumbers<Target, Field extends PropertyKey> = {
  readonly [F in Field]: number | readonly [number, (target: Target) => void]
}

/** Returns recorded fields for a record that `accessor` reads and writes. */
export function recordedFields<
  Target extends HistoryTarget,
  Record extends FieldRecord,
  R extends Rows,
  Field extends keyof R & keyof Record,
>(
  type: RecordType<Record, R>,
  accessor: Accessor<Target, Record>,
  numbers: ChangeNumbers<Target, Field>,
): { readonly [F in Field]: RecordedField<Target, Record[F]> }
export function recordedFields(
  type: RecordType<FieldRecord, Rows>,
  accessor: Accessor<HistoryTarget, FieldRecord>,
  numbers: Partial<ChangeNumbers<HistoryTarget, string>>,
): { readonly [field: string]: RecordedField<HistoryTarget, unknown> } {
  const recorded: { [field: string]: RecordedField<HistoryTarget, unknown> } = {}
  for (const { name, kind, set } of type.fields) {
    const row = numbers[name]
    if (row === undefined) continue
    const [number, after] = typeof row === 'number' ? [row, (target: HistoryTarget) => accessor.after?.(target)] : row
    recorded[name] = new RecordedValue(number, kind, {
      get: target => Reflect.get(accessor.get(target), name),
      put(target, value) {
        const changed = accessor.get(target).copy()
        set(changed, value)
        accessor.put(target, changed.share())
      },
      after,
      isTarget: target => accessor.isTarget?.(target) !== false && accessor.get(target) instanceof type,
    })
  }
  return recorded
}

/** Returns a recorded field for a single value, such as a record that is always replaced as a whole. */
export function recordedValue<Target extends HistoryTarget, Value>(
  number: number,
  kind: Kind<NonNullable<Value>, unknown>,
  accessor: Accessor<Target, Value>,
): RecordedField<Target, Value>
export function recordedValue(
  number: number,
  kind: Kind<unknown, unknown>,
  accessor: Accessor<HistoryTarget, unknown>,
): RecordedField<HistoryTarget, unknown> {
  return new RecordedValue(number, kind, accessor)
}

/** Changes all fields that are in `request`. Null removes the value of a field. */
export function changeFields<
  Target extends HistoryTarget,
  F extends { readonly [field: string]: RecordedField<Target, unknown> },
>(fields: F, target: Target, request: RequestFor<F>): void {
  for (const [name, field] of Object.entries(fields)) {
    const value: unknown = Reflect.get(request, name)
    if (value !== undefined) field.set(target, value ?? undefined)
  }
}

/** Sets all recorded fields to their values in `next`. Fields without a change number are not changed. */
export function setFields<Target>(
  fields: { readonly [field: string]: RecordedField<Target, unknown> },
  target: Target,
  next: Readonly<FieldRecord>,
): void {
  for (const [name, field] of Object.entries(fields)) field.set(target, Reflect.get(next, name))
}

type RequestFor<F> = {
  readonly [Name in keyof F]?: F[Name] extends RecordedField<never, infer Value> ? Value | null : never
}

class RecordedValue implements RecordedField<HistoryTarget, unknown> {
  readonly number: number
  readonly kind: Kind<unknown, unknown>
  private readonly accessor: Accessor<HistoryTarget, unknown>

  constructor(number: number, kind: Kind<unknown, unknown>, accessor: Accessor<HistoryTarget, unknown>) {
    this.number = number
    this.kind = kind
    this.accessor = accessor
    registerChange(number, target => new FieldChange(this, target, undefined, undefined), accessor.isTarget)
  }

  get isTarget(): IsTarget | undefined {
    return this.accessor.isTarget
  }

  get(target: HistoryTarget): unknown {
    return this.accessor.get(target)
  }

  put(target: HistoryTarget, value: unknown): void {
    this.accessor.put(target, value)
    this.accessor.after?.(target)
  }

  set(target: HistoryTarget, value: unknown): void {
    const before = this.get(target)
    if (before === value) return
    if (typeof value === 'object') {
      if (typeof before === 'object' && this.kind.isSame(before, value, true)) return
      this.kind.share(value)
    }
    makeChange(new FieldChange(this, target, before, value))
  }
}

/** Codes that tell whether a change contains a value. The code of the old value is stored two bits higher. */
const ValueState = { Value: 0, Unset: 1, Cleared: 2 } as const
const signBits = 2

function signOf(value: unknown): number {
  return value === undefined ? ValueState.Unset : value === null ? ValueState.Cleared : ValueState.Value
}

/** A recorded change of one field. `before` and `now` can be modified to join several changes into one. */
export class FieldChange implements Change {
  readonly target: HistoryTarget
  now: unknown
  before: unknown
  private readonly field: RecordedValue

  constructor(field: RecordedValue, target: HistoryTarget, before: unknown, now: unknown) {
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

  /**
   * Applies another user's change. This user's unsent changes are newer, so they are undone first and made again
   * afterwards.
   */
  load(): void {
    const newer = coEditing.pendingFieldChanges(this.target)
    for (const change of newer.toReversed()) change.undo()
    this.redo()
    for (const change of newer) {
      change.before = change.field.get(this.target)
      change.redo()
    }
  }

  writeBody(stream: MemoryStream): void {
    const { before, now } = this
    const { kind } = this.field
    stream.writeInt32(signOf(now) | (signOf(before) << signBits))
    for (const value of [now, before]) if (signOf(value) === ValueState.Value) kind.write(stream, value)
  }

  readBody(stream: BinaryStreamReader): void {
    const signs = stream.readInt32()
    this.now = this.readValue(stream, signs & 3)
    this.before = this.readValue(stream, (signs >> signBits) & 3)
  }

  private readValue(stream: BinaryStreamReader, sign: number): unknown {
    if (sign !== ValueState.Value) return sign === ValueState.Cleared ? null : undefined
    const { kind } = this.field
    const value = kind.read(stream)
    if (typeof value === 'object') kind.share(value)
    return value
  }
}
