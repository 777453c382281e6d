/*
 * Checks how selected cells turn into chart series, and which cells a chart takes from a
 * selection. Sheets are written as rows of text with `|` between the cells. One helper runs
 * `toGrid`, `guessLayout` and `seriesFromGrid` in that order and flattens the series to strings,
 * the other returns the areas found by `chartCells` as addresses. Expected results are therefore
 * plain texts that can be compared directly with the rows above them.
 */
import { beforeEach, expect, test } from 'vitest'
import { CellRectangle } from '../../../cell/model/cell-rectangle'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { TablePart } from '../../../cell/model/tables/table-part'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import type { Worksheet } from '../../../cell/model/worksheet'
import { c_oZylError } from '../../base/constants/error-ids'
import { resetEngine } from '../../base/reset-engine'
import { ChartType } from '../model/types/chart-type'
import { NumberCache, TextCache } from '../model/data/value-cache'
import { validateForChartType } from './check-data-range'
import { toGrid } from './range-grid'
import { chartCells } from './chart-cells'
import { guessLayout, seriesFromGrid } from './series-from-range'

beforeEach(resetEngine)

/** Returns each series as "name: values | categories". */
function describeSeries(rows: readonly string[], type: ChartType = ChartType.line, reference?: string) {
  const [sheet] = testWorkbook({ Sheet1: rows }).sheets
  // Empty cells count as well, so `|2024|2025|2026` is four cells wide. The longest row sets the
  // width of the selection.
  const width = Math.max(...rows.map(row => row.split('|').length))
  const selected = reference
    ? getRangesOfReference(reference, sheet!)
    : [sheet!.getRangeByIndexes(0, 0, rows.length - 1, width - 1)]
  const grid = toGrid(selected)
  // Areas that do not fit together give no grid, which the tests see as undefined.
  if (!grid) return undefined
  return seriesFromGrid(grid, guessLayout(grid), type).map(({ name, values, categories }) => {
    // Runs up to the count of points instead of over the stored ones, because an empty cell stores
    // no point. A column with two empty cells thus prints as `- -`.
    const numbers = Array.from({ length: values!.numbers!.count }, (_, i) => values!.numbers!.at(i) ?? '-')
    const { cache } = categories ?? {}
    const labels = cache instanceof NumberCache ? [...cache.values] : cache instanceof TextCache ? cache.texts : []
    return `${name?.text ?? ''}: ${numbers.join(' ')} | ${labels.join(' ')}`
  })
}

// Labels must be of a lower kind than some of the data, in the order text, date, time, number.
// Dates beside times are therefore labels, but the years under `Year` are numbers beside numbers
// and become a series. An empty corner lifts this rule, so the years in `|2024|2025|2026` are
// labels. For `Ann|Ben` above `5|7`, a label row without a label column in a 2 by 2 grid switches
// the direction to rows, which gives one series instead of two.
test.each([
  ['numbers alone', ['1|2', '3|4', '5|6'], [': 1 3 5 | ', ': 2 4 6 | ']],
  ['more columns than rows', ['1|2|3', '4|5|6'], [': 1 2 3 | ', ': 4 5 6 | ']],
  [
    'labels on both sides',
    ['Month|Sales|Costs', 'Jan|1|2', 'Feb|3|4'],
    ['Sales: 1 3 | Jan Feb', 'Costs: 2 4 | Jan Feb'],
  ],
  ['years above series in rows', ['|2024|2025|2026', 'North|1|2|3'], ['North: 1 2 3 | 2024 2025 2026']],
  ['a heading alone', ['Sales', '1', '2'], ['Sales: 1 2 | ']],
  ['a name in front', ['Sales|1|2'], ['Sales: 1 2 | ']],
  ['two numbers below their names', ['Ann|Ben', '5|7'], [': 5 7 | Ann Ben']],
  ['years under a heading are numbers', ['Year|Sales', '2024|1', '2025|2'], ['Year: 2024 2025 | ', 'Sales: 1 2 | ']],
  ['a month that is still empty', ['|Jan|Feb', 'A|1|', 'B|2|'], ['Jan: 1 2 | A B', 'Feb: - - | A B']],
  ['times beside dates', ['Day|Ann', '3/2/2026|6:00', '3/9/2026|12:00'], ['Ann: 0.25 0.5 | 46083 46090']],
  ['dates beside texts', ['Task|End', 'A|3/2/2026', 'B|3/9/2026'], ['End: 46083 46090 | A B']],
  ['texts beside the labels', ['Item|Kind|Sales', 'A|x|1', 'B|y|2'], ['Sales: 1 2 | A B']],
])('series are read from the selected cells: %s', (_name, rows, expected) =>
  expect(describeSeries(rows)).toEqual(expected),
)

