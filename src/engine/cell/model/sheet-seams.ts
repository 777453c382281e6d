/** What a sheet asks of parts that build on it. Each part registers its answers when it loads. */
import { onResetEngine } from '../../common/base/reset-engine'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { PivotTable } from '../pivot/table/pivot-table'
import type { CellRectangle } from './cell-rectangle'
import type { TablePart } from './tables/table-part'
import type { Workbook } from './workbook'
import type { Worksheet } from './worksheet'

interface SheetSeams {
  /** Undefined when nobody has signed in. */
  getCurrentUserId(): string | undefined
  /** Slicers go together with the drawings that show them; this is recorded. */
  removeSlicers(workbook: Workbook, drawings: readonly GraphicObjectBase[]): void
  /** Whether slicers filter the table. */
  hasSlicers(workbook: Workbook, table: Readonly<TablePart>): boolean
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
  removeSlicers() {},
  hasSlicers: () => false,
  getPivotTableAt: () => undefined,
  removePivotTables() {},
  getTableRanges: () => [],
  removeComments() {},
}

export function registerSheetSeams(answers: Partial<SheetSeams>): void {
  Object.assign(sheetSeams, answers)
}
// The next document may have nobody who has signed in.
onResetEngine(() => registerSheetSeams({ getCurrentUserId: () => undefined }))
