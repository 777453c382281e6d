import type { PivotDraft } from '../pivot-draft'
import { valuesField } from './pivot-codes'
import type { PivotTable } from './pivot-table'

/**
 * Several data fields are one more level of labels: at the end of the columns, unless it has a place already. A single one is none. To
 * be called when data fields or the fields of rows and columns have changed.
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

/** Files say it twice. */
function notePlace(table: PivotTable): void {
  const { rowFields = [], colFields = [] } = table
  table.dataOnRows = rowFields.includes(valuesField)
  const fields = table.dataOnRows ? rowFields : colFields
  const place = fields.indexOf(valuesField)
  table.dataPosition = place < 0 || place === fields.length - 1 ? undefined : place
}

/** The items there have nothing to fold: at most the values stand inside of them. */
export function isInnermost(fields: readonly number[], level: number): boolean {
  return fields.every((field, at) => at <= level || field === valuesField)
}

/** Files have no empty lists of fields. */
export function filledOrUnset<Value>(values: readonly Value[]): readonly Value[] | undefined {
  return values.length > 0 ? values : undefined
}
