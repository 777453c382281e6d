/*
 * Checks that edits of a pivot table work on copies and reach the workbook only through a commit.
 * Most tests build an uncommitted draft over four columns of sample rows, pass it through the edit
 * functions in sequence and compare the lists they leave in it, so each step depends on the state
 * left by the previous one. The later tests open a draft of a stored table by its id instead. They
 * commit it and examine the workbook, its undo history and whether the table can be opened again.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { CellRectangle } from '../model/cell-rectangle'
import type { Workbook } from '../model/workbook'
import { describeWorkbook, testWorkbook } from '../model/workbook.test-model'
import { filledCache } from './cache/fill-cache'
import { PivotCacheDefinition } from './cache/pivot-cache'
import { sourceOfText } from './cache/source'
import { moveItem } from './edits/field-sort'
import { PivotDraft } from './pivot-draft'
import { findPivotCache, findPivotTable } from './pivot-store'
import { pivotWorkbook, sales } from './pivot.test-model'
import {
  addColumnField,
  addPageField,
  addRowField,
  moveRowField,
  moveToPageFields,
  moveToRowFields,
  removeFieldFromAxis,
} from './table/axis-fields'
import {
  addDataField,
  applyDataFieldSettings,
  fieldIndexByName,
  moveDataField,
  removeDataField,
} from './table/data-fields'
import { newPivotTable, nextPivotTableName } from './table/new-table'
import { withDefaults } from './table/own-kinds'
import { pageFieldCells } from './table/page-cells'
import { pivotPageFieldValue } from './table/page-fields'
import { PivotArea, PivotAreaReference } from './table/pivot-area'
import { DataFieldFunction, PivotSortType, ShowDataAs, valuesField, valuesFieldOfAreas } from './table/pivot-codes'
import { AutoSortScope, PivotField, PivotItem } from './table/pivot-field'
import { PivotFilter, PivotFormat, PivotLocation, PivotPageField, PivotTable } from './table/pivot-table'
import { applyPivotSettings } from './table/pivot-settings'

const { InvalidNameError, PivotSourceError } = c_oZylError.ID

/** Creates a draft of a new pivot table on these rows. Its fields are 0 Region, 1 Product, 2 Day and 3 Sales. */
function draftOf(rows: readonly string[] = sales): PivotDraft {
  // The source covers as many rows as there are strings. The sheet with the table is separate from
  // the data, and neither table nor cache is committed here, so tests read them from the draft.
  const workbook = testWorkbook({ Data: rows, Report: [] })
  const [data, report] = workbook.sheets
  const cacheSource = sourceOfText(`A1:D${rows.length}`, data!)
  const cache = filledCache(workbook, withDefaults(PivotCacheDefinition, { id: 'new', cacheSource }))!
  return new PivotDraft(report!, newPivotTable(report!, 'Table', cache, new CellRectangle(0, 9, 3, 19)), cache)
}

/**
 * Returns the row, column, page and data fields, in this order. An axis without a list counts as
 * empty, so these checks don't tell undefined from []. Data fields appear by name because one
 * field can be added several times.
 */
const fieldsOf = ({ table: { rowFields, colFields, pageFields, dataFields } }: PivotDraft) => [
  rowFields ?? [],
  colFields ?? [],
  pageFields?.map(({ fld }) => fld) ?? [],
  dataFields?.map(({ name }) => name) ?? [],
]
/**
 * An item holds only an index x into the shared items of the cache field, which supply the value.
 * An item without x is shown by its type t instead, which is the 1 at the end of the expected
 * lists.
 */
const itemsOf = ({ table, cache }: PivotDraft, field: number) =>
  table.pivotFields?.[field]?.items?.map(({ x, t }) =>
    x === undefined ? t : cache.cacheFields?.[field]?.items?.get(x).val,
  )

