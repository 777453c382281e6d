/** Runs commands that change a sheet itself, such as its rows and columns, its order or its view. */
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../model/cell-rectangle'
import type { ProtectionKind } from '../model/protection/sheet-protection-info'
import { isRangeLocked } from '../model/protection/sheet-protection'
import { closeCellEditor } from '../view/book/cell-editing'
import type { SheetGridView } from '../view/sheet/sheet-grid-view'
import type { SpreadsheetEditor } from './spreadsheet-editor'

/**
 * Writes pending input to its cell and returns the view of the active sheet. Returns undefined if there is no workbook
 * or if the input is refused.
 */
export function readySheetView({ view }: SpreadsheetEditor): SheetGridView | undefined {
  return view && closeCellEditor(view) ? view.activeSheetView : undefined
}

type Right = ProtectionKind | 'contents'

export interface SheetChange {
  /** Rights that the sheet's protection has to grant. "contents" means that the cells of `ranges` must be unlocked. */
  readonly needs?: Right | readonly Right[]
  /** Cells that the user must have a right to change. */
  readonly ranges?: readonly CellRectangle[]
  /** Makes the change. If it returns an error, all of its changes are undone. */
  apply(): ErrorId | void
}

/** Any sheet of the workbook, not only the active one. */
type SheetPlace = Pick<SheetGridView, 'model' | 'bookView'>

/** Runs a change in one undo step. If it is refused, the user is told why. */
export function changeSheet(view: SheetPlace, change: SheetChange): void {
  const { model, bookView } = view
  const { needs = [], ranges = [] } = change
  if (bookView.coEditing.isGloballyLocked) return
  const isForbidden = (need: Right): boolean =>
    need === 'contents'
      ? model.isForbidden() && ranges.some(range => isRangeLocked(model, range))
      : model.isForbidden(need)
  if ([needs].flat().some(isForbidden)) return reportRefusal(view, c_oZylError.ID.ProtectedSheetCellError)
  if (ranges.length > 0 && model.touchesDeniedUserRange(ranges)) {
    return reportRefusal(view, c_oZylError.ID.UserRangeDeniedError)
  }
  bookView.coEditing.lock([{ sheetId: model.id }], isGranted => {
    if (!isGranted) return
    const { history } = model.workbook
    const error = history.runAction(ActionDescription.Unnamed, () => {
      const refusal = change.apply()
      if (refusal) history.refuseAction()
      return refusal
    })
    if (error) reportRefusal(view, error)
  })
}

export function reportRefusal({ bookView }: SheetPlace, error: ErrorId): void {
  bookView.bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
}
