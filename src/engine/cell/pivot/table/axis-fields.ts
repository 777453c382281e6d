/** Adds, moves and removes the row, column and page fields of a pivot table. */
import type { PivotDraft } from '../pivot-draft'
import { pivotSlicers } from '../slicer-seam'
import { removeDataField } from './data-fields'
import { listItems } from './field-items'
import { forgetFieldAxis } from './format-references'
import { withDefaults } from './own-kinds'
import { PivotAxis, valuesField } from './pivot-codes'
import { PivotPageField, type PivotTable } from './pivot-table'
import { placePageFields } from './page-fields'
import { filledOrUnset, placeValues } from './values-place'

const { axisRow, axisCol, axisPage } = PivotAxis

interface FieldMove {
  /** Data field that is moved to the axis. It is removed from the data fields. */
  readonly dataField?: number | undefined
  /** New position in the list of fields, counted without the moved field. Undefined for the end. */
  readonly position?: number | undefined
}

/** Moves a field to an axis and removes it from its old one. */
function moveToAxis(draft: PivotDraft, field: number, axis: PivotAxis, { dataField, position }: FieldMove): void {
  const { table } = draft
  if (field === valuesField) {
    if ((table.dataFields?.length ?? 0) < 2 || axis === axisPage) return
  } else if (!table.pivotFields?.[field]) return
  if (dataField !== undefined) removeDataField(draft, field, dataField)
  const page = pageFieldOf(table, field)
  if (axis !== axisPage) keepForSlicers(draft, field)
  removeFromAxis(draft, field)
  if (field !== valuesField) listItems(draft, field)
  const insert = <Value>(values: readonly Value[] = [], value: Value): readonly Value[] =>
    values.toSpliced(position ?? values.length, 0, value)
  if (axis === axisRow) table.rowFields = insert(table.rowFields, field)
  if (axis === axisCol) table.colFields = insert(table.colFields, field)
  if (axis === axisPage) {
    table.pageFields = insert(table.pageFields, page ?? withDefaults(PivotPageField, { fld: field, hier: -1 }))
  }
  setAxis(draft, field, axis)
  if (axis === axisPage) allowSeveral(table, field)
  placeValues(draft)
  placePageFields(table)
}

/** Lets a page field show several items if some are hidden, because it would otherwise say that it shows all. */
function allowSeveral(table: PivotTable, fieldIndex: number): void {
  const field = table.pivotFields?.[fieldIndex]
  if (!field?.items?.some(({ h }) => h) || field.multipleItemSelectionAllowed) return
  const changed = Object.assign(field.copy(), { multipleItemSelectionAllowed: true })
  table.pivotFields = table.pivotFields!.with(fieldIndex, changed)
}

const pageFieldOf = ({ pageFields }: PivotTable, field: number): Readonly<PivotPageField> | undefined =>
  pageFields?.find(({ fld }) => fld === field)

/**
 * Hides all items of a page field except the chosen one if slicers filter the field. They share this choice with other
 * tables, where all items would be shown again if it were forgotten when the field moves.
 */
function keepForSlicers({ workbook, sheet, table, cache }: PivotDraft, fieldIndex: number): void {
  const chosen = pageFieldOf(table, fieldIndex)?.item
  const field = table.pivotFields?.[fieldIndex]
  if (chosen === undefined || !field) return
  const name = cache.cacheFields?.[fieldIndex]?.name
  if (!pivotSlicers.of(workbook, sheet, table.name ?? '').some(({ sourceName }) => sourceName === name)) return
  const items = field.items?.map((item, at) => Object.assign(item.copy(), { h: item.x !== undefined && at !== chosen }))
  table.pivotFields = table.pivotFields!.with(fieldIndex, Object.assign(field.copy(), { items }))
}

function setAxis({ table }: PivotDraft, fieldIndex: number, axis: PivotAxis | undefined): void {
  const field = table.pivotFields?.[fieldIndex]
  if (field && field.axis !== axis)
    table.pivotFields = table.pivotFields!.with(fieldIndex, Object.assign(field.copy(), { axis }))
}

/** Removes a field from its axis. Returns the field or its page field, or undefined if it was on no axis. */
function removeFromAxis(draft: PivotDraft, field: number): number | Readonly<PivotPageField> | undefined {
  const { table } = draft
  const { rowFields = [], colFields = [], pageFields = [] } = table
  const page = pageFieldOf(table, field)
  const isPlaced = page !== undefined || rowFields.includes(field) || colFields.includes(field)
  if (!isPlaced) return undefined
  table.rowFields = filledOrUnset(rowFields.filter(each => each !== field))
  table.colFields = filledOrUnset(colFields.filter(each => each !== field))
  table.pageFields = filledOrUnset(pageFields.filter(each => each !== page))
  if (field !== valuesField) forgetFieldAxis(table, field)
  setAxis(draft, field, undefined)
  return page ?? field
}

/**
 * Removes a field from its axis. Returns its position among all fields, or its page field. Returns undefined if it was
 * on no axis.
 */
export function removeFieldFromAxis(draft: PivotDraft, field: number): number | Readonly<PivotPageField> | undefined {
  keepForSlicers(draft, field)
  const removed = removeFromAxis(draft, field)
  if (removed === undefined) return undefined
  // If the data fields were removed from their axis, they return to the columns.
  placeValues(draft)
  placePageFields(draft.table)
  return removed
}

export const addRowField = (draft: PivotDraft, field: number): void => moveToAxis(draft, field, axisRow, {})
export const addColumnField = (draft: PivotDraft, field: number): void => moveToAxis(draft, field, axisCol, {})
export const addPageField = (draft: PivotDraft, field: number): void => moveToAxis(draft, field, axisPage, {})

/** Moves a field to the row fields. If `dataField` is given, this data field is removed. */
export function moveToRowFields(draft: PivotDraft, field: number, dataField?: number, position?: number): void {
  moveToAxis(draft, field, axisRow, { dataField, position })
}

/** Moves a field to the column fields. If `dataField` is given, this data field is removed. */
export function moveToColumnFields(draft: PivotDraft, field: number, dataField?: number, position?: number): void {
  moveToAxis(draft, field, axisCol, { dataField, position })
}

/** Moves a field to the page fields. If `dataField` is given, this data field is removed. */
export function moveToPageFields(draft: PivotDraft, field: number, dataField?: number, position?: number): void {
  moveToAxis(draft, field, axisPage, { dataField, position })
}

function moved<Value>(values: readonly Value[] = [], from: number, to: number): readonly Value[] | undefined {
  const value = values[from]
  return value === undefined ? filledOrUnset(values) : values.toSpliced(from, 1).toSpliced(to, 0, value)
}

/** Moves a row field from one position in the list to another. */
export function moveRowField(draft: PivotDraft, from: number, to: number): void {
  draft.table.rowFields = moved(draft.table.rowFields, from, to)
  placeValues(draft)
}

export function moveColumnField(draft: PivotDraft, from: number, to: number): void {
  draft.table.colFields = moved(draft.table.colFields, from, to)
  placeValues(draft)
}

export function movePageField({ table }: PivotDraft, from: number, to: number): void {
  table.pageFields = moved(table.pageFields, from, to)
}
