/*
 * Runs pivot table changes from start to finish and checks the text that the sheet shows
 * afterwards. Most tests build a `PivotSheet`, send edits through its `change` method, and compare
 * `lines`, the table's rows with cells joined by "|". The filter tests go through the menu code,
 * reading the offered options, altering them and applying the result. The refresh tests edit the
 * source cells first and then run `refreshCache` on the same table. With the default source, the
 * regions East, North and South have sales of 40, 45 and 27, 112 in total.
 */
import { expect, onTestFinished, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { currentLocale, findLocaleByTag, setCurrentLocale } from '../../format/numbers/locales'
import { copyWorksheet } from '../../model/book/workbook-sheets'
import { CellRectangle } from '../../model/cell-rectangle'
import { CellValue } from '../../model/cells/cell-value'
import { fillWithValues } from '../../model/fill/filled-values'
import { CustomFilter, CustomFilters, FilterOperator } from '../../model/filters/custom-filter'
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { TopFilter } from '../../model/filters/top-filter'
import { setNumberFormat } from '../../model/range/range-format'
import { describeWorkbook } from '../../model/workbook.test-model'
import type { Worksheet } from '../../model/worksheet'
import { GroupBy, SharedItems } from '../cache/cache-field'
import { CacheSource, CacheSourceType, type PivotCacheDefinition } from '../cache/pivot-cache'
import { sourceOfText } from '../cache/source'
import { PivotSheet, type TestTable } from '../layout/pivot-sheets.test-model'
import { findPivotCache, replacePivotCache, replacePivotTable } from '../pivot-store'
import { collapseTarget } from '../sheet/cell-info'
import { addDetailField, collapseButtons, toggleItem } from '../sheet/collapse-buttons'
import { findPivotAreaByRange } from '../sheet/label-typing'
import { moveToPageFields, moveToRowFields, removeFieldFromAxis } from '../table/axis-fields'
import { withDefaults } from '../table/own-kinds'
import { PivotSortType } from '../table/pivot-codes'
import type { PivotField } from '../table/pivot-field'
import { applyFieldFilter, clearFilters, getFieldFilterSettings } from './field-filters'
import { groupByRange } from './field-grouping'
import { applyFieldSort } from './field-sort'
import { runPivotChange } from './pivot-change'
import { changeDataSource, refreshCache } from './source-change'

/** Filters a field with its filter menu. `answer` gets the options that the menu offers and returns those to change. */
function choose(
  pivot: PivotSheet,
  field: number,
  answer: (options: AutoFilterDialogOptions) => Partial<AutoFilterDialogOptions>,
): void {
  // Reading the options and applying them happens within one change, so the answer is based on the
  // same draft that it modifies. Options that the answer leaves out keep the values that the menu
  // offered.
  pivot.change(draft => {
    const options = getFieldFilterSettings(draft, field, new CellRectangle(0, 0))!
    applyFieldFilter(draft, field, { ...options, ...answer(options) })
  })
}

/**
 * Imitates the check boxes of the menu. Setting `filter` to undefined makes `applyFieldFilter` use
 * the visible flags of the values. Items whose text isn't given are unticked.
 */
const ticked =
  (...texts: readonly string[]) =>
  ({ values }: AutoFilterDialogOptions): Partial<AutoFilterDialogOptions> => ({
    filter: undefined,
    values: values.map(value => ({ ...value, visible: texts.includes(value.text) })),
  })

/**
 * The conditions are joined with "and". For a single condition this makes no difference, because
 * `fillFromCustomFilter` stores it with `and` set to false.
 */
const conditions = (...pairs: readonly (readonly [FilterOperator, string])[]): CustomFilters =>
  new CustomFilters({ and: true, customFilters: pairs.map(([operator, val]) => new CustomFilter({ operator, val })) })

const beginsWith = (text: string): CustomFilters => conditions([FilterOperator.beginsWith, text])

const byRegion: TestTable = { rows: [0] }

// The full table takes A3:B7: a heading, three regions and the total. With two regions it ends in
// row 6, so row 7, which has index 6 here, must be cleared.
test('filters a field by its labels, and updates the total', () => {
  const pivot = new PivotSheet(byRegion)
  choose(pivot, 0, ticked('North', 'South'))
  expect(pivot.lines.slice(1)).toEqual(['North|45', 'South|27', 'Grand Total|72'])
  // The table has become shorter, so the cell below it is empty again.
  expect(pivot.textsIn(new CellRectangle(0, 6, 1, 6))).toEqual(['|'])
  // Only "East" contains "st". The ticked items of the previous step no longer count, since
  // applying a filter first clears the one that the field had.
  choose(pivot, 0, () => ({ filter: conditions([FilterOperator.contains, 'st']) }))
  expect(pivot.lines.slice(1)).toEqual(['East|40', 'Grand Total|40'])
  pivot.change(clearFilters)
  expect(pivot.lines).toHaveLength(5)
  // `undo` does the work in the loop condition and ends the loop once nothing is left to undo. The
  // table then has all five lines again, as before the first filter.
  while (pivot.workbook.history.undo()) continue
  expect(pivot.lines).toHaveLength(5)
})

// `filterBy: 1` means the first data field, as 0 stands for the labels. The two largest of 40, 45
// and 27 are 45 and 40, so the total is 85.
test('filters and sorts labels by their totals', () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  choose(pivot, 0, ({ pivot: pivotOptions }) => ({
    filter: new TopFilter({ top: true, val: 2 }),
    pivot: { ...pivotOptions!, filterBy: 1 },
  }))
  expect(pivot.lines.filter(line => /^(East|North|South|Grand)/.test(line))).toEqual([
    'East|40',
    'North|45',
    'Grand Total|85',
  ])
  // The last argument is the zero-based data field to sort by, unlike the one-based position in
  // the menu options. The top filter stays in force, and the products within each region keep
  // their own ascending order.
  pivot.change(draft => applyFieldSort(draft, 0, PivotSortType.descending, 0))
  expect(pivot.lines.slice(1)).toEqual(['North|45', 'Bread|15', 'Milk|30', 'East|40', 'Milk|40', 'Grand Total|85'])
})

