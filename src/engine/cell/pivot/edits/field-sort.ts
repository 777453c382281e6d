/** Sorts and moves the items of a pivot field. */
import { GroupBy, type PivotCacheField } from '../cache/cache-field'
import type { PivotDraft } from '../pivot-draft'
import { sortedPositions } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import { PivotArea, PivotAreaReference } from '../table/pivot-area'
import { DataConsolidateFunction, PivotSortType, valuesFieldOfAreas } from '../table/pivot-codes'
import { AutoSortScope, type PivotField, type PivotItem } from '../table/pivot-field'
import { replaceItems } from './reindex'

/**
 * Sorts the items by the values of `dataField`, or by their labels if it is undefined. With `manual`, the items keep
 * their order.
 */
export function applyFieldSort(
  draft: PivotDraft,
  fieldIndex: number,
  sortType: PivotSortType,
  dataField?: number,
): void {
  const { table, cache } = draft
  const { pivotFields = [], dataFields = [] } = table
  const field = pivotFields[fieldIndex]
  if (!field) return
  const isSorted = sortType !== PivotSortType.manual
  const isByValues = isSorted && dataField !== undefined && dataFields[dataField] !== undefined
  const changed = Object.assign(field.copy(), {
    sortType,
    autoSortScope: isByValues ? new AutoSortScope({ pivotArea: areaOfValues(dataField) }) : undefined,
  })
  if (isSorted && !isByValues) changed.items = sortedItems(field, cache.cacheFields?.[fieldIndex], sortType)
  replaceItems(draft, fieldIndex, changed)
}

/** Moves an item to another position. The field is then no longer sorted. */
export function moveItem(draft: PivotDraft, fieldIndex: number, from: number, to: number): void {
  const field = draft.table.pivotFields?.[fieldIndex]
  const item = field?.items?.[from]
  if (!field?.items || !item) return
  const items = field.items.toSpliced(from, 1).toSpliced(to, 0, item)
  const changed = { items, sortType: PivotSortType.manual, autoSortScope: undefined }
  replaceItems(draft, fieldIndex, Object.assign(field.copy(), changed))
}

function areaOfValues(dataField: number): PivotArea {
  const reference = withDefaults(PivotAreaReference, { field: valuesFieldOfAreas, selected: false, x: [dataField] })
  return withDefaults(PivotArea, { dataOnly: false, outline: false, fieldPosition: 0, references: [reference] })
}

/** Returns the items in sorted order, with their settings. Subtotal items stay at the end. */
export function sortedItems(
  { items = [] }: Readonly<PivotField>,
  field: Readonly<PivotCacheField> | undefined,
  sortType: PivotSortType,
): readonly Readonly<PivotItem>[] {
  const values = field?.items
  if (!values) return items
  const { data, blank } = DataConsolidateFunction
  const isListed = ({ t }: Readonly<PivotItem>): boolean => t === data || t === blank
  const order = field.rangeGrouping ? orderOfGroups(field, values.size) : sortedPositions(values)
  const ranks = new Map(order.map((item, rank) => [item, rank]))
  const rankOf = ({ x = -1 }: Readonly<PivotItem>): number => ranks.get(x) ?? ranks.size
  const sign = sortType === PivotSortType.descending ? -1 : 1
  const listed = items.filter(isListed).toSorted((a, b) => sign * (rankOf(a) - rankOf(b)))
  return [...listed, ...items.filter(item => !isListed(item))]
}

/**
 * Returns the positions of the groups in calendar order, or in the order of their bounds. For months, the groups before
 * the start and after the end are last.
 */
function orderOfGroups({ rangeGrouping }: Readonly<PivotCacheField>, count: number): readonly number[] {
  const order = Array.from({ length: count }, (_, item) => item)
  return rangeGrouping?.groupBy === GroupBy.months ? [...order.slice(1, -1), 0, count - 1] : order
}
