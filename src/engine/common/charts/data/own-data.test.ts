/*
 * Checks what edits of a chart's data do to the cells of the workbook inside it, including cells
 * that the chart doesn't show. Each test opens a chart on A1:C3 of a small sheet, edits it and
 * compares all rows of the stored workbook as text. Where the data can grow in place, neighbouring
 * totals and notes must survive; where it can't, the data moves to a new sheet and the old one
 * stays as it was.
 */
import { beforeEach, expect, test } from 'vitest'
import { displayedText } from '../../../cell/model/cells/displayed-text'
import { mergeCells } from '../../../cell/model/range/range-merge'
import { TableColumn, TablePart } from '../../../cell/model/tables/table-part'
import { Workbook } from '../../../cell/model/workbook'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import type { Worksheet } from '../../../cell/model/worksheet'
import { resetEngine } from '../../base/reset-engine'
import { XlsyFileReader } from '../../binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../binary/xlsy/xlsy-file-writer'
import { buildChartFromSeries } from '../model/build-chart'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { CChartSettings } from '../model/chart-settings'
import { referencesOf } from '../model/data/chart-references'
import { ChartType } from '../model/types/chart-type'
import './cell-source'
import { addSeries, putNumber, removeOwnSeries, setCategoryCount } from './own-data'
import { toGrid } from './range-grid'
import { guessLayout, seriesFromGrid } from './series-from-range'

beforeEach(resetEngine)

/** Returns a line chart of the cells A1:C3, with these rows in its workbook. */
function openChart(rows: readonly string[], prepare?: (sheet: Worksheet) => void): CChartDrawing {
  // The chart has the series a and b with two points each. Rows and columns beyond C3 are
  // neighbours that the edits must respect. Merged cells or tables are prepared before the grid is
  // read and the workbook is written, so that they are in the stored bytes.
  const workbook = testWorkbook({ Data: rows })
  prepare?.(workbook.sheets[0]!)
  const grid = toGrid([workbook.sheets[0]!.getRangeByAddress('A1:C3')!])!
  const series = seriesFromGrid(grid, guessLayout(grid), ChartType.line)
  const chart = buildChartFromSeries(series, new CChartSettings({ type: ChartType.line }))!
  chartFields.workbookData.put(chart, new XlsyFileWriter(workbook).write({ form: 'raw' }))
  return chart
}

/** Returns the rows of each sheet in the chart's workbook. */
function rowsIn({ chartSpace }: CChartDrawing): readonly (readonly string[])[] {
  const workbook = new Workbook()
  new XlsyFileReader().read(chartSpace.workbookData!, workbook)
  return workbook.sheets.map(sheet => {
    const rows: (string[] | undefined)[] = []
    sheet.visitExistingCells(sheet.getRangeByAddress('A1:F9')!.rectangle, (cell, row, column) => {
      // Only existing cells are visited, so gaps within a row are filled with empty texts to keep
      // each cell in its column.
      const line = (rows[row] ??= [])
      while (line.length < column) line.push('')
      line.push(displayedText(cell))
    })
    // Array.from also visits rows without cells, which would stay holes otherwise, and turns them
    // into empty texts. Trailing bars are cut off, so empty cells at the end of a row make no
    // difference.
    return Array.from(rows, (row = []) => row.join('|').replace(/\|+$/, ''))
  })
}

test('new categories and series get cells beside the others, and totals include them', () => {
  const chart = openChart(['|a|b|Owner|=SUM(B2:B3)', 'x|1|2|Ann', 'y|3|4|Bo', 'Total|=SUM(B2:B3)'])
  setCategoryCount(chart, 3)
  putNumber(chart, 0, 2, '5')
  addSeries(chart)
  // The total row moves down for the third category, and both sums become 1 + 3 + 5 = 9. Columns D
  // and E are taken, so the new series goes to F with a copy of the numbers of b.
  expect(rowsIn(chart)).toEqual([['|a|b|Owner|9|Series 3', 'x|1|2|Ann||2', 'y|3|4|Bo||4', 'Category 3|5', 'Total|9']])
})

test('cells of removed categories and series are cleared, unless a formula reads some of them', () => {
  const remove = (rows: readonly string[]) => {
    const chart = openChart(rows)
    removeOwnSeries(chart, 1)
    setCategoryCount(chart, 1)
    return rowsIn(chart)[0]
  }
  expect(remove(['|a|b|note', 'x|1|2', 'y|3|4'])).toEqual(['|a||note', 'x|1'])
  // D1 reads C3, so all cells of the removed series b stay. Removing the second category
  // afterwards clears only A3 and B3, as C3 no longer belongs to the chart.
  expect(remove(['|a|b|=C3', 'x|1|2', 'y|3|4'])).toEqual(['|a|b|4', 'x|1|2', '||4'])
})

test('a category that is removed and added again leaves everything else in its place', () => {
  const rows = ['|a|b', 'x|1|2', 'y|3|4', '', 'note']
  const chart = openChart(rows)
  setCategoryCount(chart, 1)
  setCategoryCount(chart, 2)
  // The removed numbers 3 and 4 don't come back, but the note is still in the fifth row.
  expect(rowsIn(chart)).toEqual([rows.with(2, 'Category 2')])
})

test('totals go on without a removed category, and no blank rows pile up above them', () => {
  // One total reads plain cells and the other a table column, so the table has to shrink and grow
  // with the data as well.
  const chart = openChart(['Item|a|b', 'x|1|2', 'y|3|4', '', 'Total|=SUM(B2:B3)|=SUM(Sales[b])'], sheet => {
    const ref = sheet.getRangeByAddress('A1:C3')!.rectangle
    const columns = ['Item', 'a', 'b'].map(name => new TableColumn({ name }))
    sheet.tables = [new TablePart({ ref, displayName: 'Sales', columns }).share()]
  })
  // Repeating the change shows whether each round leaves another blank row behind.
  for (const count of [1, 2, 1, 2]) setCategoryCount(chart, count)
  expect(rowsIn(chart)).toEqual([['Item|a|b', 'x|1|2', 'Category 2', '', 'Total|1|2']])
})

test('data in several areas moves to a new sheet if there are more categories', () => {
  const chart = openChart(['|a|b|note', 'x|1|2', 'y|3|4'])
  for (const reference of referencesOf(chart)) {
    if (reference.role === 'values') reference.setText(reference.text.replace(/^(.*!)(\$.)\$2:.*$/, '($1$2$2,$1$2$3)'))
  }
  setCategoryCount(chart, 3)
  // The new sheet has the complete data from A1 on, with names in the first row and categories in
  // the first column, while the old sheet keeps its cells.
  expect(rowsIn(chart)).toEqual([
    ['|a|b|note', 'x|1|2', 'y|3|4'],
    ['|a|b', 'x|1|2', 'y|3|4', 'Category 3'],
  ])
})

test('data moves to a new sheet if more categories would tear merged cells apart', () => {
  const rows = ['|a|b', 'x|1|2', '|3|4', 'Total|=SUM(B2:B3)']
  const chart = openChart(rows, sheet => mergeCells(sheet.getRangeByAddress('A2:A3')!))
  setCategoryCount(chart, 3)
  // The total on the old sheet still shows 1 + 3 = 4, since nothing was inserted there. The second
  // point has no name because A3 is covered by the merged cell.
  expect(rowsIn(chart)).toEqual([rows.with(3, 'Total|4'), ['|a|b', 'x|1|2', '|3|4', 'Category 3']])
})
