/*
 * Follows the active range and cell of one selection through a series of changes, each of which
 * starts from the result of the one before.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from './cell-rectangle'
import { SheetSelection } from './sheet-selection'

const range = (a1: string) => CellRectangle.fromA1(a1)!

test('the active cell always lies in the active range', () => {
  const selection = new SheetSelection()
  const active = () => [
    selection.activeRange.toA1(),
    new CellRectangle(selection.activeCell.column, selection.activeCell.row).toA1(),
  ]
  selection.reset(range('B2:D4'), { row: 2, column: 2 })
  // C3 lies in the new range, so it stays active. The next range, A1:B2, doesn't contain it, and
  // its first cell takes over.
  selection.changeActiveRange(range('A1:C3'))
  expect(active()).toEqual(['A1:C3', 'C3'])
  selection.changeActiveRange(range('A1:B2'))
  expect(active()).toEqual(['A1:B2', 'A1'])
  selection.addRange(range('F6:G7'))
  expect(active()).toEqual(['F6:G7', 'F6'])
  const copy = selection.copy()
  // Replaces the array of ranges in the copy, so the original must still have F6:G7.
  copy.changeActiveRange(range('X1'))
  selection.activateRange(0)
  expect(active()).toEqual(['A1:B2', 'A1'])
  expect(selection.containsRange(range('G6:G7'))).toBe(true)
  // Both corners are selected, but in different ranges, and no single range contains the whole
  // area.
  expect(selection.containsRange(range('B2:F6'))).toBe(false)
  expect([selection.touchesRow(5), selection.touchesColumn(3)]).toEqual([true, false])
})
