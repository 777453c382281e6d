/** Refreshes pivot tables from their source, or gives them another source. Settings of the user are kept. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { FieldGroup, type PivotCacheField } from '../cache/cache-field'
import { withNewFieldPositions } from '../cache/calculated-items'
import { uniqueFieldName } from '../cache/field-names'
import { filledCache } from '../cache/fill-cache'
import type { CacheSource, CalculatedItem, PivotCacheDefinition } from '../cache/pivot-cache'
import type { PivotCacheRecordStore } from '../cache/record-store'
import type { PivotDraft } from '../pivot-draft'
import { pivotSlicers } from '../slicer-seam'
import { indexRecords, listItems, withSubtotalItems } from '../table/field-items'
import { withDefaults } from '../table/own-kinds'
import { PivotSortType } from '../table/pivot-codes'
import { PivotField, PivotItem } from '../table/pivot-field'
import { sortedItems } from './field-sort'
import { regroup, sameItems } from './regrouping'
import { type ItemChanges, newItemPositions, type PositionChanges, reindexTable } from './reindex'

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
  const lost = (before.cacheFields ?? []).flatMap(({ name = '' }, index) => (fields.has(index) ? [] : name))
  for (const table of tables) {
    table.cache = draft.cache
    const pivotFields = newPivotFields(table, fields, shared)
    const items = new Map<number, PositionChanges>()
    table.table.pivotFields?.forEach((field, fieldIndex) => {
      const next = pivotFields[fields.get(fieldIndex) ?? -1]
      const changes = shared.get(fieldIndex)
      if (next && changes && field.items) items.set(fieldIndex, newItemPositions(field, next, changes))
    })
    reindexTable(table, { pivotFields, fields, items, lost })
    // Files that expect a refresh can leave out the items of fields.
    const { rowFields = [], colFields = [], pageFields = [] } = table.table
    for (const field of [...rowFields, ...colFields, ...pageFields.map(({ fld = -1 }) => fld)]) listItems(table, field)
  }
  tellSlicers(draft, before, { fields, shared })
  return undefined
}

function tellSlicers(
  { workbook, cache }: PivotDraft,
  before: Readonly<PivotCacheDefinition>,
  moved: FollowedFields,
): void {
  const { pivotCacheId } = cache.extension ?? {}
  if (pivotCacheId === undefined) return
  for (const [fieldIndex, next] of moved.fields) {
    const [oldName, name] = [before.cacheFields?.[fieldIndex]?.name, cache.cacheFields?.[next]?.name]
    const items = moved.shared.get(fieldIndex)
    if (oldName === undefined || name === undefined || !items) continue
    pivotSlicers.itemsMoved(workbook, pivotCacheId, { oldName, name, items })
  }
}

interface FollowedFields {
  /** New positions of the fields by their old ones. */
  readonly fields: PositionChanges
  /** New positions of the shared items or groups, by the old position of their field. */
  readonly shared: ItemChanges
}

/**
 * Copies the groups and formulas of the old cache to the new one, and returns the new positions of its fields and
 * items.
 */
function followFields(draft: PivotDraft, before: Readonly<PivotCacheDefinition>): FollowedFields {
  const fields = new Map<number, number>()
  const shared = new Map<number, PositionChanges>()
  const oldFields = before.cacheFields ?? []
  const names = new Map((draft.cache.cacheFields ?? []).map(({ name = '' }, index) => [name.toUpperCase(), index]))
  oldFields.forEach(({ name = '', databaseField, sharedItems, caption }, fieldIndex) => {
    const next = databaseField === false ? undefined : names.get(name.toUpperCase())
    if (next === undefined) return
    fields.set(fieldIndex, next)
    if ((sharedItems?.items?.size ?? 0) > 0) indexRecords(draft, next)
    if (caption !== undefined) changeCacheField(draft.cache, next, { caption })
    addCalculated(draft.cache, next, sharedItems?.items)
    shared.set(fieldIndex, sameItems(sharedItems?.items, draft.cache.cacheFields?.[next]?.sharedItems?.items))
  })
  followGroups(draft.cache, oldFields, fields, shared)
  followParents(draft.cache, oldFields, fields)
  const { calculatedItems } = before
  draft.cache.calculatedItems =
    calculatedItems &&
    withNewFieldPositions(
      calculatedItems.flatMap(item => withNewItemPositions(item, shared) ?? []),
      fields,
    )
  return { fields, shared }
}

function changeCacheField(cache: PivotCacheDefinition, fieldIndex: number, changes: Partial<PivotCacheField>): void {
  const { cacheFields = [] } = cache
  const field = cacheFields[fieldIndex]
  if (field) cache.cacheFields = cacheFields.with(fieldIndex, Object.assign(field.copy(), changes))
}

