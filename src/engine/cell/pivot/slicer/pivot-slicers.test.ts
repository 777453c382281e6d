/*
 * Checks how slicers and the two pivot tables of a shared cache keep each other up to date. A
 * choice goes from a slicer to its tables, or from the menu of one table to the slicer and on to
 * the other table. Refreshes, moves and new sources must keep or cut these connections correctly.
 * In the button texts, capitals mark selected items, small letters deselected ones and parentheses
 * items without data. The lines of a table begin with its heading, which `slice(1)` skips, and end
 * with its grand total.
 */
import { beforeEach, expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { resetEngine } from '../../../common/base/reset-engine'
import { CellRectangle } from '../../model/cell-rectangle'
import { moveBlock } from '../../model/structure/move-block'
import { describeWorkbook } from '../../model/workbook.test-model'
import { sourceOfText } from '../cache/source'
import { applyFieldFilter, clearFilters, getFieldFilterSettings } from '../edits/field-filters'
import { applyFieldSort } from '../edits/field-sort'
import { runPivotChange } from '../edits/pivot-change'
import { changeDataSource, refreshCache } from '../edits/source-change'
import type { PivotDraft } from '../pivot-draft'
import { findPivotCache, replacePivotCache } from '../pivot-store'
import { moveToPageFields, moveToRowFields, removeFieldFromAxis } from '../table/axis-fields'
import { PivotSortType } from '../table/pivot-codes'
import { SlicedSheet } from './sliced-sheet.test-model'
import { removeSlicers } from './slicer-changes'
import { setSlicerProperties, SlicerProperties } from './slicer-properties'
import { SlicerSortOrder } from './slicer-records'

beforeEach(resetEngine)

/** Chooses a single region in the menu of its field. */
function choose(draft: PivotDraft, text: string): void {
  const options = getFieldFilterSettings(draft, 0, new CellRectangle(0, 0))!
  // Values with any other text are hidden, so a misspelt text would leave none visible.
  const values = options.values.map(value => ({ ...value, visible: value.text === text }))
  applyFieldFilter(draft, 0, { ...options, values, filter: undefined })
}

test('a slicer filters all pivot tables of its cache, even those that do not show its field', () => {
  const pivot = new SlicedSheet()
  const { workbook } = pivot
  // Both caches list both tables, although one table shows only regions and the other only
  // products.
  expect(workbook.slicerCaches.map(({ name, pivotTables }) => [name, pivotTables?.length])).toEqual([
    ['Slicer_Region', 2],
    ['Slicer_Product', 2],
  ])
  expect([pivot.buttons(0), pivot.buttons(1)]).toEqual(['EAST NORTH SOUTH', 'BREAD MILK'])
  const before = describeWorkbook(workbook)
  pivot.select(0, 'North')
  expect(pivot.lines.slice(1)).toEqual(['North|45', 'Grand Total|45'])
  // This table has no region labels, but its numbers still drop to those of North: 15 + 30 = 45.
  expect(pivot.products.slice(1)).toEqual(['Bread|15', 'Milk|30', 'Grand Total|45'])
  pivot.select(1, 'Bread')
  expect(pivot.products.slice(1)).toEqual(['Bread|15', 'Grand Total|15'])
  // East has only milk, so it is without data once Bread is chosen, and its button moves behind
  // the others.
  expect([pivot.buttons(0), pivot.buttons(1)]).toEqual(['NORTH south (east)', 'BREAD milk'])
  workbook.history.undo()
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  // Only the first of the two choices is redone, so East has data again and loses its parentheses.
  workbook.history.redo()
  expect(pivot.buttons(0)).toBe('east NORTH south')
})

test('the slicer and other pivot tables follow a filter that is set in the menu of one table', () => {
  const pivot = new SlicedSheet()
  // The layout of this table finds that the slicer selects other items, updates it and filters the
  // other tables, leaving out the one where the change began.
  pivot.change(draft => choose(draft, 'South'))
  expect(pivot.buttons(0)).toBe('east north SOUTH')
  expect(pivot.products.slice(1)).toEqual(['Bread|20', 'Milk|7', 'Grand Total|27'])
  runPivotChange(pivot.sheet, 'Pivot', clearFilters)
  expect([pivot.buttons(0), pivot.products.at(-1)]).toEqual(['EAST NORTH SOUTH', 'Grand Total|112'])
})

test('undo and redo stay on the sheet where a slicer is tapped', () => {
  const pivot = new SlicedSheet()
  const { workbook, data } = pivot
  // The pivot tables are on another sheet, and undo must not switch to it.
  workbook.showSheet(data)
  pivot.select(0, 'North')
  workbook.history.undo()
  expect([workbook.activeSheet, pivot.lines.at(-1)]).toEqual([data, 'Grand Total|112'])
  workbook.history.redo()
  expect([workbook.activeSheet, pivot.lines.at(-1)]).toEqual([data, 'Grand Total|45'])
})

test.each<[string, (pivot: SlicedSheet) => unknown]>([
  ['in the slicer', pivot => pivot.select(0, 'North')],
  ['in the menu', pivot => pivot.change(draft => choose(draft, 'North'))],
])('all tables keep an item chosen %s when its field leaves the place above one of them', (_, chooseNorth) => {
  for (const leave of [moveToRowFields, removeFieldFromAxis]) {
    const pivot = new SlicedSheet()
    // A page field can keep its choice as the item of the page, which must not get lost when the
    // field leaves that place.
    pivot.change(draft => moveToPageFields(draft, 0))
    chooseNorth(pivot)
    pivot.change(draft => {
      leave(draft, 0)
    })
    expect([pivot.buttons(0), pivot.products.at(-1)]).toEqual(['east NORTH south', 'Grand Total|45'])
  }
})

test('clearing all slicers shows all items, even those whose buttons were hidden for lack of data', () => {
  const pivot = new SlicedSheet()
  const { workbook } = pivot
  setSlicerProperties(workbook, 'Region', new SlicerProperties({ hidesNoData: true }))
  pivot.select(1, 'Bread')
  expect(pivot.buttons(0)).toBe('NORTH SOUTH')
  pivot.select(0, 'North')
  // Region comes first, while Bread still hides the button of East. East must be selected again
  // nevertheless.
  for (const cache of [0, 1]) pivot.select(cache, ...pivot.texts(cache))
  expect([pivot.buttons(0), pivot.products.at(-1)]).toEqual(['EAST NORTH SOUTH', 'Grand Total|112'])
})

test('the buttons of a pivot field are sorted in the order of the slicer, also after a refresh', () => {
  const pivot = new SlicedSheet()
  const { workbook, data } = pivot
  const sort = (sortOrder: number): void => setSlicerProperties(workbook, 'Region', new SlicerProperties({ sortOrder }))
  sort(SlicerSortOrder.descending)
  expect(pivot.texts(0)).toEqual(['South', 'North', 'East'])
  // The field's own order is now the opposite of the slicer's, so the values have to be reversed
  // for the buttons.
  pivot.change(draft => applyFieldSort(draft, 0, PivotSortType.ascending))
  data.getRangeByAddress('A2')!.setValueText('Centre')
  runPivotChange(pivot.sheet, 'Pivot', refreshCache)
  expect(pivot.texts(0)).toEqual(['South', 'North', 'East', 'Centre'])
  sort(SlicerSortOrder.ascending)
  expect(pivot.texts(0)).toEqual(['Centre', 'East', 'North', 'South'])
  // One undo takes back only the last sort order, so the item from the refresh stays.
  workbook.history.undo()
  expect(pivot.texts(0)).toEqual(['South', 'North', 'East', 'Centre'])
})

test('a refresh adds buttons for new items, selected if the tables show them', () => {
  const pivot = new SlicedSheet()
  const { data } = pivot
  pivot.select(0, 'North')
  ;['Centre', 'Bread', '2024', '9'].forEach((text, column) => data.getRangeByIndexes(2, column).setValueText(text))
  runPivotChange(pivot.sheet, 'Pivot', refreshCache)
  // The order of the buttons doesn't matter here. Sorting puts the capitals of selected items
  // first.
  expect(pivot.buttons(0).split(' ').sort()).toEqual(['CENTRE', 'NORTH', 'east', 'south'])
  pivot.select(0, 'Centre', 'South')
  // The typed row replaced 20 of South's 27, so 7 remain, and the 9 of Centre makes 16.
  expect(pivot.lines.slice(1).sort()).toEqual(['Centre|9', 'Grand Total|16', 'South|7'])
  expect(pivot.products.at(-1)).toBe('Grand Total|16')
})

test('a refresh keeps the order of the buttons if the source has another one, and follows a renamed heading', () => {
  const pivot = new SlicedSheet()
  const { data } = pivot
  pivot.select(0, 'North')
  // South and East now come before North in the source, so items can get new positions in the
  // pivot cache.
  const texts = { A1: 'REGION', A2: 'South', A3: 'East' }
  for (const [address, text] of Object.entries(texts)) data.getRangeByAddress(address)!.setValueText(text)
  runPivotChange(pivot.sheet, 'Pivot', refreshCache)
  // The overwritten row held 10 of North's 45, which leaves 35. The slicer cache must also take
  // over the new heading, because its field is matched by name.
  expect([pivot.buttons(0), pivot.products.at(-1)]).toEqual(['east NORTH south', 'Grand Total|35'])
})

test('a slicer selects the same items in all tables if their cache was saved without records', () => {
  const pivot = new SlicedSheet()
  const { workbook, data } = pivot
  workbook.history.withoutRecording(() => {
    const cache = findPivotCache(workbook, 'cache')!
    replacePivotCache(workbook, cache, Object.assign(cache.copy(), { records: undefined }))
  })
  // The source now begins with another region.
  data.getRangeByAddress('A2')!.setValueText('East')
  // Slicer items refer to positions in the pivot cache. They must follow when the items are read
  // from the source again, or South could stand for another region.
  pivot.select(0, 'South')
  expect([pivot.buttons(0), pivot.lines.at(-1), pivot.products.at(-1)]).toEqual([
    'east north SOUTH',
    'Grand Total|27',
    'Grand Total|27',
  ])
})

test('a pivot table stays connected to its slicers when it is moved to another sheet', () => {
  const pivot = new SlicedSheet()
  const { workbook, sheet, data } = pivot
  /** Describes the workbook without the active sheet, because undo and redo activate the sheet that they change. */
  const look = () => describeWorkbook(workbook).replaceAll(' active', '')
  const before = look()
  const { ref } = sheet.pivotTables.find(({ id }) => id === 'Products')!.location!
  const cell = { row: 2, column: 12 }
  expect(moveBlock(sheet, ref!, cell, { targetSheet: data })).toBe(c_oZylError.ID.No)
  pivot.select(0, 'North')
  // The heading is at row index 2, followed by Bread and Milk, so the total is at 5. The numbers
  // are one column to the right of the labels, at 13.
  expect(data.getRangeByIndexes(5, 13).getValueText()).toBe('45')
  const after = look()
  // The two steps are the move and the choice in the slicer.
  for (let step = 0; step < 2; step++) workbook.history.undo()
  expect(look()).toBe(before)
  for (let step = 0; step < 2; step++) workbook.history.redo()
  expect(look()).toBe(after)
})

test('a pivot table that gets its own source is disconnected from the slicer', () => {
  const pivot = new SlicedSheet()
  runPivotChange(pivot.sheet, 'Pivot', draft => changeDataSource(draft, sourceOfText('A1:D5', pivot.data)!))
  pivot.select(0, 'East')
  // The layout with the new source finds a pivot cache other than the slicer's, and takes only
  // this table off the list.
  expect(pivot.workbook.slicerCaches[0]?.pivotTables?.map(({ name }) => name)).toEqual(['Products'])
  // Five lines are the heading, three regions and the total, so the disconnected table ignores the
  // choice, while the other one shows the 40 of East.
  expect([pivot.lines.length, pivot.products.at(-1)]).toEqual([5, 'Grand Total|40'])
})

test('selecting in a slicer changes nothing if a pivot table would overwrite cells', () => {
  const pivot = new SlicedSheet()
  const { workbook, sheet } = pivot
  pivot.select(0, 'North')
  // This cell is below the table by region, where its labels would be shown again.
  sheet.getRangeByAddress('A6')!.setValueText('Note')
  const before = describeWorkbook(workbook)
  // With all regions the table needs five lines instead of three and would reach the note.
  expect(pivot.select(0, 'North', 'South', 'East')).toEqual({ needsConfirmation: true })
  // A refusal must undo the whole choice, so that no slicer or table keeps a part of it.
  expect(describeWorkbook(workbook)).toBe(before)
})

test('deleting the last slicer of a cache also deletes the cache', () => {
  const pivot = new SlicedSheet()
  const { workbook } = pivot
  // Both slicers of the region share one cache, which must stay as long as one of them uses it.
  removeSlicers(workbook, ['Region'])
  expect(workbook.slicerCaches).toHaveLength(2)
  removeSlicers(workbook, ['Region 1'])
  expect(workbook.slicerCaches.map(({ name }) => name)).toEqual(['Slicer_Product'])
  // A slicer cache also has an entry among the names of the dependency graph, which must go with
  // it.
  expect(workbook.dependencyGraph.names.all().map(({ name }) => name)).toEqual(['Slicer_Product'])
})
