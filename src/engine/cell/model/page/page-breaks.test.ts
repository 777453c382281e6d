/*
 * Takes the row and column breaks of one sheet through a single sequence of changes, structure
 * edits and undo. The steps build on each other, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import { insertRows, removeColumns, removeRows } from '../structure/insert-delete'
import { testWorkbook } from '../workbook.test-model'
import { changePageBreak, removeAllPageBreaks } from './page-breaks'

test('Page breaks can be set, moved and removed, and stay before their row or column', () => {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  const tell = vi.fn()
  workbook.eventBus.handle('onChangePageSetupProps', tell)
  const breakPositions = () =>
    [sheet.rowBreaks, sheet.columnBreaks].map(({ all }) => all.map(({ id, max }) => [id, max]))
  changePageBreak(sheet, false, undefined, { id: 9, max: 3 })
  changePageBreak(sheet, false, undefined, { id: 4, max: 3 })
  changePageBreak(sheet, true, undefined, { id: 2, max: 5 })
  changePageBreak(sheet, false, 9, { id: 7 })
  expect(breakPositions()).toEqual([
    [
      [4, 3],
      [7, 3],
    ],
    [[2, 5]],
  ])
  insertRows(sheet, 4)
  expect(breakPositions()[0]).toEqual([
    [5, 3],
    [8, 3],
  ])
  // Row 5 is deleted together with its break, and the break before row 8 moves to 7.
  removeRows(sheet, 5)
  removeColumns(sheet, 2)
  expect(breakPositions()).toEqual([[[7, 3]], []])
  workbook.history.undo()
  workbook.history.undo()
  // A break already exists before row 8 and is replaced. One undo has to bring back both.
  changePageBreak(sheet, false, 5, { id: 8 })
  expect(breakPositions()).toEqual([[[8, 3]], [[2, 5]]])
  workbook.history.undo()
  expect(breakPositions()[0]).toEqual([
    [5, 3],
    [8, 3],
  ])
  removeAllPageBreaks(sheet)
  expect(breakPositions()).toEqual([[], []])
  changePageBreak(sheet, false, 5, undefined)
  // Seven of the calls come directly from `changePageBreak` and `removeAllPageBreaks`. The last
  // change counts too, although it finds no break and records nothing.
  expect(tell).toHaveBeenCalledTimes(9)
})