test('fields can move between axes, and their items are sorted', () => {
  const draft = draftOf()
  addRowField(draft, 0)
  addRowField(draft, 1)
  addColumnField(draft, 0)
  // Field 0 was in the rows until it was added to the columns. A field is on one axis at a time,
  // so only field 1 remains in the rows.
  expect([fieldsOf(draft), itemsOf(draft, 0)]).toEqual([
    [[1], [0], [], []],
    ['East', 'North', 'South', 1],
  ])
  // Field 0 returns from the columns, which leaves them empty, and ends up behind field 1.
  moveToRowFields(draft, 0, undefined, 0)
  moveRowField(draft, 0, 1)
  addPageField(draft, 2)
  expect(fieldsOf(draft)).toEqual([[1, 0], [], [2], []])
  // Moves the item at index 2, South, to index 0. The others keep their order, and the item
  // without x stays last.
  moveItem(draft, 0, 2, 0)
  expect([itemsOf(draft, 0), itemsOf(draft, 2)]).toEqual([
    ['South', 'East', 'North', 1],
    [45_296, 45_328, 45_329, 45_359, 1],
  ])
  // Field 3 is on no axis, so removing it gives undefined and changes no list.
  expect([removeFieldFromAxis(draft, 0), removeFieldFromAxis(draft, 3)]).toEqual([0, undefined])
  expect(fieldsOf(draft)).toEqual([[1], [], [2], []])
})

test('data fields are named after their function, and several of them are arranged in columns', () => {
  const draft = draftOf()
  addRowField(draft, 0)
  addDataField(draft, 3)
  // A single data field needs no values field, so the columns are still empty. The second one adds
  // it.
  expect([fieldsOf(draft)[1], draft.table.dataFields?.[0]?.subtotal]).toEqual([[], DataFieldFunction.sum])
  addDataField(draft, 3)
  addDataField(draft, 1)
  // The same field can be added twice, and the second name gets a number to stay unique. Sales
  // holds numbers and is summed, while Product holds texts and is counted.
  expect(fieldsOf(draft)).toEqual([[0], [valuesField], [], ['Sum of Sales', 'Sum of Sales2', 'Count of Product']])
  addDataField(draft, 3, { name: 'Q1' })
  applyDataFieldSettings(draft, 0, { name: 'Turnover', showDataAs: ShowDataAs.percentOfRow })
  moveToRowFields(draft, valuesField)
  // The values field is placed like any other field, but its axis is also recorded in dataOnRows,
  // and both must agree.
  expect([draft.table.dataOnRows, fieldsOf(draft)[0]]).toEqual([true, [0, valuesField]])
  // The field is moved from the data fields, so its data field is removed.
  moveToPageFields(draft, 1, 2)
  // The data fields were Turnover, Sum of Sales2, Count of Product and Q1. Index 2 is the count of
  // field 1, so that one disappears.
  expect(fieldsOf(draft)).toEqual([[0, valuesField], [], [1], ['Turnover', 'Sum of Sales2', 'Q1']])
  // Field 3 has three data fields left, so the index decides which is removed: first Q1 at 2, then
  // Turnover at 0. With one data field remaining, the values field leaves the rows and dataOnRows
  // is reset.
  removeDataField(draft, 3, 2)
  removeDataField(draft, 3, 0)
  expect([draft.table.dataOnRows, fieldsOf(draft)]).toEqual([false, [[0], [], [1], ['Sum of Sales2']]])
  // The search ignores case, and gives -1 for an unknown name.
  expect([fieldIndexByName(draft, 'sales'), fieldIndexByName(draft, 'none')]).toEqual([3, -1])
})

test('a field that the cache lacks is not added to the values', () => {
  const draft = draftOf()
  // The list stays undefined and isn't replaced by an empty one.
  expect([addDataField(draft, 99), draft.table.dataFields]).toEqual([-1, undefined])
})

test('a data field keeps its name if another one has the new name, or if the new name is empty or not a text', () => {
  const draft = draftOf()
  for (const name of ['One', 'Two']) addDataField(draft, 3, { name })
  // The name 'two' collides with 'Two' because case is ignored. The number stands for input that
  // breaks the declared type at run time.
  const names: unknown[] = ['', ' ', 'two', 12]
  const errors = names.map(name => applyDataFieldSettings(draft, 0, { name: name as string }))
  expect([errors, fieldsOf(draft)[3]]).toEqual([names.map(() => InvalidNameError), ['One', 'Two']])
  // A data field doesn't collide with itself, so the case of its own name can be changed.
  expect(applyDataFieldSettings(draft, 0, { name: 'ONE' })).toBeUndefined()
})

