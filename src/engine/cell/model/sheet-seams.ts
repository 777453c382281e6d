/**
 * Functions that sheets need from modules that build on them. Each of these modules registers its functions when it
 * loads.
 */
import { onResetEngine } from '../../common/base/reset-engine'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { PivotTable } from '../pivot/table/pivot-table'
import type { CellRectangle } from './cell-rectangle'
import type { TablePart } from './tables/table-part'
import type { Workbook } from './workbook'
import type { Worksheet } from './worksheet'

interface SheetSeams {
  /** Returns the id of the signed-in user, or undefined if nobody has signed in. */
  getCurrentUserId(): string | undefined
  /** Removes the slicers that these drawings show. Recorded for undo. */
  removeSlicers(workbook: Workbook, drawings: readonly GraphicObjectBase[]): void
  /** Whether any slicers filter the table. */
  hasSlicers(workbook: Workbook, table: Readonly<TablePart>): boolean
  /** Returns the pivot table that contains the cell, even if the cell belongs to one of its page fields. */
  getPivotTableAt(sheet: Worksheet, row: number, column: number): Readonly<PivotTable> | undefined
  /**
   * Returns the data of the pivot table around a cell, with names in the first row and column and without grand totals.
   * Undefined if there is no such table, or if it shows no data.
   */
  findPivotData(sheet: Worksheet, cell: CellRectangle): CellRectangle | undefined
  /** Removes the pivot tables that lie completely in the range. Recorded for undo. */
  removePivotTables(sheet: Worksheet, range: CellRectangle): void
  /**
   * Updates the pivot tables after priorities of conditional formats have changed, because these tables refer to their
   * rules by priority. `priorities` has the new ones by the old ones, and undefined for removed rules. Recorded for
   * undo.
   */
  followRulePriorities(sheet: Worksheet, priorities: ReadonlyMap<number, number | undefined>): void
  /** Returns the range of each table on the sheet. */
  getTableRanges(sheet: Worksheet): readonly CellRectangle[]
  /** Removes the comments on cells of the range. Recorded for undo. */
  removeComments(sheet: Worksheet, range: CellRectangle): void
}

export const sheetSeams: SheetSeams = {
  getCurrentUserId: () => undefined,
  removeSlicers() {},
  hasSlicers: () => false,
  getPivotTableAt: () => undefined,
  findPivotData: () => undefined,
  removePivotTables() {},
  followRulePriorities() {},
  getTableRanges: () => [],
  removeComments() {},
}

export function registerSheetSeams(answers: Partial<SheetSeams>): void {
  Object.assign(sheetSeams, answers)
}
// The user who has signed in for this document may not be signed in for the next one.
onResetEngine(() => registerSheetSeams({ getCurrentUserId: () => undefined }))
