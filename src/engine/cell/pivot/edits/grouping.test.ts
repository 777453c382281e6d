/*
 * Checks grouping, ungrouping and calculated items by editing a small pivot table and comparing
 * the text lines that it then shows, with labels and amounts joined by "|". Edits go through
 * `pivot.change`, which passes a draft to the tested function. The steps of a test build on one
 * another, so an expected amount can depend on cells changed, items hidden or steps undone earlier
 * in the same test. Source cells are changed directly, and the table is expected to follow after
 * `refreshCache`.
 */
import { expect, onTestFinished, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle } from '../../model/cell-rectangle'
import { currentLocale, findLocaleByTag, setCurrentLocale } from '../../format/numbers/locales'
import { GroupBy, type PivotCacheField, SharedItems } from '../cache/cache-field'
import { defaultRangeGrouping } from '../cache/range-groups'
import { PivotSheet } from '../layout/pivot-sheets.test-model'
import type { PivotDraft } from '../pivot-draft'
import { findPivotCache, replacePivotCache } from '../pivot-store'
import { withDefaults } from '../table/own-kinds'
import { PivotAxis, PivotSortType } from '../table/pivot-codes'
import { PivotField } from '../table/pivot-field'
import { addCalculatedItem, changeCalculatedItem, removeCalculatedItem } from './calculated-item-edits'
import { applyFieldFilter, getFieldFilterSettings } from './field-filters'
import { groupByRange, groupSelectedItems, ungroupField, ungroupSelection } from './field-grouping'
import { applyFieldSort } from './field-sort'
import { refreshCache } from './source-change'

/**
 * The amounts are different powers of two, so a sum shows which records are in it: 6 can only be
 * the two February rows, 2 + 4. The header is in row 1, so the dates are in A2 to A5.
 */
const days = ['Day|Amount', '1/5/2023|1', '2/6/2023|2', '2/7/2024|4', '12/31/2024|8']

test('groups dates by several parts, with the longest one outermost, and ungroups them', () => {
  const pivot = new PivotSheet({ rows: [0], values: [1] }, days)
  const plain = pivot.lines
  pivot.change(draft => {
    const grouping = defaultRangeGrouping(draft.cache.cacheFields![0]!)
    // The order of the kinds doesn't matter, because `groupByRange` sorts them by code. Months,
    // the first, stay in field 0, while quarters and years become fields 2 and 3. `addMadeFields`
    // inserts the new ones in reverse in front of field 0, so the row fields are 3, 2, 0.
    groupByRange(draft, 0, grouping, [GroupBy.years, GroupBy.months, GroupBy.quarters])
  })
  expect(pivot.lines).toEqual([
    'Row Labels|Sum of Amount',
    '2023|3',
    'Qtr1|3',
    'Jan|1',
    'Feb|2',
    '2024|12',
    'Qtr1|4',
    'Feb|4',
    'Qtr4|8',
    'Dec|8',
    'Grand Total|15',
  ])
  pivot.data.getRangeByAddress('B2')!.setValueText('100')
  expect(pivot.change(refreshCache).error).toBeUndefined()
  expect(pivot.lines.slice(1, 4)).toEqual(['2023|102', 'Qtr1|102', 'Jan|100'])
  // The only date in December 2024 moves to a year before the former start. Its 8 must leave 2024,
  // which drops from 12 to 4, and a group for 2021 must appear in front.
  pivot.data.getRangeByAddress('A5')!.setValueText('3/8/2021')
  pivot.change(refreshCache)
  expect(pivot.lines.filter(line => line.startsWith('20'))).toEqual(['2021|8', '2023|102', '2024|4'])
  // Takes back the refresh and the text in A5, but not the 100 in B2. The dates are therefore the
  // original ones and the total is 100 + 2 + 4 + 8 = 114. The line of the first date is left out
  // of the comparison because its amount differs from `plain`.
  pivot.workbook.history.undo()
  pivot.workbook.history.undo()
  pivot.change(draft => ungroupField(draft, 0))
  expect(pivot.lines.slice(2)).toEqual([...plain.slice(2, -1), 'Grand Total|114'])
})

