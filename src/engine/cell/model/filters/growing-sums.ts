import { withNewRows } from '../../formula/changes/new-rows'
import { CellRectangle, lastSheetColumn } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'
import { isPlainSum, referencesOf } from './column-totals'
import { rewriteCell } from './rewritten-formulas'

/**
 * Extends sums to rows that were inserted between them and the cells that they add up, such as a new item above a total.
 * Only sums directly below the new rows are extended, if they add up several cells of their own column.
 */
export function extendSums(sheet: Worksheet, { r1, r2 }: CellRectangle): void {
  sheet.visitExistingCells(new CellRectangle(0, r2 + 1, lastSheetColumn, r2 + 1), cell => {
    const { column } = cell
    if (!isPlainSum(cell)) return
    const before = referencesOf(cell).find(range => range.c1 === column && range.c2 === column && range.r2 === r1 - 1)
    if (!before) return
    const after = new CellRectangle(column, before.r1, column, r2)
    rewriteCell(cell, stack => withNewRows(stack, { sheet, before, after }, true))
  })
}
