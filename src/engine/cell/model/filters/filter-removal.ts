import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../cell-rectangle'
import { replaceSheetFilter, replaceTable } from '../tables/table-changes'
import type { Worksheet } from '../worksheet'
import type { FilterOwner } from './auto-filter-manager'
import { showFilteredRows } from './filter-rows'

/**
 * Removes the tables and the sheet's filter that are completely inside the range. Their cells stay, and the rows that
 * they had hidden are shown.
 */
export function removeFiltersInRange(sheet: Worksheet, range: CellRectangle): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    for (const owner of sheet.autoFilters.owners) if (range.contains(owner.ref)) removeFilter(sheet, owner)
  })
}

export function removeFilter(sheet: Worksheet, { table, filter }: FilterOwner): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    if (table) replaceTable(sheet, table, undefined)
    else replaceSheetFilter(sheet, undefined)
    if (filter?.ref && filter.isApplied()) showFilteredRows(sheet, filter.ref)
  })
}