// One ticked item out of several becomes the selected item of the page field, and no item gets the
// hidden flag. Ticking both products is the same as no filter, so the page shows "(All)" and the
// total returns from 77 to 112.
test('a page field can show a single item or several', () => {
  const pivot = new PivotSheet({ rows: [0], pages: [1] })
  const shownPage = (): string => pivot.textsIn(new CellRectangle(0, 0, 1, 0))[0]!
  expect(shownPage()).toBe('Product|(All)')
  choose(pivot, 1, ticked('Milk'))
  expect([shownPage(), pivot.lines.at(-1)]).toEqual(['Product|Milk', 'Grand Total|77'])
  expect(pivot.table.pivotFields?.[1]?.items?.some(({ h }) => h)).toBe(false)
  choose(pivot, 1, ticked('Milk', 'Bread'))
  expect([shownPage(), pivot.lines.at(-1)]).toEqual(['Product|(All)', 'Grand Total|112'])
})

// Both filters leave only Milk, with a total of 77, but they are stored differently. A single item
// left by hidden flags can be shown by its name, while a filter by labels is shown as "(Multiple
// Items)".
test.each<[string, (pivot: PivotSheet) => void, string]>([
  ['hidden items', pivot => choose(pivot, 1, ticked('Milk')), 'Product|Milk'],
  ['a filter by labels', pivot => choose(pivot, 1, () => ({ filter: beginsWith('M') })), 'Product|(Multiple Items)'],
])('a field with %s shows its selection when it is moved above the table', (_name, filter, expected) => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  filter(pivot)
  pivot.change(draft => moveToPageFields(draft, 1))
  expect([pivot.textsIn(new CellRectangle(0, 0, 1, 0)), pivot.lines.at(-1)]).toEqual([[expected], 'Grand Total|77'])
})

// Typing the name of a page field over another page field swaps their order and keeps the
// selection, so the total stays 45. Once Region moves to the rows, its selection is dropped, and
// moving it back shows "(All)" with 112.
test('a filter above the table ends when its field moves into the table', () => {
  const pivot = new PivotSheet({ rows: [2], pages: [0, 1] })
  choose(pivot, 0, ticked('North'))
  const pages = (): readonly string[] => pivot.textsIn(new CellRectangle(0, 0, 1, 1))
  expect(pages()).toEqual(['Region|North', 'Product|(All)'])
  // The handler belongs to the typed cell, here the label of the second page field. It is looked
  // up before the change and then runs on the draft.
  const handler = findPivotAreaByRange(pivot.table, CellRectangle.fromA1('A2')!)!
  pivot.change(draft => handler(draft, 'Region'))
  expect([pages(), pivot.lines.at(-1)]).toEqual([['Product|(All)', 'Region|North'], 'Grand Total|45'])
  pivot.change(draft => moveToRowFields(draft, 0))
  expect(pivot.lines.slice(1, 4)).toEqual(['2023|60', 'North|40', 'South|20'])
  pivot.change(draft => moveToPageFields(draft, 0))
  expect([pages()[1], pivot.lines.at(-1)]).toEqual(['Region|(All)', 'Grand Total|112'])
})

