/** Groups pivot fields by ranges, parts of dates or selected items, and ungroups them. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { GroupBy, type PivotCacheField, type RangeGrouping } from '../cache/cache-field'
import {
  fieldsMadeFrom,
  groupByDateParts,
  groupItems,
  hasRangeGroups,
  type ItemSelection,
  ungroupField as ungroupCacheField,
} from '../cache/cache-grouping'
import { groupSelected, membersOf, ungroupSelected } from '../cache/field-group'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import { defaultRangeGrouping } from '../cache/range-groups'
import type { PivotDraft } from '../pivot-draft'
import { moveToColumnFields, moveToRowFields } from '../table/axis-fields'
import { indexRecords, withSubtotalItems } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import { PivotAxis, PivotSortType } from '../table/pivot-codes'
import { PivotField, PivotItem } from '../table/pivot-field'
import { filledOrUnset, placeValues } from '../table/values-place'
import { sortedItems } from './field-sort'
import { followItems } from './source-change'
import { type PositionChanges, reindexTable, replaceItems } from './reindex'

/** Returns the pivot field with all items of its cache field, in the order of the cache. */
function withItemsOf(field: Readonly<PivotField>, { items: values }: Readonly<PivotCacheField>): Readonly<PivotField> {
  const items = Array.from({ length: values?.size ?? 0 }, (_, x) => withDefaults(PivotItem, { x }))
  return Object.assign(field.copy(), { items: withSubtotalItems(field, items), autoSortScope: undefined })
}

/**
 * Adds pivot fields for new fields of the cache. On its axis, each is placed outside the field from which it was made.
 */
function addMadeFields(draft: PivotDraft, fieldIndex: number, added: readonly number[]): void {
  const { table, cache } = draft
  const { rowFields, colFields, pivotFields = [] } = table
  const field = pivotFields[fieldIndex]!
  table.pivotFields = [...pivotFields, ...added.map(each => withItemsOf(madeFrom(field), cache.cacheFields![each]!))]
  const inserted = (fields: readonly number[] | undefined): readonly number[] | undefined => {
    const at = fields?.indexOf(fieldIndex) ?? -1
    return at < 0 ? fields : fields!.toSpliced(at, 0, ...added.toReversed())
  }
  table.rowFields = inserted(rowFields)
  table.colFields = inserted(colFields)
  placeValues(draft)
}

/**
 * Copies a pivot field without the name that the user has given it. The copy of a page field isn't shown, so it has no
 * axis.
 */
const madeFrom = (field: Readonly<PivotField>): PivotField => {
  const axis = field.axis === PivotAxis.axisPage ? undefined : field.axis
  return Object.assign(field.copy(), { name: undefined, dataField: false, axis })
}

/**
 * Groups a field of numbers by ranges, or a field of dates by the parts in `kinds`. If `grouping` or `kinds` is
 * undefined, the defaults are used. Returns an error for fields with texts, and if `kinds` don't suit the values. The
 * table gets its own copy of the cache.
 */
