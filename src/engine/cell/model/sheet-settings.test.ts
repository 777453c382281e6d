/*
 * Checks changes to a sheet's name, visibility and view through their results, the events that
 * they raise and their undo. Refused changes and changes without effect must leave nothing to
 * undo, and undoing must bring back the earlier state, including the sheet that was shown.
 */
import { expect, test, vi } from 'vitest'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { getViewSetting, renameWorksheet, setFrozenCell, setSheetHidden, setViewSetting } from './sheet-settings'
import { testWorkbook } from './workbook.test-model'

const { No, SheetNameError, SheetNameInUseError, LastVisibleSheetError } = c_oZylError.ID

test('renaming a sheet updates the formulas that refer to it', () => {
  const workbook = testWorkbook({ Data: ['1'], Sums: ['=Data!A1'] })
  const [data, sums] = workbook.sheets
  // Reads the formula anew on each call, because renaming and undo are expected to change its
  // text.
  const text = () => sums!.visitCell(0, 0, cell => cell?.formula?.text)
  const tell = vi.fn()
  workbook.eventBus.handle('changeDocument', tell)
  vi.spyOn(console, 'warn').mockReturnValue()
  // The first name is one character too long. The second differs from the existing "Sums" just in
  // case, which still counts as in use.
  expect([renameWorksheet(data!, 'x'.repeat(32)), renameWorksheet(data!, 'sums')]).toEqual([
    SheetNameError,
    SheetNameInUseError,
  ])
  expect(workbook.history.canUndo()).toBe(false)
  expect([renameWorksheet(data!, 'x'.repeat(31)), renameWorksheet(data!, "It's")]).toEqual([No, No])
  // The apostrophe makes quotes necessary around the sheet name in the formula, and it is doubled
  // inside them.
  expect(text()).toBe("'It''s'!A1")
  expect(tell).toHaveBeenLastCalledWith(4, 0, "It's", data!.id)
  // Reverts both successful renames, so the formula returns to the first name and not to the one
  // with 31 characters.
  workbook.history.undo({ all: true })
  expect(text()).toBe('Data!A1')
})

test('hiding the active sheet shows its neighbour, and showing a hidden sheet makes it active', () => {
  const workbook = testWorkbook({ A: [], B: [], C: [] })
  const [a, b, c] = workbook.sheets
  const show = vi.fn()
  workbook.eventBus.handle('undoRedoHideSheet', show)
  expect([setSheetHidden(a!, true), workbook.activeSheet]).toEqual([No, b])
  setSheetHidden(c!, true)
  expect(workbook.activeSheet).toBe(b)
  // By now A and C are hidden, so B has to stay visible.
  expect(setSheetHidden(b!, true)).toBe(LastVisibleSheetError)
  setSheetHidden(c!, false)
  expect(workbook.activeSheet).toBe(c)
  // One call came from hiding A, with the index of B, and one from showing C. Hiding C while B was
  // active and the refused attempt to hide B raised none.
  expect(show.mock.calls).toEqual([[1], [2]])
  workbook.history.undo()
  expect([workbook.activeSheet, c!.isHidden]).toEqual([b, true])
})

test('undo and redo of a renamed or hidden sheet stay on the sheet that was shown', () => {
  const workbook = testWorkbook({ A: [], B: [], C: [] })
  const { history, sheets } = workbook
  const [a, b] = sheets
  // Both changes affect B while A is shown, so a jump to the changed sheet would be noticed. The
  // second change runs on the sheet already renamed by the first.
  for (const change of [() => renameWorksheet(b!, 'New'), () => setSheetHidden(b!, true)]) {
    change()
    history.undo()
    expect(workbook.activeSheet).toBe(a)
    history.redo()
    expect(workbook.activeSheet).toBe(a)
  }
})

test('setting a view option to its current value raises no event and records nothing', () => {
  const workbook = testWorkbook()
  const [sheet] = workbook.sheets
  const tell = vi.fn()
  workbook.eventBus.handle('changeSheetViewSettings', tell)
  // Grid lines are shown and nothing is frozen in a new sheet, so these two calls change nothing.
  setViewSetting(sheet!, 'showGridLines', true)
  setFrozenCell(sheet!, { row: 0, column: 0 })
  expect([tell.mock.calls.length, workbook.history.canUndo()]).toEqual([0, false])
  setViewSetting(sheet!, 'showGridLines', false)
  // The column index equals the number of frozen columns: column 2 freezes A and B and gives an
  // xSplit of 2.
  setFrozenCell(sheet!, { row: 1, column: 2 })
  expect([getViewSetting(sheet!, 'showGridLines'), sheet!.view.pane?.xSplit, tell.mock.calls.length]).toEqual([
    false,
    2,
    2,
  ])
  workbook.history.undo({ all: true })
  expect(sheet!.view.isEmpty()).toBe(true)
})
