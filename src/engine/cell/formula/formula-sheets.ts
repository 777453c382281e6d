/** The sheets of a workbook, as references name them. */
import type { SheetCells } from '../model/cells/cell-access'

/** A sheet that stands in a workbook. */
export interface FormulaSheet extends SheetCells {
  readonly name: string
  readonly workbook: { readonly worksheets: readonly FormulaSheet[] }
}

export function sheetName(sheet: SheetCells): string {
  return isFormulaSheet(sheet) ? sheet.name : ''
}

/** The sheet of the same workbook with the name, in any case. */
export function findSheet(name: string, sheet: SheetCells): SheetCells | undefined {
  const wanted = name.toUpperCase()
  return sheetsOf(sheet).find(other => sheetName(other).toUpperCase() === wanted)
}

/** From the first to the last sheet, in the order of the workbook; none when one of them is gone. */
export function sheetsBetween(first: SheetCells, last: SheetCells): readonly SheetCells[] {
  const sheets = sheetsOf(first)
  const from = sheets.indexOf(first)
  return from < 0 ? [] : sheets.slice(from, sheets.indexOf(last) + 1)
}

function sheetsOf(sheet: SheetCells): readonly SheetCells[] {
  return isFormulaSheet(sheet) ? sheet.workbook.worksheets : [sheet]
}

function isFormulaSheet(sheet: SheetCells): sheet is FormulaSheet {
  return 'workbook' in sheet
}
