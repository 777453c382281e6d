/** Fields are grouped by ranges, by parts of dates, or as the user has selected items, and ungrouped again. */
import { GroupBy, type PivotCacheField, type RangeGrouping } from '../cache/cache-field'
import {
  groupByDateParts,
  groupItems,
  type ItemSelection,
  ungroupField as ungroupCacheField,
} from '../cache/cache-grouping'
import { groupSelected, membersOf, ungroupSelected } from '../cache/field-group'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import type { PivotDraft } from '../pivot-draft'
import { indexRecords, withSubtotalItems } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import { PivotSortType } from '../table/pivot-codes'
import { PivotField, PivotItem } from '../table/pivot-field'
import { placeValues } from '../table/values-place'
import { sortedItems } from './field-sort'
import { followItems } from './source-change'
import { itemPlaces, type PlaceChanges, reindexTable } from './reindex'

/** The field with all items of its cache field, in their order. */
function withItemsOf(field: Readonly<PivotField>, { items: values }: Readonly<PivotCacheField>): Readonly<PivotField> {
  const items = Array.from({ length: values?.size ?? 0 }, (_, x) => withDefaults(PivotItem, { x }))
  return Object.assign(field.copy(), { items: withSubtotalItems(field, items), autoSortScope: undefined })
}

/** New fields of the cache stand outside of the one that they were made from. */
function addMadeFields(draft: PivotDraft, place: number, added: readonly number[]): void {
  const { table, cache } = draft
  const { rowFields, colFields, pivotFields = [] } = table
  const field = pivotFields[place]!
  table.pivotFields = [...pivotFields, ...added.map(each => withItemsOf(madeFrom(field), cache.cacheFields![each]!))]
  const inserted = (fields: readonly number[] | undefined): readonly number[] | undefined => {
    const at = fields?.indexOf(place) ?? -1
    return at < 0 ? fields : fields!.toSpliced(at, 0, ...added.toReversed())
  }
  table.rowFields = inserted(rowFields)
  table.colFields = inserted(colFields)
  placeValues(draft)
}

/** Without the name that the user has given the other one. */
const madeFrom = (field: Readonly<PivotField>): PivotField =>
  Object.assign(field.copy(), { name: undefined, dataField: false })

/** By ranges of numbers, or with `kinds` by parts of dates. The table has its cache for itself from now on. */
export function groupByRange(
  draft: PivotDraft,
  field: number,
  grouping: Readonly<RangeGrouping>,
  kinds?: readonly GroupBy[],
): void {
  if (draft.cache.cacheFields?.[field]?.rangeGrouping) ungroupField(draft, field)
  draft.separateCache()
  indexRecords(draft, field)
  const sorted = kinds?.toSorted((a, b) => a - b)
  const [first = GroupBy.range] = sorted ?? []
  const keepsInterval = !sorted || (sorted.length === 1 && first === GroupBy.days)
  const groupInterval = keepsInterval && Number(grouping.groupInterval) > 0 ? grouping.groupInterval : 1
  const added = groupByDateParts(
    draft.cache,
    field,
    Object.assign(grouping.copy(), { groupBy: first, groupInterval }),
    sorted,
  )
  const { table, cache } = draft
  const { pivotFields = [] } = table
  const pivotField = pivotFields[field]
  const cacheField = cache.cacheFields?.[field]
  if (!pivotField || !cacheField?.rangeGrouping) return
  table.pivotFields = pivotFields.with(field, withItemsOf(pivotField, cacheField))
  addMadeFields(draft, field, added)
}

