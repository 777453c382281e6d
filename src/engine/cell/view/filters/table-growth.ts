/** Extends tables to cells that are filled directly beside or below them. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { tableGrowth } from '../../model/filters/filtering-mode'
import { withoutFoot } from '../../model/filters/list-foot'
import { autoExpansionFor, findTableOf, resizeTable } from '../../model/filters/table-structure'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** Finds the table that is extended by these cells. A sum below the table is not included. */
function growthOver(sheet: Worksheet, input: CellRectangle): ReturnType<typeof autoExpansionFor> {
  const isFilled = sheet.visitExistingByColumn(input, cell => (cell.isEmpty() ? undefined : true))
  const grown = isFilled === true && autoExpansionFor(sheet, input)
  return grown && withoutFoot(sheet, grown.range).r2 === grown.range.r2 && grown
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

/** Extends a table to pasted cells, in the undo step of the paste. */
export function extendTableTo({ model, bookView }: SheetGridView, cells: CellRectangle): void {
  const grown = tableGrowth.isOn && !model.isForbidden() && growthOver(model, cells)
  if (!grown || model.touchesDeniedUserRange(grown.range)) return
  const { name, range } = grown
  const table = bookView.coEditing.lock([{ sheetId: model.id, range }]) ? findTableOf(model, name) : undefined
  if (table) resizeTable(model, table, range)
}
