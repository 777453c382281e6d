/*
 * Checks that entering, changing, leaving and removing a named view keeps its hidden rows apart
 * from those of the sheet.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../cell-rectangle'
import { addNamedSheetView, removeNamedSheetViews } from '../sheet-views/view-changes'
import { shownParts } from '../lines/filtered-rows'
import { setRowsHidden } from '../lines/sheet-sizes'
import { NamedSheetView } from '../sheet-views/named-sheet-view'
import { insertRows } from '../structure/insert-delete'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { applyToColumn } from './filter-apply'
import { addFilterOrTable } from './filter-creation'
import { putViewInForce, withoutViews } from './view-in-force'

const show = (...texts: string[]) => ({ values: ['x', 'y'].map(text => ({ text, isShown: texts.includes(text) })) })

test('Rows hidden by the user in a named view stay hidden after leaving it', () => {
  const sheet = testWorkbook({ Sheet1: ['a', 'x', 'y', 'x'] }).sheets[0]!
  const { history } = sheet.workbook
  // Zero-based rows just below the filtered range 0 to 3, so no filter decides about them.
  const isHidden = (): readonly boolean[] => [4, 5].map(row => sheet.isRowHidden(row))
  addFilterOrTable(sheet, new CellRectangle(0, 0, 0, 3))
  putViewInForce(sheet, addNamedSheetView(sheet, new NamedSheetView({ name: 'Mine' })))
  setRowsHidden(sheet, true, 4, 5)
  expect(withoutViews(sheet.workbook, isHidden)).toEqual([true, true])
  // After this, only row 5 is hidden again, so the last check tells the two rows apart.
  history.undo()
  setRowsHidden(sheet, true, 5)
  putViewInForce(sheet, undefined)
  expect(isHidden()).toEqual([false, true])
})

test("A named view has its own filter, which doesn't affect files, undo, or the sheet after leaving the view", () => {
  const sheet = testWorkbook({ Sheet1: ['a', 'x', 'y', 'x'] }).sheets[0]!
  const { workbook } = sheet
  // Lists one-based row numbers: "2,4" means the rows with index 1 and 3.
  const hidden = (): string => [1, 2, 3, 4, 5, 6].filter(row => sheet.isRowHidden(row - 1)).join()
  addFilterOrTable(sheet, new CellRectangle(0, 0, 0, 3))
  applyToColumn(sheet, undefined, 'A1', show('x'))
  const view = addNamedSheetView(sheet, new NamedSheetView({ name: 'Mine' }))
  const before = describeWorkbook(workbook)

  putViewInForce(sheet, view)
  // The new view has no filter yet, so even row 3, hidden by the sheet's own filter, appears.
  expect(hidden()).toBe('')
  applyToColumn(sheet, undefined, 'A1', show('y'))
  expect(hidden()).toBe('2,4')
  expect(shownParts(sheet, new CellRectangle(0, 0, 0, 3)).map(({ r1, r2 }) => [r1, r2])).toEqual([
    [0, 0],
    [2, 2],
  ])
  expect(withoutViews(workbook, hidden)).toBe('3')
  expect(hidden()).toBe('2,4')

  // Both sets of hidden rows must move down: 2,4 to 3,5 in the view, and 3 to 4 outside it.
  insertRows(sheet, 0)
  expect(hidden()).toBe('3,5')
  putViewInForce(sheet, undefined)
  expect(hidden()).toBe('4')
  // Two steps, the insertion and the view's filter, lead back to `before`, because entering and
  // leaving a view isn't recorded.
  workbook.history.undo()
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)

  putViewInForce(sheet, sheet.namedViews[0])
  // Removing the view in force must also bring back the sheet's own hidden row.
  removeNamedSheetViews(sheet, sheet.namedViews)
  expect(hidden()).toBe('3')
})
