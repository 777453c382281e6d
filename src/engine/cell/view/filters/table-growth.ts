/** Extends tables to cells that are filled directly beside or below them. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { tableGrowth } from '../../model/filters/filtering-mode'
import { findTotalRow } from '../../model/filters/column-totals'
import { autoExpansionFor, findTableOf, resizeTable } from '../../model/filters/table-structure'
import type { CellPosition } from '../../model/sheet-selection'
import type { TablePart } from '../../model/tables/table-part'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/**
 * Finds the table that is extended by these cells. They can begin within one of `tables`. Rows below a table extend it
 * up to the first blank one, and not if one of them has a sum.
 */
function growthOver(
  sheet: Worksheet,
  input: CellRectangle,
  tables = sheet.tables,
): ReturnType<typeof autoExpansionFor> {
  const overlapped = sheet.tables.find(table => {
    return table.ref?.intersects(input) && tables.some(({ name }) => name === table.name)
  })
  for (const part of overlapped?.ref ? input.difference(overlapped.ref) : [input]) {
    const isBelow = sheet.tables.some(({ ref }) => ref?.r2 === part.r1 - 1)
    const { c1, r1, c2, r2 } = part
    const cells = new CellRectangle(c1, r1, c2, isBelow ? lastRowBeforeGap(sheet, part) : r2)
    const isFilled = sheet.visitExistingByColumn(cells, cell => (cell.isEmpty() ? undefined : true))
    const grown = isFilled === true && autoExpansionFor(sheet, cells)
    if (grown && findTotalRow(sheet, cells, grown.range.r1) === undefined) return grown
  }
  return false
}

/** Returns the last row above the first blank one. This is the row above the cells if they begin with a blank one. */
function lastRowBeforeGap(sheet: Worksheet, cells: CellRectangle): number {
  let last = cells.r1 - 1
  sheet.visitExistingCells(cells, (cell, row) => {
    if (cell.isEmpty()) return undefined
    if (row > last + 1) return true
    last = row
    return undefined
  })
  return last
}

/**
 * Extends a table after a value was typed. This is a separate undo step, so that the user can undo it without losing
 * the value.
 */
export function expandTableAfterInput({ model, bookView }: SheetGridView, cell: CellPosition): void {
  if (!tableGrowth.isOn) return
  const { bus, coEditing } = bookView
  const grown = growthOver(model, new CellRectangle(cell.column, cell.row))
  if (!grown) {
    bus.trigger('toggleAutoCorrectOptions')
    return
  }
  const { name, range } = grown
  if (model.touchesDeniedUserRange(range)) {
    bus.trigger('zyl_onError', c_oZylError.ID.UserRangeDeniedError, c_oZylError.Level.Ordinary)
    return
  }
  if (model.isForbidden()) return
  coEditing.lock([{ sheetId: model.id, range }], isGranted => {
    const table = isGranted ? findTableOf(model, name) : undefined
    if (!table) return
    model.workbook.history.runAction(ActionDescription.Unnamed, () => resizeTable(model, table, range))
    if (coEditing.isFastMode) bus.trigger('toggleAutoCorrectOptions')
    else bus.trigger('toggleAutoCorrectOptions', true, { options: ['undoTableExpansion'], cell, sheetId: model.id })
  })
}

/**
 * Extends a table to cells that were filled, in the undo step in which this was done. `tables` are those that this step
 * has neither added nor moved, because the cells around a copied or moved table don't become a part of it.
 */
export function extendTableTo(
  view: SheetGridView,
  cells: CellRectangle,
  tables: readonly Readonly<TablePart>[] = view.model.tables,
): void {
  const { model, bookView } = view
  const grown = tableGrowth.isOn && !model.isForbidden() && growthOver(model, cells, tables)
  if (!grown || model.touchesDeniedUserRange(grown.range)) return
  const { name, range } = grown
  const table = bookView.coEditing.lock([{ sheetId: model.id, range }]) ? findTableOf(model, name) : undefined
  // Cells that are both below the table and right of it extend it twice.
  if (table && resizeTable(model, table, range) === c_oZylError.ID.No) extendTableTo(view, cells, tables)
}