// Labels without texts are turned back into data, so that they become the first line and supply
// the x values. In `|Sales` above `1|5` and `2|6`, the empty corner first makes 1 and 2 labels,
// and the scatter layout then reads them as x values. Names such as A, B and C stay labels and are
// not used as categories, so the x values come from the next column.
test.each([
  [['x|y', '1|5', '2|6', '3|7'], ['y: 5 6 7 | 1 2 3']],
  [['Date|Sales', '1/1/2026|5', '1/2/2026|6'], ['Sales: 5 6 | 46023 46024']],
  [
    ['Date|Sales|Cost', '1/1/2026|5|2', '1/2/2026|6|3', '1/3/2026|7|4'],
    ['Sales: 5 6 7 | 46023 46024 46025', 'Cost: 2 3 4 | 46023 46024 46025'],
  ],
  [['|Sales', '1|5', '2|6'], ['Sales: 5 6 | 1 2']],
  [['|8:00|20:00|12:00', 'Heat|5|6|7'], [`Heat: 5 6 7 | ${1 / 3} ${5 / 6} 0.5`]],
  [['Name|x|y', 'A|1|5', 'B|2|6', 'C|3|7'], ['y: 5 6 7 | 1 2 3']],
])('the first numbers of a scatter chart are the x values of all series: %s', (rows, expected) => {
  expect(describeSeries(rows, ChartType.scatter)).toEqual(expected)
})

test('several areas are read as one if they form rows of equal length', () => {
  const rows = ['|a|b|c', 'p|1|2|3', 'q|4|5|6', 'r|7|8|9']
  // Leaving out column B drops the series `a`, and leaving out row 3 in the next selection drops
  // the point `q`.
  expect(describeSeries(rows, ChartType.line, 'A1:A4,C1:C4')).toEqual(['b: 2 5 8 | p q r'])
  expect(describeSeries(rows, ChartType.line, 'A1:B2,A4:B4')).toEqual(['a: 1 7 | p r'])
  // These areas cover different rows, 1 to 3 and 3 to 4. Those of the next selection both contain
  // column B.
  expect(describeSeries(rows, ChartType.line, 'A1:B3,C3:D4')).toBeUndefined()
  expect(describeSeries(rows, ChartType.line, 'A1:B3,B1:C3')).toBeUndefined()
})

const cellsOfChart = (sheet: Worksheet, selected: string): string =>
  chartCells(
    sheet,
    selected.split(',').map(address => CellRectangle.fromA1(address)!),
  )
    .map(cells => cells.toA1())
    .join()

// `Savings` is left out where the cell beside it is empty and the numbers are in the next column.
// It stays where it stands directly above the numbers, as in `|Savings`, or in front of them, as
// in `Savings|5`.
test.each([
  ['A1:B3', ['Savings', 'Ann|5', 'Ben|7'], 'A2:B3'],
  ['A1:C2', ['Sales|Jan|Feb', '|5|7'], 'B1:C2'],
  ['A1:B3', ['|Savings', 'Ann|5', 'Ben|7'], 'A1:B3'],
  ['A1:A3', ['Savings', '5', '7'], 'A1:A3'],
  ['A1:B1', ['Savings|5', 'Ben|7'], 'A1:B1'],
  // Without its first row, the second area would not match the first one.
  ['A1:A3,C1:D3', ['Name||Points', 'Ann||5|6', 'Ben||7|8'], 'A1:A3,C1:D3'],
])('a chart of %s leaves out a title, but no name: %s', (selected, rows, expected) => {
  const [sheet] = testWorkbook({ Sheet1: rows }).sheets
  expect(cellsOfChart(sheet!, selected)).toBe(expected)
})

// Sums at the end of the list are left out, both as a row and as a column. Means, products and
// differences stay, and so do the sums `Winter` and `Spring`, the first of which lies between the
// months.
test.each([
  [['Item|Sales', 'A|1', 'B|2', 'Total|=SUM(B2:B3)'], 'A1:B3'],
  [['|Jan|Feb|Sum', 'A|1|2|=SUM(B2:C2)', 'B|3|4|=SUM(B3:C3)'], 'A1:C3'],
  [['|Test 1|Test 2|Mean', 'A|1|2|=AVERAGE(B2:C2)', 'B|3|4|=AVERAGE(B3:C3)'], 'A1:D3'],
  [['|Price|Pieces|Amount', 'A|1|2|=PRODUCT(B2:C2)', 'B|3|4|=PRODUCT(B3:C3)'], 'A1:D3'],
  [['|Jan|Feb|Winter|Mar|Apr|Spring', 'A|1|2|=SUM(B2:C2)|3|4|=SUM(E2:F2)'], 'A1:G2'],
  [['|Income|Costs|Left', 'A|3|2|=B2-C2', 'B|4|3|=B3-C3'], 'A1:D3'],
])('a chart of one selected cell shows the list around it, without its sums: %s', (rows, expected) => {
  const [sheet] = testWorkbook({ Sheet1: rows }).sheets
  // B2 holds the first number of each list, so the headings and names around it have to be found
  // from there.
  expect(cellsOfChart(sheet!, 'B2')).toBe(expected)
})

