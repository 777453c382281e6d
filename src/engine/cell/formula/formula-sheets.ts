/** The sheets of a workbook, as references name them. */
import type { Worksheet } from '../model/worksheet'

/** The sheet of the same workbook with the name, in any case. */
export function findSheet(name: string, { workbook }: Worksheet): Worksheet | undefined {
  return workbook.getWorksheetByName(name)
}

/** From the first to the last sheet, in the order of the workbook; none when one of them is gone. */
export function sheetsBetween(first: Worksheet, last: Worksheet): readonly Worksheet[] {
  const { sheets } = first.workbook
  const from = sheets.indexOf(first)
  return from < 0 ? [] : sheets.slice(from, sheets.indexOf(last) + 1)
}
