/** Completes pivot tables and caches whose XML is parsed late, and keeps changes that were made before. */
import type { PivotCacheDefinition } from './cache/pivot-cache'
import type { PivotTable } from './table/pivot-table'

type Table = Readonly<PivotTable>
type Cache = Readonly<PivotCacheDefinition>

/** Complete tables by their partly read records, so that each is built only once. */
const wholeTables = new WeakMap<Table, Table>()
const wholeCaches = new WeakMap<Cache, Cache>()

/** Returns the complete pivot table, or undefined if its XML is damaged. */
export function wholeTable(table: Table): Table | undefined {
  const { late, id, cache, location } = table
  if (!late) return table
  const known = wholeTables.get(table)
  const whole = known ?? (late.whole && Object.assign(late.whole.copy(), { id, cache, location }).share())
  if (whole) wholeTables.set(table, whole)
  return whole
}

/** Returns the complete pivot cache, or undefined if its XML is damaged. */
export function wholeCache(cache: Cache): Cache | undefined {
  const { late, id, cacheSource, records } = cache
  if (!late) return cache
  const known = wholeCaches.get(cache)
  const whole = known ?? (late.whole && Object.assign(late.whole.copy(), { id, cacheSource, records }).share())
  if (whole) wholeCaches.set(cache, whole)
  return whole
}