// If no title is cut off, the whole columns stay as they are. Otherwise the result has fixed
// bounds: with `My sales` in row 1 and numbers down to row 6, it is A3:A6. Empty rows within the
// data do not end it, but a closing sum does, together with whatever follows it.
test.each([
  ['B:C', ['|Jan|Feb', 'A|1|2', 'B|3|4', 'Total|=SUM(B2:B3)'], 'B:C'],
  ['B:C', ['Budget', '', '|Jan|Feb', 'A|1|2', 'B|3|4'], 'B3:C5'],
  ['A:A', ['My sales', '', 'Sales', '1', '2', '3'], 'A3:A6'],
  ['A:A', ['Sales', '1', '2'], 'A:A'],
  ['A:C', ['My sales', '', '|Jan|Feb', 'Sales|1|2'], 'A3:C4'],
  ['A:C', ['My sales', '', 'Sales|1|2'], 'A3:C3'],
  ['A:B', ['Budget', '', 'Rent|100', '', 'Food|200'], 'A3:B5'],
  ['A:A', ['My sales', '', 'Sales', '1', '2', '', '=SUM(A4:A5)'], 'A3:A5'],
  ['A:B', ['Budget', '', '|Jan', 'Rent|100', 'Food|200', '', 'Fuel|50', 'Bus|20', '', 'All|=SUM(B4:B8)'], 'A3:B8'],
  ['A:B', ['Budget', '', '|Jan', 'Rent|100', 'Food|200', 'All|=SUM(B4:B5)', '', 'Year|2026'], 'A3:B5'],
  ['A:B', ['Year|2026', '', 'Item|Sales', 'A|1', 'B|2'], 'A3:B5'],
  // The numbers have no name of their own.
  ['A:A', ['Sales', '', '1', '2', '', 'Total', '3'], 'A:A'],
])('a chart of the whole columns %s begins below a title, and not below a name: %s', (columns, rows, expected) => {
  const [sheet] = testWorkbook({ Sheet1: rows }).sheets
  expect(cellsOfChart(sheet!, columns)).toBe(expected)
})

test.each([
  ['A3:B5', 'A3:B5'],
  ['A9:B11', 'A3:B7'],
])('a chart of whole columns leaves out what is below the table %s, or that table', (table, expected) => {
  // `Fuel` in row 7 lies outside both tables. It is left out if the table is the list in rows 3 to
  // 5, and included if the table starts in row 9.
  const rows = ['Budget', '', '|Jan', 'Rent|100', 'Food|200', '', 'Fuel|50', '', 'Car|Cost', 'Oil|1', 'Tyres|2']
  const [sheet] = testWorkbook({ Sheet1: rows }).sheets
  sheet!.tables = [new TablePart({ ref: CellRectangle.fromA1(table), displayName: 'Table1' }).share()]
  expect(cellsOfChart(sheet!, 'A:B')).toBe(expected)
})

test('stock charts need four series, scatter charts two, and no chart can have 256', () => {
  // A square of numbers has no labels and is read in columns, so the number of columns is also the
  // number of lines. For scatter charts with two or more, the first line becomes the x values.
  const check = (columns: number, type: ChartType) => {
    const row = Array.from({ length: columns }, (_, i) => i + 1).join('|')
    const [sheet] = testWorkbook({ Sheet1: Array.from({ length: columns }, () => row) }).sheets
    const grid = toGrid([sheet!.getRangeByIndexes(0, 0, columns - 1, columns - 1)])!
    return validateForChartType(seriesFromGrid(grid, guessLayout(grid), type), type)
  }
  const { ChartSeriesCountError, MaxDataSeriesError, No, StockChartError } = c_oZylError.ID
  expect([check(3, ChartType.stock), check(4, ChartType.stock)]).toEqual([StockChartError, No])
  // Both grids give a single series, but only the one with two columns has x values.
  expect([check(1, ChartType.scatter), check(2, ChartType.scatter)]).toEqual([ChartSeriesCountError, No])
  expect(check(256, ChartType.line)).toBe(MaxDataSeriesError)
})

test('series have the names in a hidden row', () => {
  const [sheet] = testWorkbook({ Sheet1: ['Month|Sales', 'Jan|1', 'Feb|2'] }).sheets
  // Hides the row with the headings. Names are read with hidden cells included, unlike values and
  // categories, so `Sales` must remain.
  setRowsHidden(sheet!, true, 0)
  const grid = toGrid([sheet!.getRangeByAddress('A1:B3')!])!
  expect(seriesFromGrid(grid, guessLayout(grid), ChartType.line).map(({ name }) => name?.text)).toEqual(['Sales'])
})
