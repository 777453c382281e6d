/** Updates the areas that a pivot table formats or sorts by when its fields or items change. */
import { hasSameItems } from '../../../common/base/same-items'
import type { PivotArea } from './pivot-area'
import { PivotSortType, valuesFieldOfAreas } from './pivot-codes'
import type { PivotField } from './pivot-field'
import type { PivotTable } from './pivot-table'
import { filledOrUnset } from './values-place'

type Area = Readonly<PivotArea>

/** Returns the updated area, or undefined if nothing is left of it. */
export type AreaChange = (area: Area) => Area | undefined

/** Updates all areas of formats, conditional formats and sorted fields. Formats that have no area left are dropped. */
export function mapAreas(table: PivotTable, change: AreaChange): void {
  const { formats, conditionalFormats, pivotFields } = table
  table.formats = filledOrUnset(
    (formats ?? []).flatMap(format => {
      const { pivotArea: area } = format
      const pivotArea = area && change(area)
      if (pivotArea === area) return format
      return pivotArea ? Object.assign(format.copy(), { pivotArea }) : []
    }),
  )
  table.conditionalFormats = filledOrUnset(
    (conditionalFormats ?? []).flatMap(format => {
      const { pivotAreas: areas = [] } = format
      const pivotAreas = areas.flatMap(area => change(area) ?? [])
      if (hasSameItems(pivotAreas, areas)) return format
      return pivotAreas.length > 0 ? Object.assign(format.copy(), { pivotAreas }) : []
    }),
  )
  table.pivotFields = pivotFields?.map(field => withSortArea(field, change))
}

/**
 * Updates the values by which a field is sorted. If the items to which they belong were removed, the field is sorted by
 * its totals. If the data field was removed, the field is no longer sorted.
 */
function withSortArea(field: Readonly<PivotField>, change: AreaChange): Readonly<PivotField> {
  const area = field.autoSortScope?.pivotArea
  if (!area) return field
  const ofTotals = area.references?.filter(reference => reference.field === valuesFieldOfAreas) ?? []
  const pivotArea = change(area) ?? change(Object.assign(area.copy(), { references: ofTotals }))
  if (pivotArea === area) return field
  if (!pivotArea?.references?.length)
    return Object.assign(field.copy(), { autoSortScope: undefined, sortType: PivotSortType.manual })
  return Object.assign(field.copy(), { autoSortScope: Object.assign(field.autoSortScope!.copy(), { pivotArea }) })
}

/** Updates the areas after a field was removed from its axis. Formats for items of the field are dropped. */
export function forgetFieldAxis(table: PivotTable, field: number): void {
  mapAreas(table, area => {
    if (area.references?.some(reference => reference.field === field)) return undefined
    return area.field === field ? Object.assign(area.copy(), { axis: undefined, fieldPosition: undefined }) : area
  })
}

/**
 * Updates the positions of data fields in areas. `newPositions` has the positions by the old ones, without removed data
 * fields.
 */
export function remapDataFieldRefs(table: PivotTable, newPositions: ReadonlyMap<number, number>): void {
  mapAreas(table, area => {
    const { references = [] } = area
    const isMoved = (position: number): boolean => newPositions.get(position) !== position
    if (!references.some(({ field, x }) => field === valuesFieldOfAreas && x?.some(isMoved))) return area
    let isLost = false
    const followed = references.map(reference => {
      const { field, x = [] } = reference
      if (field !== valuesFieldOfAreas) return reference
      const mapped = x.flatMap(position => newPositions.get(position) ?? [])
      isLost ||= x.length > 0 && mapped.length === 0
      return Object.assign(reference.copy(), { x: mapped })
    })
    return isLost ? undefined : Object.assign(area.copy(), { references: followed })
  })
}
