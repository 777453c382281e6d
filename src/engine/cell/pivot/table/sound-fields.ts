import type { PivotCacheDefinition } from '../cache/pivot-cache'
import { valuesField } from './pivot-codes'
import type { PivotTable } from './pivot-table'

/** Whether all references between a pivot table and its cache are valid. In files they can be wrong. */
export function areFieldsSound(
  { pivotFields = [], rowFields = [], colFields = [], pageFields = [], dataFields = [] }: Readonly<PivotTable>,
  { cacheFields = [] }: Readonly<PivotCacheDefinition>,
): boolean {
  const isField = (place: number | undefined): boolean =>
    place !== undefined && place >= 0 && place < cacheFields.length
  const groups = cacheFields.flatMap(({ fieldGroup }) => [fieldGroup?.base, fieldGroup?.par])
  const named = [...pageFields, ...dataFields].map(({ fld }) => fld)
  return (
    pivotFields.length === cacheFields.length &&
    [...rowFields, ...colFields].every(place => place === valuesField || isField(place)) &&
    named.every(isField) &&
    groups.every(place => place === undefined || isField(place)) &&
    pivotFields.every(({ items = [] }, place) => {
      const count = cacheFields[place]?.items?.size ?? 0
      return items.every(({ x }) => x === undefined || x < count)
    })
  )
}
