import { expect, test } from 'vitest'
import { CellRectangle } from '../cell-rectangle'
import { insertColumns, removeColumns } from '../structure/insert-delete'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { NamedSheetView, NamedSheetViewFilter, NsvColumnFilter } from './named-sheet-view'
import { addNamedSheetView } from './view-changes'

test('filters of a view stay with their columns, and go with them', () => {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  const columnFilters = [0, 2].map(colId => new NsvColumnFilter({ colId }))
  const filter = new NamedSheetViewFilter({ ref: new CellRectangle(1, 0, 3, 9), columnFilters })
  addNamedSheetView(sheet, new NamedSheetView({ name: 'Mine', filters: [filter] }))
  const before = describeWorkbook(workbook)
  const shown = () => {
    const { ref, columnFilters: columns } = sheet.namedViews[0]!.filters![0]!
    return [ref?.toA1(), columns?.map(({ colId }) => colId)]
  }
  insertColumns(sheet, 2, 2)
  expect(shown()).toEqual(['B1:E10', [0, 3]])
  removeColumns(sheet, 1, 1)
  expect(shown()).toEqual(['B1:D10', [2]])
  workbook.history.undo()
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})
