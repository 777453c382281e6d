/*
 * Checks where a sheet is scrolled to while a panel covers the view's lower part and after it
 * closes.
 */
import { expect, test } from 'vitest'
import { setRowsHidden } from '../../model/lines/sheet-sizes'
import { scrollPosition, scrollTo } from '../sheet/visible-range'
import { TestUser } from './book-view.test-model'
import { coverView } from './covered-view'

test('a sheet returns to its position when a panel closes, but cells selected beside it stay visible', () => {
  const user = new TestUser()
  const { view } = user
  const sheet = view.activeSheetView
  const closedAfter = (step: () => void): number => {
    user.select('A1')
    // Moves A1 out of sight, so that opening the panel has to scroll back to it.
    scrollTo(sheet, { vertical: 600 })
    coverView(view, 240)
    expect(scrollPosition(sheet).vertical).toBe(0)
    step()
    coverView(view, 0)
    return scrollPosition(sheet).vertical
  }
  expect(closedAfter(() => {})).toBe(600)
  // Going back to 600 would hide B2, so the sheet stays near the top.
  expect(closedAfter(() => user.select('B2'))).toBeLessThan(10)
})

test('hidden rows at the top are in view when they are shown again beside a panel', () => {
  const user = new TestUser()
  const { view, sheet } = user
  setRowsHidden(sheet, true, 0, 3)
  // Even a scroll to the same position would leave the hidden rows out of view once they are shown
  // again.
  coverView(view, 240)
  setRowsHidden(sheet, false, 0, 3)
  expect(scrollPosition(view.activeSheetView).vertical).toBe(0)
})