const { greaterThan, greaterThanOrEqual, lessThanOrEqual } = FilterOperator

// Bounds are typed as text but compared with labels that are numbers, so 2023 lies between 2020
// and 2023. No year is greater than the text "a", which leaves only the heading and the total.
// Both are cut off by `slice(1, -1)`.
test.each<[string, CustomFilters, readonly string[]]>([
  ['greater than 2023', conditions([greaterThan, '2023']), ['2024|52']],
  ['between 2020 and 2023', conditions([greaterThanOrEqual, '2020'], [lessThanOrEqual, '2023']), ['2023|60']],
  ['greater than a', conditions([greaterThan, 'a']), []],
])('labels that are numbers can be filtered by "%s"', (_name, filter, expected) => {
  const pivot = new PivotSheet({ rows: [2] })
  choose(pivot, 2, () => ({ filter }))
  expect(pivot.lines.slice(1, -1)).toEqual(expected)
})

// The first half filters years that exist only as groups, so 2023 drops out and 2 + 4 = 6 remains.
// The second half renames East in A4 to "Osten" and filters by the new caption, which the source
// data doesn't contain.
test('filters by labels also compare the years of grouped dates, and the names that users give to items', () => {
  const dates = new PivotSheet({ rows: [0], values: [1] }, ['Day|Amount', '1/5/2023|1', '2/6/2024|2', '3/8/2025|4'])
  dates.change(draft => groupByRange(draft, 0, undefined, [GroupBy.years]))
  choose(dates, 0, () => ({ filter: conditions([greaterThan, '2023']) }))
  expect(dates.lines.slice(1)).toEqual(['2024|2', '2025|4', 'Grand Total|6'])
  const pivot = new PivotSheet(byRegion)
  pivot.change(draft => findPivotAreaByRange(pivot.table, CellRectangle.fromA1('A4')!)!(draft, 'Osten'))
  choose(pivot, 0, () => ({ filter: beginsWith('Ost') }))
  expect(pivot.lines.slice(1)).toEqual(['Osten|40', 'Grand Total|40'])
})

// Item 1 is North. Collapsing it removes its product lines, while East still lists Milk below it.
test('a collapsed item has its subtotal in its own line', () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  pivot.change(draft => toggleItem(draft, 0, 1))
  expect(pivot.lines.slice(1, 5)).toEqual(['East|40', 'Milk|40', 'North|45', 'South|27'])
})

// Item 0 of field 2 is the year 2023. The slice drops the row labels and compares the next three
// cells of each line. East has no sales in 2023, so its cells are empty there.
test("a collapsed item keeps all data fields, and an item that contains only data fields can't be collapsed", () => {
  const pivot = new PivotSheet({ rows: [0], columns: [2, 1], values: [3, 1] })
  pivot.change(draft => toggleItem(draft, 2, 0))
  expect(pivot.lines.map(line => line.split('|').slice(1, 4).join('|'))).toEqual([
    'Column Labels||',
    '2023|2023 Sum of Sales|2023 Count of Product',
    '||',
    '||',
    '||',
    '|40|2',
    '|20|1',
    '|60|3',
  ])
  // Without the products there is one heading line less, so North moves up to index 4. The years
  // now contain nothing but the two data fields, and therefore no collapse button is offered.
  pivot.change(draft => void removeFieldFromAxis(draft, 1))
  expect(pivot.lines[4]).toBe('North|40|2|5|1|45|3')
  expect(collapseButtons(pivot.table, pivot.table.location!.ref!)).toEqual([])
})

// Rows count from 0, so row 6 is cell A7, below North in A6. The target names the outer field and
// item, not the product that was pressed.
test('a press on an inner label finds the outer item to collapse, and a detail field can be added to a single item', () => {
  const pivot = new PivotSheet({ rows: [0, 1] })
  // The first product of "North".
  expect(collapseTarget(pivot.table, { row: 6, column: 0 })).toEqual({ field: 0, item: 1 })
  // Adds the year below North only. The result shows East and South without details, while North
  // lists its years, each with its products: 10 + 30 = 40 for 2023 and 5 for 2024.
  pivot.change(draft => addDetailField(draft, { field: 0, item: 1 }, 2))
  expect(pivot.lines.slice(1)).toEqual([
    'East|40',
    'North|45',
    '2023|40',
    'Bread|10',
    'Milk|30',
    '2024|5',
    'Bread|5',
    'South|27',
    'Grand Total|112',
  ])
})

