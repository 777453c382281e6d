/*
 * Checks how cells of a source range become the fields and records of a pivot cache. Most tests
 * build a small workbook from text rows, pass a source text through `fill`, and compare the flags,
 * shared items or record columns that `filledCache` returns, where undefined means that the source
 * was refused. The last two tests start from a cache that already has fields and call
 * `withSourceRecords`, which keeps those fields and reads just the records again.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { setTypedText } from '../../model/cells/cell-values'
import { replaceTable } from '../../model/tables/table-changes'
import { TableColumn, TablePart } from '../../model/tables/table-part'
import type { Workbook } from '../../model/workbook'
import { testWorkbook } from '../../model/workbook.test-model'
import { withDefaults } from '../table/own-kinds'
import { PivotCacheField, SharedItems } from './cache-field'
import { PivotValueType } from './cache-value'
import { filledCache, withSourceRecords } from './fill-cache'
import { CacheSource, CacheSourceType, PivotCacheDefinition, WorksheetSource } from './pivot-cache'
import { sourceOfText } from './source'

/**
 * Data has to come first because `fill` resolves its source text with `sheets[0]`. A bar separates
 * the cells of a row.
 */
const workbookOf = (...rows: readonly string[]): Workbook => testWorkbook({ Data: rows, Other: [] })

function fill(workbook: Workbook, source: string): Readonly<PivotCacheDefinition> | undefined {
  const cacheSource = sourceOfText(source, workbook.sheets[0]!)
  return filledCache(workbook, withDefaults(PivotCacheDefinition, { cacheSource }))
}

/** Returns the names of all flags that are set, followed by the smallest and largest values. */
function flagsOf(items: Readonly<SharedItems> | undefined): string[] {
  // Comparing with true leaves out flags that are false or unset, and fields that aren't flags,
  // such as the limits.
  const names = SharedItems.fields.filter(({ get }) => items && get(items) === true).map(({ name }) => name)
  const { minValue, maxValue, minDate, maxDate } = items ?? {}
  const bounds = [minValue, maxValue, minDate?.toSerial(), maxDate?.toSerial()].filter(bound => bound !== undefined)
  // Limits are sorted as text together with the names, so expected lists must be sorted the same
  // way.
  return [...names, ...bounds].map(text => String(text).replace('contains', '')).sort()
}

// Booleans and errors count as texts, so TRUE and =1/0 give String. Dates have their own limits:
// 1/5/2024 is serial number 45296 and 2/5/2023 is 44962.
test.each([
  [['a', 'b', ''], 'SemiMixedTypes NonDate String Blank'],
  [['1', '-2', '3'], 'NonDate Number Integer -2 3'],
  [['1', '', '2.5'], 'SemiMixedTypes NonDate Blank Number 1 2.5'],
  [['1/5/2024', '2/5/2023', '1/5/2024'], 'Date 44962 45296'],
  [['1/5/2024', '7', 'x'], 'SemiMixedTypes NonDate Date String MixedTypes Number Integer 7 7 45296 45296'],
  [['TRUE', '=1/0', 'long text'], 'SemiMixedTypes NonDate String longText'],
])('a field with the values %j gets the flags and limits "%s"', (values, expected) => {
  // The row number in the second column keeps a last row whose value is empty, as columns are
  // filled up to the longest one. 256 characters are one more than the longest short text.
  const rows = values.map((value, i) => `${value === 'long text' ? 'x'.repeat(256) : value}|${i}`)
  const [field] = fill(workbookOf('Name|Row', ...rows), 'A:B')!.cacheFields!
  expect(flagsOf(field!.sharedItems)).toEqual(expected.split(' ').sort())
})

test('a number that is too large for a date is a number, even in a cell with a date format', () => {
  const workbook = workbookOf('Day|Row', '1/5/2024|1', '1/6/2024|2')
  // Positions count from zero, so this replaces 1/6/2024. The other date, 45296, is then both the
  // smallest and the largest.
  workbook.sheets[0]!.changeCell(2, 0, cell => setTypedText(cell, '20240501123'))
  const [field] = fill(workbook, 'A:B')!.cacheFields!
  const expected = 'Date NonDate MixedTypes Number Integer 20240501123 20240501123 45296 45296'
  expect(flagsOf(field!.sharedItems)).toEqual(expected.split(' ').sort())
})

