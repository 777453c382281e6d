/** What a sheet asks of parts that build on it. Each part registers its answers when it loads. */
import type { CellRectangle } from './cell-rectangle'
import type { Worksheet } from './worksheet'

interface SheetSeams {
  /** Undefined when nobody has signed in. */
  getCurrentUserId(): string | undefined
  /** Adds a slicer, with an action of its own; undefined when there are none. */
  addSlicer(sheet: Worksheet, name: string): object | undefined
  /** The cells of the pivot table that has the cell. */
  getPivotTableAt(sheet: Worksheet, row: number, column: number): CellRectangle | undefined
  /** The cells of each table of the sheet. */
  getTableRanges(sheet: Worksheet): readonly CellRectangle[]
  /** Comments on cells of the range go; this is recorded. */
  removeComments(sheet: Worksheet, range: CellRectangle): void
}

export const sheetSeams: SheetSeams = {
  getCurrentUserId: () => undefined,
  addSlicer: () => undefined,
  getPivotTableAt: () => undefined,
  getTableRanges: () => [],
  removeComments() {},
}

export function registerSheetSeams(answers: Partial<SheetSeams>): void {
  Object.assign(sheetSeams, answers)
}