// Each case gives a cell, the typed text and the line expected in the row of that cell. In the
// last case "south" matches South regardless of case, so South moves to the first place instead of
// East being renamed.
test.each([
  ['the only data field', 'B3', 'Turnover', 'Row Labels|Turnover'],
  ['the heading of the row labels', 'A3', 'Places', 'Places|Sum of Sales'],
  ['an item', 'A4', 'Far East', 'Far East|40'],
  ['the grand total', 'A7', 'All', 'All|112'],
  ['nothing if the new name is reserved for the values', 'B3', 'values', 'Row Labels|Sum of Sales'],
  ['nothing if another item has the typed name, but moves that item there', 'A4', 'south', 'South|27'],
])('typing in a pivot table renames %s', (_name, cell, text, expected) => {
  const pivot = new PivotSheet(byRegion)
  const range = CellRectangle.fromA1(cell)!
  const handler = findPivotAreaByRange(pivot.table, range)!
  pivot.change(draft => handler(draft, text))
  // The table begins in row 3, which has index 2, so subtracting 2 turns a sheet row into a
  // position in `lines`. For A7, `r1` is 6 and the line is number 4, the grand total.
  expect(pivot.lines[range.r1 - 2]).toBe(expected)
})

// B4 is a value, B7 is the total, and B1 shows the selection of the page field. No handler is
// returned for them, so typing there is not treated as renaming.
test("values, totals and the selected items of page fields can't be renamed by typing", () => {
  const { table } = new PivotSheet({ rows: [0], pages: [1] })
  for (const cell of ['B4', 'B7', 'B1']) {
    expect(findPivotAreaByRange(table, CellRectangle.fromA1(cell)!)).toBeUndefined()
  }
})

// Showing only East shrinks the table to three rows, which frees A7 for the text "mine". Clearing
// the filter needs A3:B7 again and would overwrite it. The refused change must leave the whole
// workbook as it was, and passing `true` confirms the overwrite.
test('a change of a pivot table needs confirmation before it overwrites other cells', () => {
  const pivot = new PivotSheet(byRegion)
  choose(pivot, 0, ticked('East'))
  pivot.sheet.getRangeByAddress('A7')!.setValueText('mine')
  const before = describeWorkbook(pivot.workbook)
  expect(pivot.change(clearFilters)).toEqual({ needsConfirmation: true })
  expect(describeWorkbook(pivot.workbook)).toBe(before)
  expect(pivot.change(clearFilters, true).range?.toA1()).toBe('A3:B7')
  expect(pivot.lines.at(-1)).toBe('Grand Total|112')
})

// The first record belonged to North with 10, so North falls from 45 to 35. East stays hidden,
// while West appears because new items are not hidden: 35 + 27 + 1000 = 1062.
test('a refresh reads new records and items, and keeps the filters', () => {
  const pivot = new PivotSheet(byRegion)
  choose(pivot, 0, ticked('North', 'South'))
  const { data } = pivot
  data.getRangeByAddress('A2')!.setValueText('West')
  data.getRangeByAddress('D2')!.setValueText('1000')
  expect(pivot.change(refreshCache).error).toBeUndefined()
  expect(pivot.lines.slice(1)).toEqual(['North|35', 'South|27', 'West|1000', 'Grand Total|1062'])
  // A source column without a heading can't become a field, so the refresh fails with an error.
  data.getRangeByAddress('A1')!.setValueText('')
  expect(pivot.change(refreshCache).error).toBe(c_oZylError.ID.PivotSourceError)
})

// A copy of the table is placed directly below, at A8:B12. The new region West makes the first
// table one row longer, which would reach row 8. Unlike with ordinary cells, the result is an
// error and not a request for confirmation.
test('a refresh is refused if the table needs cells of another pivot table', () => {
  const pivot = new PivotSheet(byRegion)
  const { table, sheet, workbook, data } = pivot
  const location = Object.assign(table.location!.copy(), { ref: CellRectangle.fromA1('A8:B12') })
  workbook.history.withoutRecording(() => {
    replacePivotTable(sheet, undefined, Object.assign(table.copy(), { id: 'Below', location }).share())
  })
  data.getRangeByAddress('A2')!.setValueText('West')
  expect(pivot.change(refreshCache)).toEqual({ error: c_oZylError.ID.PivotTableOverlapError })
})

