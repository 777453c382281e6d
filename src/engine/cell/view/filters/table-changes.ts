/** Creates tables, and inserts and deletes their rows and columns. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { CellRectangle, lastSheetRow } from '../../model/cell-rectangle'
import { type AddFilterOptions, makeTable, rangeForAdd } from '../../model/filters/filter-creation'
import { sharedFilteringMode } from '../../model/filters/filtering-mode'
import { changeTable, findTableOf, isFree, TableChangeKind } from '../../model/filters/table-structure'
import type { TablePart } from '../../model/tables/table-part'
import { setSelection } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { checkTablesOverlap } from './table-selection'

/**
 * Converts the selection to a table. `header` is whether the cells already have a header row, or the options that the
 * user has chosen.
 */
export function addTable(view: SheetGridView, styleName: string, header?: boolean | AddFilterOptions): void {
  const { model } = view
  const target = rangeForAdd(model, model.selection.activeRange, header, true)
  if (target.existing?.table || !checkTablesOverlap(view, target.before, target.before)) return
  changeLocked(view, target.range, () => makeTable(model, target, styleName))
}

/** Returns the range that is locked while the table changes. It includes the cells below if they are moved. */
function tableChangeLockRange(
  { model }: SheetGridView,
  { ref }: Readonly<TablePart>,
  kind: TableChangeKind,
  isOutside: boolean,
): CellRectangle | undefined {
  if (!ref || !isOutside || (kind !== TableChangeKind.rowAbove && kind !== TableChangeKind.rowBelow)) return ref
  const row = kind === TableChangeKind.rowBelow ? ref.r2 + 1 : ref.r1 - 1
  if (row < 0 || row > lastSheetRow) return ref
  const beside = new CellRectangle(ref.c1, row, ref.c2, row)
  return isFree(model, beside) ? ref.union(beside) : new CellRectangle(ref.c1, row, ref.c2, lastSheetRow)
}

/**
 * Inserts or deletes a part of a table. If `isOutside` is true, a row above or below the table is added to it. Returns
 * false if there is no such table, if the table has no style, or if filters are not shared with other users. Nothing
 * changes then.
 */
export function changeTableStructure(
  view: SheetGridView,
  tableName: string,
  kind: TableChangeKind,
  isOutside = false,
): boolean {
  const { model } = view
  const table = findTableOf(model, tableName)
  const locked = table && tableChangeLockRange(view, table, kind, isOutside)
  if (!table?.tableStyleInfo || !locked || !sharedFilteringMode.isOn) return false
  const selected = model.selection.activeRange
  const change = (): ErrorId => changeTable(model, table, kind, selected, isOutside)
  changeLocked(view, locked, change, () => {
    const range = findTableOf(model, tableName)?.ref
    if (!range || (range.r1 <= selected.r1 && range.r2 >= selected.r2)) return
    const [first, last] = [Math.max(range.r1, selected.r1), Math.min(range.r2, selected.r2)]
    if (first <= last) setSelection(view, new CellRectangle(selected.c1, first, selected.c2, last))
  })
  return true
}

/** Runs `change` as one undo step after locking the range. An error is reported, and leaves everything unchanged. */
function changeLocked(
  { model, bookView }: SheetGridView,
  range: CellRectangle,
  change: () => ErrorId,
  done?: () => void,
): void {
  const { bus, coEditing } = bookView
  const refuse = (error: ErrorId): void => {
    bus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
  }
  if (coEditing.isGloballyLocked) return
  if (model.isForbidden()) return refuse(c_oZylError.ID.ProtectedSheetCellError)
  if (model.touchesDeniedUserRange(range)) return refuse(c_oZylError.ID.UserRangeDeniedError)
  coEditing.lock([{ sheetId: model.id, range }], isGranted => {
    if (!isGranted) {
      bus.trigger('selectionChanged')
      return
    }
    const { history } = model.workbook
    const error = history.runAction(ActionDescription.Unnamed, () => {
      const refusal = change()
      if (refusal) history.refuseAction()
      return refusal
    })
    if (error) refuse(error)
    else done?.()
  })
}
