/**
 * Handles text that is typed into labels of a pivot table. It renames the item or field, or moves an existing one with
 * this name there.
 */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import { moveItem } from '../edits/field-sort'
import type { PivotDraft } from '../pivot-draft'
import { moveToColumnFields, moveToPageFields, moveToRowFields } from '../table/axis-fields'
import { dataFieldIndexByName, fieldIndexByName, moveDataField } from '../table/data-fields'
import { pageFieldCells } from '../table/page-cells'
import { DataConsolidateFunction, PivotAxis, valuesField } from '../table/pivot-codes'
import type { PivotField, PivotItem } from '../table/pivot-field'
import type { PivotDataField, PivotTable } from '../table/pivot-table'
import { labelAt } from './cell-info'
import { type FieldCaption, fieldCaptions } from './field-captions'
import { dataCaptionOf, ItemLabels } from './labels'
import { layoutAreas } from './layout-areas'

type Table = Readonly<PivotTable>
/** Applies the typed text to the draft. */
export type LabelHandler = (draft: PivotDraft, text: string) => void

/** Returns the handler for text that is typed into a cell, or undefined if the cell can't be edited. */
export function findPivotAreaByRange(table: Table, { r1: row, c1: column }: CellRectangle): LabelHandler | undefined {
  const areas = layoutAreas(table)
  const cell = { row, column }
  // Values can't be edited through labels, and without areas there is nothing to find.
  if (!areas || areas.data?.containsCell(row, column)) return undefined
  // The handlers keep the positions found in `table`, so they fit only a draft whose fields and
  // items are still in the same places.
  const handler = captionHandler(table, cell) ?? itemHandler(table, cell)
  if (handler) return handler
  const isLabel = [areas.rowItems, areas.columnItems].some(area => area?.containsCell(row, column))
  // A label that `itemHandler` refused, such as a subtotal, stays read-only and must not reach the
  // lookups below.
  if (isLabel) return undefined
  return dataCaptionHandler(table, cell) ?? pageHandler(table, cell)
}

/**
 * Ignores case, so "east" matches "East".
 */
const isSame = (text: string, other: string): boolean => text.toUpperCase() === other.toUpperCase()

/**
 * Caption positions count from the first cell of the table, so the corner of `ref` is added before
 * they are compared with the sheet cell.
 */
function captionHandler(table: Table, { row, column }: CellPosition): LabelHandler | undefined {
  const { ref, firstHeaderRow = 0, firstDataRow = 0, firstDataCol = 0 } = table.location ?? {}
  if (!ref) return undefined
  const caption = fieldCaptions(table, { firstHeaderRow, firstDataRow, firstDataCol }).find(
    each => ref.r1 + each.row === row && ref.c1 + each.column === column,
  )
  if (!caption) return undefined
  const { axis, isShared, fields } = caption
  // A shared caption stands for the whole axis, so the text is stored on the table and no field is
  // renamed or moved.
  if (isShared) {
    const name = axis === PivotAxis.axisRow ? 'rowHeaderCaption' : 'colHeaderCaption'
    return guarded((draft, text) => void Object.assign(draft.table, { [name]: text }))
  }
  return guarded((draft, text) => nameField(draft, caption, fields[0] ?? valuesField, text))
}

/** Ignores empty texts and the caption of the data fields, which can't be used as another name. */
function guarded(handler: LabelHandler): LabelHandler {
  // The handler receives the trimmed text. The caption of the data fields is read from the draft
  // when the text is applied, not when the handler is created.
  return (draft, text) => {
    const typed = text.trim()
    if (typed !== '' && !isSame(typed, dataCaptionOf(draft.table))) handler(draft, typed)
  }
}

/**
 * The name of another field moves that field to the place of this one: with row fields [2, 4],
 * typing the name of field 7 over field 4 passes position 1. Any other text becomes the new name.
 */
function nameField(draft: PivotDraft, { axis }: Pick<FieldCaption, 'axis'>, field: number, text: string): void {
  const { table } = draft
  const { rowFields = [], colFields = [], pageFields = [] } = table
  const other = fieldIndexByName(draft, text)
  // A field that matches its own name isn't moved, so a change of case alone still renames it.
  if (other >= 0 && other !== field) {
    if (axis === PivotAxis.axisRow) moveToRowFields(draft, other, undefined, rowFields.indexOf(field))
    else if (axis === PivotAxis.axisCol) moveToColumnFields(draft, other, undefined, colFields.indexOf(field))
    else
      moveToPageFields(
        draft,
        other,
        undefined,
        pageFields.findIndex(({ fld }) => fld === field),
      )
  } else if (field === valuesField) table.dataCaption = text
  else changeField(table, field, { name: text })
}

