/** Updates the formats of a pivot table when its fields change. */
import type { PivotArea } from './pivot-area'
import { valuesFieldOfAreas } from './pivot-codes'
import type { PivotFormat } from './pivot-table'

type Formats = readonly Readonly<PivotFormat>[]

/** Updates the formats after a field was removed from its axis. Formats for items of the field are dropped. */
export function forgetFieldAxis(formats: Formats, field: number): Formats {
  return formats.flatMap(format => {
    const { pivotArea: area } = format
    if (area?.references?.some(reference => reference.field === field)) return []
    if (!area || area.field !== field) return format
    const pivotArea = Object.assign(area.copy(), { axis: undefined, fieldPosition: undefined })
    return Object.assign(format.copy(), { pivotArea })
  })
}

/**
 * Updates the positions of data fields in formats. `places` has the new positions by the old ones, without removed data
 * fields.
 */
export function remapDataFieldRefs(formats: Formats, places: ReadonlyMap<number, number>): Formats {
  return formats.flatMap(format => {
    const { pivotArea: area } = format
    if (!area?.references?.some(({ field }) => field === valuesFieldOfAreas)) return format
    let isLost = false
    const references = area.references.map(reference => {
      const { field, x = [] } = reference
      if (field !== valuesFieldOfAreas) return reference
      const mapped = x.flatMap(place => places.get(place) ?? [])
      isLost ||= x.length > 0 && mapped.length === 0
      return Object.assign(reference.copy(), { x: mapped })
    })
    if (isLost) return []
    const pivotArea: PivotArea = Object.assign(area.copy(), { references })
    return Object.assign(format.copy(), { pivotArea })
  })
}
