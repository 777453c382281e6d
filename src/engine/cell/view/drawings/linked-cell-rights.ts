/** Checks whether the user may change the linked cell of a form control, as for typing into it. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { registerCellRights } from '../../model/controls/control-use'
import { isRangeLocked, maySelectCells } from '../../model/protection/sheet-protection'
import type { Range } from '../../model/range/range'
import { reportRefusedContents } from '../../model/range/refused-contents'
import type { BookView } from '../book/book-view'
import { checkCellRights } from '../book/cell-changes'
import { SheetDrawingObjects } from './sheet-drawing-objects'

registerCellRights(({ owner }, cell, then) => {
  if (!(owner instanceof SheetDrawingObjects)) return then(true)
  const { book } = owner
  const { sheet, rectangle: range } = cell
  checkRights(book, cell, isAllowed => {
    if (!isAllowed || reportRefusedContents(cell)) return then(false)
    book.coEditing.lock([{ sheetId: sheet.id, range }], then)
  })
})

/**
 * Checks the rights for a linked cell. In many forms no cell can be selected; controls can then change only the cells
 * that are not locked.
 */
function checkRights(book: BookView, { sheet, rectangle: range }: Range, done: (isAllowed: boolean) => void): void {
  if (!sheet.isForbidden() || maySelectCells(sheet)) {
    return checkCellRights(book.sheetViewOf(sheet.id), [range], undefined, done)
  }
  const isOpen = !isRangeLocked(sheet, range) && !sheet.touchesDeniedUserRange([range])
  if (!isOpen) book.bus.trigger('zyl_onError', c_oZylError.ID.ProtectedSheetCellError, c_oZylError.Level.Ordinary)
  done(isOpen && !book.coEditing.isGloballyLocked)
}