export function groupByRange(
  draft: PivotDraft,
  fieldIndex: number,
  grouping: Readonly<RangeGrouping> | undefined,
  kinds?: readonly GroupBy[],
): ErrorId | undefined {
  const known = draft.cache.cacheFields?.[fieldIndex]
  // Fields such as "Years" have no values of their own.
  const base = known?.rangeGrouping ? (known.fieldGroup?.base ?? fieldIndex) : fieldIndex
  const source = draft.cache.cacheFields?.[base]
  const areDates = source?.kind === 'dates'
  const isOtherKind = kinds?.some(kind => areDates === (kind === GroupBy.range))
  if (!source || source.kind === 'texts' || isOtherKind) return c_oZylError.ID.PivotSourceError
  if (hasRangeGroups(draft.cache, base)) ungroupField(draft, base)
  // Fields in front of it may have been removed.
  const field = draft.cache.cacheFields!.findIndex(({ name }) => name === source.name)
  draft.separateCache()
  indexRecords(draft, field)
  const usedGrouping = grouping ?? defaultRangeGrouping(source)
  const sorted = (kinds ?? partsOf(source, usedGrouping))?.toSorted((a, b) => a - b)
  const [first = GroupBy.range] = sorted ?? []
  const keepsInterval = !sorted || (sorted.length === 1 && first === GroupBy.days)
  const groupInterval = keepsInterval && Number(usedGrouping.groupInterval) > 0 ? usedGrouping.groupInterval : 1
  const added = groupByDateParts(
    draft.cache,
    field,
    Object.assign(usedGrouping.copy(), { groupBy: first, groupInterval }),
    sorted,
  )
  const pivotField = draft.table.pivotFields?.[field]
  const cacheField = draft.cache.cacheFields?.[field]
  if (!pivotField || !cacheField?.rangeGrouping) return undefined
  dropFilters(draft, field)
  replaceItems(draft, field, withItemsOf(pivotField, cacheField), noItems)
  addMadeFields(draft, field, added)
  return undefined
}

/** Returns the part by which dates are grouped if the user has chosen none, or undefined for numbers. */
function partsOf({ kind }: Readonly<PivotCacheField>, { groupBy }: Readonly<RangeGrouping>): GroupBy[] | undefined {
  if (kind !== 'dates') return undefined
  return [groupBy === undefined || groupBy === GroupBy.range ? GroupBy.months : groupBy]
}

/** Removes the filters of a field by its labels and values, because they were made for its old groups. */
function dropFilters({ table }: PivotDraft, fieldIndex: number): void {
  table.filters = filledOrUnset((table.filters ?? []).filter(({ fld }) => fld !== fieldIndex))
}

/** Changes of item positions for a field whose groups are replaced: none of its old items is left. */
const noItems: PositionChanges = new Map()

/**
 * If a field is on no axis, puts it in the place of the first of the given groupings of its values, which are about to
 * be removed. Otherwise nothing would be left of them in the table.
 */
function showInsteadOf(draft: PivotDraft, fieldIndex: number, groupings: readonly number[]): void {
  const { rowFields = [], colFields = [], pageFields = [] } = draft.table
  if ([...rowFields, ...colFields, ...pageFields.map(({ fld }) => fld)].includes(fieldIndex)) return
  const row = rowFields.findIndex(field => groupings.includes(field))
  const column = colFields.findIndex(field => groupings.includes(field))
  if (row >= 0) moveToRowFields(draft, fieldIndex, undefined, row)
  else if (column >= 0) moveToColumnFields(draft, fieldIndex, undefined, column)
}

/**
 * Removes the groups of a field, so that it shows its own values again. Fields that were made from it are removed, and
 * so is the field itself if it consists only of groups.
 */
export function ungroupField(draft: PivotDraft, fieldIndex: number): void {
  draft.separateCache()
  const { table, cache } = draft
  const field = cache.cacheFields?.[fieldIndex]
  const isGrouping = field?.databaseField === false
  const base = isGrouping ? (field.fieldGroup?.base ?? fieldIndex) : fieldIndex
  indexRecords(draft, base)
  showInsteadOf(draft, base, [fieldIndex, ...fieldsMadeFrom(cache, fieldIndex)])
  const before = cache.cacheFields ?? []
  const removed = new Set(ungroupCacheField(cache, fieldIndex))
  const fields = new Map<number, number>()
  before.forEach((_, each) => {
    if (!removed.has(each)) fields.set(each, fields.size)
  })
  const pivotFields = (table.pivotFields ?? []).flatMap((field, each) => {
    if (removed.has(each)) return []
    if (each !== fieldIndex) return field
    const cacheField = cache.cacheFields![fields.get(each)!]!
    const shown = withItemsOf(field, cacheField)
    const sortType = field.sortType === PivotSortType.descending ? PivotSortType.descending : PivotSortType.ascending
    return Object.assign(shown.copy(), { items: sortedItems(shown, cacheField, sortType) })
  })
  const lost = before.flatMap(({ name = '' }, each) => (removed.has(each) ? name : []))
  dropFilters(draft, fieldIndex)
  reindexTable(draft, { pivotFields, fields, items: new Map([[fieldIndex, noItems]]), lost })
}

