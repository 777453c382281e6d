/** The fields of a cache, or their items, have other places: a table follows with all that names them. */
import type { PivotDraft } from '../pivot-draft'
import { pivotSlicers } from '../slicer-seam'
import { placePageFields } from '../table/page-fields'
import { usesBaseField, valuesField, valuesFieldOfAreas } from '../table/pivot-codes'
import type { PivotArea } from '../table/pivot-area'
import type { PivotField } from '../table/pivot-field'
import type { PivotDataField, PivotFilter, PivotFormat } from '../table/pivot-table'
import { filledOrUnset, placeValues } from '../table/values-place'

/** New places by the old ones; what is gone has none. */
export type PlaceChanges = ReadonlyMap<number, number>

/** Items that stay keep their places where a field has no map. */
export type ItemChanges = ReadonlyMap<number, PlaceChanges>

interface NewFields {
  readonly pivotFields: readonly Readonly<PivotField>[]
  readonly fields: PlaceChanges
  /** By the old place of the field: the items of the pivot fields. */
  readonly items: ItemChanges
  /** What the fields were called that are gone. */
  readonly lost: readonly string[]
}

/** The data items of both fields, which share what `shared` maps. */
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

/** Undefined when its field is gone. Without its base field it shows plain values. */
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
  // Neighbours are no items.
  return Object.assign(moved, { baseField: base, baseItem: itemOf(baseField, baseItem) ?? baseItem })
}

/** A format stays when all that it names is still there. */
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

/** The values as areas name them. */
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
