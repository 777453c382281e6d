/*
 * Checks moves and copies of cells made by `moveBlock`, and whether `overwritesContents` finds
 * contents in a target. Each test builds its own small workbook, and later steps in a test work on
 * what earlier ones left behind. Refused moves are checked by their error and by comparing a text
 * description of the workbook with one taken before.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { CellRectangle } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { moveBlock } from './move-block'
import { overwritesContents } from './structure-checks'

const { No, ArrayFormulaCutError, MergedAreaCutError, PasteOutsideSheetError } = c_oZylError.ID
const at = (address: string) => CellRectangle.fromA1(address)!

test('References follow moved cells, and relative references in copied formulas are shifted', () => {
  const workbook = testWorkbook({ Data: ['1 | =A1*2', '5'], Other: ['7 | =Data!B1'] })
  const [data, other] = workbook.sheets
  // Both copies must come before the move, which takes B1 away from this sheet.
  expect(moveBlock(data!, at('B1'), { row: 1, column: 1 }, { isCopy: true })).toBe(No)
  expect(moveBlock(data!, at('B1'), { row: 0, column: 3 }, { isCopy: true, targetSheet: other! })).toBe(No)
  expect(moveBlock(data!, at('A1:B1'), { row: 3, column: 0 }, { targetSheet: other! })).toBe(No)
  const text = describeWorkbook(workbook)
  // One row down, A1 becomes A2, so 5 * 2 gives 10. D1 reads the empty C1 of its new sheet and
  // gives 0. The last formula read Data!B1 and now finds it in B4 of its own sheet, so the sheet
  // name is gone.
  for (const line of ['B2 =A2*2 Number 10', 'D1 =C1*2 Number 0', 'B4 =A4*2 Number 2', 'B1 =B4 Number 2']) {
    expect(text).toContain(line)
  }
})

test('Undo and redo stay on the sheet to which cells were moved', () => {
  const workbook = testWorkbook({ Data: ['1'], Other: [] })
  const { history, sheets } = workbook
  const [data, other] = sheets
  // The cells leave a sheet that isn't shown, and the change is recorded under that sheet's id.
  workbook.showSheet(other!)
  moveBlock(data!, at('A1'), { row: 3, column: 0 }, { targetSheet: other! })
  history.undo()
  expect(workbook.activeSheet).toBe(other)
  history.redo()
  expect(workbook.activeSheet).toBe(other)
})

test('A move that would cut a merged area or array formula, or leave the sheet, is refused', () => {
  const workbook = testWorkbook({ Data: ['1 | 2'] })
  const sheet = workbook.sheets[0]!
  const arrayRange = at('D1:E1')
  sheet.visitEveryCell(arrayRange, cell => setTypedText(cell, '=A1:B1*2', { arrayRange }))
  sheet.merges.add(at('D4:E5'), undefined)
  const before = describeWorkbook(workbook)
  const move = (source: string, row: number, column: number) => moveBlock(sheet, at(source), { row, column })
  expect([move('A1', 3, 3), move('D4', 0, 0), move('D1', 8, 0), move('A1', 0, 4), move('A1:B2', -1, 0)]).toEqual([
    MergedAreaCutError,
    MergedAreaCutError,
    ArrayFormulaCutError,
    ArrayFormulaCutError,
    PasteOutsideSheetError,
  ])
  // A move to the same place returns before anything is recorded. The comparison also covers the
  // five refusals above.
  expect([move('A1:B1', 0, 0), describeWorkbook(workbook)]).toEqual([No, before])
  // Source and target D2:E6 overlap, but both areas lie wholly in the source, so they move along
  // instead of being cut.
  expect(move('D1:E5', 1, 3)).toBe(No)
  expect(sheet.merges.all().map(({ range }) => range.toA1())).toEqual(['D5:E6'])
})

test('Results of a formula are only moved together with its cell', () => {
  const workbook = testWorkbook({ Data: ['1 | =A1:A3*2 | =B2*10', '2', '3'] })
  const [sheet] = workbook.sheets
  const move = (source: string, options = {}) => moveBlock(sheet!, at(source), { row: 0, column: 6 }, options)
  const before = describeWorkbook(workbook)
  // The formula in B1 fills B1:B3, and neither source contains B1.
  expect([move('B2'), move('A2:C3'), describeWorkbook(workbook)]).toEqual([
    ArrayFormulaCutError,
    ArrayFormulaCutError,
    before,
  ])
  // A copy leaves the results in place, and moving B1 takes the formula itself along, even without
  // B2:B3.
  expect([move('B2', { isCopy: true }), move('B1')]).toEqual([No, No])
})

test('The user is asked before contents are overwritten, unless they are moved themselves', () => {
  const [sheet] = testWorkbook({ Data: ['1 | 2'] }).sheets
  const asks = (source: string, target: string) =>
    overwritesContents({ sheet: sheet!, source: at(source), targetSheet: sheet!, target: at(target) })
  // In the first case B1 is moved itself, which leaves the empty C1 to check.
  expect([asks('A1:B1', 'B1:C1'), asks('A1', 'B1'), asks('A1', 'C1')]).toEqual([false, true, false])
})
