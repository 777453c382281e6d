/**
 * Fills the pivot tables of programs that write no cells for them. Such files ask for a refresh when they are opened.
 * Tables with cells keep the values of their last refresh.
 */
import { registerSheetPart } from '../../model/sheet-parts'
import type { Worksheet } from '../../model/worksheet'
import { findPivotCache } from '../pivot-store'
import type { PivotTable } from '../table/pivot-table'
import { runPivotChange } from './pivot-change'
import { refreshCache } from './source-change'

function isEmpty(sheet: Worksheet, { location }: Readonly<PivotTable>): boolean {
  const { ref } = location ?? {}
  return ref !== undefined && !sheet.hasContents(ref)
}

registerSheetPart({
  calculatedAfterOpen(sheet) {
    for (const table of sheet.pivotTables) {
      if (table.id === undefined || !isEmpty(sheet, table)) continue
      if (findPivotCache(sheet.workbook, table.cache)?.refreshOnLoad) runPivotChange(sheet, table.id, refreshCache)
    }
  },
})
