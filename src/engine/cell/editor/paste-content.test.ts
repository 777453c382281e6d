/*
 * Checks where the button for paste options goes when a pasted range is partly or wholly out of
 * sight, with row 1 frozen.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../model/cell-rectangle'
import { setFrozenCell } from '../model/sheet-settings'
import { TestUser } from '../view/book/book-view.test-model'
import { scrollTo } from '../view/sheet/visible-range'
import { pasteOptionsButtonRect } from './paste-content'

test('the button for paste options is beside the last pasted cell that is visible', () => {
  const user = new TestUser()
  const view = user.view.activeSheetView
  setFrozenCell(user.sheet, { row: 1, column: 0 })
  const placeOf = (address: string) => pasteOptionsButtonRect(view, CellRectangle.fromA1(address)!)
  expect(placeOf('A2:B900')?.y).toBeGreaterThan(placeOf('A2:B9')!.y)
  expect(placeOf('A2:B900')).toEqual(placeOf('A:B'))
  // Rows 2 to 9 are now scrolled away, while the frozen row 1 stays and is all that shows of
  // A1:B9.
  scrollTo(view, { horizontal: 0, vertical: 200 })
  expect(placeOf('A2:B9')).toBeUndefined()
  expect(placeOf('A1:B9')).toEqual(placeOf('A1:B1'))
})
