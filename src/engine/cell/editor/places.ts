/** Goes to places in the workbook that links lead to. */
import { getRangesOfReference } from '../formula/text/reference-text'
import type { BookView } from '../view/book/book-view'
import { closeCellEditor } from '../view/book/cell-editing'
import { setSelection } from '../view/selection/change-selection'

/**
 * Selects the cells of a reference such as "Sheet1!A1:B2" or "A1", or of a defined name. Returns false if there are no
 * such cells or if their sheet is hidden.
 */
export function goToPlace(view: BookView, reference: string): boolean {
  const { workbook } = view
  const { activeSheet } = workbook
  const [target] = activeSheet ? getRangesOfReference(reference, activeSheet) : []
  if (!target || target.sheet.isHidden || !closeCellEditor(view)) return false
  if (target.sheet !== activeSheet) workbook.showSheet(target.sheet)
  setSelection(view.activeSheetView, target.rectangle)
  return true
}
