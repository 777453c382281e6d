/** Whoever uses a form control types into its cell. */
import { registerCellRights } from '../../model/controls/control-use'
import { reportRefusedContents } from '../../model/range/refused-contents'
import { checkCellRights } from '../book/cell-changes'
import { SheetDrawingObjects } from './sheet-drawing-objects'

registerCellRights(({ owner }, cell, then) => {
  if (!(owner instanceof SheetDrawingObjects)) return then(true)
  const { book } = owner
  const { sheet, rectangle: range } = cell
  checkCellRights(book.sheetViewOf(sheet.id), [range], undefined, isAllowed => {
    if (!isAllowed || reportRefusedContents(cell)) return then(false)
    book.coEditing.lock([{ sheetId: sheet.id, range }], then)
  })
})
