/*
 * These tests insert a function into a cell of a small sheet and compare the formula that the cell
 * editor would begin with. Each string is a row whose cells are separated by `|`, and the cell's
 * position is zero-based. The expected ranges show where the search for numbers begins, what it
 * skips and what ends it.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { FilterColumn } from '../../model/filters/filter-column'
import { ValueFilter } from '../../model/filters/value-filter'
import { mergeCells } from '../../model/range/range-merge'
import { replaceTable } from '../../model/tables/table-changes'
import { testWorkbook } from '../../model/workbook.test-model'
import { formulaForCell } from './suitable-arguments'

test('below other totals, a function gets the numbers of the list without them', () => {
  const [sheet] = testWorkbook({ Sheet1: ['Price', '1', '2', '=+SUM(A2:A3)', '=MAX(A2:A3)'] }).sheets
  // The rows are those of A4, A5, A6 and A8. From A8 the search passes two blank cells and both
  // totals before it finds A3 and A2, and the text Price ends it.
  const texts = [3, 4, 5, 7].map(row => formulaForCell(sheet!, { row, column: 0 }, 'AVERAGE').text)
  expect(texts).toEqual(['=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)'])
})

test.each([
  ['SUM', '3 | 4', '=SUM(B2:C2)'],
  ['SUM', '', '=SUM(D1)'],
  ['MAX', '3 | 4', '=MAX(D1)'],
])('below the sum of a row, %s in a row with "%s" begins with %s', (name, numbers, expected) => {
  const [sheet] = testWorkbook({ Sheet1: ['2025 | 1 | 2 | =SUM(B1:C1)', `2026 | ${numbers}`] }).sheets
  // The cell is D2. SUM copies the pattern of D1 if its own row has numbers. MAX differs from the
  // function in D1, so it takes the nearest number above, even with 3 and 4 beside it.
  expect(formulaForCell(sheet!, { row: 1, column: 3 }, name).text).toBe(expected)
})

test('merged cells end a list of numbers only if they are blank or contain a text', () => {
  const [sheet] = testWorkbook({ Sheet1: ['Income', '| 1', 'Costs', '| 2', '', '| 3'] }).sheets
  for (const range of ['A3:B3', 'B4:B5']) mergeCells(sheet!.getRangeByAddress(range)!)
  // From B7 the search takes B6, passes B5 as the covered part of B4:B5 and takes B4. B3 belongs
  // to the merged text Costs and ends the list.
  expect(formulaForCell(sheet!, { row: 6, column: 1 }, 'SUM').text).toBe('=SUM(B4:B6)')
})

test.each([
  ['with the sum right above them', ['12', '-2'], '=SUM(A4:A6)'],
  ['without a sum that is farther up', ['', '12', '-2'], '=SUM(A6:A7)'],
  ['without those above a blank cell', ['12', '', '-2', ''], '=SUM(A7)'],
  ['with the sum of the group before', ['4', '5', '=SUM(A5:A6)'], '=SUM(A4:A6)'],
  ['with the sum of a single number before', ['4', '=SUM(A5)'], '=SUM(A4:A5)'],
  ['with a subtotal of visible rows', ['=SUBTOTAL(9,A2:A3)', '12'], '=SUM(A5:A6)'],
])('numbers below a sum are added up %s, so that nothing counts twice', (_name, below, expected) => {
  // The sum in A4 already contains A2 and A3, so a range may begin with A4 but not reach above it.
  const [sheet] = testWorkbook({ Sheet1: ['Price', '1', '2', '=SUM(A2:A3)', ...below] }).sheets
  expect(formulaForCell(sheet!, { row: 4 + below.length, column: 0 }, 'SUM').text).toBe(expected)
})

test.each(['list', 'table'])(
  'sums below a filtered %s leave out its hidden rows, but not the total below them',
  what => {
    const rows = ['Rent | Fee', '700 | 50', '800 | 60', ' | =SUBTOTAL(9,B2:B3)', ' | 5']
    const [sheet] = testWorkbook({ Sheet1: rows }).sheets
    const ref = new CellRectangle(0, 0, 1, 2)
    const column = new FilterColumn({ colId: 0, filters: new ValueFilter({ values: ['700'] }) })
    const autoFilter = new AutoFilterModel({ ref, filterColumns: [column] }).share()
    if (what === 'table') {
      addFilterOrTable(sheet!, ref, 'TableStyleMedium2')
      const [table] = sheet!.tables
      replaceTable(
        sheet!,
        table,
        Object.assign(table!.copy(), { ref: new CellRectangle(0, 0, 1, 3), totalsRowCount: 1, autoFilter }),
      )
    } else sheet!.autoFilter = autoFilter
    const textIn = (row: number, column: number) => formulaForCell(sheet!, { row, column }, 'SUM').text
    // The first cell is B4. Its numbers span two rows that the filter can hide, so SUM becomes
    // SUBTOTAL with 9.
    expect([textIn(3, 1), textIn(5, 1)]).toEqual(['=SUBTOTAL(9,B2:B3)', '=SUM(B4:B5)'])
    // The sum of a row doesn't depend on whether the row is visible.
    expect(textIn(1, 2)).toBe('=SUM(A2:B2)')
  },
)
