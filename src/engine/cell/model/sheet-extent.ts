import type { SheetColumn } from './lines/rows-columns'
import type { CellPosition } from './sheet-selection'
import type { Worksheet } from './worksheet'

/**
 * Returns the last row and the last column that contain a value or a formula, or -1 if there is none. With
 * `withFormats`, merged areas and formats of cells, rows and columns count too. Searches the stored cells from the end.
 */
export function usedExtent(sheet: Worksheet, { withFormats = false } = {}): CellPosition {
  const { cellColumns } = sheet
  const isUsed = (row: number, column: number): boolean => {
    return sheet.visitCell(
      row,
      column,
      cell => cell !== undefined && (!cell.isEmpty() || (withFormats && cell.formatId > 0)),
    )
  }
  let lastRow = -1
  let lastColumn = -1
  for (let column = cellColumns.length - 1; column >= 0; column--) {
    const store = cellColumns[column]
    // Once a column with contents is found, only cells below the last row can change the result.
    const end = lastColumn < 0 ? -1 : lastRow
    for (let row = store?.lastRow ?? -1; row > end; row--) {
      if (!store?.hasRecord(row) || !isUsed(row, column)) continue
      lastRow = Math.max(lastRow, row)
      lastColumn = Math.max(lastColumn, column)
      break
    }
  }
  if (!withFormats) return { row: lastRow, column: lastColumn }
  for (const { range } of sheet.merges.all()) {
    lastRow = Math.max(lastRow, range.r2)
    lastColumn = Math.max(lastColumn, range.c2)
  }
  return withLineFormats(sheet, { row: lastRow, column: lastColumn })
}

/**
 * Extends the result by formatted rows and columns. A formatted row ends at the last column that the sheet stores, and
 * a formatted column at the last stored row.
 */
function withLineFormats(sheet: Worksheet, { row, column }: CellPosition): CellPosition {
  const { rows, columns } = sheet
  const isFormatted = (line: SheetColumn | undefined): boolean => line?.format !== undefined
  let lastFormattedRow = rows.lastRow
  while (lastFormattedRow >= 0 && !rows.getFormat(lastFormattedRow)) lastFormattedRow--
  const lastFormattedColumn = columns.findLastIndex(isFormatted)
  const endRow = Math.max(sheet.cellRowCount, rows.lastRow + 1) - 1
  const endColumn = Math.max(sheet.cellColumnCount, columns.length) - 1
  if (endRow < 0 || endColumn < 0) return { row, column }
  return {
    row: Math.max(row, lastFormattedRow, lastFormattedColumn >= 0 ? endRow : -1),
    column: Math.max(column, lastFormattedColumn, lastFormattedRow >= 0 ? endColumn : -1),
  }
}
