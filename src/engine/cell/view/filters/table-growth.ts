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
 * Finds the table that is extended by these cells. They can begin within one of `tables`. A sum below a table is not
 * included.
 */
function growthOver(
  sheet: Worksheet,
  input: CellRectangle,
  tables = sheet.tables,
): ReturnType<typeof autoExpansionFor> {
  const overlapped = sheet.tables.find(table => {
    return table.ref?.intersects(input) && tables.some(({ name }) => name === table.name)
  })
  for (const cells of overlapped?.ref ? input.difference(overlapped.ref) : [input]) {
    const grown = sheet.hasContents(cells) && autoExpansionFor(sheet, cells)
    const added = grown && cells.intersection(grown.range)
    if (added && findTotalRow(sheet, added, grown.range.r1) === undefined) return grown
  }
  return false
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
