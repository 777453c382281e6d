import { expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { FilterColumn } from '../../model/filters/filter-column'
import { ValueFilter } from '../../model/filters/value-filter'
import { replaceTable } from '../../model/tables/table-changes'
import { testWorkbook } from '../../model/workbook.test-model'
import { formulaForCell } from './suitable-arguments'

test('below a sum, another function gets the numbers of the list without the sum', () => {
  const [sheet] = testWorkbook({ Sheet1: ['Price', '1', '2', '=SUM(A2:A3)', '=A4/10'] }).sheets
  const texts = [3, 4, 5, 7].map(row => formulaForCell(sheet!, { row, column: 0 }, 'AVERAGE').text)
  expect(texts).toEqual(['=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)', '=AVERAGE(A2:A3)'])
})

test.each([
  ['with the sum right above them', ['12', '-2'], '=SUM(A4:A6)'],
  ['without a sum that is farther up', ['', '12', '-2'], '=SUM(A6:A7)'],
  ['with those above blank cells', ['12', '', '-2', ''], '=SUM(A4:A7)'],
  ['with the sum of the group before', ['4', '5', '=SUM(A5:A6)'], '=SUM(A4:A6)'],
  ['with the sum of a single number before', ['4', '=SUM(A5)'], '=SUM(A4:A5)'],
  ['with a subtotal of visible rows', ['=SUBTOTAL(9,A2:A3)', '12'], '=SUM(A5:A6)'],
])('numbers below a sum are added up %s, so that nothing counts twice', (_name, below, expected) => {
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
    expect([textIn(3, 1), textIn(5, 1)]).toEqual(['=SUBTOTAL(9,B2:B3)', '=SUM(B4:B5)'])
    // The sum of a row doesn't depend on whether the row is visible.
    expect(textIn(1, 2)).toBe('=SUM(A2:B2)')
  },
)
