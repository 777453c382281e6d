import { CellRectangle } from '../../model/cell-rectangle'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { fieldNames } from './heading-names'
import type { PivotCacheDefinition } from './pivot-cache'
import { hasUnknownSheet } from './source'

type Cache = Readonly<PivotCacheDefinition>

/**
 * Returns the cache with the sheet of its source cells, which files can leave out. It is the first sheet whose headings
 * are the names of the fields. Sheets with a pivot table of this cache are tried first. The cache is returned unchanged
 * if there is none.
 */
export function withSourceSheet({ sheets }: Workbook, cache: Cache): Cache {
  const { cacheSource, cacheFields = [] } = cache
  const { worksheetSource } = cacheSource ?? {}
  const range = CellRectangle.fromA1(worksheetSource?.ref ?? '')
  if (!worksheetSource || !range || !hasUnknownSheet(cache)) return cache
  const { c1, r1, c2, r2 } = range
  const rows = new CellRectangle(c1, r1 + 1, c2, r2)
  const names = cacheFields.flatMap(({ name = '', databaseField }) => (databaseField === false ? [] : name))
  const hasTable = ({ pivotTables }: Worksheet): boolean => pivotTables.some(table => table.cache === cache.id)
  const found = [...sheets.filter(hasTable), ...sheets].find(
    sheet => fieldNames({ sheet, range: rows, columnNames: undefined }, names)?.join() === names.join(),
  )
  if (!found) return cache
  const placed = Object.assign(worksheetSource.copy(), { sheet: found.name })
  const source = Object.assign(cacheSource!.copy(), { worksheetSource: placed })
  return Object.assign(cache.copy(), { cacheSource: source }).share()
}
