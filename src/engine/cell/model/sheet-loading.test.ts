/*
 * Checks how table headers are corrected and how the used part of a sheet is measured. The second
 * test adds content to one sheet step by step and measures again after each step, so every
 * expected extent builds on the steps before it.
 */
import { expect, test } from 'vitest'
import { CellFormat } from '../format/cell-format'
import { CellRectangle } from './cell-rectangle'
import { CellValue } from './cells/cell-value'
import { SheetRow } from './lines/rows-columns'
import { usedExtent } from './sheet-extent'
import { syncTableHeaders } from './sheet-loading'
import { TableColumn, TablePart } from './tables/table-part'
import { describeWorkbook, testWorkbook } from './workbook.test-model'

test('header cells of tables get the names of the table columns', () => {
  const workbook = testWorkbook({ Data: ['Name | 2020 | x', '1 | 2 | 3'] })
  const sheet = workbook.sheets[0]!
  const columns = ['Name', '2020'].map(name => new TableColumn({ name }))
  // The arguments are first column, first row, last column and last row, so the table covers
  // A1:C2. With two names for three columns, it is cut to A1:B2.
  sheet.tables = [new TablePart({ ref: new CellRectangle(0, 0, 2, 1), displayName: 'T', columns })]
  workbook.history.withoutRecording(() => syncTableHeaders(sheet))
  expect(describeWorkbook(workbook)).toContain('B1 String "2020"')
  expect(sheet.tables[0]?.ref?.toA1()).toBe('A1:B2')
})

test('usedExtent ends at the last value, and with formats also includes formatted cells and merged areas', () => {
  const [sheet] = testWorkbook().sheets
  const format = new CellFormat({ quotePrefix: true })
  // Gives the extent by values first, then the one with formats, as zero-based last row and
  // column. An empty sheet gives -1 for both.
  const extents = () =>
    [usedExtent(sheet!), usedExtent(sheet!, { withFormats: true })].map(({ row, column }) => [row, column])
  expect(extents()).toEqual([
    [-1, -1],
    [-1, -1],
  ])
  // As long as the sheet has no columns, a formatted row has no cells.
  sheet!.rows.store(Object.assign(new SheetRow(2), { format }))
  expect(extents()[1]).toEqual([-1, -1])
  sheet!.changeCell(3, 1, cell => void (cell.value = CellValue.number(1)))
  // The last row comes from B4 and the last column from E2, so the extent [3, 4] ends at E4, which
  // is itself empty.
  sheet!.changeCell(1, 4, cell => void (cell.value = CellValue.number(1)))
  sheet!.changeCell(5, 6, cell => void (cell.format = format))
  expect(extents()).toEqual([
    [3, 4],
    [5, 6],
  ])
  sheet!.getColumn(9).format = format
  expect(extents()).toEqual([
    [3, 4],
    [5, 9],
  ])
  // This is A8:B9. Its last row 8 exceeds 5, but its last column 1 is less than 9, so just the row
  // grows.
  sheet!.merges.add(new CellRectangle(0, 7, 1, 8), undefined)
  expect(extents()).toEqual([
    [3, 4],
    [8, 9],
  ])
})
