/**
 * Changes to pivot tables by the user. Each one respects locks and protection, is one undo step, and asks before other
 * cells are replaced.
 */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { type PivotChangeResult, type PivotEdit, runPivotChange } from '../../pivot/edits/pivot-change'
import { allPivotTables } from '../../pivot/pivot-store'
import { showDetails } from '../../pivot/sheet/show-details'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/**
 * Changes a pivot table. `done` is called with whether it has changed. This can happen later, if a lock is requested or
 * the user is asked.
 */
export function changePivot(
  view: SheetGridView,
  tableId: string,
  change: PivotEdit,
  done?: (hasChanged: boolean) => void,
): void {
  const { model } = view
  runPivotStep(view, tableId, isConfirmed => runPivotChange(model, tableId, change, { isConfirmed }), done)
}

/** Copies the records behind the active cell to a new sheet and shows it. */
export function showPivotDetails(view: SheetGridView, tableId: string): void {
  const { model } = view
  runPivotStep(view, tableId, () => {
    const error = showDetails(model, tableId, model.selection.activeCell)
    return error === undefined ? {} : { error }
  })
}

/**
 * Runs a step that changes the pivot table `tableId`, or creates one if `tableId` is undefined. The step runs again,
 * with `isConfirmed`, after the user has agreed to replace other cells.
 */
export function runPivotStep(
  view: SheetGridView,
  tableId: string | undefined,
  step: (isConfirmed: boolean) => PivotChangeResult,
  done?: (hasChanged: boolean) => void,
): void {
  const { model, bookView } = view
  const { workbook } = model
  const { cache } = model.pivotTables.find(({ id }) => id === tableId) ?? {}
  // Other tables with the same cache can change as well, so their sheets are locked too.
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