// The first two date headings turn into each other if day and month are swapped, so fields matched
// by locale-dependent text could be mixed up or lost. The names shown in the heading line must
// stay as they were, and only the changed value in C2 may differ.
test('a refresh in another language keeps the fields whose headings are dates', () => {
  const rows = ['Region|1/2/2024|2/1/2024|Mar-24|1.5', 'North|1|2|4|8']
  const pivot = new PivotSheet({ rows: [0], values: [1, 2, 3, 4] }, rows)
  const before = pivot.lines
  const locale = currentLocale()
  // The locale is global state. It is restored even if the test fails, so later tests don't run in
  // German.
  onTestFinished(() => setCurrentLocale(locale))
  setCurrentLocale(findLocaleByTag('de-DE')!)
  pivot.data.getRangeByAddress('C2')!.setValueText('20')
  pivot.change(refreshCache)
  expect(pivot.lines).toEqual([before[0], 'North|1|20|4|8', 'Grand Total|1|20|4|8'])
})

test.each<[string, string[], (data: Worksheet) => void]>([
  [
    'whose text is now in another case',
    ['Key|Value', 'a|1', 'b|2'],
    data => data.getRangeByAddress('A2')!.setValueText('A'),
  ],
  [
    'whose date now has a number format',
    ['Key|Value', '1/5/2024|1', '1/6/2024|2'],
    data => setNumberFormat(data.getRangeByAddress('A2')!, '0'),
  ],
  [
    'whose time was saved in whole seconds',
    ['Key|Value', '1/5/2024 10:30:15|1', '1/6/2024|2'],
    data => fillWithValues(data, new CellRectangle(0, 1), [CellValue.number(45296 + 37_815.7 / 86_400)]),
  ],
])('a refresh keeps an item hidden %s', (_name, rows, change) => {
  // The first item is hidden, and then its source cell changes in a way that must still count as
  // the same item. If the refresh took it for a new item, it would be visible and the total would
  // be 3 instead of 2. In the last case the cell is 37,815.7 seconds into the day, while 10:30:15
  // is 37,815.
  const pivot = new PivotSheet({ rows: [0], values: [1] }, rows)
  choose(pivot, 0, ({ values }) => ({ values: values.map((value, i) => ({ ...value, visible: i > 0 })) }))
  expect(pivot.lines.at(-1)).toBe('Grand Total|2')
  change(pivot.data)
  pivot.change(refreshCache)
  expect([pivot.lines.length, pivot.lines.at(-1)]).toEqual([3, 'Grand Total|2'])
})

// The first spelling gives the item its text, so "North" and "NORTH" add up to 5 under "North". In
// binary floating point 0.1 + 0.2 is slightly more than 0.3, yet it joins 0.3 with 1 + 2 = 3.
test.each([
  ['texts that differ only in case', ['North|1', 'south|2', 'NORTH|4'], ['North|5', 'south|2', 'Grand Total|7']],
  ['numbers that differ by a rounding error', ['0.3|1', '=0.1+0.2|2', '0.4|4'], ['0.3|3', '0.4|4', 'Grand Total|7']],
])('%s are one item', (_name, rows, expected) => {
  const pivot = new PivotSheet({ rows: [0], values: [1] }, ['Key|Value', ...rows])
  expect(pivot.lines.slice(1)).toEqual(expected)
})

// The items are missing in three places: the shared items of the cache, its records and the items
// of the pivot fields. `lines` is taken before they are removed, and the refresh must rebuild the
// same table from the source.
test('a refresh lists the items of a file that has left them out', () => {
  const pivot = new PivotSheet({ rows: [0], columns: [1] })
  const { table, workbook, sheet, lines } = pivot
  const { cacheFields = [] } = findPivotCache(workbook, 'cache')!
  const withoutItems = (field: Readonly<PivotField>): PivotField => Object.assign(field.copy(), { items: undefined })
  changeCache(pivot, {
    records: undefined,
    cacheFields: cacheFields.map(field => Object.assign(field.copy(), { sharedItems: withDefaults(SharedItems) })),
  })
  workbook.history.withoutRecording(() => {
    const pivotFields = table.pivotFields!.map(withoutItems)
    replacePivotTable(sheet, table, Object.assign(table.copy(), { pivotFields }))
  })
  pivot.change(refreshCache)
  expect(pivot.lines).toEqual(lines)
})

