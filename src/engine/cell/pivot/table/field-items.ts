/** Lists the items of a pivot field: first its values, then its subtotals. */
import { compareTexts } from '../../formula/comparisons'
import type { PivotCacheField } from '../cache/cache-field'
import { type PivotCacheValue, PivotValueType } from '../cache/cache-value'
import type { PivotCacheRecordStore } from '../cache/record-store'
import type { PivotDraft } from '../pivot-draft'
import { withDefaults } from './own-kinds'
import { DataConsolidateFunction, subtotalFlags } from './pivot-codes'
import { type PivotField, PivotItem } from './pivot-field'

const { default: defaultFunction } = DataConsolidateFunction
const flags = Object.entries(subtotalFlags) as readonly [keyof typeof subtotalFlags, DataConsolidateFunction][]

/**
 * Returns the subtotal functions of a field, in the order of the flags. If none is selected and `withDefault` is true,
 * returns the default function. The list is empty if the field has no subtotals.
 */
export function subtotalFunctions(
  field: Readonly<PivotField>,
  withDefault: boolean,
): readonly DataConsolidateFunction[] {
  if (!field.defaultSubtotal) return []
  const chosen = flags.flatMap(([flag, code]) => (field[flag] ? [code] : []))
  return chosen.length === 0 && withDefault ? [defaultFunction] : chosen
}

/** Returns the items with the subtotal items that match the current settings of the field. */
export function withSubtotalItems(
  field: Readonly<PivotField>,
  items: readonly Readonly<PivotItem>[] = field.items ?? [],
): readonly Readonly<PivotItem>[] {
  const { data, blank } = DataConsolidateFunction
  const listed = items.filter(({ t }) => t === data || t === blank)
  return [...listed, ...subtotalFunctions(field, true).map(t => withDefaults(PivotItem, { t }))]
}

/** Sort order by `PivotValueType`: numbers and dates, texts, booleans, errors, blanks. */
const ranks = [4, 2, 0, 3, 0, 1, 4]

interface SortedValue {
  readonly rank: number
  readonly val: PivotCacheValue['val']
}

/** Returns the positions of all values in ascending order. */
export function sortedPositions(items: PivotCacheRecordStore): readonly number[] {
  const values = Array.from({ length: items.size }, (_, index): SortedValue => {
    const { type = PivotValueType.Missing, val } = items.get(index)
    return { rank: ranks[type]!, val }
  })
  const compare = (one: SortedValue, other: SortedValue): number => {
    if (one.rank !== other.rank) return one.rank - other.rank
    if (typeof one.val === 'string' && typeof other.val === 'string') return compareTexts(one.val, other.val)
    return Number(one.val ?? 0) - Number(other.val ?? 0)
  }
  return values.map((_, index) => index).sort((a, b) => compare(values[a]!, values[b]!) || a - b)
}

/**
 * Replaces the values in the records of a field by positions of shared items, so that a pivot table can list these
 * items.
 */
export function indexRecords({ cache }: PivotDraft, fieldIndex: number): void {
  const { cacheFields = [], records } = cache
  const field = cacheFields[fieldIndex]
  const column = records?.columns?.[fieldIndex]
  if (!field?.sharedItems || !records?.columns || !column || column.indexes) return
  const items = field.sharedItems.items?.copy() ?? column.emptyCopy()
  const converted = column.copy()
  converted.convertToIndexes(items)
  const sharedItems = Object.assign(field.sharedItems.copy(), { items })
  cache.cacheFields = cacheFields.with(fieldIndex, Object.assign(field.copy(), { sharedItems }))
  cache.records = records.withColumns(records.columns.with(fieldIndex, converted))
}

/** Creates the items of a field in ascending order, unless it has items already. */
export function listItems(draft: PivotDraft, fieldIndex: number): void {
  indexRecords(draft, fieldIndex)
  const { pivotFields = [] } = draft.table
  const field = pivotFields[fieldIndex]
  const values = draft.cache.cacheFields?.[fieldIndex]?.items
  if (!field || !values || field.items?.some(({ x }) => x !== undefined)) return
  const items = orderOfItems(draft.cache.cacheFields![fieldIndex]!, values).map(x => withDefaults(PivotItem, { x }))
  draft.table.pivotFields = pivotFields.with(
    fieldIndex,
    Object.assign(field.copy(), { items: withSubtotalItems(field, items) }),
  )
}

/** Returns the order in which a field lists its items. Ranges and parts of dates keep the order of the cache. */
function orderOfItems(field: Readonly<PivotCacheField>, values: PivotCacheRecordStore): readonly number[] {
  return field.rangeGrouping ? Array.from({ length: values.size }, (_, index) => index) : sortedPositions(values)
}
