/** Refreshes pivot tables from their source, or gives them another source. Settings of the user are kept. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { FieldGroup, GroupBy, type PivotCacheField, type RangeGrouping } from '../cache/cache-field'
import { PivotValueType } from '../cache/cache-value'
import { fieldsMadeFrom, groupByDateParts } from '../cache/cache-grouping'
import { withFieldPlaces } from '../cache/calculated-items'
import { filledCache } from '../cache/fill-cache'
import type { CacheSource, CalculatedItem, PivotCacheDefinition } from '../cache/pivot-cache'
import { defaultRangeGrouping } from '../cache/range-groups'
import type { PivotCacheRecordStore } from '../cache/record-store'
import type { PivotDraft } from '../pivot-draft'
import { indexRecords, withSubtotalItems } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import { PivotSortType } from '../table/pivot-codes'
import { PivotField, PivotItem } from '../table/pivot-field'
import { sortedItems } from './field-sort'
import { type ItemChanges, itemPlaces, type PlaceChanges, reindexTable } from './reindex'

const { PivotSourceError } = c_oZylError.ID

/** Changes the source of a single pivot table. Other tables on its cache keep the old source. */
export function changeDataSource(draft: PivotDraft, source: Readonly<CacheSource>): ErrorId | undefined {
  const known = draft.cache
  draft.separateCache()
  draft.cache.cacheSource = source
  const error = refill(draft, [draft])
  if (error !== undefined) draft.cache = known
  return error
}

/** Reads the source again and updates all pivot tables on the cache. */
export function refreshCache(draft: PivotDraft, others: () => readonly PivotDraft[]): ErrorId | undefined {
  return refill(draft, [draft, ...others()])
}

function refill(draft: PivotDraft, tables: readonly PivotDraft[]): ErrorId | undefined {
  const before = draft.cache
  const filled = filledCache(draft.workbook, before)
  if (!filled) return PivotSourceError
  draft.cache = filled.copy()
  const { fields, shared } = followFields(draft, before)
  const lost = (before.cacheFields ?? []).flatMap(({ name = '' }, place) => (fields.has(place) ? [] : name))
  for (const table of tables) {
    table.cache = draft.cache
    const pivotFields = newPivotFields(table, fields, shared)
    const items = new Map<number, PlaceChanges>()
    table.table.pivotFields?.forEach((field, place) => {
      const next = pivotFields[fields.get(place) ?? -1]
      const changes = shared.get(place)
      if (next && changes && field.items) items.set(place, itemPlaces(field, next, changes))
    })
    reindexTable(table, { pivotFields, fields, items, lost })
  }
  return undefined
}

interface FollowedFields {
  /** New positions of the fields by their old ones. */
  readonly fields: PlaceChanges
  /** New positions of the shared items or groups, by the old position of their field. */
  readonly shared: ItemChanges
}

/**
 * Copies the groups and formulas of the old cache to the new one, and returns the new positions of its fields and
 * items.
 */
function followFields(draft: PivotDraft, before: Readonly<PivotCacheDefinition>): FollowedFields {
  const fields = new Map<number, number>()
  const shared = new Map<number, PlaceChanges>()
  const oldFields = before.cacheFields ?? []
  const names = new Map((draft.cache.cacheFields ?? []).map(({ name = '' }, place) => [name.toUpperCase(), place]))
  oldFields.forEach(({ name = '', databaseField, sharedItems, caption }, place) => {
    const next = databaseField === false ? undefined : names.get(name.toUpperCase())
    if (next === undefined) return
    fields.set(place, next)
    if ((sharedItems?.items?.size ?? 0) > 0) indexRecords(draft, next)
    if (caption !== undefined) changeCacheField(draft.cache, next, { caption })
    addCalculated(draft.cache, next, sharedItems?.items)
    shared.set(place, sameItems(sharedItems?.items, draft.cache.cacheFields?.[next]?.sharedItems?.items))
  })
  oldFields.forEach((field, place) => {
    if (field.rangeGrouping && field.databaseField !== false && fields.has(place)) {
      regroupRanges(draft.cache, before, place, fields, shared)
    }
  })
  oldFields.forEach((field, place) => {
    if (field.databaseField !== false || fields.has(place)) return
    if (field.fieldGroup?.discretePr) regroupItems(draft.cache, field, place, fields, shared)
    if (field.formula !== undefined) fields.set(place, addCacheField(draft.cache, field.copy()))
  })
  followParents(draft.cache, oldFields, fields)
  const { calculatedItems } = before
  draft.cache.calculatedItems =
    calculatedItems &&
    withFieldPlaces(
      calculatedItems.flatMap(item => withItemPlaces(item, shared) ?? []),
      fields,
    )
  return { fields, shared }
}

