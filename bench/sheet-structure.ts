/*
 * Times changes to the structure of a sheet with a million numbers, and then lookups among 10,000
 * merged areas. Each insertion or deletion is undone before the next, so all of them start from
 * the same sheet. The cells are filled without recording, so the undo steps contain only the
 * measured changes.
 */
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { SheetRangeSet } from '../src/engine/cell/model/sheet-range-set'
import { insertColumns, insertRows, removeRows } from '../src/engine/cell/model/structure/insert-delete'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'
import { measureOnce } from './support/measure'

const workbook = testWorkbook()
const { activeSheet: sheet, history } = workbook
if (!sheet) throw new Error('A workbook has a sheet')
history.withoutRecording(() => {
  sheet.visitEveryCell(new CellRectangle(0, 0, 9, 99_999), (cell, row) => {
    cell.value = CellValue.number(row)
  })
})
for (let round = 0; round < 3; round++) {
  console.log('a sheet with a million filled cells')
  measureOnce('a row is inserted at the top', () => insertRows(sheet, 0))
  measureOnce('undone', () => history.undo())
  measureOnce('a column is inserted', () => insertColumns(sheet, 0))
  measureOnce('undone', () => history.undo())
  measureOnce('ten rows are deleted', () => removeRows(sheet, 0, 9))
  measureOnce('undone', () => history.undo())
}

const merges = new SheetRangeSet()
for (let i = 0; i < 10_000; i++) {
  // Number 27 gets row 6 and column 21 and covers two by two cells. The free row and column after
  // each area keep them from overlapping.
  const [row, column] = [Math.floor(i / 10) * 3, (i % 10) * 3]
  merges.add(new CellRectangle(column, row, column + 1, row + 1), undefined)
}
measureOnce('1000 times: merged areas on the screen, of 10,000', () => {
  for (let i = 0; i < 1000; i++) merges.meeting(new CellRectangle(0, i, 8, i + 30))
})
measureOnce('100,000 times: the merged area of a cell', () => {
  // As 3000 is a multiple of 30, the column is always the row modulo 30. Two of three lookups hit
  // an area, and rows such as 2, 5 and 8 fall into the gaps.
  for (let i = 0; i < 100_000; i++) merges.at(i % 3000, i % 30)
})
