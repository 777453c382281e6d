/** Finds the item of a field that each record has. */
import { SerialDate } from '../../format/numbers/serial-date'
import { GroupBy, type RangeGrouping } from '../cache/cache-field'
import { PivotValueType } from '../cache/cache-value'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import { groupItemIndex, withBounds } from '../cache/range-groups'
import type { PivotCacheRecordStore } from '../cache/record-store'

/**
 * Returns the position of the item plus 1 for each record, or 0 if it has none. Returns undefined for a field without a
 * list of items.
 */
export function itemsOfRecords(cache: Readonly<PivotCacheDefinition>, fieldIndex: number): Uint32Array | undefined {
  const { cacheFields = [], records } = cache
  const field = cacheFields[fieldIndex]
  const { rangePr, discretePr, groupItems, base = fieldIndex } = field?.fieldGroup ?? {}
  const column = records?.columns?.[groupItems ? base : fieldIndex]
  const shared = cacheFields[base]?.sharedItems?.items
  if (!column || !field) return undefined
  if (!groupItems) return column.indexes
  if (discretePr) return mapped(column.indexes, item => (discretePr[item] ?? -1) + 1)
  if (!rangePr) return undefined
  const groupOf = rangeGroups(withBounds(rangePr, cacheFields[base] ?? field), groupItems.size - 1)
  const { indexes } = column
  if (indexes) return mapped(indexes, item => groupOf(shared, item))
  const groups = new Uint32Array(column.size)
  for (let record = 0; record < groups.length; record++) groups[record] = groupOf(column, record)
  return groups
}

function mapped(indexes: Uint32Array | undefined, map: (item: number) => number): Uint32Array | undefined {
  const known: number[] = []
  return indexes?.map(index => (index === 0 ? 0 : (known[index] ??= map(index - 1))))
}

/**
 * Returns a function that gives the position of a value's group, counted from 1. Values that belong to no range, such
 * as texts, are in the first group, before the start.
 */
function rangeGroups(
  grouping: Readonly<RangeGrouping>,
  last: number,
): (values: PivotCacheRecordStore | undefined, index: number) => number {
  const known = new Map<number, number>()
  const areDates = (grouping.groupBy ?? GroupBy.range) !== GroupBy.range
  return (values, index) => {
    const { type, val } = values?.get(index) ?? {}
    if (typeof val !== 'number' || (type !== PivotValueType.Number && type !== PivotValueType.Date)) return 1
    let group = known.get(val)
    if (group === undefined) {
      group = 1 + groupItemIndex(grouping, areDates ? SerialDate.fromSerial(val) : val, last)
      known.set(val, group)
    }
    return group
  }
}
