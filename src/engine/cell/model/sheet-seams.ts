/** What a sheet asks of parts that build on it. Each part registers its answers when it loads. */
import type { PivotTable } from '../pivot/table/pivot-table'
import type { CellRectangle } from './cell-rectangle'
import type { Worksheet } from './worksheet'

interface SheetSeams {
  /** Undefined when nobody has signed in. */
  getCurrentUserId(): string | undefined
  /** Adds a slicer, with an action of its own; undefined when there are none. */
  addSlicer(sheet: Worksheet, name: string): object | undefined
  /** The pivot table that has the cell, also as one of its page fields. */
  getPivotTableAt(sheet: Worksheet, row: number, column: number): Readonly<PivotTable> | undefined
  /** Those that lie wholly in the range go; this is recorded. */
  removePivotTables(sheet: Worksheet, range: CellRectangle): void
  /** The cells of each table of the sheet. */
  getTableRanges(sheet: Worksheet): readonly CellRectangle[]
  /** Comments on cells of the range go; this is recorded. */
  removeComments(sheet: Worksheet, range: CellRectangle): void
}

export const sheetSeams: SheetSeams = {
  getCurrentUserId: () => undefined,
  addSlicer: () => undefined,
  getPivotTableAt: () => undefined,
  removePivotTables() {},
  getTableRanges: () => [],
  removeComments() {},
}

export function registerSheetSeams(answers: Partial<SheetSeams>): void {
  Object.assign(sheetSeams, answers)
}
