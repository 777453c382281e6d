/** Places in the workbook that links lead to. */
import { getRangesOfReference } from '../formula/text/reference-text'
import type { BookView } from '../view/book/book-view'
import { closeCellEditor } from '../view/book/cell-editing'
import { setSelection } from '../view/selection/change-selection'

/**
 * Selects the cells that the text names: "Sheet1!A1:B2", cells of the sheet that is shown, or a defined name. False when there are
 * none, or when their sheet is hidden.
 */
export function goToPlace(view: BookView, place: string): boolean {
  const { workbook } = view
  const { activeSheet } = workbook
  const [target] = activeSheet ? getRangesOfReference(place, activeSheet) : []
  if (!target || target.sheet.isHidden || !closeCellEditor(view)) return false
  if (target.sheet !== activeSheet) workbook.showSheet(target.sheet)
  setSelection(view.activeSheetView, target.rectangle, true)
  return true
}