test('formats, filters and sort orders follow their data field', () => {
  const draft = draftOf()
  for (let i = 0; i < 3; i++) addDataField(draft, 3)
  // Builds an area that refers to data fields by their indexes x. Such indexes must be renumbered
  // whenever the list of data fields changes.
  const areaOf = (...x: readonly number[]) =>
    withDefaults(PivotArea, { references: [withDefaults(PivotAreaReference, { field: valuesFieldOfAreas, x })] })
  const { table } = draft
  table.formats = [areaOf(0, 2), areaOf(0)].map(pivotArea => withDefaults(PivotFormat, { pivotArea }))
  table.filters = [2, 0].map(iMeasureFld => withDefaults(PivotFilter, { iMeasureFld }))
  const sorted = (x: number) => ({
    sortType: PivotSortType.ascending,
    autoSortScope: new AutoSortScope({ pivotArea: areaOf(x) }),
  })
  // Only the sort orders matter here, so two bare fields replace the list.
  table.pivotFields = [2, 0].map(x => withDefaults(PivotField, sorted(x)))
  const found = () => [
    table.formats?.map(({ pivotArea }) => pivotArea?.references?.[0]?.x),
    table.filters?.map(({ iMeasureFld }) => iMeasureFld),
    table.pivotFields?.map(({ sortType, autoSortScope }) => [sortType, autoSortScope?.pivotArea?.references?.[0]?.x]),
  ]
  // The order 0, 1, 2 becomes 2, 0, 1. Old index 2 is now 0 and old index 0 is now 1, so the
  // format for [0, 2] becomes [1, 0].
  moveDataField(draft, 2, 0)
  expect(found()).toEqual([
    [[1, 0], [1]],
    [0, 1],
    [
      [1, [0]],
      [1, [1]],
    ],
  ])
  // References to index 1 are dropped. The format for [1, 0] keeps [0], while the format and
  // filter that had only index 1 are removed. The second field stays, but loses its sort order.
  removeDataField(draft, 3, 1)
  expect(found()).toEqual([
    [[0]],
    [0],
    [
      [1, [0]],
      [0, undefined],
    ],
  ])
})

// The table begins in row 12 and row 11 stays free, so the filters end in row 10. Each takes a
// label and a value cell plus a free column, hence A, D and G. A wrap of 2 means two per column,
// or two per row if they run over first. With 0 all five share one column.
test.each([
  [false, 2, 0, ['A9', 'A10', 'D9', 'D10', 'G9']],
  [true, 2, 1, ['A8', 'D8', 'A9', 'D9', 'A10']],
  [false, 0, 0, ['A6', 'A7', 'A8', 'A9', 'A10']],
])('places page fields with pageOverThenDown %s and pageWrap %d', (pageOverThenDown, pageWrap, _, expected) => {
  const pageFields = Array.from({ length: 5 }, () => withDefaults(PivotPageField))
  const location = withDefaults(PivotLocation, { ref: CellRectangle.fromA1('A12:B20') })
  const cells = pageFieldCells(withDefaults(PivotTable, { pageOverThenDown, pageWrap, pageFields, location }))
  expect(cells.map(({ row, column }) => new CellRectangle(column, row).toA1())).toEqual(expected)
})

test('the cell of a page field shows which items are selected', () => {
  const draft = draftOf()
  addPageField(draft, 0)
  const hide = (hidden: readonly number[], multipleItemSelectionAllowed = true): string | undefined => {
    const field = draft.table.pivotFields![0]!
    // Nested records are shared with other tables, so the items, the field and the list are copied
    // instead of changed.
    const items = field.items!.map((item, i) => Object.assign(item.copy(), { h: hidden.includes(i) }))
    const changed = Object.assign(field.copy(), { items, multipleItemSelectionAllowed })
    draft.table.pivotFields = draft.table.pivotFields!.with(0, changed)
    return pivotPageFieldValue(draft, 0).text
  }
  // With East hidden two items are left, and with South hidden too only North is, so its name is
  // shown. The item without x isn't counted.
  expect([hide([]), hide([0]), hide([0, 2])]).toEqual(['(All)', '(Multiple Items)', 'North'])
  // Files can contain hidden items of a field that doesn't allow several.
  expect([hide([], false), hide([0], false)]).toEqual(['(All)', '(Multiple Items)'])
  // East is still hidden at this point, but an item selected in the page field itself decides the
  // text.
  draft.table.pageFields = [withDefaults(PivotPageField, { fld: 0, item: 2 })]
  expect(pivotPageFieldValue(draft, 0).text).toBe('South')
})