/** Appends a copy of a field, and returns its position. Its name changes if the source now has a field of that name. */
function addCacheField(
  cache: PivotCacheDefinition,
  field: Readonly<PivotCacheField>,
  changes: Partial<PivotCacheField> = {},
): number {
  const { cacheFields = [] } = cache
  const name = uniqueFieldName(cacheFields, field.name ?? '')
  cache.cacheFields = [...cacheFields, Object.assign(field.copy(), { name, ...changes })]
  return cacheFields.length
}

/** Adds the calculated items of the old cache, which don't occur in the records. */
function addCalculated(
  cache: PivotCacheDefinition,
  fieldIndex: number,
  before: PivotCacheRecordStore | undefined,
): void {
  const calculated = Array.from({ length: before?.size ?? 0 }, (_, item) => item).filter(
    item => before!.get(item).attributes?.f,
  )
  const { sharedItems } = cache.cacheFields?.[fieldIndex] ?? {}
  if (calculated.length === 0 || !sharedItems?.items) return
  const items = sharedItems.items.copy()
  for (const item of calculated) items.addFrom(before!, item)
  changeCacheField(cache, fieldIndex, { sharedItems: Object.assign(sharedItems.copy(), { items }) })
}

/**
 * Groups the values again as before, and adds the fields that consist of groups or have a formula. `shared` gets the
 * new positions of the groups.
 */
function followGroups(
  cache: PivotCacheDefinition,
  oldFields: readonly Readonly<PivotCacheField>[],
  fields: Map<number, number>,
  shared: Map<number, PositionChanges>,
): void {
  const values = new Map(shared)
  oldFields.forEach((field, fieldIndex) => {
    const known = fields.get(fieldIndex)
    if (known === undefined && field.databaseField !== false) return
    const { fieldGroup, formula } = field
    if (fieldGroup?.rangePr || fieldGroup?.discretePr) {
      const base = fieldGroup.base ?? fieldIndex
      const next = fields.get(base) ?? -1
      const after = cache.cacheFields?.[next]
      const regrouped = after && regroup(fieldGroup, oldFields[base]!, after, values.get(base) ?? new Map())
      // If the groups are dropped, the field has other items.
      shared.set(fieldIndex, regrouped?.newPositions ?? new Map())
      if (!regrouped) return
      const group = Object.assign(regrouped.group.copy(), { base: next })
      if (known !== undefined) changeCacheField(cache, known, { fieldGroup: group })
      else fields.set(fieldIndex, addCacheField(cache, field, { fieldGroup: group }))
    } else if (known === undefined && formula !== undefined) {
      fields.set(fieldIndex, addCacheField(cache, field))
    }
  })
}

/** Restores the links from fields to the fields that were made from them. */
function followParents(
  cache: PivotCacheDefinition,
  oldFields: readonly Readonly<PivotCacheField>[],
  fields: PositionChanges,
): void {
  oldFields.forEach(({ fieldGroup }, fieldIndex) => {
    const next = fields.get(fieldIndex)
    const par = fields.get(fieldGroup?.par ?? -1)
    const known = cache.cacheFields?.[next ?? -1]?.fieldGroup
    if (next === undefined || known?.par === par) return
    changeCacheField(cache, next, { fieldGroup: Object.assign(known?.copy() ?? new FieldGroup(), { par }) })
  })
}

/** Returns the calculated item with new positions, or undefined if an item that it applies to was removed. */
function withNewItemPositions(
  item: Readonly<CalculatedItem>,
  shared: ItemChanges,
): Readonly<CalculatedItem> | undefined {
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
  fields: PositionChanges,
  shared: ItemChanges,
): readonly Readonly<PivotField>[] {
  const origins = new Map(Array.from(fields, ([before, after]) => [after, before]))
  return (cache.cacheFields ?? []).map((cacheField, index) => {
    const origin = origins.get(index)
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
  shared: PositionChanges,
): Readonly<PivotField> {
  const keptItems = (before.items ?? []).flatMap(item => {
    const x = item.x === undefined ? undefined : shared.get(item.x)
    return x === undefined ? [] : Object.assign(item.copy(), { x, m: false })
  })
  const known = new Set(keptItems.map(({ x }) => x))
  const added = Array.from({ length: cacheField.items?.size ?? 0 }, (_, x) => x).filter(x => !known.has(x))
  const items = [...keptItems, ...added.map(x => withDefaults(PivotItem, { x }))]
  const isInOrder = keptItems.every(({ x }, index) => index === 0 || x! > keptItems[index - 1]!.x!)
  if (cacheField.rangeGrouping && isInOrder) items.sort((a, b) => a.x! - b.x!)
  const field = Object.assign(before.copy(), { items: withSubtotalItems(before, items) })
  const { sortType = PivotSortType.manual } = before
  if (sortType !== PivotSortType.manual && !before.autoSortScope) field.items = sortedItems(field, cacheField, sortType)
  return field
}