test('a cache takes formula results and empty texts from its cells, and makes field names unique', () => {
  const workbook = workbookOf('Name|name|Sum', 'a|1|=B2*2', '=""||=1/0', 'a|3|')
  const cache = fill(workbook, 'A1:C99')!
  const [names, ones, sums] = cache.records!.columns!
  expect(cache.cacheFields!.map(({ name }) => name)).toEqual(['Name', 'name2', 'Sum'])
  // Stored indexes are one higher than item positions: "a", "" and "a" give 1, 2, 1. The second
  // column has just numbers and a blank, so it keeps its values and has no indexes. The error in
  // the third makes it use shared items, even for its blank.
  expect([cache.records!.count, [...names!.indexes!], ones!.indexes, [...sums!.indexes!]]).toEqual([
    3,
    [1, 2, 1],
    undefined,
    [1, 2, 3],
  ])
  // Renamed so that the global `Number` and `Error` aren't hidden.
  const { Number: NumberType, Error: ErrorType, Missing } = PivotValueType
  const items = cache.cacheFields![2]!.items!
  expect([0, 1, 2].map(index => items.get(index).type)).toEqual([NumberType, ErrorType, Missing])
  expect(cache.cacheFields![0]!.items!.get(1).val).toBe('')
})

// In order: headings without records, a column without a heading, empty cells, an undefined name,
// an unknown sheet, and two areas at once.
test.each(['A1:B1', 'A1:C9', 'E1:F9', 'Nothing', 'Missing!A1:B9', '(A1:B3,A1:B3)'])(
  '%s is not a valid source',
  source => {
    expect(fill(workbookOf('Name|Sum', 'a|1', 'b|2'), source)).toBeUndefined()
  },
)

test('defined names and tables are valid sources, including a table without a header row', () => {
  const workbook = workbookOf('', 'Name|Sum', 'a|1', 'b|2', 'Total|3')
  const [sheet] = workbook.sheets
  const reference = 'Data!$A$2:$B$4'
  workbook.dependencyGraph.editName(undefined, { name: 'Sales', reference, sheetId: undefined, isTable: false })
  const columns = ['First', 'Second'].map(name => new TableColumn({ name }))
  // The totals row is the last row of the table and must not become a record, so both tables below
  // give two records.
  const table = (address: string, headerRowCount: number) => {
    const ref = CellRectangle.fromA1(address)
    return new TablePart({ displayName: 'T', ref, columns, headerRowCount, totalsRowCount: 1 }).share()
  }
  const describe = (source: string) => {
    const cache = fill(workbook, source)
    return [cache?.records?.count, ...(cache?.cacheFields?.map(({ name }) => name) ?? [])]
  }
  expect(describe('Sales')).toEqual([2, 'Name', 'Sum'])
  replaceTable(sheet!, undefined, table('A2:B5', 1))
  // The names come from the table columns, not from the cells Name and Sum in its header row.
  expect(describe('T[]')).toEqual([2, 'First', 'Second'])
  replaceTable(sheet!, sheet!.tables[0], table('A3:B5', 0))
  expect(describe('T[]')).toEqual([2, 'First', 'Second'])
})

test('a source whose file has no sheet is on the sheet with the names of the fields as headings', () => {
  // Cover is first but lacks the headings, so taking the first sheet would fail.
  const workbook = testWorkbook({ Cover: ['Prices|'], Data: ['Name|Sum', 'a|1'] })
  const worksheetSource = Object.assign(new WorksheetSource(), { ref: 'A1:B2' })
  const cacheSource = withDefaults(CacheSource, { type: CacheSourceType.worksheet, worksheetSource })
  const cacheFields = ['Name', 'Sum'].map(name => withDefaults(PivotCacheField, { name }))
  const cache = withDefaults(PivotCacheDefinition, { cacheSource, cacheFields })
  expect(withSourceRecords(workbook, cache).records!.columns![1]!.get(0).val).toBe(1)
  // `filledCache` keeps the sheet it found in the returned source, whereas `withSourceRecords`
  // uses it just for reading.
  expect(filledCache(workbook, cache)!.cacheSource!.worksheetSource!.sheet).toBe('Data')
})

test('records that are read from the source belong to their fields, even after a field that the source lacks', () => {
  const workbook = workbookOf('Name|Sum', 'a|1', 'b|2')
  const cache = fill(workbook, 'A1:B3')!.copy()
  const [names, sums] = cache.cacheFields!
  const groups = withDefaults(PivotCacheField, { name: 'Group', databaseField: false })
  Object.assign(cache, { cacheFields: [names!, groups, sums!], records: undefined })
  // The group field takes no source column, so Sum still gets the second one, at its own field
  // position 2.
  const columns = withSourceRecords(workbook, cache).records!.columns!
  expect([columns[1], columns[2]?.get(1).val]).toEqual([undefined, 2])
})
