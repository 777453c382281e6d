/** What a sheet asks of parts that build on it. Each part registers its answers when it loads. */
import type { CellRectangle } from './cell-rectangle'
import type { Worksheet } from './worksheet'

export interface SheetSeams {
  /** The cells of each pivot table of the sheet. */
  getPivotRanges(sheet: Worksheet): readonly CellRectangle[]
}

export const sheetSeams: SheetSeams = {
  getPivotRanges: () => [],
}

export function registerSheetSeams(answers: Partial<SheetSeams>): void {
  Object.assign(sheetSeams, answers)
}
