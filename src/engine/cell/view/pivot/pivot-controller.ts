/** Users change pivot tables: with their rights, in one step of undo, and after a question where other cells would go. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { type PivotChangeResult, type PivotEdit, runPivotChange } from '../../pivot/edits/pivot-change'
import { allPivotTables } from '../../pivot/pivot-store'
import { showDetails } from '../../pivot/sheet/show-details'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** `done` hears whether the table has changed, perhaps later, when others or the user have been asked. */
export function changePivot(
  view: SheetGridView,
  tableId: string,
  change: PivotEdit,
  done?: (hasChanged: boolean) => void,
): void {
  const { model } = view
  runPivotStep(view, tableId, isConfirmed => runPivotChange(model, tableId, change, { isConfirmed }), done)
}

/** The records behind the active cell come to a sheet of their own, which is shown. */
export function showPivotDetails(view: SheetGridView, tableId: string): void {
  const { model } = view
  runPivotStep(view, tableId, () => {
    const error = showDetails(model, tableId, model.selection.activeCell)
    return error === undefined ? {} : { error }
  })
}

/** `step` changes the table with this id, or makes a new one. */
export function runPivotStep(
  view: SheetGridView,
  tableId: string | undefined,
  step: (isConfirmed: boolean) => PivotChangeResult,
  done?: (hasChanged: boolean) => void,
): void {
  const { model, bookView } = view
  const { workbook } = model
  const { cache } = model.pivotTables.find(({ id }) => id === tableId) ?? {}
  // The other tables on the cache may follow.
  const sheets = new Set([
    model,
    ...allPivotTables(workbook).flatMap(({ sheet, table }) =>
      cache !== undefined && table.cache === cache ? sheet : [],
    ),
  ])
  const fail = (error?: PivotChangeResult['error']): void => {
    if (error !== undefined) bookView.bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
    done?.(false)
  }
  if (bookView.coEditing.isGloballyLocked || model.isForbidden('pivotTables')) return fail()
  const locks = Array.from(sheets, ({ id }) => ({ sheetId: id }))
  const run = (isConfirmed: boolean): void => {
    bookView.coEditing.lock(locks, isGranted => {
      if (!isGranted) return fail()
      const { error, needsConfirmation } = step(isConfirmed)
      if (error !== undefined) return fail(error)
      if (!needsConfirmation) return done?.(true)
      bookView.bus.trigger('zyl_onConfirmAction', 'ReplaceContentsConfirm', agrees => {
        if (agrees) run(true)
        else fail()
      })
    })
  }
  run(false)
}
