/*
 * Runs changes of protection, protected ranges and named views on a test workbook and checks that
 * undo and redo lead through the same states. States are compared as text from `describeWorkbook`,
 * taken before the first change and after each one. The second test moves and copies blocks to see
 * how both kinds of protected ranges follow their cells. It undoes each case that runs through
 * `to`, so the next one starts from the same sheets.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { CellRectangle } from '../cell-rectangle'
import { NamedSheetView } from '../sheet-views/named-sheet-view'
import { addNamedSheetView, removeNamedSheetViews, renameNamedSheetView } from '../sheet-views/view-changes'
import { insertRows } from '../structure/insert-delete'
import { moveBlock } from '../structure/move-block'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { BookProtectionInfo } from './book-protection-info'
import { addPasswordRange, setPasswordRange } from './protected-ranges'
import { setBookProtection, setSheetProtection } from './protection-changes'
import { SheetProtectionInfo } from './sheet-protection-info'
import { UserAccessRange } from './user-access-range'
import { UserProtectedRange } from './user-protected-range'

beforeEach(resetEngine)

test('Undo and redo restore protection, its ranges and named views', () => {
  const workbook = testWorkbook()
  const { history } = workbook
  const sheet = workbook.sheets[0]!
  const ranges = [new CellRectangle(0, 1, 2, 3)]
  // Assigned directly, without a history record, so this range belongs to the initial state and
  // undo only reverts its later shift.
  sheet.userAccessRanges = [new UserAccessRange({ id: '1', range: ranges[0]! }).share()]
  const states = [describeWorkbook(workbook)]
  // These are functions because later steps read what earlier ones created, such as
  // `passwordRanges[0]`. Each must be a single action: `setPasswordRange` records the name and the
  // spin count as two changes, but one undo has to revert both.
  const steps = [
    () => setSheetProtection(sheet, new SheetProtectionInfo({ sheet: true, sort: false })),
    () => setBookProtection(workbook, new BookProtectionInfo({ lockStructure: true, workbookSpinCount: 5 })),
    () => addPasswordRange(sheet, new UserProtectedRange({ name: 'A', ranges })),
    () =>
      setPasswordRange(sheet, sheet.passwordRanges[0]!, new UserProtectedRange({ name: 'B', ranges, spinCount: 3 })),
    () => insertRows(sheet, 0, 1),
    () => addNamedSheetView(sheet, new NamedSheetView({ name: 'Mine' })),
    () => renameNamedSheetView(sheet, sheet.namedViews[0]!, 'Yours'),
    () => removeNamedSheetViews(sheet, sheet.namedViews),
  ]
  for (const step of steps) {
    step()
    states.push(describeWorkbook(workbook))
  }
  // The last state equals an earlier one, because the added view was removed again.
  expect(new Set(states).size).toBe(states.length - 1)
  // `insertRows(sheet, 0, 1)` inserted two rows at the top, so rows 1 to 3 became 3 to 5.
  expect(sheet.passwordRanges[0]).toMatchObject({ name: 'B', spinCount: 3, ranges: [{ r1: 3, r2: 5 }] })
  expect(sheet.userAccessRanges[0]?.range).toMatchObject({ r1: 3, r2: 5 })
  // `states[i]` was taken just before step `i`, so it must reappear once that step is undone.
  for (let i = steps.length - 1; i >= 0; i--) {
    history.undo()
    expect(describeWorkbook(workbook)).toBe(states[i])
  }
  for (let i = 1; i <= steps.length; i++) {
    history.redo()
    expect(describeWorkbook(workbook)).toBe(states[i])
  }
  // The name stays the same, so no action may be added and the index remains at 7, the last of
  // eight steps.
  renameNamedSheetView(sheet, new NamedSheetView({ name: 'Same' }), 'Same')
  expect(history.currentIndex).toBe(steps.length - 1)
})

test('Protected ranges are moved and copied with their cells', () => {
  const workbook = testWorkbook({ Data: ['1|2'], Other: [] })
  const [sheet, other] = workbook.sheets
  const range = (text: string) => CellRectangle.fromA1(text)!
  sheet!.userAccessRanges = [new UserAccessRange({ id: '1', range: range('A1:A2') }).share()]
  sheet!.passwordRanges = [new UserProtectedRange({ name: 'A', ranges: [range('A1:A2')] }).share()]
  const describeState = () => describeWorkbook(workbook).replace(' active', '')
  const before = describeState()
  const shown = () =>
    [sheet!, other!].map(({ passwordRanges, userAccessRanges }) =>
      [...passwordRanges.flatMap(({ ranges = [] }) => ranges), ...userAccessRanges.map(one => one.range)]
        .map(one => one?.toA1())
        .join(' '),
    )
  // The argument is evaluated before the call, so `found` holds the ranges from before the undo.
  const undone = (found: string[]) => {
    while (workbook.history.undo());
    expect(describeState()).toBe(before)
    return found
  }
  // Row 8 and column 3 are zero-based, so the block arrives at D9.
  const to = (source: string, isCopy: boolean, targetSheet = sheet!) => {
    moveBlock(sheet!, range(source), { row: 8, column: 3 }, { targetSheet, isCopy })
    return undone(shown())
  }
  // A range that is reserved for certain users is a single rectangle, so it stays when only a part of it moves.
  expect(to('A1', false)).toEqual(['A2 D9 A1:A2', ''])
  expect(to('A1:B3', false)).toEqual(['D9:D10 D9:D10', ''])
  expect(to('A1:B3', false, other)).toEqual(['', 'D9:D10 D9:D10'])
  // Copying extends the range with a password to D9, while the range of certain users isn't
  // copied.
  expect(to('A1', true)).toEqual(['A1:A2 D9 A1:A2', ''])
  expect(to('A1', true, other)).toEqual(['A1:A2 A1:A2', 'D9'])
  other!.protection = new SheetProtectionInfo({ sheet: true }).share()
  // Called directly, because `undone` would compare with a description from before the target
  // sheet was protected.
  moveBlock(sheet!, range('A1'), { row: 8, column: 3 }, { targetSheet: other!, isCopy: true })
  expect(shown()).toEqual(['A1:A2 A1:A2', ''])
})
