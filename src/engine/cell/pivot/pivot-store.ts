/** Where pivot tables and their caches stand, and how they change. Both never change themselves: others take their places. */
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { record } from '../../common/base/records/records'
import { ZylCH } from '../model/history/change-kinds'
import { registerDataRecords } from '../model/history/data-classes'
import { registerKind, registerWorkbookKind } from '../model/history/undo-handlers'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { PivotCacheDefinition } from './cache/pivot-cache'
import { followSource, leaveSource } from './cache/source'
import { HeldValue } from './table/own-kinds'
import type { PivotTable } from './table/pivot-table'

type Table = Readonly<PivotTable>
type Cache = Readonly<PivotCacheDefinition>

// Looking them up

/** The whole table; undefined when there is none with this id, or its text proves damaged. */
export function findPivotTable(sheet: Worksheet, id: string | undefined): Table | undefined {
  const table = sheet.pivotTables.find(each => each.id === id)
  return table && wholeTable(table)
}

/** The same for a cache of the workbook. */
export function findPivotCache(workbook: Workbook, id: string | undefined): Cache | undefined {
  const cache = id === undefined ? undefined : workbook.pivotCaches.get(id)
  return cache && wholeCache(cache)
}

/** The cache that slicers name by this number. */
export function findCacheOfSlicers(workbook: Workbook, pivotCacheId: number): Cache | undefined {
  for (const { id } of workbook.pivotCaches.values()) {
    const cache = findPivotCache(workbook, id)
    if (cache?.extension?.pivotCacheId === pivotCacheId) return cache
  }
  return undefined
}

/** Every pivot table of the workbook, as the lists of its sheets hold them, with its sheet. */
export function allPivotTables({ sheets }: Workbook): readonly { readonly sheet: Worksheet; readonly table: Table }[] {
  return sheets.flatMap(sheet => sheet.pivotTables.map(table => ({ sheet, table })))
}

/** Records that were read to the end, by the short ones. Asked twice, each is the same one. */
const wholeTables = new WeakMap<Table, Table>()
const wholeCaches = new WeakMap<Cache, Cache>()

/** What the short record has may have changed since. */
function wholeTable(table: Table): Table | undefined {
  const { late, id, cache, location } = table
  if (!late) return table
  const known = wholeTables.get(table)
  const whole = known ?? (late.whole && Object.assign(late.whole.copy(), { id, cache, location }).share())
  if (whole) wholeTables.set(table, whole)
  return whole
}

function wholeCache(cache: Cache): Cache | undefined {
  const { late, id, cacheSource, records } = cache
  if (!late) return cache
  const known = wholeCaches.get(cache)
  const whole = known ?? (late.whole && Object.assign(late.whole.copy(), { id, cacheSource, records }).share())
  if (whole) wholeCaches.set(cache, whole)
  return whole
}

// Changing them

/** A table before and after a change; undefined where there was none, or is none. */
export class PivotTableChange extends record({
  from: new HeldValue<Table>(),
  to: new HeldValue<Table>(),
}) {}

/** The same for a cache. */
export class PivotCacheChange extends record({
  from: new HeldValue<Cache>(),
  to: new HeldValue<Cache>(),
}) {}

registerDataRecords(160, PivotTableChange, PivotCacheChange)

/** Adds a table, changes it or takes it away. Cells stay as they are. */
export function replacePivotTable(sheet: Worksheet, given: Table | undefined, to: Table | undefined): void {
  if (given === to) return
  const { history } = sheet.workbook
  // Undo gives back the very record that stood there, perhaps with its text out of the file.
  const from = given && (sheet.pivotTables.find(({ id }) => id === given.id) ?? given)
  history.runAction(ActionDescription.Unnamed, () => {
    applyPivotTable(sheet, from, to)
    const range = to?.location?.ref ?? from?.location?.ref
    history.addChange(ZylCH.Pivot.TableReplaced, sheet.id, range, new PivotTableChange({ from, to }))
  })
}

/** The same for a cache, whose tables stay as they are. */
export function replacePivotCache(workbook: Workbook, given: Cache | undefined, to: Cache | undefined): void {
  if (given === to) return
  const { history } = workbook
  const from = given && (workbook.pivotCaches.get(given.id ?? '') ?? given)
  history.runAction(ActionDescription.Unnamed, () => {
    applyPivotCache(workbook, from, to)
    history.addChange(ZylCH.Pivot.CacheReplaced, undefined, undefined, new PivotCacheChange({ from, to }))
  })
}

/** What is new stands behind the others. */
function applyPivotTable(sheet: Worksheet, from: Table | undefined, to: Table | undefined): void {
  const { pivotTables } = sheet
  const place = from ? pivotTables.findIndex(({ id }) => id === from.id) : -1
  const added = to ? [to.share()] : []
  sheet.pivotTables = place < 0 ? [...pivotTables, ...added] : pivotTables.toSpliced(place, 1, ...added)
  sheet.formatsOutdated()
}

function applyPivotCache(workbook: Workbook, from: Cache | undefined, to: Cache | undefined): void {
  const { pivotCaches } = workbook
  if (from?.id !== undefined && from.id !== to?.id) {
    pivotCaches.delete(from.id)
    leaveSource(workbook, from)
  }
  if (to?.id === undefined) return
  pivotCaches.set(to.id, to.share())
  followSource(workbook, to)
}

registerKind(ZylCH.Pivot.TableReplaced, {
  data: PivotTableChange,
  apply({ sheet, isUndo }, { from, to }) {
    if (isUndo) applyPivotTable(sheet, to, from)
    else applyPivotTable(sheet, from, to)
  },
})

registerWorkbookKind(ZylCH.Pivot.CacheReplaced, {
  data: PivotCacheChange,
  apply({ workbook, isUndo }, { from, to }) {
    if (isUndo) applyPivotCache(workbook, to, from)
    else applyPivotCache(workbook, from, to)
  },
})
