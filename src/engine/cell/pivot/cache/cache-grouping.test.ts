/*
 * Checks how grouping, ungrouping and calculated items rewrite a pivot cache. Each test starts
 * from its own cache and then changes it step by step, so later expectations depend on the calls
 * before them. Fields and items are addressed by position, and removing one shifts those behind
 * it, so the same number can mean something else further down a test.
 */
import { expect, test } from 'vitest'
import { testWorkbook } from '../../model/workbook.test-model'
import { openCache } from '../pivot.test-model'
import { withDefaults } from '../table/own-kinds'
import { valuesFieldOfAreas } from '../table/pivot-codes'
import { GroupBy, RangeGrouping } from './cache-field'
import { fieldsMadeFrom, groupByDateParts, groupItems, ungroupField } from './cache-grouping'
import { findCalculatedItem, removeCalculatedItems, setCalculatedItemFormula } from './calculated-items'
import { groupSelected } from './field-group'
import type { PivotCacheDefinition } from './pivot-cache'
import { defaultRangeGrouping } from './range-groups'

const { months, quarters, years } = GroupBy

/**
 * Creates a cache with the fields 0 Region, 1 Product, 2 Day, 3 Sales, 4 Region2 (groups of 0) and 5 Years (made from
 * 2, which is grouped by months).
 */
function cacheOf(): PivotCacheDefinition {
  // The tested functions assign new arrays to the cache they get, so every call hands out a copy.
  return openCache(testWorkbook({ Data: [], Report: [] })).late!.whole!.copy()
}
const namesOf = ({ cacheFields }: PivotCacheDefinition) => cacheFields?.map(({ name }) => name)
/**
 * For a grouped field these are the group labels, because `items` prefers groups to distinct
 * values.
 */
const textsOf = ({ cacheFields }: PivotCacheDefinition, field: number) => {
  const items = cacheFields?.[field]?.items
  return Array.from({ length: items?.size ?? 0 }, (_, index) => items!.get(index).val)
}

test('grouping dates by several parts adds a field for each further part, and ungrouping removes them all', () => {
  const cache = cacheOf()
  // The array is evaluated from left to right, so the dependent fields are listed before they are
  // removed. Day is a source field and only loses its group.
  expect([fieldsMadeFrom(cache, 2), ungroupField(cache, 2)]).toEqual([[5], [5]])
  expect(namesOf(cache)).toEqual(['Region', 'Product', 'Day', 'Sales', 'Region2'])
  const grouping = defaultRangeGrouping(cache.cacheFields![2]!)
  // Months goes into Day itself. Five fields are left, so Quarters and Years land at 5 and 6.
  expect(groupByDateParts(cache, 2, grouping, [months, quarters, years])).toEqual([5, 6])
  expect([namesOf(cache)?.slice(5), textsOf(cache, 6)]).toEqual([
    ['Quarters', 'Years'],
    ['<1/5/2024', '2024', '>3/9/2024'],
  ])
  // Every part keeps Day as its base, while `par` leads from 2 to 5 to 6 and ends there.
  const chain = cache.cacheFields?.map(({ fieldGroup: group }) => [group?.base, group?.par])
  expect([chain?.[2], chain?.[5], chain?.[6]]).toEqual([
    [2, 5],
    [2, 6],
    [2, undefined],
  ])
  // Without kinds, the grouping's own `groupBy` applies and no field is added.
  groupByDateParts(cache, 3, withDefaults(RangeGrouping, { startNum: 0, endNum: 40, groupInterval: 20 }))
  expect(textsOf(cache, 3)).toEqual(['<0', '0-20', '20-40', '>40'])
  // Ranges can't be grouped again, so the selection comes back with its own field.
  expect(groupItems(cache, { field: 3, items: new Set([1]) }).field).toBe(3)
  expect([ungroupField(cache, 2), namesOf(cache)?.length]).toEqual([[5, 6], 5])
})

