/** Items that are calculated by formulas. They belong to the cache, so all of its pivot tables have them. */
import { textOfValue } from '../table/item-texts'
import { withDefaults } from '../table/own-kinds'
import { PivotArea, PivotAreaReference } from '../table/pivot-area'
import { valuesFieldOfAreas } from '../table/pivot-codes'
import { ItemFormula } from './item-formula'
import { CalculatedItem, type PivotCacheDefinition } from './pivot-cache'
import type { Worksheet } from '../../model/worksheet'

type Items = readonly Readonly<CalculatedItem>[]

/** An item of a field, or a data field if `field` is `valuesFieldOfAreas`. */
export interface PathPart {
  readonly field: number
  readonly item: number
}

/** Whether the formula applies to all items of the path. */
function matchesPath({ pivotArea }: Readonly<CalculatedItem>, path: readonly PathPart[]): boolean {
  const { references = [] } = pivotArea ?? {}
  return path.every(({ field, item }) => references.some(each => each.field === field && each.x?.includes(item)))
}

/**
 * Returns the calculated item for a cell with these items, or undefined if there is none. If several match, the last
 * one applies.
 */
export function findCalculatedItem(
  { calculatedItems = [] }: Readonly<PivotCacheDefinition>,
  path: readonly PathPart[],
): Readonly<CalculatedItem> | undefined {
  const items = new Map(path.map(({ field, item }) => [field, item]))
  return calculatedItems.findLast(({ pivotArea }) => {
    const { references = [] } = pivotArea ?? {}
    return (
      references.length > 0 &&
      references.every(({ field = -1, x = [] }) => {
        const item = items.get(field)
        return item !== undefined && (x.length === 0 || x.includes(item))
      })
    )
  })
}

/**
 * Sets the formula for the items of the path, or adds one. If the path has a data field, `dataSource` is the field that
 * it summarises.
 */
export function setCalculatedItemFormula(
  cache: PivotCacheDefinition,
  path: readonly PathPart[],
  formula: string,
  dataSource?: number,
): void {
  const { calculatedItems = [] } = cache
  const index = calculatedItems.findIndex(
    item => item.pivotArea?.references?.length === path.length && matchesPath(item, path),
  )
  const known = calculatedItems[index]
  if (known) {
    cache.calculatedItems = calculatedItems.with(index, Object.assign(known.copy(), { formula }))
    return
  }
  const references = path.map(({ field, item }) => withDefaults(PivotAreaReference, { field, x: [item] }))
  const isForValues = path.some(({ field }) => field === valuesFieldOfAreas)
  const added = new CalculatedItem({
    formula,
    field: isForValues ? dataSource : undefined,
    pivotArea: withDefaults(PivotArea, { cacheIndex: true, references }),
  })
  cache.calculatedItems = [...calculatedItems, added]
}

/**
 * Removes the formulas for an item. Call it before the item is removed from its field. The positions of later items
 * decrease by one, and formulas that use the removed item become "#NAME?".
 */
export function removeCalculatedItems(cache: PivotCacheDefinition, sheet: Worksheet, path: PathPart): void {
  const { cacheFields = [], calculatedItems = [] } = cache
  const field = cacheFields[path.field]
  const value = field?.items?.get(path.item)
  const removedName = value ? textOfValue(value, field?.numFmt).toUpperCase() : undefined
  const fieldName = field?.name?.toUpperCase()
  const remaining = calculatedItems
    .filter(item => !matchesPath(item, [path]))
    .map(item => {
      const parsed = new ItemFormula(item.formula ?? '', sheet)
      const isNamed = parsed.names.some(
        found =>
          found.name.toUpperCase() === removedName &&
          (found.field === undefined ? isOfField(item, path.field) : found.field.toUpperCase() === fieldName),
      )
      const pivotArea = item.pivotArea && withoutItem(item.pivotArea, path)
      return Object.assign(item.copy(), { pivotArea, formula: isNamed ? '#NAME?' : item.formula })
    })
  cache.calculatedItems = remaining.length > 0 ? remaining : undefined
}

const isOfField = ({ pivotArea }: Readonly<CalculatedItem>, fieldIndex: number): boolean =>
  pivotArea?.references?.some(({ field }) => field === fieldIndex) ?? false

/** Updates an area after an item was removed: the positions of later items decrease by one. */
function withoutItem(area: Readonly<PivotArea>, { field, item }: PathPart): Readonly<PivotArea> {
  const references = area.references?.map(reference => {
    if (reference.field !== field || !reference.x?.some(index => index > item)) return reference
    return Object.assign(reference.copy(), { x: reference.x.map(index => (index > item ? index - 1 : index)) })
  })
  return Object.assign(area.copy(), { references })
}

/** Updates the field positions of calculated items. Formulas for items of removed fields are dropped. */
export function withNewFieldPositions(items: Items, newPositions: ReadonlyMap<number, number>): Items | undefined {
  const newPositionOf = (field: number | undefined): number | undefined =>
    field === valuesFieldOfAreas ? field : newPositions.get(field ?? -1)
  const remaining = items.flatMap(item => {
    const { references = [] } = item.pivotArea ?? {}
    if (references.some(({ field }) => newPositionOf(field) === undefined)) return []
    const followed = references.map(each => Object.assign(each.copy(), { field: newPositionOf(each.field) }))
    const pivotArea = item.pivotArea && Object.assign(item.pivotArea.copy(), { references: followed })
    return Object.assign(item.copy(), { pivotArea, field: newPositions.get(item.field ?? -1) })
  })
  return remaining.length > 0 ? remaining : undefined
}