test('settings apply to the table and all its fields, or are rejected as a whole', () => {
  const workbook = pivotWorkbook()
  const sheet = workbook.sheets[1]!
  const draft = PivotDraft.open(sheet, 'One')!
  // This callback fails whenever it is asked. The settings without a source succeed below all the
  // same.
  const change = () => PivotSourceError
  const nowhere = sourceOfText('A1:A1', sheet)!
  const noText: unknown = 12
  // The name of the other table differs only in case. Each attempt also carries a valid compact
  // setting, which must not be applied when the name is refused.
  for (const name of ['TWO', noText as string]) {
    expect(applyPivotSettings(draft, { name, compact: false }, change)).toBe(InvalidNameError)
  }
  expect(applyPivotSettings(draft, { source: nowhere, compact: false }, change)).toBe(PivotSourceError)
  expect(draft.table.compact).toBe(true)
  const settings = {
    name: 'Mine',
    compact: false,
    defaultSubtotal: false,
    hideValuesRow: true,
    title: 'Sales',
    pageWrap: 1,
  }
  expect(applyPivotSettings(draft, settings, change)).toBeUndefined()
  const { name, pivotFields, extension } = draft.table
  expect([name, extension?.hideValuesRow, extension?.altText]).toEqual(['Mine', true, 'Sales'])
  expect(pivotFields?.every(field => !field.compact && !field.defaultSubtotal)).toBe(true)
  // Without default subtotals only the three regions remain as items.
  expect(pivotFields?.[0]?.items?.length).toBe(3)
})

/**
 * Includes the cache ids, so a cache that an undo leaves behind is noticed.
 */
const stateOf = (workbook: Workbook): string =>
  [describeWorkbook(workbook), ...[...workbook.pivotCaches.values()].map(({ id }) => id)].join('\n')

test('a draft changes nothing until it is committed, and one undo reverts the commit', () => {
  const workbook = pivotWorkbook()
  const [, sheet] = workbook.sheets
  workbook.activeSheetIndex = 1
  const before = stateOf(workbook)
  const records = [sheet!.pivotTables[0], workbook.pivotCaches.get('cache')]
  const draft = PivotDraft.open(sheet!, 'One')!
  draft.commit()
  expect([sheet!.pivotTables[0], workbook.pivotCaches.get('cache')]).toEqual(records)
  // Both copies equal the stored records, so the commit replaced nothing and left no undo step.
  expect(workbook.history.undo()).toBe(false)

  // Table Two uses the same cache, so the draft's cache gets a new id.
  draft.separateCache()
  draft.table.name = 'Mine'
  expect(stateOf(workbook)).toBe(before)
  draft.commit()
  const [one, two] = sheet!.pivotTables
  // Only the edited table has the new cache and number; Two keeps 3.
  expect([one?.name, one?.cacheId, two?.cacheId, workbook.pivotCaches.size]).toEqual(['Mine', 4, 3, 2])
  expect(findPivotCache(workbook, one?.cache)?.cacheFields).toEqual(findPivotCache(workbook, 'cache')?.cacheFields)
  workbook.history.undo()
  expect([stateOf(workbook), sheet!.pivotTables[0]]).toEqual([before, records[0]])
  workbook.history.redo()
  // The lookup uses the id, which is still One after the renaming.
  expect(findPivotTable(sheet!, 'One')?.name).toBe('Mine')
  expect(nextPivotTableName(sheet!)).toBe('PivotTable1')
})

// Each change returns properties that contradict the cache, which has only the fields 0 to 3.
test.each<[string, (table: PivotTable) => Partial<PivotTable>]>([
  ['a field that the cache lacks', () => ({ rowFields: [0, 6] })],
  [
    'a data field for a missing field',
    ({ dataFields }) => ({ dataFields: [Object.assign(dataFields![0]!.copy(), { fld: 9 })] }),
  ],
  ['too few fields', ({ pivotFields }) => ({ pivotFields: pivotFields!.slice(1) })],
  [
    'an item that the field lacks',
    ({ pivotFields }) => {
      // The field has three shared items, 0 to 2, so 3 points past the end.
      const items = [withDefaults(PivotItem, { x: 3 })]
      return { pivotFields: pivotFields!.with(0, Object.assign(pivotFields![0]!.copy(), { items })) }
    },
  ],
])("a table with %s is kept, but can't be edited", (_, change) => {
  const sheet = pivotWorkbook().sheets[1]!
  const draft = PivotDraft.open(sheet, 'One')!
  Object.assign(draft.table, change(draft.table))
  // A commit doesn't check the definition. Only opening a draft does, so the damaged table is
  // stored here.
  draft.commit()
  expect([PivotDraft.open(sheet, 'One'), sheet.pivotTables.length]).toEqual([undefined, 2])
})
