/** The one road on which pivot tables change: whoever edits one hands over what is to be done with its draft. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import { PivotDraft } from '../pivot-draft'
import { pivotSlicers } from '../slicer-seam'

export interface PivotChangeResult {
  /** Why nothing has changed. */
  readonly error?: ErrorId
  /** Nothing has changed either: cells with contents would be overwritten, and the user has to agree. */
  readonly needsConfirmation?: boolean
  /** The table's cells from now on. */
  readonly range?: CellRectangle
}

/** Changes the draft, or answers why it can't be done: then nothing has happened. */
export type PivotEdit = (draft: PivotDraft) => ErrorId | undefined | void

export function runPivotChange(
  sheet: Worksheet,
  tableId: string,
  change: PivotEdit,
  { isConfirmed = false } = {},
): PivotChangeResult {
  const draft = PivotDraft.open(sheet, tableId)
  if (!draft) return { error: c_oZylError.ID.PivotSourceError }
  const error = change(draft)
  if (typeof error === 'number') return { error }
  const { history } = sheet.workbook
  let refusal: PivotChangeResult | undefined
  history.runAction(ActionDescription.Unnamed, () => {
    draft.commit()
    refusal = pivotSlicers.laidOut(sheet, draft.table, [], isConfirmed)
    if (refusal) history.removeLastPoint()
  })
  return refusal ?? { range: draft.table.location?.ref }
}