// The copied sheet has a table of its own on the same data. The new source has its columns in
// another order and no East, so fields must be matched by heading. North stays hidden, and the
// remaining items give 300 + 200 = 500.
test('changing the source affects only one table, keeps its filters and can be undone', () => {
  const pivot = new PivotSheet({ rows: [0], pages: [1] })
  choose(pivot, 0, ticked('East', 'South'))
  copyWorksheet(pivot.workbook, pivot.sheet)
  const other = ['Product|Region|Sales', 'Bread|North|100', 'Milk|West|200', 'Oil|South|300']
  other.forEach((line, row) => {
    line.split('|').forEach((text, at) => {
      pivot.data.getRangeByAddress(`${'JKL'[at]}${row + 1}`)!.setValueText(text)
    })
  })
  // Undo activates this sheet.
  pivot.workbook.activeSheetIndex = 1
  const [before, known] = [pivot.lines, describeWorkbook(pivot.workbook)]
  pivot.change(draft => changeDataSource(draft, sourceOfText('J1:L4', pivot.data)!))
  expect(pivot.lines).toEqual(['Row Labels|Sum of Sales', 'South|300', 'West|200', 'Grand Total|500'])
  const [, , copy] = pivot.workbook.sheets
  // Refreshing the copy must still read the old source. Its total stays 40 + 27 = 67 in row index
  // 5, and the changed table keeps its four lines.
  expect(runPivotChange(copy!, copy!.pivotTables[0]!.id!, refreshCache).error).toBeUndefined()
  expect(pivot.textsIn(pivot.table.location!.ref!)).toHaveLength(4)
  expect(copy!.visitCell(5, 1, cell => cell?.number)).toBe(67)
  // A single undo is enough to restore both the table and the workbook, because the refresh of the
  // copy found nothing new to record.
  pivot.workbook.history.undo()
  expect([pivot.lines, describeWorkbook(pivot.workbook)]).toEqual([before, known])
})

// The table uses all four fields, with Sales both as a page field and as a data field. A refresh
// that finds the same data must not add an undo step.
test('a refresh without changes in the source changes nothing', () => {
  const pivot = new PivotSheet({ rows: [0, 1], columns: [2], pages: [3], values: [3, 1] })
  const { table, workbook } = pivot
  const before = describeWorkbook(workbook)
  pivot.change(refreshCache)
  expect(describeWorkbook(workbook)).toBe(before)
  expect(pivot.table.isEqual(table)).toBe(true)
  expect(workbook.history.canUndo()).toBe(false)
})

/**
 * Prepares a state as if it came from a file. It isn't recorded, so undo can't return to the
 * earlier cache. A property given as undefined overwrites the existing one, which is how tests
 * drop the records.
 */
function changeCache({ workbook }: PivotSheet, changes: Partial<PivotCacheDefinition>): void {
  const cache = findPivotCache(workbook, 'cache')!
  workbook.history.withoutRecording(() => replacePivotCache(workbook, cache, Object.assign(cache.copy(), changes)))
}

// Even a change that only sorts has to read the source first. It then picks up the edited cell
// too: the only East record becomes West, so East is gone although no refresh was requested.
test('a table that was saved without records reads them from its source when it is changed', () => {
  const pivot = new PivotSheet(byRegion)
  changeCache(pivot, { records: undefined })
  pivot.data.getRangeByAddress('A5')!.setValueText('West')
  pivot.change(draft => applyFieldSort(draft, 0, PivotSortType.descending))
  expect(pivot.lines.slice(1)).toEqual(['West|40', 'South|27', 'North|45', 'Grand Total|112'])
})

// Here the missing records can't be read from the source, so the sort is refused with an error and
// the displayed cells stay.
test('a table without records stays as it is if its source is in another workbook', () => {
  const pivot = new PivotSheet(byRegion)
  const before = pivot.lines
  const cacheSource = withDefaults(CacheSource, { type: CacheSourceType.external })
  changeCache(pivot, { records: undefined, cacheSource })
  const { error } = pivot.change(draft => applyFieldSort(draft, 0, PivotSortType.descending))
  expect([error, pivot.lines]).toEqual([c_oZylError.ID.PivotSourceError, before])
})
