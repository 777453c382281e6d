/** Finds the sheets to which references refer. */
import type { Worksheet } from '../model/worksheet'

/** Finds a sheet of the same workbook by its name, regardless of case. */
export function findSheet(name: string, { workbook }: Worksheet): Worksheet | undefined {
  return workbook.getWorksheetByName(name)
}

/** Returns the sheets from `first` to `last` in the order of the workbook, or none if one of them was removed. */
export function sheetsBetween(first: Worksheet, last: Worksheet): readonly Worksheet[] {
  const { sheets } = first.workbook
  const from = sheets.indexOf(first)
  return from < 0 ? [] : sheets.slice(from, sheets.indexOf(last) + 1)
}
