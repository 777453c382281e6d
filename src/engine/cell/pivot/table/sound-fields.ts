/*
 * Checks by range alone that the indexes linking a pivot table to its cache fit the cache's lists.
 * One index that doesn't fit makes the whole result false.
 */
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import { valuesField } from './pivot-codes'
import type { PivotTable } from './pivot-table'

/** Whether all references between a pivot table and its cache are valid. In files they can be wrong. */
export function areFieldsSound(
  { pivotFields = [], rowFields = [], colFields = [], pageFields = [], dataFields = [] }: Readonly<PivotTable>,
  { cacheFields = [] }: Readonly<PivotCacheDefinition>,
): boolean {
  const isField = (fieldIndex: number | undefined): boolean =>
    fieldIndex !== undefined && fieldIndex >= 0 && fieldIndex < cacheFields.length
  // Both indexes are optional in a group, so undefined passes below.
  const groups = cacheFields.flatMap(({ fieldGroup }) => [fieldGroup?.base, fieldGroup?.par])
  // Unlike row and column fields, these can't be `valuesField`: -2 fails `isField`, as does a
  // missing `fld`.
  const named = [...pageFields, ...dataFields].map(({ fld }) => fld)
  return (
    pivotFields.length === cacheFields.length &&
    [...rowFields, ...colFields].every(fieldIndex => fieldIndex === valuesField || isField(fieldIndex)) &&
    named.every(isField) &&
    groups.every(fieldIndex => fieldIndex === undefined || isField(fieldIndex)) &&
    pivotFields.every(({ items = [] }, index) => {
      // With 3 shared items, `x` may be 0 to 2. Without shared items, any `x` fails.
      const count = cacheFields[index]?.items?.size ?? 0
      return items.every(({ x }) => x === undefined || x < count)
    })
  )
}
