/** Updates all references of a pivot table after fields or items of its cache have moved. */
import type { PivotDraft } from '../pivot-draft'
import { pivotSlicers } from '../slicer-seam'
import { remapDataFieldIndexes } from '../table/data-fields'
import { mapAreas } from '../table/format-references'
import { placePageFields } from '../table/page-fields'
import {
  BaseItem,
  ShowDataAs,
  usesBaseField,
  usesBaseItem,
  valuesField,
  valuesFieldOfAreas,
} from '../table/pivot-codes'
import type { PivotArea } from '../table/pivot-area'
import type { PivotField } from '../table/pivot-field'
import type { PivotDataField, PivotFilter, PivotTable } from '../table/pivot-table'
import { filledOrUnset, placeValues } from '../table/values-place'

/** New positions by old ones. Removed entries are missing. */
export type PositionChanges = ReadonlyMap<number, number>

/** Changed positions of items, by field. The items of a field that is missing here keep their positions. */
export type ItemChanges = ReadonlyMap<number, PositionChanges>

interface NewFields {
  readonly pivotFields: readonly Readonly<PivotField>[]
  readonly fields: PositionChanges
  /** Changed positions of items in the pivot fields, by the old position of the field. */
  readonly items: ItemChanges
  /** Names of the removed fields. */
  readonly lost: readonly string[]
}

/**
 * Returns the new positions of the items of a pivot field. `shared` has the new positions of the shared items, or is
 * undefined if they have stayed the same.
 */
export function newItemPositions(
  before: Readonly<PivotField>,
  after: Readonly<PivotField>,
  shared?: PositionChanges,
): PositionChanges {
  const newPositions = new Map((after.items ?? []).flatMap(({ x }, index) => (x === undefined ? [] : [[x, index]])))
  const changes = new Map<number, number>()
  before.items?.forEach(({ x }, index) => {
    const next = x === undefined ? undefined : newPositions.get(shared ? (shared.get(x) ?? -1) : x)
    if (next !== undefined) changes.set(index, next)
  })
  return changes
}

/**
 * Replaces a pivot field by one with other items or another order, and updates all references to its items. For
 * `shared`, see `newItemPositions`.
 */
export function replaceItems(
  draft: PivotDraft,
  fieldIndex: number,
  next: Readonly<PivotField>,
  shared?: PositionChanges,
): void {
  const { pivotFields = [] } = draft.table
  const before = pivotFields[fieldIndex]
  if (!before) return
  const fields = new Map(pivotFields.map((_, each) => [each, each]))
  const items = new Map([[fieldIndex, newItemPositions(before, next, shared)]])
  reindexTable(draft, { pivotFields: pivotFields.with(fieldIndex, next), fields, items, lost: [] })
}

export function reindexTable(draft: PivotDraft, { pivotFields, fields, items, lost }: NewFields): void {
  const { table, sheet } = draft
  const { pageFields = [], dataFields = [], filters = [], rowFields = [], colFields = [] } = table
  const itemOf = (field: number, item: number | undefined): number | undefined =>
    item === undefined ? undefined : items.has(field) ? items.get(field)!.get(item) : item
  table.pageFields = filledOrUnset(
    pageFields.flatMap(page => {
      const { fld = -1, item } = page
      const next = fields.get(fld)
      return next === undefined ? [] : Object.assign(page.copy(), { fld: next, item: itemOf(fld, item) })
    }),
  )
  const keptData = dataFields.map(field => withNewPositions(field, fields, itemOf))
  const newDataPositions = new Map<number, number>()
  keptData.forEach((field, index) => field && newDataPositions.set(index, newDataPositions.size))
  table.dataFields = filledOrUnset(keptData.flatMap(field => field ?? []))
  table.filters = filledOrUnset(
    filters.flatMap((filter: Readonly<PivotFilter>) => {
      const fld = fields.get(filter.fld ?? -1)
      return fld === undefined ? [] : Object.assign(filter.copy(), { fld })
    }),
  )
  const followed = (list: readonly number[]): readonly number[] | undefined =>
    filledOrUnset(list.flatMap(field => (field === valuesField ? field : (fields.get(field) ?? []))))
  table.rowFields = followed(rowFields)
  table.colFields = followed(colFields)
  table.pivotFields = pivotFields
  remapFields(table, fields, items)
  remapDataFieldIndexes(draft, newDataPositions)
  placeValues(draft)
  placePageFields(table)
  if (lost.length > 0) pivotSlicers.fieldsLost(sheet, table.name ?? '', lost)
}

/**
 * Returns the data field with new positions, or undefined if its field was removed. If only its base field or the item
 * that it is compared with was removed, the data field shows plain values.
 */
function withNewPositions(
  field: Readonly<PivotDataField>,
  fields: PositionChanges,
  itemOf: (field: number, item: number | undefined) => number | undefined,
): Readonly<PivotDataField> | undefined {
  const { fld = -1, showDataAs = 0, baseField = -1, baseItem } = field
  const next = fields.get(fld)
  if (next === undefined) return undefined
  const moved = Object.assign(field.copy(), { fld: next })
  if (!usesBaseField(showDataAs)) return moved
  const base = fields.get(baseField)
  // Special values such as "previous item" are not positions, so they stay.
  const isItem = usesBaseItem(showDataAs) && baseItem !== undefined && baseItem < BaseItem.previous
  const item = isItem ? itemOf(baseField, baseItem) : baseItem
  if (base === undefined || (isItem && item === undefined)) {
    return Object.assign(moved, { showDataAs: ShowDataAs.normal, baseField: 0, baseItem: 0 })
  }
  return Object.assign(moved, { baseField: base, baseItem: item })
}

/** Updates the positions in areas. An area is dropped if any field or item that it refers to was removed. */
export function remapFields(table: PivotTable, fields: PositionChanges, items: ItemChanges): void {
  mapAreas(table, area => areaWithNewPositions(area, fields, items))
}

/** Whether the field of an area means the data fields. */
const isValues = (field: number): boolean => field === valuesFieldOfAreas

function areaWithNewPositions(
  area: Readonly<PivotArea>,
  fields: PositionChanges,
  items: ItemChanges,
): PivotArea | undefined {
  const newPositionOf = (field: number): number | undefined => (isValues(field) ? field : fields.get(field))
  const field = area.field === undefined ? undefined : newPositionOf(area.field)
  if (area.field !== undefined && field === undefined) return undefined
  let isLost = false
  const references = area.references?.map(reference => {
    const { field: named = -1, x = [] } = reference
    const next = newPositionOf(named)
    const ofField = isValues(named) ? undefined : items.get(named)
    const followed = ofField ? x.flatMap(item => ofField.get(item) ?? []) : x
    isLost ||= next === undefined || followed.length < x.length
    return Object.assign(reference.copy(), { field: next, x: followed })
  })
  return isLost ? undefined : Object.assign(area.copy(), { field, references })
}
