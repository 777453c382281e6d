/** Finds and replaces pivot tables and their caches. Their records are never changed in place, only replaced. */
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { record, string } from '../../common/base/records/records'
import type { CellRectangle } from '../model/cell-rectangle'
import type { PlaceMap } from '../model/co-editing/co-edit-offsets'
import { ZylCH } from '../model/history/change-kinds'
import { registerDataRecords } from '../model/history/data-classes'
import { moveRange } from '../model/history/data-transforms'
import { registerKind, registerWorkbookKind } from '../model/history/undo-handlers'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { PivotCacheDefinition } from './cache/pivot-cache'
import { withSourceRecords } from './cache/fill-cache'
import { followSource, leaveSource } from './cache/source'
import { sentPivotCache, sentPivotTable } from './sent-kinds'
import { releaseRules } from './sheet/pivot-rules'
import { HeldValue } from './table/own-kinds'
import { cellsOfPivotTable } from './table/page-cells'
import type { PivotTable } from './table/pivot-table'
import { wholeCache, wholeTable } from './whole-records'

type Table = Readonly<PivotTable>
type Cache = Readonly<PivotCacheDefinition>

// Lookup

/** Returns the complete pivot table, or undefined if there is none with this id or its XML is damaged. */
export function findPivotTable(sheet: Worksheet, id: string | undefined): Table | undefined {
  const table = sheet.pivotTables.find(each => each.id === id)
  return table && wholeTable(table)
}

/** Returns the complete pivot cache, or undefined if there is none with this id or its XML is damaged. */
export function findPivotCache(workbook: Workbook, id: string | undefined): Cache | undefined {
  const cache = id === undefined ? undefined : workbook.pivotCaches.get(id)
  return cache && wholeCache(cache)
}

/** Returns the cache to which slicers refer by this number. */
export function findCacheOfSlicers(workbook: Workbook, pivotCacheId: number): Cache | undefined {
  for (const { id } of workbook.pivotCaches.values()) {
    const cache = findPivotCache(workbook, id)
    if (cache?.extension?.pivotCacheId === pivotCacheId) return cache
  }
  return undefined
}

/**
 * Returns all pivot tables of the workbook with their sheets. Their XML may not be parsed yet: see `findPivotTable`.
 */
export function allPivotTables({ sheets }: Workbook): readonly { readonly sheet: Worksheet; readonly table: Table }[] {
  return sheets.flatMap(sheet => sheet.pivotTables.map(table => ({ sheet, table })))
}

/** Returns a copy of the pivot table in another place. The unread part of its XML stays as it is. */
export function movedTo(table: Table, ref: CellRectangle): Table {
  const location = table.location && Object.assign(table.location.copy(), { ref })
  return Object.assign(table.copy(), { location }).share()
}

// Changes

/**
 * Replacement of a pivot table in the undo history. `from` is undefined if the table was added, `to` if it was removed.
 */
export class PivotTableChange extends record({
  /** Old table, used only by undo. It isn't sent to other users, who find the table by its id. */
  from: new HeldValue<Table>(),
  id: string,
  to: sentPivotTable,
}) {
  transform(sheetId: string, places: PlaceMap): PivotTableChange {
    const { to } = this
    const { ref } = to?.location ?? {}
    const moved = ref && moveRange(ref, sheetId, places)
    return !to || !moved || moved === ref ? this : Object.assign(this.copy(), { to: movedTo(to, moved) })
  }
}

/**
 * Replacement of a pivot cache in the undo history. `from` is undefined if the cache was added, `to` if it was removed.
 */
export class PivotCacheChange extends record({ from: new HeldValue<Cache>(), id: string, to: sentPivotCache }) {}

registerDataRecords(160, PivotTableChange, PivotCacheChange)

/** Adds, replaces or removes a pivot table. The cells of the sheet don't change. */
export function replacePivotTable(sheet: Worksheet, oldTable: Table | undefined, to: Table | undefined): void {
  if (oldTable === to) return
  const { history } = sheet.workbook
  // Undo restores the record that the sheet holds, which may still have its unparsed XML from the file.
  const from = oldTable && (sheet.pivotTables.find(({ id }) => id === oldTable.id) ?? oldTable)
  history.runAction(ActionDescription.Unnamed, () => {
    applyPivotTable(sheet, from?.id, to)
    // All cells of both areas may change their appearance.
    const [before, after] = [from && cellsOfPivotTable(from), to && cellsOfPivotTable(to)]
    const range = before && after ? before.union(after) : (after ?? before)
    history.addChange(ZylCH.Pivot.TableReplaced, sheet.id, range, new PivotTableChange({ from, id: from?.id, to }))
    releaseRules(sheet, from, to)
  })
}

/** Adds, replaces or removes a pivot cache. Its pivot tables don't change. */
export function replacePivotCache(workbook: Workbook, oldCache: Cache | undefined, to: Cache | undefined): void {
  if (oldCache === to) return
  const { history } = workbook
  const from = oldCache && (workbook.pivotCaches.get(oldCache.id ?? '') ?? oldCache)
  history.runAction(ActionDescription.Unnamed, () => {
    applyPivotCache(workbook, from?.id, to)
    history.addChange(ZylCH.Pivot.CacheReplaced, undefined, undefined, new PivotCacheChange({ from, id: from?.id, to }))
  })
}

/** Replaces or removes the table with the old id, or appends a new one to the list. */
function applyPivotTable(sheet: Worksheet, oldId: string | undefined, to: Table | undefined): void {
  const { pivotTables, workbook } = sheet
  const index = oldId === undefined ? -1 : pivotTables.findIndex(({ id }) => id === oldId)
  // Formulas can depend on the definition of the pivot table, even if the cells they refer to don't change.
  for (const table of [pivotTables[index], to]) {
    const cells = table && cellsOfPivotTable(table)
    if (cells) workbook.dependencyGraph.markRangeDirty(sheet.id, cells)
  }
  const added = to ? [to.share()] : []
  sheet.pivotTables = index < 0 ? [...pivotTables, ...added] : pivotTables.toSpliced(index, 1, ...added)
  sheet.outdateFormats()
}

function applyPivotCache(workbook: Workbook, oldId: string | undefined, to: Cache | undefined): void {
  const { pivotCaches } = workbook
  if (oldId !== undefined && oldId !== to?.id) {
    pivotCaches.delete(oldId)
    leaveSource(workbook, oldId)
  }
  if (to?.id === undefined) return
  pivotCaches.set(to.id, to.share())
  followSource(workbook, to)
}

registerKind(ZylCH.Pivot.TableReplaced, {
  data: PivotTableChange,
  apply({ sheet, isUndo }, { from, id, to }) {
    if (isUndo) applyPivotTable(sheet, to?.id, from)
    else applyPivotTable(sheet, id, to)
  },
})

registerWorkbookKind(ZylCH.Pivot.CacheReplaced, {
  data: PivotCacheChange,
  apply({ workbook, isUndo }, { from, id, to }) {
    if (isUndo) applyPivotCache(workbook, to?.id, from)
    else applyPivotCache(workbook, id, to && workbook.isApplyingCoEditChanges ? withSourceRecords(workbook, to) : to)
  },
})
