import type { HistoryTarget } from '../history/change'
import { recordedFields, type Accessor, type RecordedField } from './recorded-fields'
import type { FieldRecord, RecordType, Rows } from './records'

export type NumberedFields<Target, Props extends FieldRecord, R extends Rows> = {
  readonly [Field in keyof R & keyof Props]: RecordedField<Target, Props[Field]>
}

/**
 * Returns recorded setters for all fields of a record. Their change numbers begin with `first`, in the order of the
 * table. `after` is called after every change, including undo and redo.
 */
export function numberedFields<Target extends HistoryTarget, Props extends FieldRecord, R extends Rows>(
  type: RecordType<Props, R>,
  accessor: Accessor<Target, Props>,
  first: number,
  after: (target: Target, field: string) => void,
): NumberedFields<Target, Props, R>
export function numberedFields(
  type: RecordType<FieldRecord, Rows>,
  accessor: Accessor<HistoryTarget, FieldRecord>,
  first: number,
  after: (target: HistoryTarget, field: string) => void,
): object {
  const rows = type.fields.map(({ name }, row) => {
    return [name, [first + row, (target: HistoryTarget) => after(target, name)]] as const
  })
  // The compiler can't derive the names from a generic table. They are declared by the type of the first overload.
  return recordedFields<HistoryTarget, FieldRecord, Rows, never>(type, accessor, Object.fromEntries(rows))
}
