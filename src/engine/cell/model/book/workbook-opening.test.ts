/*
 * Checks how a workbook is completed after it was created or opened: it gets a sheet, a visible
 * active sheet and its date system.
 */
import { afterEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { DateSystemSetting } from '../../format/numbers/serial-date'
import { testWorkbook } from '../workbook.test-model'
import { createWorkbook, initAfterOpen } from './workbook-opening'

// The date system is set outside the workbook, so it would carry over into the next test.
afterEach(resetEngine)

test('a new workbook has one sheet and nothing to undo', () => {
  const workbook = createWorkbook()
  expect(workbook.sheets.map(({ name }) => name)).toEqual(['Sheet1'])
  expect([workbook.history.canUndo(), workbook.history.currentState]).toEqual([false, undefined])
})

test('opening a file activates an existing sheet, makes it visible, and applies the date system of the file', () => {
  const workbook = testWorkbook({ A: [], B: [] })
  // With two sheets, 7 is limited to position 1, which is the hidden sheet B.
  workbook.activeSheetIndex = 7
  workbook.sheets[1]!.isHidden = true
  workbook.uses1904 = true
  initAfterOpen(workbook)
  expect([workbook.activeSheet?.name, workbook.activeSheet?.isHidden]).toEqual(['B', false])
  expect(DateSystemSetting.uses1904).toBe(true)
})
