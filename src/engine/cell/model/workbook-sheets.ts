/** Sheets of a workbook: they come, go and change places. */
import type { Workbook } from './workbook'
import type { Worksheet } from './worksheet'

/** Puts a sheet in front of the one that has the position, or at the end. The active sheet stays active. */
export function insertSheet(workbook: Workbook, sheet: Worksheet, position = workbook.sheets.length): void {
  changeSheets(workbook, sheets => sheets.splice(position, 0, sheet))
  workbook.sheetsById.set(sheet.id, sheet)
}

/** Changes the list of sheets. Each knows its new place afterwards, and the active one stays active while it is there. */
function changeSheets(workbook: Workbook, change: (sheets: Worksheet[]) => void): void {
  const { sheets, activeSheet } = workbook
  change(sheets)
  sheets.forEach((sheet, index) => (sheet.index = index))
  if (activeSheet && sheets[activeSheet.index] === activeSheet) workbook.activeSheetIndex = activeSheet.index
  workbook.outdateSnapshot()
}
