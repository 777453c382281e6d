/*
 * Checks how the list of watched ranges on two sheets survives duplicate adds, a move between
 * sheets, row removal, undo and redo.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from './cell-rectangle'
import { addCellWatch, removeCellWatch } from './cell-watches'
import { removeRows } from './structure/insert-delete'
import { moveBlock } from './structure/move-block'
import { testWorkbook } from './workbook.test-model'

test('a cell is watched only once, and its watch follows the cell when it is moved', () => {
  const workbook = testWorkbook({ Data: [], Other: [] })
  const [data, other] = workbook.sheets
  const watched = () => [data!, other!].map(sheet => sheet.watchedCells.map(cell => cell.toA1()).join(' '))
  const at = (address: string) => CellRectangle.fromA1(address)!
  for (const address of ['B2', 'B2', 'B4']) addCellWatch(data!, at(address))
  // B2 lies in the moved block and arrives two rows lower as B4 on the other sheet; B4 is outside
  // the block and stays.
  moveBlock(data!, at('A1:C3'), { row: 2, column: 0 }, { targetSheet: other! })
  expect(watched()).toEqual(['B4', 'B4'])
  removeRows(data!, 3)
  removeCellWatch(other!, at('B4'))
  removeCellWatch(other!, at('B4'))
  expect(watched()).toEqual(['', ''])
  workbook.history.undo({ all: true })
  expect(watched()).toEqual(['', ''])
  // Two redos bring back both watches because the repeated B2 recorded no step.
  workbook.history.redo()
  workbook.history.redo()
  expect(watched()).toEqual(['B2 B4', ''])
  removeCellWatch(data!, at('B2'))
  workbook.history.undo()
  expect(watched()).toEqual(['B2 B4', ''])
  addCellWatch(data!, at('D1:D4'))
  // Rows 0 to 2 go, so B2 disappears, B4 becomes B1 and D1:D4 shrinks to D1.
  removeRows(data!, 0, 2)
  expect(watched()).toEqual(['B1 D1', ''])
  workbook.history.undo()
  expect(watched()).toEqual(['B2 B4 D1:D4', ''])
})