/** Changes how a cache stores the months of field 0, its quarters in field 2 and its years in field 3. */
const forms: Readonly<Record<string, (draft: PivotDraft) => void>> = {
  'a chain of fields'() {},
  'a link to the last field only'({ cache }) {
    // Months point straight to years, and quarters have no parent, so the quarters can't be found
    // by following `par` from field 0.
    const [day, amount, quarters, years] = cache.cacheFields!
    const linkedTo = (field: Readonly<PivotCacheField>, par: number | undefined): PivotCacheField =>
      Object.assign(field.copy(), { fieldGroup: Object.assign(field.fieldGroup!.copy(), { par }) })
    cache.cacheFields = [linkedTo(day!, 3), amount!, linkedTo(quarters!, undefined), years!]
  },
  'a chain without bounds and types of values'({ cache }) {
    cache.cacheFields = cache.cacheFields!.map(field => {
      const { fieldGroup, sharedItems } = field
      // The empty object is only for fields without a group, such as the amounts. It is dropped
      // below, where `fieldGroup` stays undefined.
      const rangePr = Object.assign(fieldGroup?.rangePr?.copy() ?? {}, { startDate: undefined, endDate: undefined })
      return Object.assign(field.copy(), {
        fieldGroup: fieldGroup && Object.assign(fieldGroup.copy(), { rangePr }),
        sharedItems: sharedItems && withDefaults(SharedItems, { items: sharedItems.items }),
      })
    })
  },
  'separate fields without links'({ cache, table }) {
    const [day, ...others] = cache.cacheFields!.map(field => {
      const fieldGroup = field.fieldGroup && Object.assign(field.fieldGroup.copy(), { par: undefined })
      return Object.assign(field.copy(), { fieldGroup })
    })
    // Field 0 becomes a plain list of dates, and its months move to a new field 4 that has no
    // values of its own.
    const months = Object.assign(day!.copy(), { name: 'Months', databaseField: false, sharedItems: undefined })
    cache.cacheFields = [Object.assign(day!.copy(), { fieldGroup: undefined }), ...others, months]
    // The pivot fields must stay parallel to the cache fields. The field that shows the months
    // therefore moves to the end, a new one without an axis takes position 0, and the row fields
    // change from 3, 2, 0 to 3, 2, 4.
    const [shown, ...rest] = table.pivotFields!
    table.pivotFields = [withDefaults(PivotField, { showAll: false }), ...rest, shown!]
    table.rowFields = table.rowFields!.map(field => (field === 0 ? 4 : field))
  },
}

test.each(Object.entries(forms))('dates grouped in %s keep their levels, filters and names', (_name, store) => {
  const pivot = new PivotSheet({ rows: [0], values: [1] }, days)
  const plain = pivot.lines
  pivot.change(draft => groupByRange(draft, 0, undefined, [GroupBy.years, GroupBy.months, GroupBy.quarters]))
  pivot.change(store)
  // The innermost row field holds the months. That is field 4 for the separate fields and field 0
  // for the other forms.
  const months = pivot.table.rowFields!.at(-1)!
  pivot.change(({ table }) => {
    const items = table.pivotFields![months]!.items!.map(item => {
      // Position 0 of the months is the group before the start, so 1 is January and 2 is February.
      // Hiding January takes its 1 out of 2023 and of the total, which becomes 14.
      const changes = item.x === 2 ? { n: 'Second' } : { h: item.x === 1 }
      return Object.assign(item.copy(), changes)
    })
    table.pivotFields = table.pivotFields!.with(months, Object.assign(table.pivotFields![months]!.copy(), { items }))
  })
  const grouped = ['2023|2', 'Qtr1|2', 'Second|2', '2024|12', 'Qtr1|4', 'Second|4', 'Qtr4|8', 'Dec|8', 'Grand Total|14']
  expect(pivot.lines.slice(1)).toEqual(grouped)
  const locale = currentLocale()
  // The locale is shared state, so it is restored even if an expectation fails before the test
  // sets it back itself.
  onTestFinished(() => setCurrentLocale(locale))
  setCurrentLocale(findLocaleByTag('de-DE')!)
  // Refreshing under another locale must neither translate the labels nor lose the caption and the
  // hidden month, so items can't be matched by month names in the current language.
  pivot.change(refreshCache)
  expect(pivot.lines.slice(1)).toEqual(grouped)
  // A cache that was saved without records is refreshed by every change.
  const { workbook } = pivot
  const cache = findPivotCache(workbook, pivot.table.cache)!
  const withoutRecords = Object.assign(cache.copy(), { records: undefined })
  // The exchange adds no step to the history, so the single undo below takes back just the
  // grouping by quarters.
  workbook.history.withoutRecording(() => replacePivotCache(workbook, cache, withoutRecords))
  // Sorting by label keeps months in calendar order, so the lines stay the same. The German locale
  // is still set during this change.
  pivot.change(draft => applyFieldSort(draft, months, PivotSortType.ascending))
  setCurrentLocale(locale)
  expect(pivot.lines.slice(1)).toEqual(grouped)
  // Grouping again first removes all former groups, including the hidden January. All four records
  // are shown again: 1 + 2 + 4 = 7 and 8.
  pivot.change(draft => groupByRange(draft, months, undefined, [GroupBy.quarters]))
  expect(pivot.lines.slice(1)).toEqual(['Qtr1|7', 'Qtr4|8', 'Grand Total|15'])
  workbook.history.undo()
  // The outermost field holds the years. No items need to be selected, because groups made by
  // ranges or parts of dates are removed as a whole. Only the pivot fields of the two source
  // columns are left.
  pivot.change(draft => ungroupSelection(draft, { field: pivot.table.rowFields![0]!, items: new Set() }))
  expect([pivot.lines.map(line => line.split('|')[1]), pivot.table.pivotFields?.length]).toEqual([
    plain.map(line => line.split('|')[1]),
    2,
  ])
})

