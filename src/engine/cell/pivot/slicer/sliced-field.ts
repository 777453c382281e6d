/** The field and the pivot tables that a slicer filters, and the values on its buttons. */
import type { AutoFilterValueItem } from '../../model/filters/filter-dialog-values'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { PivotCacheField } from '../cache/cache-field'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import { findCacheOfSlicers, findPivotTable } from '../pivot-store'
import { textOfValue } from '../table/item-texts'
import type { PivotField } from '../table/pivot-field'
import type { PivotTable } from '../table/pivot-table'
import { CrossFilter, type SlicerCacheInfo } from './slicer-records'

type Cache = Readonly<SlicerCacheInfo>

export interface ConnectedTable {
  readonly sheet: Worksheet
  readonly id: string
  readonly table: Readonly<PivotTable>
}

/** Returns the pivot tables of the slicer that still exist, in the order of the cache. */
export function connectedTables({ sheetsById }: Workbook, { pivotTables = [] }: Cache): readonly ConnectedTable[] {
  return pivotTables.flatMap(({ sheetId = '', name }) => {
    const sheet = sheetsById.get(sheetId)
    const id = sheet?.pivotTables.find(table => table.name === name)?.id
    const table = sheet && findPivotTable(sheet, id)
    return sheet && table && id !== undefined ? { sheet, id, table } : []
  })
}

interface SlicedField {
  readonly cache: Readonly<PivotCacheDefinition>
  readonly field: Readonly<PivotCacheField>
  /** Index of the field in the pivot cache. */
  readonly fieldIndex: number
}

/**
 * Returns the pivot field that a slicer filters, or undefined if the pivot cache no longer exists or no longer has the
 * field.
 */
export function findSlicedField(workbook: Workbook, { tabular, sourceName }: Cache): SlicedField | undefined {
  const cache = tabular && findCacheOfSlicers(workbook, tabular.pivotCacheId ?? -1)
  const fieldIndex = cache?.cacheFields?.findIndex(({ name }) => name === sourceName) ?? -1
  const field = cache?.cacheFields?.[fieldIndex]
  return cache && field && { cache, field, fieldIndex }
}

interface KnownValues {
  readonly field: Readonly<PivotCacheField>
  /** First connected pivot table, which can give other names to the items. */
  readonly table: Readonly<PivotTable> | undefined
  readonly values: readonly AutoFilterValueItem[]
}

/** Last values by slicer cache, because every frame needs them. */
const knownValues = new WeakMap<Cache, KnownValues>()

/**
 * Returns the values on the buttons, even if no pivot table is left, or undefined if the field no longer exists. Each
 * `val` is the index of a shared item, as in the filter menu of the field.
 */
export function pivotItemValues(workbook: Workbook, cache: Cache): readonly AutoFilterValueItem[] | undefined {
  const found = findSlicedField(workbook, cache)
  if (!found?.field.items) return undefined
  const { field, fieldIndex } = found
  const table = connectedTables(workbook, cache)[0]?.table
  const known = knownValues.get(cache)
  if (known?.field === field && known.table === table) return known.values
  const values = valuesOf(cache, field, table?.pivotFields?.[fieldIndex])
  knownValues.set(cache, { field, table, values })
  return values
}

function valuesOf(
  cache: Cache,
  field: Readonly<PivotCacheField>,
  { items = [], numFmt = field.numFmt }: Partial<Readonly<PivotField>> = {},
): readonly AutoFilterValueItem[] {
  const shared = field.items
  if (!shared) return []
  const names = new Map(items.map(({ x, n }) => [x, n]))
  const { crossFilter } = cache.options
  const values = (cache.tabular?.items ?? []).flatMap(({ x = -1, s: visible = false, nd = false }) => {
    if (x < 0 || x >= shared.size || (nd && cache.hideList)) return []
    const text = names.get(x) ?? textOfValue(shared.get(x), numFmt)
    const hasNoData = nd && crossFilter !== CrossFilter.none
    return { val: String(x), text, visible, ...(hasNoData && { hasNoData }) }
  })
  if (crossFilter !== CrossFilter.withDataFirst) return values
  return [...values.filter(({ hasNoData }) => !hasNoData), ...values.filter(({ hasNoData }) => hasNoData)]
}
