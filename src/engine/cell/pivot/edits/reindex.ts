/** Updates all references of a pivot table after fields or items of its cache have moved. */
import type { PivotDraft } from '../pivot-draft'
import { pivotSlicers } from '../slicer-seam'
import { placePageFields } from '../table/page-fields'
import { usesBaseField, valuesField, valuesFieldOfAreas } from '../table/pivot-codes'
import type { PivotArea } from '../table/pivot-area'
import type { PivotField } from '../table/pivot-field'
import type { PivotDataField, PivotFilter, PivotFormat } from '../table/pivot-table'
import { filledOrUnset, placeValues } from '../table/values-place'

/** New positions by old ones. Removed entries are missing. */
export type PlaceChanges = ReadonlyMap<number, number>

/** Changed positions of items, by field. The items of a field that is missing here keep their positions. */
export type ItemChanges = ReadonlyMap<number, PlaceChanges>

interface NewFields {
  readonly pivotFields: readonly Readonly<PivotField>[]
  readonly fields: PlaceChanges
  /** Changed positions of items in the pivot fields, by the old position of the field. */
  readonly items: ItemChanges
  /** Names of the removed fields. */
  readonly lost: readonly string[]
}

/** Returns the new positions of the items of a pivot field. `shared` has the new positions of the shared items. */
export function itemPlaces(
  before: Readonly<PivotField>,
  after: Readonly<PivotField>,
  shared: PlaceChanges,
): PlaceChanges {
  const places = new Map((after.items ?? []).flatMap(({ x }, place) => (x === undefined ? [] : [[x, place]])))
  const changes = new Map<number, number>()
  before.items?.forEach(({ x }, place) => {
    const next = x === undefined ? undefined : places.get(shared.get(x) ?? -1)
    if (next !== undefined) changes.set(place, next)
  })
  return changes
}

export function reindexTable(draft: PivotDraft, { pivotFields, fields, items, lost }: NewFields): void {
  const { table, sheet } = draft
  const { pageFields = [], dataFields = [], filters = [], rowFields = [], colFields = [], formats = [] } = table
  const itemOf = (field: number, item: number | undefined): number | undefined =>
    item === undefined ? undefined : items.has(field) ? items.get(field)!.get(item) : item
  table.pageFields = filledOrUnset(
    pageFields.flatMap(page => {
      const { fld = -1, item } = page
      const next = fields.get(fld)
      return next === undefined ? [] : Object.assign(page.copy(), { fld: next, item: itemOf(fld, item) })
    }),
  )
  const keptData = dataFields.map(field => withPlaces(field, fields, itemOf))
  const dataPlaces = new Map<number, number>()
  keptData.forEach((field, place) => field && dataPlaces.set(place, dataPlaces.size))
  table.dataFields = filledOrUnset(keptData.flatMap(field => field ?? []))
  table.filters = filledOrUnset(
    filters.flatMap((filter: Readonly<PivotFilter>) => {
      const fld = fields.get(filter.fld ?? -1)
      const { iMeasureFld } = filter
      const measured = iMeasureFld === undefined ? undefined : dataPlaces.get(iMeasureFld)
      if (fld === undefined || (iMeasureFld !== undefined && measured === undefined)) return []
      return Object.assign(filter.copy(), { fld, iMeasureFld: measured })
    }),
  )
  const followed = (list: readonly number[]): readonly number[] | undefined =>
    filledOrUnset(list.flatMap(field => (field === valuesField ? field : (fields.get(field) ?? []))))
  table.rowFields = followed(rowFields)
  table.colFields = followed(colFields)
  table.formats = filledOrUnset(remapFields(formats, fields, items))
  table.pivotFields = pivotFields
  placeValues(draft)
  placePageFields(table)
  if (lost.length > 0) pivotSlicers.fieldsLost(sheet, table.name ?? '', lost)
}

/**
 * Returns the data field with new positions, or undefined if its field was removed. If only its base field was removed,
 * the data field shows plain values.
 */
function withPlaces(
  field: Readonly<PivotDataField>,
  fields: PlaceChanges,
  itemOf: (field: number, item: number | undefined) => number | undefined,
): Readonly<PivotDataField> | undefined {
  const { fld = -1, showDataAs = 0, baseField = -1, baseItem } = field
  const next = fields.get(fld)
  if (next === undefined) return undefined
  const moved = Object.assign(field.copy(), { fld: next })
  if (!usesBaseField(showDataAs)) return moved
  const base = fields.get(baseField)
  if (base === undefined) return Object.assign(moved, { showDataAs: 0, baseField: 0, baseItem: 0 })
  // Special values such as "previous item" are not positions, so they stay.
  return Object.assign(moved, { baseField: base, baseItem: itemOf(baseField, baseItem) ?? baseItem })
}

/** Updates the positions in formats. A format is dropped if any field or item that it refers to was removed. */
export function remapFields(
  formats: readonly Readonly<PivotFormat>[],
  fields: PlaceChanges,
  items: ItemChanges,
): readonly Readonly<PivotFormat>[] {
  return formats.flatMap(format => {
    const area = format.pivotArea && areaWithPlaces(format.pivotArea, fields, items)
    if (format.pivotArea && !area) return []
    return Object.assign(format.copy(), { pivotArea: area })
  })
}

/** Whether the field of an area means the data fields. */
const isValues = (field: number): boolean => field === valuesFieldOfAreas

function areaWithPlaces(area: Readonly<PivotArea>, fields: PlaceChanges, items: ItemChanges): PivotArea | undefined {
  const placeOf = (field: number): number | undefined => (isValues(field) ? field : fields.get(field))
  const field = area.field === undefined ? undefined : placeOf(area.field)
  if (area.field !== undefined && field === undefined) return undefined
  let isLost = false
  const references = area.references?.map(reference => {
    const { field: named = -1, x = [] } = reference
    const next = placeOf(named)
    const ofField = isValues(named) ? undefined : items.get(named)
    const followed = ofField ? x.flatMap(item => ofField.get(item) ?? []) : x
    isLost ||= next === undefined || followed.length < x.length
    return Object.assign(reference.copy(), { field: next, x: followed })
  })
  return isLost ? undefined : Object.assign(area.copy(), { field, references })
}
