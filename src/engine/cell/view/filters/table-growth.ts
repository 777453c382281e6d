/** What is typed right beside or below a table becomes a part of it. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle } from '../../model/cell-rectangle'
import { tableGrowth } from '../../model/filters/filtering-mode'
import { autoExpansionFor, findTableOf, resizeTable } from '../../model/filters/table-structure'
import type { CellPosition } from '../../model/sheet-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** The user can take it back without the typed value: it is a step of its own. */
export function expandTableAfterInput({ model, bookView }: SheetGridView, cell: CellPosition): void {
  if (!tableGrowth.isOn) return
  const { bus, coEditing } = bookView
  const isFilled = model.visitCell(cell.row, cell.column, found => found !== undefined && !found.isEmpty())
  const grown = isFilled && autoExpansionFor(model, new CellRectangle(cell.column, cell.row))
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
