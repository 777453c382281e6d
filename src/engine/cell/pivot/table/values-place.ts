import type { PivotDraft } from '../pivot-draft'
import { valuesField } from './pivot-codes'
import type { PivotTable } from './pivot-table'

/**
 * Adds or removes the level of labels for the data fields. It exists only if there are several data fields, and is
 * added after the column fields unless it has a position already. Call this function after data, row or column fields
 * have changed.
 */
export function placeValues({ table }: PivotDraft): void {
  const { rowFields = [], colFields = [], dataFields = [] } = table
  const isNeeded = dataFields.length > 1
  const isPlaced = rowFields.includes(valuesField) || colFields.includes(valuesField)
  if (isNeeded && !isPlaced) table.colFields = [...colFields, valuesField]
  if (!isNeeded && isPlaced) {
    table.rowFields = filledOrUnset(rowFields.filter(field => field !== valuesField))
    table.colFields = filledOrUnset(colFields.filter(field => field !== valuesField))
  }
  notePlace(table)
}

/** Sets `dataOnRows` and `dataPosition`, which files store in addition to the lists of fields. */
function notePlace(table: PivotTable): void {
  const { rowFields = [], colFields = [] } = table
  table.dataOnRows = rowFields.includes(valuesField)
  const fields = table.dataOnRows ? rowFields : colFields
  const position = fields.indexOf(valuesField)
  table.dataPosition = position < 0 || position === fields.length - 1 ? undefined : position
}

/** Whether the items of this level can't be collapsed, because they contain nothing except data fields. */
export function isInnermost(fields: readonly number[], level: number): boolean {
  return fields.every((field, at) => at <= level || field === valuesField)
}

/** Returns the list, or undefined if it is empty, because files have no empty lists of fields. */
export function filledOrUnset<Value>(values: readonly Value[]): readonly Value[] | undefined {
  return values.length > 0 ? values : undefined
}
