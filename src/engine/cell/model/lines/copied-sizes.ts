import { lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { transferOffset } from '../structure/copied-cells'
import type { BlockTransfer } from '../structure/structure-followers'
import { changeColumns, changeRows } from './line-changes'

/**
 * Gives whole rows the heights of those that were moved or copied there. Rows without a height of their own are as
 * high as their contents there. Does nothing if the cells aren't whole rows. Must be called in an action.
 */
export function copyHeights(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet, target } = transfer
  if (source.width <= lastSheetColumn) return
  const { rows: offset } = transferOffset(transfer)
  const last = Math.min(target.r2, Math.max(sheet.rows.lastRow + offset, targetSheet.rows.lastRow))
  // Rows can be copied over each other.
  const heights = new Map<number, object>()
  for (let row = target.r1; row <= last; row++) {
    const { height, customHeight } = sheet.rows.load(row - offset) ?? sheet.allRows
    heights.set(row, { height: customHeight ? height : undefined, customHeight })
  }
  changeRows(targetSheet, target.r1, last, changed => Object.assign(changed, heights.get(changed.index)))
}

/**
 * Gives columns the widths of those that were moved or copied there, except for hidden ones. Must be called in an
 * action.
 */
export function copyWidths(transfer: BlockTransfer): void {
  const { sheet, source, targetSheet } = transfer
  const { columns: offset } = transferOffset(transfer)
  const { allColumns, format } = sheet
  // Columns can be copied over each other.
  const columns = [...sheet.columns]
  // Whole rows end after the last column that has a width of its own, on one of the sheets.
  const lastChanged = Math.max(columns.length, targetSheet.columns.length)
  const hasAllColumns = source.width > lastSheetColumn
  const last = hasAllColumns ? Math.min(source.c2, lastChanged) : source.c2
  const defaultWidth = format.defaultColumnWidth
  const isOtherDefault = defaultWidth !== targetSheet.format.defaultColumnWidth
  if (hasAllColumns && isOtherDefault) {
    const change = { width: defaultWidth, customWidth: true }
    changeColumns(targetSheet, 0, lastSheetColumn, changed => Object.assign(changed, change))
  }
  const missingWidth = isOtherDefault && !hasAllColumns ? defaultWidth : undefined
  for (let column = source.c1; column <= last; column++) {
    const { width = missingWidth, hidden } = columns[column] ?? allColumns
    const targetColumn = column + offset
    if (hidden) continue
    const customWidth = width !== undefined
    changeColumns(targetSheet, targetColumn, targetColumn, changed => Object.assign(changed, { width, customWidth }))
  }
}

/** Gives moved whole rows and columns their old heights and widths. Must be called in an action. */
export function keepSizes(transfer: BlockTransfer): void {
  copyHeights(transfer)
  if (transfer.source.height > lastSheetRow) copyWidths(transfer)
}
