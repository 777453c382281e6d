/** The menu of a field button in a pivot table, and the changes that the user chooses there. */
import { CellRectangle } from '../../model/cell-rectangle'
import {
  applyFieldFilter,
  clearFieldFilter,
  clearFilters,
  getFieldFilterSettings,
  isFieldFiltered,
} from '../../pivot/edits/field-filters'
import { applyFieldSort } from '../../pivot/edits/field-sort'
import { findPivotCache, findPivotTable } from '../../pivot/pivot-store'
import { fieldAtLabelCell } from '../../pivot/sheet/cell-info'
import { type FieldButton, fieldButtons } from '../../pivot/sheet/field-captions'
import { PivotSortType } from '../../pivot/table/pivot-codes'
import type { PivotTable } from '../../pivot/table/pivot-table'
import { editedCellOf } from '../book/edited-cell'
import { registerPivotFilters } from '../filters/pivot-filters'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { changePivot } from './pivot-controller'

/**
 * Returns the field that a button's menu is for. If several fields share the button, it is the one of the active label
 * cell, or else the last one with a filter, or else the last.
 */
function chosenField({ model }: SheetGridView, table: Readonly<PivotTable>, { fields }: FieldButton): number {
  // The active label cell only decides if its field belongs to this button; otherwise the choice
  // falls through to the filters.
  const atLabel = fieldAtLabelCell(table, editedCellOf(model))
  if (atLabel !== undefined && fields.includes(atLabel)) return atLabel
  const cache = findPivotCache(model.workbook, table.cache)
  // Without a cache no field counts as filtered, so the last one is taken. The list must not be
  // empty, since the result is asserted to exist.
  return fields.findLast(field => cache && isFieldFiltered({ table, cache }, field)) ?? fields.at(-1)!
}

/**
 * Collects the filter settings of the chosen field and sends them with the button's rectangle in a
 * `zyl_onFilterMenu` event. Nothing opens if the table, its cache or the settings are missing.
 */
export function openFieldMenu(view: SheetGridView, tableId: string, button: FieldButton): void {
  const { model, bookView } = view
  const table = findPivotTable(model, tableId)
  const cache = findPivotCache(model.workbook, table?.cache)
  if (!table || !cache) return
  const { row, column } = button
  const field = chosenField(view, table, button)
  const options = getFieldFilterSettings({ table, cache }, field, new CellRectangle(column, row))
  if (options) bookView.bus.trigger('zyl_onFilterMenu', options, view.cellRect(column, row))
}

const tableIdAt = ({ model }: SheetGridView, cellId: string): string | undefined => {
  const cell = CellRectangle.fromA1(cellId)
  return cell && model.getPivotTableAt(cell.r1, cell.c1)?.id
}

// The handlers return true when they found a pivot target and passed the change to `changePivot`,
// and false when they changed nothing.
registerPivotFilters({
  apply(view, options) {
    const { cellId, pivot } = options
    const tableId = pivot && tableIdAt(view, cellId)
    // The id is undefined if the options have no pivot part, the cell id can't be parsed or no
    // pivot table covers the cell. The assertions on `pivot` below rely on this check.
    if (tableId === undefined) return false
    changePivot(view, tableId, draft => applyFieldFilter(draft, pivot!.field, options))
    return true
  },
  sort(view, { cellId, pivot }, isDescending) {
    const tableId = pivot && tableIdAt(view, cellId)
    if (tableId === undefined) return false
    const { field, sortBy } = pivot!
    const sortType = isDescending ? PivotSortType.descending : PivotSortType.ascending
    // `sortBy` counts from 1, and 0 stands for no index: 3 is passed on as 2, 0 as undefined.
    changePivot(view, tableId, draft => applyFieldSort(draft, field, sortType, sortBy > 0 ? sortBy - 1 : undefined))
    return true
  },
  // Only a cell id arrives here, so the button is looked up by it and the field is chosen by the
  // same rule as when the menu opens. The id has to be spelled exactly as `toA1` writes it,
  // because the two are compared as text.
  clear(view, cellId) {
    const table = findPivotTable(view.model, tableIdAt(view, cellId))
    const button =
      table && fieldButtons(table).find(({ row, column }) => new CellRectangle(column, row).toA1() === cellId)
    if (!table?.id || !button) return false
    const field = chosenField(view, table, button)
    changePivot(view, table.id, draft => clearFieldFilter(draft, field))
    return true
  },
  // Starts from the active cell rather than from a button, and clears the filters of the whole
  // table that covers it.
  clearAll(view) {
    const { row, column } = view.model.selection.activeCell
    const tableId = view.model.getPivotTableAt(row, column)?.id
    if (tableId !== undefined) changePivot(view, tableId, clearFilters)
    return tableId !== undefined
  },
})