function putGroup(cache: PivotCacheDefinition, fieldIndex: number, fieldGroup: PivotCacheField['fieldGroup']): void {
  const { cacheFields = [] } = cache
  cache.cacheFields = cacheFields.with(fieldIndex, Object.assign(cacheFields[fieldIndex]!.copy(), { fieldGroup }))
}

/**
 * Merges shared items of a field into one group, in a separate field outside it. Does nothing for fields that are
 * grouped by ranges.
 */
export function groupSelectedItems(draft: PivotDraft, selection: ItemSelection): void {
  if (draft.cache.cacheFields?.[selection.field]?.rangeGrouping) return
  draft.separateCache()
  const { cache } = draft
  const count = cache.cacheFields?.length ?? 0
  const target = groupItems(cache, selection)
  const group = cache.cacheFields?.[target.field]?.fieldGroup
  const grouped = group && groupSelected(group, target.items)
  if (!grouped || target.field === selection.field) return
  putGroup(cache, target.field, grouped.group)
  if (target.field >= count) return addMadeFields(draft, selection.field, [target.field])
  followGroups(draft, target.field, grouped.newPositions)
}

/**
 * Updates a pivot field after its groups have changed. If several groups were merged, the new one takes the position of
 * the first.
 */
function followGroups(draft: PivotDraft, fieldIndex: number, newPositions: PositionChanges): void {
  const { table, cache } = draft
  const { pivotFields = [] } = table
  const before = pivotFields[fieldIndex]!
  const seenGroups = new Set<number>()
  const first = (before.items ?? []).filter(({ x }) => {
    const next = x === undefined ? undefined : newPositions.get(x)
    if (next === undefined || seenGroups.has(next)) return false
    seenGroups.add(next)
    return true
  })
  const next = followItems(
    Object.assign(before.copy(), { items: first }),
    cache.cacheFields![fieldIndex]!,
    newPositions,
  )
  replaceItems(draft, fieldIndex, next, newPositions)
}

/** Ungroups the whole field if it is grouped by ranges or parts of dates, otherwise only the selected groups. */
export function ungroupSelection(draft: PivotDraft, selection: ItemSelection): void {
  const { fieldGroup } = draft.cache.cacheFields?.[selection.field] ?? {}
  const base = fieldGroup?.base
  if (fieldGroup?.rangePr) return ungroupField(draft, base ?? selection.field)
  const baseItems = draft.cache.cacheFields?.[base ?? -1]?.sharedItems?.items
  if (!fieldGroup?.discretePr || !baseItems) return
  draft.separateCache()
  const { table, cache } = draft
  // A group with a single item can't be ungrouped.
  const groups = new Set([...selection.items].filter(item => membersOf(fieldGroup, new Set([item])).size > 1))
  const ungrouped = ungroupSelected(fieldGroup, baseItems, groups)
  if (!ungrouped || groups.size === 0) return
  const { group, newPositions, parts } = ungrouped
  if (new Set(group.discretePr).size === group.discretePr?.length) {
    return ungroupField(draft, selection.field)
  }
  putGroup(cache, selection.field, group)
  const { pivotFields = [] } = table
  const before = pivotFields[selection.field]!
  const items = (before.items ?? []).flatMap(item => {
    const { x } = item
    if (x === undefined) return item
    const memberPositions = parts.get(x)
    if (memberPositions) return Array.from(memberPositions.values(), part => withDefaults(PivotItem, { x: part }))
    const next = newPositions.get(x)
    return next === undefined ? [] : Object.assign(item.copy(), { x: next })
  })
  replaceItems(draft, selection.field, Object.assign(before.copy(), { items }), newPositions)
}
