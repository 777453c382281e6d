/*
 * Runs filter, table and sort functions on small in-memory data and compares the outcome with
 * literal results. A test that needs a sheet writes it as strings, and its later steps query what
 * earlier ones added or hid, so their order matters. Addresses such as B2 count from one, while
 * plain row and column numbers count from zero.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../cell-rectangle'
import { mergeCells } from '../range/range-merge'
import { testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { currentRegion, trimEmptyEdges } from './current-region'
import { applyToColumn } from './filter-apply'
import { addFilterOrTable, rangeForAddDialog } from './filter-creation'
import { type AutoFilterValueItem, sortValueList } from './filter-dialog-values'
import { sortRangeFor } from './filter-sort'

const at = (address: string): CellRectangle => CellRectangle.fromA1(address)!

/**
 * Each string is one row, with `|` between its cells. Nothing between two bars leaves a cell
 * empty.
 */
function openSheet(rows: readonly string[]): Worksheet {
  return testWorkbook({ Sheet1: rows }).sheets[0]!
}

test('In merged header cells, the last one has the filter button, which filters the first column', () => {
  const sheet = openSheet(['a|b|||e', '1|x|2|3|4', '1|y|2|3|4'])
  mergeCells(sheet.getRangeByAddress('B1:D1')!)
  // The merge has to exist by now: B1 and C1, columns 1 and 2, lose their buttons and D1 keeps the
  // one of the merged area.
  addFilterOrTable(sheet, at('A1:E3'))
  const { autoFilters } = sheet
  expect(sheet.autoFilter?.filterColumns?.map(({ colId, showButton }) => [colId, showButton])).toEqual([
    [1, false],
    [2, false],
  ])
  const columnOf = (cellId: string): unknown => autoFilters.findFilterByCellId(undefined, cellId).columnId
  // D1 has offset 3. The search goes left past the hidden buttons of columns 2 and 1 and ends at
  // 1. The suffix `af3` is cut off first.
  expect(['A1', 'D1af3', 'E1'].map(columnOf)).toEqual([0, 1, 4])
  expect(autoFilters.filterColumnFor(autoFilters.sheetFilter, 3, false)).toBe(1)
  const values = [
    { text: 'x', isShown: true },
    { text: 'y', isShown: false },
  ]
  applyToColumn(sheet, undefined, 'D1', { values })
  expect([1, 2].map(row => sheet.isRowHidden(row))).toEqual([false, true])
  expect(applyToColumn(sheet, undefined, 'H1', { values })).toBeUndefined()
  expect(applyToColumn(sheet, 'none', 'A1', { values })).toBeUndefined()
})

test('A sort applies to the list or table that its button, its name or the selection refers to', () => {
  const sheet = openSheet(['a|b||c', '1|2||3', '4|5||6', '7|8'])
  addFilterOrTable(sheet, at('A1:B3'))
  addFilterOrTable(sheet, at('D1:D3'), 'Any')
  const found = (...args: [column: string | number, range: CellRectangle, name?: string]): unknown => {
    const sortRange = sortRangeFor(sheet, ...args)
    return sortRange && [sortRange.range.toA1(), sortRange.column]
  }
  // The rows below belong to the list as long as nothing is filtered.
  expect(found('B1af', at('H9'))).toEqual(['A2:B4', 1])
  // The given column 0 counts from the left edge of the table, but the resulting 3 is column D of
  // the sheet.
  expect(found(0, at('D2'), 'Table1')).toEqual(['D2:D3', 3])
  expect(found('', at('B2'))).toEqual(['A2:B4', 1])
  expect([found('', at('A2:B2')), found('', at('H9'))]).toEqual([null, false])
})

test('In a list of filter values, dates come first and blanks last, whatever the sort order', () => {
  const date = (year: number) => ({
    year,
    month: 1,
    day: 1,
    hour: 0,
    minute: 0,
    second: 0,
    dateTimeGrouping: 0 as const,
  })
  const item = (val: string, year?: number): AutoFilterValueItem => {
    return { val, text: val, visible: true, ...(year !== undefined && { date: date(year) }) }
  }
  const items = [item('b'), item(''), item('10'), item('45000', 2023), item('9'), item('á'), item('45300', 2024)]
  items.push(item('45301', 2024))
  const order = (isAscending?: boolean): string =>
    sortValueList(items, isAscending)
      .map(({ val }) => val)
      .join()
  // Both dates of 2024 precede 2023 in either direction. The trailing comma comes from the blank
  // item.
  expect(order()).toBe('45300,45301,45000,9,10,á,b,')
  expect(order(false)).toBe('45300,45301,45000,b,á,10,9,')
})

test.each([
  ['A1', 'Sheet1!A1:C3'],
  ['E1', 'Sheet1!E2:F4'],
  ['H1:I2', 'Sheet1!H1:I2'],
])('A new table at %s gets the cells %s', (selected, range) => {
  const sheet = openSheet(['a|b|c||Title|', '1|2|3||x|y', '4|5|6||1|2', '||||3|4'])
  expect(rangeForAddDialog(sheet, at(selected), '', true)).toEqual({ range, hasHeader: false })
})

test('The current region ends at tables, and empty edges of a range are trimmed', () => {
  const sheet = openSheet(['|a|b', '|1|2', 'x|y'])
  addFilterOrTable(sheet, at('B1:C2'), 'Any')
  // B3 joins through its own content, but row 2 can't, because B2 belongs to the table.
  expect(currentRegion(sheet, at('A3')).toA1()).toBe('A3:B3')
  expect(trimEmptyEdges(sheet, at('A1:F2')).toA1()).toBe('B1:C2')
  // All cells are empty, so the bottom edge is clamped to the top row instead of passing it.
  expect(trimEmptyEdges(sheet, at('E7:F9')).height).toBe(1)
  sheet.merges.add(at('C3:XFD1048576'), undefined)
  // C3 is empty, so the huge merged area doesn't count as filled and the range shrinks to the used
  // cells.
  expect(trimEmptyEdges(sheet, at('1:1048576')).toA1()).toBe('A1:C3')
})