/**
 * Puts a changed copy into a new array, so the previous field and array stay as they were. An
 * unknown position changes nothing.
 */
function changeField(table: PivotTable, fieldIndex: number, changes: Partial<PivotField>): void {
  const { pivotFields = [] } = table
  const field = pivotFields[fieldIndex]
  if (field) table.pivotFields = pivotFields.with(fieldIndex, Object.assign(field.copy(), changes))
}

/**
 * Serves both the labels of data fields and the caption of a single one. It replaces the field
 * with a copy, as `changeField` does.
 */
function nameDataField({ table }: PivotDraft, fieldIndex: number, name: string): void {
  const { dataFields = [] } = table
  const field: Readonly<PivotDataField> | undefined = dataFields[fieldIndex]
  if (field) table.dataFields = dataFields.with(fieldIndex, Object.assign(field.copy(), { name }))
}

function itemHandler(table: Table, cell: CellPosition): LabelHandler | undefined {
  const { type, field, item } = labelAt(table, cell) ?? {}
  if (type === DataConsolidateFunction.grand) {
    // The table has one grand total caption, which is editable only while the data fields have no
    // place on either axis.
    const hasSeveral = (table.rowFields ?? []).includes(valuesField) || (table.colFields ?? []).includes(valuesField)
    return hasSeveral ? undefined : guarded((draft, text) => void (draft.table.grandTotalCaption = text))
  }
  // This leaves out subtotals, blank lines and cells without a member. In a column line with `r`
  // 1, for example, the cell at level 0 reads `x[-1]` and has no item.
  if (type !== DataConsolidateFunction.data || field === undefined || item === undefined) return undefined
  // Here `item` is a position among the data fields, not among the items of a field.
  if (field === valuesField) {
    return guarded((draft, text) => {
      const other = dataFieldIndexByName(draft.table, text)
      if (other >= 0 && other !== item) moveDataField(draft, other, item)
      else nameDataField(draft, item, text)
    })
  }
  return guarded((draft, text) => nameItem(draft, field, item, text))
}

/**
 * If another item already shows the text, that item is moved to this position and neither is
 * renamed. Otherwise the text is stored as the name of this item.
 */
function nameItem(draft: PivotDraft, field: number, itemIndex: number, text: string): void {
  const { items = [] } = draft.table.pivotFields![field]!
  const labels = new ItemLabels(draft)
  // Compares the texts that the labels show, not just the stored names. Leaving out the item
  // itself allows a change of case, and items that aren't data can't match.
  const other = items.findIndex(
    ({ t }, each) =>
      t === DataConsolidateFunction.data && each !== itemIndex && isSame(labels.textOf(field, each), text),
  )
  if (other >= 0) moveItem(draft, field, other, itemIndex)
  else {
    const named: Readonly<PivotItem> = Object.assign(items[itemIndex]!.copy(), { n: text })
    changeField(draft.table, field, { items: items.with(itemIndex, named) })
  }
}

/**
 * Returns the handler for the name of the only data field. The name is above the values, at the top left, or in front
 * of the only line.
 */
function dataCaptionHandler(table: Table, { row, column }: CellPosition): LabelHandler | undefined {
  const { location, dataFields = [], colFields = [], rowFields = [], showHeaders } = table
  const { ref, firstDataRow = 0, firstDataCol = 0 } = location ?? {}
  // With several data fields there is no single name to edit here.
  if (!ref || dataFields.length !== 1) return undefined
  const isInLine = colFields.length > 0 && rowFields.length === 0 && showHeaders === false
  // With `ref` starting at row 3, column 2, and both first data offsets 1, the cell is row 3,
  // column 3 without column fields, row 3, column 2 with them, and row 4, column 2 for the only
  // line.
  const captionCell = {
    row: ref.r1 + (isInLine ? firstDataRow : 0),
    column: ref.c1 + (colFields.length > 0 ? 0 : firstDataCol),
  }
  if (captionCell.row !== row || captionCell.column !== column) return undefined
  return guarded((draft, text) => nameDataField(draft, 0, text))
}

/**
 * Matches only the cell with the name of a page field, not the one with its value to the right.
 * Without a match the index is -1, which finds no field.
 */
function pageHandler(table: Table, { row, column }: CellPosition): LabelHandler | undefined {
  const index = pageFieldCells(table).findIndex(cell => cell.row === row && cell.column === column)
  const { fld } = table.pageFields?.[index] ?? {}
  if (fld === undefined) return undefined
  return guarded((draft, text) => nameField(draft, { axis: PivotAxis.axisPage }, fld, text))
}
