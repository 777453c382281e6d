/** Corrections that are made to a sheet after its file has been read completely. */
import { CellRectangle } from './cell-rectangle'
import { CellValue, CellValueData } from './cells/cell-value'
import { setValueData } from './cells/cell-values'
import { registerSheetPart } from './sheet-parts'
import { SheetViewRecord } from './sheet-view-record'
import { withRange } from './tables/table-changes'
import type { TablePart } from './tables/table-part'
import type { Worksheet } from './worksheet'

registerSheetPart({
  finishOpened(sheet) {
    if (sheet.views.length === 0) sheet.views = [new SheetViewRecord()]
    syncTableHeaders(sheet)
  },
})

/**
 * Writes the names of table columns into their header cells. A saved file would be damaged if they were different. A
 * table that is wider than its list of columns is made narrower.
 */
export function syncTableHeaders(sheet: Worksheet): void {
  const { dependencyGraph } = sheet.workbook
  dependencyGraph.lockRecalc()
  try {
    sheet.tables = sheet.tables.map(table => {
      if (table.hasHeaderRow) nameHeaderCells(sheet, table)
      return withoutUnnamedColumns(table)
    })
  } finally {
    dependencyGraph.unlockRecalc()
  }
}

function nameHeaderCells(sheet: Worksheet, { ref, columns = [] }: Readonly<TablePart>): void {
  if (!ref) return
  columns.slice(0, ref.width).forEach(({ name = '' }, i) => {
    sheet.changeCell(ref.r1, ref.c1 + i, cell => {
      const { text, runs } = cell
      if ((text ?? runs?.map(run => run.text).join('')) !== name)
        setValueData(cell, new CellValueData(CellValue.text(name)))
    })
  })
}

/** Returns the table without the columns at its end that are missing in its list of columns. */
function withoutUnnamedColumns(table: Readonly<TablePart>): Readonly<TablePart> {
  const { ref, columns = [] } = table
  if (!ref || columns.length === 0 || columns.length >= ref.width) return table
  return withRange(table, new CellRectangle(ref.c1, ref.r1, ref.c1 + columns.length - 1, ref.r2))
}