function changeCacheField(cache: PivotCacheDefinition, place: number, changes: Partial<PivotCacheField>): void {
  const { cacheFields = [] } = cache
  const field = cacheFields[place]
  if (field) cache.cacheFields = cacheFields.with(place, Object.assign(field.copy(), changes))
}

function addCacheField(cache: PivotCacheDefinition, field: Readonly<PivotCacheField>): number {
  const { cacheFields = [] } = cache
  cache.cacheFields = [...cacheFields, field]
  return cacheFields.length
}

/** Adds the calculated items of the old cache, which don't occur in the records. */
function addCalculated(cache: PivotCacheDefinition, place: number, before: PivotCacheRecordStore | undefined): void {
  const calculated = Array.from({ length: before?.size ?? 0 }, (_, item) => item).filter(
    item => before!.get(item).attributes?.f,
  )
  const { sharedItems } = cache.cacheFields?.[place] ?? {}
  if (calculated.length === 0 || !sharedItems?.items) return
  const items = sharedItems.items.copy()
  for (const item of calculated) items.addFrom(before!, item)
  changeCacheField(cache, place, { sharedItems: Object.assign(sharedItems.copy(), { items }) })
}

const keyOf = (items: PivotCacheRecordStore, item: number): string => {
  const { type = PivotValueType.Missing, val } = items.get(item)
  return `${type} ${val}`
}

/** Returns the new positions of all items that have an equal type and value in the new store. */
function sameItems(before: PivotCacheRecordStore | undefined, after: PivotCacheRecordStore | undefined): PlaceChanges {
  if (!before || !after) return new Map()
  const places = new Map(Array.from({ length: after.size }, (_, item) => [keyOf(after, item), item]))
  return new Map(
    Array.from({ length: before.size }, (_, item): [number, number] => [
      item,
      places.get(keyOf(before, item)) ?? -1,
    ]).filter(([, item]) => item >= 0),
  )
}

/** Groups a field by ranges again. Bounds that the user hasn't set are adapted to the new values. */
function regroupRanges(
  cache: PivotCacheDefinition,
  before: Readonly<PivotCacheDefinition>,
  place: number,
  fields: Map<number, number>,
  shared: Map<number, PlaceChanges>,
): void {
  const next = fields.get(place)!
  const field = cache.cacheFields?.[next]
  const { cacheFields = [] } = before
  const old = cacheFields[place]!.rangeGrouping!
  // The old groups can't be used if the kind of values has changed.
  if (!field || field.kind !== cacheFields[place]!.kind) return
  const proposed = defaultRangeGrouping(field)
  const grouping: RangeGrouping = Object.assign(old.copy(), {
    ...(old.autoStart !== false && { startNum: proposed.startNum, startDate: proposed.startDate }),
    ...(old.autoEnd !== false && { endNum: proposed.endNum, endDate: proposed.endDate }),
  })
  const further = fieldsMadeFrom(before, place).filter(each => cacheFields[each]?.rangeGrouping)
  const kinds = [place, ...further].map(each => cacheFields[each]!.rangeGrouping!.groupBy ?? GroupBy.range)
  const added = groupByDateParts(cache, next, grouping, kinds)
  further.forEach((each, i) => {
    if (added[i] === undefined) return
    fields.set(each, added[i])
    changeCacheField(cache, added[i], { name: cacheFields[each]!.name })
  })
  for (const each of [place, ...further]) {
    const items = cache.cacheFields?.[fields.get(each) ?? -1]?.items
    shared.set(each, sameItems(cacheFields[each]!.items, items))
  }
}

/**
 * Restores groups of selected items. Items are matched by type and value, and each new item becomes a group of its own.
 */