/** The field shows its own values again; those that were made from it go. */
export function ungroupField(draft: PivotDraft, place: number): void {
  draft.separateCache()
  const { table, cache } = draft
  const before = cache.cacheFields ?? []
  const removed = new Set(ungroupCacheField(cache, place))
  const fields = new Map<number, number>()
  before.forEach((_, each) => {
    if (!removed.has(each)) fields.set(each, fields.size)
  })
  const pivotFields = (table.pivotFields ?? []).flatMap((field, each) => {
    if (removed.has(each)) return []
    if (each !== place) return field
    const cacheField = cache.cacheFields![fields.get(each)!]!
    const shown = withItemsOf(field, cacheField)
    const sortType = field.sortType === PivotSortType.descending ? PivotSortType.descending : PivotSortType.ascending
    return Object.assign(shown.copy(), { items: sortedItems(shown, cacheField, sortType) })
  })
  const lost = before.flatMap(({ name = '' }, each) => (removed.has(each) ? name : []))
  // What was chosen among the groups means nothing among the values.
  const items = new Map([[place, new Map<number, number>()]])
  reindexTable(draft, { pivotFields, fields, items, lost })
}

function putGroup(cache: PivotCacheDefinition, place: number, fieldGroup: PivotCacheField['fieldGroup']): void {
  const { cacheFields = [] } = cache
  cache.cacheFields = cacheFields.with(place, Object.assign(cacheFields[place]!.copy(), { fieldGroup }))
}

/** Shared items of a field become one group, in a field outside of it. Nothing happens for fields with ranges. */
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
  followGroups(draft, target.field, grouped.places)
}

/** The items of the field are other groups now; several can have become one, in the place of the first. */
function followGroups(draft: PivotDraft, place: number, places: PlaceChanges): void {
  const { table, cache } = draft
  const { pivotFields = [] } = table
  const before = pivotFields[place]!
  const taken = new Set<number>()
  const first = (before.items ?? []).filter(({ x }) => {
    const next = x === undefined ? undefined : places.get(x)
    if (next === undefined || taken.has(next)) return false
    taken.add(next)
    return true
  })
  const next = followItems(Object.assign(before.copy(), { items: first }), cache.cacheFields![place]!, places)
  const fields = new Map(pivotFields.map((_, each) => [each, each]))
  const items = new Map([[place, itemPlaces(before, next, places)]])
  reindexTable(draft, { pivotFields: pivotFields.with(place, next), fields, items, lost: [] })
}

/** Ungroups the whole field when it has ranges or parts of dates, else the groups of the selection. */
export function ungroupSelection(draft: PivotDraft, selection: ItemSelection): void {
  const { fieldGroup } = draft.cache.cacheFields?.[selection.field] ?? {}
  const base = fieldGroup?.base
  if (fieldGroup?.rangePr) return ungroupField(draft, base ?? selection.field)
  const baseItems = draft.cache.cacheFields?.[base ?? -1]?.sharedItems?.items
  if (!fieldGroup?.discretePr || !baseItems) return
  draft.separateCache()
  const { table, cache } = draft
  // Groups of one item have nothing to give back.
  const groups = new Set([...selection.items].filter(item => membersOf(fieldGroup, new Set([item])).size > 1))
  const ungrouped = ungroupSelected(fieldGroup, baseItems, groups)
  if (!ungrouped || groups.size === 0) return
  const { group, places, parts } = ungrouped
  if (new Set(group.discretePr).size === group.discretePr?.length) return ungroupField(draft, selection.field)
  putGroup(cache, selection.field, group)
  const { pivotFields = [] } = table
  const before = pivotFields[selection.field]!
  const items = (before.items ?? []).flatMap(item => {
    const { x } = item
    if (x === undefined) return item
    const own = parts.get(x)
    if (own) return Array.from(own.values(), part => withDefaults(PivotItem, { x: part }))
    const next = places.get(x)
    return next === undefined ? [] : Object.assign(item.copy(), { x: next })
  })
  const next = Object.assign(before.copy(), { items })
  const fields = new Map(pivotFields.map((_, each) => [each, each]))
  const changes = new Map([[selection.field, itemPlaces(before, next, places)]])
  reindexTable(draft, { pivotFields: pivotFields.with(selection.field, next), fields, items: changes, lost: [] })
}
