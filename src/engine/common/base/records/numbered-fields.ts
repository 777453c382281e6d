import type { HistoryTarget } from '../history/change'
import { recordedFields, type Place, type RecordedField } from './recorded-fields'
import type { FieldRecord, RecordType, Rows } from './records'

export type NumberedFields<Target, Props extends FieldRecord, R extends Rows> = {
  readonly [Field in keyof R & keyof Props]: RecordedField<Target, Props[Field]>
}

/**
 * The recorded setters of all fields of a record. Their change numbers go from `first` on, in the order of the table. `after` follows
 * every change, undo and redo included.
 */
export function numberedFields<Target extends HistoryTarget, Props extends FieldRecord, R extends Rows>(
  type: RecordType<Props, R>,
  place: Place<Target, Props>,
  first: number,
  after: (target: Target, field: string) => void,
): NumberedFields<Target, Props, R>
export function numberedFields(
  type: RecordType<FieldRecord, Rows>,
  place: Place<HistoryTarget, FieldRecord>,
  first: number,
  after: (target: HistoryTarget, field: string) => void,
): object {
  const rows = type.fields.map(({ name }, row) => {
    return [name, [first + row, (target: HistoryTarget) => after(target, name)]] as const
  })
  // The names are those of the table, whatever that is: the type above tells them.
  return recordedFields<HistoryTarget, FieldRecord, Rows, never>(type, place, Object.fromEntries(rows))
}