test('a blank date stays hidden with the group before the start when an earlier date is added', () => {
  const pivot = new PivotSheet({ rows: [0], values: [1] }, [...days, '|16'])
  pivot.change(draft => groupByRange(draft, 0, undefined))
  // The blank date counts as lying before the start, so its 16 is in the first group.
  expect(pivot.lines.at(1)).toBe('<1/5/2023|16')
  pivot.change(draft => {
    const options = getFieldFilterSettings(draft, 0, new CellRectangle(0, 0))!
    const values = options.values.map(value => ({ ...value, visible: !value.text.startsWith('<') }))
    applyFieldFilter(draft, 0, { ...options, values, filter: undefined })
  })
  // The start moves to 1/4/2023, and with it the label of the hidden group. January becomes 1 + 2
  // = 3, and the blank's 16 must stay out of the total.
  pivot.data.getRangeByAddress('A3')!.setValueText('1/4/2023')
  pivot.change(refreshCache)
  expect(pivot.lines.slice(1)).toEqual(['Jan|3', 'Feb|4', 'Dec|8', 'Grand Total|15'])
})

test('dates stay grouped when a text is among them, and are listed again when none is left', () => {
  const pivot = new PivotSheet({ rows: [0], values: [1] }, days)
  pivot.change(draft => groupByRange(draft, 0, undefined, [GroupBy.months, GroupBy.years]))
  pivot.data.getRangeByAddress('A2')!.setValueText('later')
  pivot.change(refreshCache)
  // The text replaces the earliest date, so the start is now 2/6/2023. The text falls into the
  // group before it at both levels, which gives two equal lines.
  expect(pivot.lines.slice(1)).toEqual([
    '<2/6/2023|1',
    '<2/6/2023|1',
    '2023|2',
    'Feb|2',
    '2024|12',
    'Feb|4',
    'Dec|8',
    'Grand Total|15',
  ])
  for (const cell of ['A3', 'A4', 'A5']) pivot.data.getRangeByAddress(cell)!.setValueText('later')
  pivot.change(refreshCache)
  expect(pivot.lines.slice(1)).toEqual(['later|15', 'Grand Total|15'])
})

test('groups numbers by ranges', () => {
  const pivot = new PivotSheet({ rows: [3] })
  pivot.change(draft => {
    const grouping = defaultRangeGrouping(draft.cache.cacheFields![3]!)
    // Without `kinds`, numbers keep the given interval, and no further field is added.
    groupByRange(draft, 3, Object.assign(grouping, { startNum: 0, endNum: 40, groupInterval: 20 }))
  })
  expect(pivot.lines.slice(1)).toEqual(['0-20|22', '20-40|90', 'Grand Total|112'])
})

test('groups dates by months by default, and groups them again if a field that grouping added is grouped', () => {
  const pivot = new PivotSheet({ rows: [0], values: [1] }, days)
  pivot.change(draft => groupByRange(draft, 0, undefined))
  expect(pivot.lines.slice(1)).toEqual(['Jan|1', 'Feb|6', 'Dec|8', 'Grand Total|15'])
  pivot.change(draft => groupByRange(draft, 0, undefined, [GroupBy.months, GroupBy.years]))
  // Added fields are appended, so the years are last. Grouping them leads back to the dates in
  // field 0, and the quarters replace both months and years.
  const years = pivot.table.pivotFields!.length - 1
  pivot.change(draft => groupByRange(draft, years, undefined, [GroupBy.quarters]))
  expect(pivot.lines.slice(1)).toEqual(['Qtr1|7', 'Qtr4|8', 'Grand Total|15'])
})

test('grouping a page field adds no other page field', () => {
  const pivot = new PivotSheet({ rows: [1], pages: [0] }, days)
  pivot.change(draft => groupByRange(draft, 0, undefined, [GroupBy.months, GroupBy.years]))
  const { pivotFields = [], pageFields = [] } = pivot.table
  // `madeFrom` clears the axis in copies of page fields. A copy that kept it would be listed here
  // but not in `pageFields`.
  const above = pivotFields.flatMap(({ axis }, field) => (axis === PivotAxis.axisPage ? field : []))
  expect(above).toEqual(pageFields.map(({ fld }) => fld))
})

