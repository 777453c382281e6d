/** Adds and changes names of cells and formulas. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { NameRecord } from '../../formula/changes/notices'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { renameTableInViews } from '../../model/sheet-views/view-changes'
import { replaceTable } from '../../model/tables/table-changes'
import { keyOf } from '../../model/tables/table-column-names'
import type { TablePart } from '../../model/tables/table-part'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from './book-view'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when a defined name or a table was changed. `from` is undefined for a new name. */
    zyl_onEditDefName: [from: NameRecord | undefined, to: NameRecord]
    /** Raised when the list of names has changed. */
    zyl_onRefreshDefNameList: []
  }
}

/** Changes or adds a defined name, or renames a table. Formulas on all sheets are updated. */
export function editDefinedName(view: BookView, from: NameRecord | undefined, to: NameRecord): void {
  const { editor, coEditing, workbook } = view
  if (coEditing.isGloballyLocked || !editor.permits('edit')) return
  const { dependencyGraph: graph } = workbook
  // A table with the old name takes precedence: the change then renames that table, and `old` is
  // not used.
  const table = from && findTable(workbook, from.name)
  const old = from && graph.names.findIn(from.name, from.sheetId)
  // Stops before locks and events if nothing changes. For a table only the name counts, so a
  // different reference in `to` has no effect. A new name has neither `table` nor `old` and goes
  // on.
  if (table ? table.table.name === to.name : old && isSameName(old, to)) return
  // Only the first range of the old reference is locked; a table locks its whole area instead.
  const cells = table ? undefined : old && getRangesOfReference(old.reference, workbook.activeSheet!)[0]
  const [sheet, range] = table ? [table.sheet, table.table.ref] : [cells?.sheet, cells?.rectangle]
  // The name can be changed even if another user edits these cells.
  if (sheet && range) coEditing.lock([{ sheetId: sheet.id, range }])
  // The lock is on the old name if there is one, so changing "Tax" to "Vat" asks for "name Tax".
  // Whether the new name is free is checked only after the answer.
  coEditing.lock([{ objectId: `name ${from?.name ?? to.name}` }], isGranted => {
    const { LockRefusedError, InvalidNameError } = c_oZylError.ID
    if (!isGranted) editor.reportError(LockRefusedError)
    else if (!isNameFree(workbook, from, to)) editor.reportError(InvalidNameError)
    else {
      // `edit` returns undefined if it changed nothing, and then neither event is raised.
      const isDone = table ? renameTable(table.sheet, table.table, to.name) : graph.names.edit(from, to) !== undefined
      if (isDone) editor.raise('zyl_onEditDefName', from, to)
      if (isDone && !coEditing.isFastMode) editor.raise('zyl_onRefreshDefNameList')
    }
    // Both calls also run after a refused lock or an invalid name.
    view.bus.trigger('refreshSelectionName')
    view.requestDraw()
  })
}

function isSameName(one: NameRecord, other: NameRecord): boolean {
  const isAlike = one.name === other.name && one.sheetId === other.sheetId && one.reference === other.reference
  // A missing `isHidden` counts as false, so undefined and false are no difference.
  return isAlike && (one.isHidden ?? false) === (other.isHidden ?? false)
}

function isNameFree(workbook: Workbook, from: NameRecord | undefined, to: NameRecord): boolean {
  // A name that keeps its key and sheet skips the checks below, because the search for tables
  // would find the renamed table itself.
  const isKept = from && keyOf(from.name) === keyOf(to.name) && from.sheetId === to.sheetId
  return isKept || (!findTable(workbook, to.name) && workbook.dependencyGraph.names.check(to.name, to.sheetId).status)
}

interface FoundTable {
  readonly sheet: Worksheet
  readonly table: Readonly<TablePart>
}

function findTable({ sheets }: Workbook, name: string): FoundTable | undefined {
  for (const sheet of sheets) {
    const table = sheet.tables.find(each => keyOf(each.name) === keyOf(name))
    if (table) return { sheet, table }
  }
  return undefined
}

function renameTable(sheet: Worksheet, table: Readonly<TablePart>, name: string): boolean {
  // One action holds both steps, so that the table and the views that refer to it change together.
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    // The new name is set on a copy, so `table.name` in the next call is still the old name.
    replaceTable(sheet, table, Object.assign(table.copy(), { displayName: name }))
    renameTableInViews(sheet, table.name, name)
  })
  return true
}