test('selected items can be grouped, and the groups can be grouped again', () => {
  const cache = cacheOf()
  ungroupField(cache, 0)
  // Fields after the removed one have moved up.
  expect([namesOf(cache), cache.cacheFields?.[2]?.fieldGroup?.par]).toEqual([
    ['Region', 'Product', 'Day', 'Sales', 'Years'],
    4,
  ])
  // `groupItems` may append a field, so the target must be read from the cache afterwards, at the
  // returned position.
  const put = (field: number, ...items: readonly number[]) => {
    const selection = groupItems(cache, { field, items: new Set(items) })
    const target = cache.cacheFields![selection.field]!
    const { group } = groupSelected(target.fieldGroup!, selection.items)!
    cache.cacheFields = cache.cacheFields!.with(selection.field, Object.assign(target.copy(), { fieldGroup: group }))
    return [selection.field, cache.cacheFields[selection.field]!.name, textsOf(cache, selection.field)]
  }
  expect(put(0, 0, 1)).toEqual([5, 'Region2', ['East', 'Group1']])
  // Region2 is itself a grouping, so its copy is named after the base field Region.
  expect(put(5, 0, 1)).toEqual([6, 'Region3', ['Group1']])
  // Indexed by the three items of Region, not by the two groups of Region2.
  expect(cache.cacheFields![6]!.fieldGroup!.discretePr).toEqual([0, 0, 0])
  expect([fieldsMadeFrom(cache, 0), ungroupField(cache, 0)]).toEqual([
    [5, 6],
    [5, 6],
  ])
})

test('items are added to the groups of a field even if the file has no link to them', () => {
  const cache = cacheOf()
  const [region, ...others] = cache.cacheFields!
  // This also drops `par`, so the outer field must be found by its base.
  cache.cacheFields = [Object.assign(region!.copy(), { fieldGroup: undefined }), ...others]
  // North and South are in "Group1", and East is a group of its own.
  expect(groupItems(cache, { field: 0, items: new Set([1, 2]) })).toEqual({ field: 4, items: new Set([0, 1]) })
})

test('removing an item updates the formulas of calculated items', () => {
  const sheet = testWorkbook().sheets[0]!
  const cache = cacheOf()
  const formulas = () =>
    cache.calculatedItems?.map(({ formula, field, pivotArea }) => {
      const references = pivotArea?.references?.map(each => `${each.field}: ${each.x?.join()}`)
      return [formula, field, references?.join('; ')]
    })
  const east = { field: 0, item: 2 }
  setCalculatedItemFormula(cache, [east], 'North+South')
  setCalculatedItemFormula(cache, [{ field: 1, item: 1 }], "Bread*'North'")
  setCalculatedItemFormula(cache, [east, { field: valuesFieldOfAreas, item: 0 }], 'Region[South]', 3)
  expect(formulas()).toEqual([
    ['North+South', undefined, '0: 2'],
    ["Bread*'North'", undefined, '1: 1'],
    ['Region[South]', 3, '0: 2; 4294967294: 0'],
  ])
  const path = (...items: readonly number[]) => items.map((item, field) => ({ field, item }))
  // The first two formulas both cover `path(2, 1)`, and the one set later is returned.
  expect([findCalculatedItem(cache, path(2, 1))?.formula, findCalculatedItem(cache, path(0, 0))]).toEqual([
    "Bread*'North'",
    undefined,
  ])
  // Removes the item "South".
  removeCalculatedItems(cache, sheet, { field: 0, item: 1 })
  // East moves from item 2 to 1, and formulas naming South become errors.
  expect(formulas()).toEqual([
    ['#NAME?', undefined, '0: 1'],
    ["Bread*'North'", undefined, '1: 1'],
    ['#NAME?', 3, '0: 1; 4294967294: 0'],
  ])
  // Item 1 is now East, so both formulas defined on it go too.
  removeCalculatedItems(cache, sheet, { field: 0, item: 1 })
  removeCalculatedItems(cache, sheet, { field: 1, item: 1 })
  expect(cache.calculatedItems).toBeUndefined()
})
