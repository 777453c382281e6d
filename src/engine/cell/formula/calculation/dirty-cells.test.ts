/*
 * Checks that recorded changes follow their cells when rows are deleted or inserted: moves of
 * whole rows keep one range, narrower ones split it.
 */
import { expect, test } from 'vitest'
import { CellRectangle, lastSheetColumn } from '../../model/cell-rectangle'
import { shiftMovement } from '../changes/reference-shift'
import { DirtyCells } from './dirty-cells'

test('A changed range stays in one piece while rows inside it are inserted and deleted', () => {
  const dirty = new DirtyCells()
  const shift = (row: number, rows: number, lastColumn = lastSheetColumn): void =>
    dirty.follow(shiftMovement('1', new CellRectangle(0, row, lastColumn, row), { rows, columns: 0 }))
  const ranges = () => Array.from(dirty.changedRanges(), ([, range]) => range.toA1()).sort()
  dirty.addRange('1', new CellRectangle(1, 1, 2, 9))
  for (const row of [8, 5, 1]) shift(row, -1)
  expect(ranges()).toEqual(['B2:C7'])
  // Counted from zero, rows 1 to 6 become 2 to 7, then 2 to 8, then 2 to 9.
  for (const row of [1, 5, 8]) shift(row, 1)
  expect(ranges()).toEqual(['B3:C10'])
  // Cells beside the moving ones stay in place.
  shift(4, -1, 1)
  // B5 is deleted, so B6:B10 moves up to B5:B9.
  expect(ranges()).toEqual(['B3:C4', 'B5:B9', 'C5:C10'])
})
