/** The road that commands take which change the sheet itself: its rows and columns, its order, how it is shown. */
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../model/cell-rectangle'
import type { ProtectionKind } from '../model/protection/sheet-protection-info'
import { isRangeLocked } from '../model/protection/sheet-protection'
import { closeCellEditor } from '../view/book/cell-editing'
import type { SheetGridView } from '../view/sheet/sheet-grid-view'
import type { SpreadsheetEditor } from './spreadsheet-editor'

/** The sheet that is shown, with what was typed written to it. Undefined without a workbook, and while the typed value is refused. */
export function readySheetView({ view }: SpreadsheetEditor): SheetGridView | undefined {
  return view && closeCellEditor(view) ? view.activeSheetView : undefined
}

type Right = ProtectionKind | 'contents'

export interface SheetChange {
  /** What the protection of the sheet has to allow. With "contents" it has to leave the cells of `ranges` unlocked. */
  readonly needs?: Right | readonly Right[]
  /** Cells that the user has to have a right to. */
  readonly ranges?: readonly CellRectangle[]
  /** Answers why it could not be done: then all that it has changed is taken back. */
  apply(): ErrorId | void
}

/** A sheet, which need not be the one that is shown. */
type SheetPlace = Pick<SheetGridView, 'model' | 'bookView'>

/** One step of undo. A refusal is told to the user. */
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
