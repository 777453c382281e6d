/** Finds the data rows of pivot tables, for charts. */
import { CellRectangle } from '../../model/cell-rectangle'
import { registerSheetSeams } from '../../model/sheet-seams'
import { findPivotTable } from '../pivot-store'
import { DataConsolidateFunction } from '../table/pivot-codes'
import type { PivotTable } from '../table/pivot-table'

/**
 * Returns the rows with data, including their labels but no grand totals. Returns undefined if the table shows no data.
 */
export function dataRowsOf({
  location,
  rowItems = [],
  colItems = [],
}: Readonly<PivotTable>): CellRectangle | undefined {
  const { ref, firstDataRow = 0 } = location ?? {}
  if (!ref) return undefined
  const countTotals = (items: typeof rowItems): number =>
    items.filter(({ t }) => t === DataConsolidateFunction.grand).length
  const [first, last] = [ref.r1 + firstDataRow, ref.r2 - countTotals(rowItems)]
  return first <= last ? new CellRectangle(ref.c1, first, ref.c2 - countTotals(colItems), last) : undefined
}

registerSheetSeams({
  findPivotData(sheet, { r1, c1 }) {
    const table = findPivotTable(sheet, sheet.getPivotTableAt(r1, c1)?.id)
    const rows = table && dataRowsOf(table)
    // The row above the data has the names of the columns.
    return rows && new CellRectangle(rows.c1, Math.max(table.location?.ref?.r1 ?? 0, rows.r1 - 1), rows.c2, rows.r2)
  },
})
