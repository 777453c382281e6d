/** What was read late of tables and caches, together with what may have changed since. */
import type { PivotCacheDefinition } from './cache/pivot-cache'
import type { PivotTable } from './table/pivot-table'

type Table = Readonly<PivotTable>
type Cache = Readonly<PivotCacheDefinition>

/** By the short records. Asked twice, each is the same one. */
const wholeTables = new WeakMap<Table, Table>()
const wholeCaches = new WeakMap<Cache, Cache>()

/** Undefined when the text proves damaged. */
export function wholeTable(table: Table): Table | undefined {
  const { late, id, cache, location } = table
  if (!late) return table
  const known = wholeTables.get(table)
  const whole = known ?? (late.whole && Object.assign(late.whole.copy(), { id, cache, location }).share())
  if (whole) wholeTables.set(table, whole)
  return whole
}

export function wholeCache(cache: Cache): Cache | undefined {
  const { late, id, cacheSource, records } = cache
  if (!late) return cache
  const known = wholeCaches.get(cache)
  const whole = known ?? (late.whole && Object.assign(late.whole.copy(), { id, cacheSource, records }).share())
  if (whole) wholeCaches.set(cache, whole)
  return whole
}
