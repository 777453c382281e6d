/*
 * Selects ranges on a scrolled sheet with one frozen row and column, and checks which corners
 * `selectionRect` reports as shown.
 */
import { expect, test } from 'vitest'
import { setFrozenCell, setViewSetting } from '../../model/sheet-settings'
import { scrollTo } from '../sheet/visible-range'
import { TestUser } from './book-view.test-model'
import { selectionRect } from './selection-rect'

test('a touch handle is hidden if its corner is out of view or under frozen cells', () => {
  const user = new TestUser()
  setFrozenCell(user.sheet, { row: 1, column: 1 })
  const shown = (address: string) => {
    user.select(address)
    scrollTo(user.view.activeSheetView, { horizontal: 2, vertical: 2 })
    const { isStartShown, isEndShown } = selectionRect(user.view, { visibleOnly: true }) ?? {}
    return [isStartShown, isEndShown]
  }
  expect(shown('A1:E9')).toEqual([true, true])
  expect(shown('B2:E9')).toEqual([false, true])
  expect(shown('B:E')).toEqual([false, true])
  expect(shown('E9:E900')).toEqual([true, false])
  setViewSetting(user.sheet, 'rightToLeft', true)
  // From right to left the horizontal sides swap: Z is out of view on the left, which hides the
  // start, and B on the right, which hides the end.
  expect([shown('E9:Z12'), shown('B:E')]).toEqual([
    [false, true],
    [true, false],
  ])
})