function regroupItems(
  cache: PivotCacheDefinition,
  field: Readonly<PivotCacheField>,
  place: number,
  fields: Map<number, number>,
  shared: Map<number, PlaceChanges>,
): void {
  const { base = -1, discretePr = [], groupItems } = field.fieldGroup!
  const next = fields.get(base)
  const items = cache.cacheFields?.[next ?? -1]?.sharedItems?.items
  if (next === undefined || !items || !groupItems) return
  const groupOf = new Map<number, number>()
  for (const [item, after] of shared.get(base) ?? []) groupOf.set(after, discretePr[item] ?? -1)
  const groups = groupItems.emptyCopy()
  const places = new Map<string, number>()
  const newPlace = (source: PivotCacheRecordStore, item: number): number => {
    const key = keyOf(source, item)
    let known = places.get(key)
    if (known === undefined) {
      known = groups.size
      groups.addFrom(source, item)
      places.set(key, known)
    }
    return known
  }
  const discrete = Array.from({ length: items.size }, (_, item) => {
    const group = groupOf.get(item) ?? -1
    return group >= 0 ? newPlace(groupItems, group) : newPlace(items, item)
  })
  const fieldGroup = new FieldGroup({ base: next, discretePr: discrete, groupItems: groups })
  fields.set(place, addCacheField(cache, Object.assign(field.copy(), { fieldGroup })))
  shared.set(place, sameItems(groupItems, groups))
}

/** Restores the links from fields to the fields that were made from them. */
function followParents(
  cache: PivotCacheDefinition,
  oldFields: readonly Readonly<PivotCacheField>[],
  fields: PlaceChanges,
): void {
  oldFields.forEach(({ fieldGroup }, place) => {
    const next = fields.get(place)
    const par = fields.get(fieldGroup?.par ?? -1)
    if (next === undefined || par === undefined) return
    const group = cache.cacheFields?.[next]?.fieldGroup?.copy() ?? new FieldGroup()
    if (group.par !== par) changeCacheField(cache, next, { fieldGroup: Object.assign(group, { par }) })
  })
}

/** Returns the calculated item with new positions, or undefined if an item that it applies to was removed. */
function withItemPlaces(item: Readonly<CalculatedItem>, shared: ItemChanges): Readonly<CalculatedItem> | undefined {
  let isLost = false
  const references = item.pivotArea?.references?.map(reference => {
    const changes = shared.get(reference.field ?? -1)
    const x = changes ? reference.x?.map(each => changes.get(each) ?? -1) : reference.x
    isLost ||= x?.includes(-1) ?? false
    return Object.assign(reference.copy(), { x })
  })
  if (isLost) return undefined
  return Object.assign(item.copy(), {
    pivotArea: item.pivotArea && Object.assign(item.pivotArea.copy(), { references }),
  })
}

/**
 * Returns one pivot field for each field of the new cache, with the settings of the old pivot field if there was one.
 */
function newPivotFields(
  { table, cache }: PivotDraft,
  fields: PlaceChanges,
  shared: ItemChanges,
): readonly Readonly<PivotField>[] {
  const origins = new Map(Array.from(fields, ([before, after]) => [after, before]))
  return (cache.cacheFields ?? []).map((cacheField, place) => {
    const origin = origins.get(place)
    const before = origin === undefined ? undefined : table.pivotFields?.[origin]
    if (origin === undefined || !before) return withDefaults(PivotField, { showAll: false })
    return before.items ? followItems(before, cacheField, shared.get(origin) ?? new Map()) : before
  })
}

/**
 * Returns the pivot field with the items of a changed cache field. Known items keep their order and settings. New items
 * are visible, and are appended unless the field is sorted. Ranges and parts of dates that were in order stay in order.
 */
export function followItems(
  before: Readonly<PivotField>,
  cacheField: Readonly<PivotCacheField>,
  shared: PlaceChanges,
): Readonly<PivotField> {
  const kept = (before.items ?? []).flatMap(item => {
    const x = item.x === undefined ? undefined : shared.get(item.x)
    return x === undefined ? [] : Object.assign(item.copy(), { x, m: false })
  })
  const known = new Set(kept.map(({ x }) => x))
  const added = Array.from({ length: cacheField.items?.size ?? 0 }, (_, x) => x).filter(x => !known.has(x))
  const items = [...kept, ...added.map(x => withDefaults(PivotItem, { x }))]
  const isInOrder = kept.every(({ x }, place) => place === 0 || x! > kept[place - 1]!.x!)
  if (cacheField.rangeGrouping && isInOrder) items.sort((a, b) => a.x! - b.x!)
  const field = Object.assign(before.copy(), { items: withSubtotalItems(before, items) })
  const { sortType = PivotSortType.manual } = before
  if (sortType !== PivotSortType.manual && !before.autoSortScope) field.items = sortedItems(field, cacheField, sortType)
  return field
}
