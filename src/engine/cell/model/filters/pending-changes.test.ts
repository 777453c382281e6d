/*
 * Follows one filter change from being applied, through being held back and an insertion above it,
 * to being sent.
 */
import { expect, test } from 'vitest'
import { CellRectangle } from '../cell-rectangle'
import { collectChangesToSend } from '../co-editing/change-stream'
import { insertRows } from '../structure/insert-delete'
import { testWorkbook } from '../workbook.test-model'
import { applyToColumn } from './filter-apply'
import { addFilterOrTable } from './filter-creation'
import { isApplyPending } from './pending-changes'

test('A filter on a column is pending until its change is sent, even if its button has moved', () => {
  const sheet = testWorkbook({ Sheet1: ['a|b', '1|2', '3|4'] }).sheets[0]!
  const { workbook } = sheet
  addFilterOrTable(sheet, new CellRectangle(0, 0, 1, 2))
  applyToColumn(sheet, undefined, 'B1', {
    values: [
      { text: '2', isShown: true },
      { text: '4', isShown: false },
    ],
  })
  const asked = (): boolean[] =>
    ['A1', 'B1', 'B3af0'].map(cellId => isApplyPending(sheet, { cellId, displayName: undefined }))
  expect(asked()).toEqual([false, false, false])
  // Only held-back changes are searched, so applying the filter alone left every answer false.
  workbook.heldBackChanges = workbook.history.points.slice()
  expect(asked()).toEqual([false, true, false])
  // Two rows go in above the header. The change still names B1, so its row 0 plus the shift of 2
  // gives row 2, which is B3.
  insertRows(sheet, 0, 1)
  expect(asked()).toEqual([false, false, true])
  collectChangesToSend(workbook)
  // Row shifts must go with the sent changes, or they would also move the buttons of later ones.
  expect([asked(), sheet.autoFilters.rowShifts]).toEqual([[false, false, false], []])
})