test.each<[string, number, readonly GroupBy[] | undefined]>([
  ['texts by ranges', 0, undefined],
  ['numbers by months', 3, [GroupBy.months]],
])('does not group %s', (_name, field, kinds) => {
  const pivot = new PivotSheet({ rows: [field] })
  const before = pivot.lines
  const { error } = pivot.change(draft => groupByRange(draft, field, undefined, kinds))
  expect([error, pivot.lines]).toEqual([c_oZylError.ID.PivotSourceError, before])
})

test('groups selected items, and ungroups them', () => {
  const pivot = new PivotSheet({ rows: [0] })
  const plain = pivot.lines
  // Groups "North" and "South".
  pivot.change(draft => groupSelectedItems(draft, { field: 0, items: new Set([0, 1]) }))
  // East belongs to no selected group, so it forms one of its own in the outer field and appears
  // twice. Group1 is 45 + 27 = 72.
  expect(pivot.lines.slice(1)).toEqual(['East|40', 'East|40', 'Group1|72', 'North|45', 'South|27', 'Grand Total|112'])
  expect(pivot.change(refreshCache).error).toBeUndefined()
  expect(pivot.lines.slice(1)).toEqual(['East|40', 'East|40', 'Group1|72', 'North|45', 'South|27', 'Grand Total|112'])
  const group = pivot.table.pivotFields!.length - 1
  pivot.change(draft => {
    const { items } = draft.cache.cacheFields![group]!
    // East has a single member and is skipped. Once Group1 is split, no group has several members,
    // so the whole field is removed.
    const all = new Set(Array.from({ length: items!.size }, (_, item) => item))
    ungroupSelection(draft, { field: group, items: all })
  })
  expect(pivot.lines).toEqual(plain)
})

test('calculated items are based on other items and included in all totals', () => {
  const pivot = new PivotSheet({ rows: [0], columns: [2] })
  const { InvalidNameError, PivotItemNameError } = c_oZylError.ID
  const add = (name: string, formula: string): number | undefined =>
    pivot.change((draft, others) => addCalculatedItem(draft, others, 0, name, formula)).error
  expect(add('North', '=East')).toBe(InvalidNameError)
  expect(add('Inland', '=West+1')).toBe(PivotItemNameError)
  expect(add('Inland', '=North-South')).toBeUndefined()
  // The formula is applied per column: 40 - 20 = 20 and 5 - 7 = -2, which add up to 18. The totals
  // include the new item, so 112 becomes 130.
  expect(pivot.lines.slice(2)).toEqual([
    'East||40|40',
    'North|40|5|45',
    'South|20|7|27',
    'Inland|20|-2|18',
    'Grand Total|80|50|130',
  ])
  // An item that refers to itself has no value and shows an error in all columns.
  pivot.change(draft => changeCalculatedItem(draft, 0, 'Inland', '=Inland'))
  expect(pivot.lines[5]).toBe('Inland|#REF!|#REF!|#REF!')
  pivot.change((draft, others) => removeCalculatedItem(draft, others, 0, 'Inland'))
  expect(pivot.lines.at(-1)).toBe('Grand Total|60|52|112')
})

test('a calculated item is not offered above the table, because no record has it', () => {
  const pivot = new PivotSheet({ rows: [1], pages: [0] })
  pivot.change((draft, others) => addCalculatedItem(draft, others, 0, 'Both', '=North+South'))
  pivot.change(draft => {
    const { values } = getFieldFilterSettings(draft, 0, new CellRectangle(0, 0))!
    expect(values.map(({ text }) => text)).toEqual(['East', 'North', 'South'])
  })
})

test('calculated items keep their values when the items that they use are hidden', () => {
  const pivot = new PivotSheet({ rows: [1, 0], columns: [2] })
  pivot.change((draft, others) => addCalculatedItem(draft, others, 0, 'Both', '=North+South'))
  const both = (): readonly string[] => pivot.lines.filter(line => line.startsWith('Both'))
  const before = both()
  expect(before).toEqual(['Both|30|5|35', 'Both|30|7|37'])
  // First one item of the formula is hidden, then both along with East. The last total, 72, is
  // just 35 + 37.
  for (const visible of [['Both', 'East', 'South'], ['Both']]) {
    pivot.change(draft => {
      const options = getFieldFilterSettings(draft, 0, new CellRectangle(0, 0))!
      const values = options.values.map(value => ({ ...value, visible: visible.includes(value.text) }))
      applyFieldFilter(draft, 0, { ...options, values, filter: undefined })
    })
    expect(both()).toEqual(before)
  }
  expect(pivot.lines.at(-1)).toBe('Grand Total|60|12|72')
})
