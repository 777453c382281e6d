/*
 * Checks the commands for conditional formats, validations and password ranges on small workbooks
 * opened through `TestScreens`, together with the sheet protection that decides which cells can be
 * edited or selected. The tests call the editor's commands or the model directly and then compare
 * cell texts, selections, reported errors and the number of undo steps. The tests for passwords
 * share one protected sheet layout and a callback that answers the editor's question, so the path
 * from typing to the unlocked cell runs as a whole. The priorities of conditional formats matter
 * in two of the tests, because pivot tables refer to their formats by these numbers.
 */
import { describe, expect, test } from 'vitest'
import { computePasswordHashes } from '../../../common/base/password-hash'
import { CellFormat } from '../../format/cell-format'
import { CondFormatType } from '../../format/format-names'
import { CellRectangle } from '../../model/cell-rectangle'
import { addCondFormatRule, FormatScope } from '../../model/conditional/cond-format-list'
import { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { HashAlgorithm } from '../../../common/base/hashes/hash-algorithms'
import { setSheetProtection } from '../../model/protection/protection-changes'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { UserProtectedRange } from '../../model/protection/user-protected-range'
import { applyToSelection } from '../../model/validation/validation-list'
import { ValidationRule, ValidationType } from '../../model/validation/validation-rule'
import '../../pivot/pivot-followers'
import { withDefaults } from '../../pivot/table/own-kinds'
import { PivotConditionalFormat, PivotTable } from '../../pivot/table/pivot-table'
import { closeCellEditor, openCellEditor } from '../../view/book/cell-editing'
import { checkProtectedRanges } from '../../view/commands/protected-range-check'
import { TestScreens } from '../spreadsheet.test-model'

const rangeOf = (screens: TestScreens, address: string) => screens.sheet.getRangeByAddress(address)!.rectangle

/** Opens a protected sheet, in which the password "open" unlocks A1:A2 and "sesame" unlocks B1. */
async function openProtected(): Promise<TestScreens> {
  const screens = await TestScreens.open({ Sheet1: ['1 | 2 | 3', '4 | 5 | 6'] })
  const { sheet } = screens
  // The order of the passwords has to match the order of the addresses below, because the hashes
  // are paired with the ranges by index. Salt, spin count and algorithm must also equal those in
  // `hashed`, or the right password would be refused.
  const requests = ['open', 'sesame'].map(password => ({ password, salt: 'AAEC', spinCount: 1, algorithm: 'SHA-256' }))
  const hashes = await computePasswordHashes(requests)
  const hashed = { algorithmName: HashAlgorithm['SHA-256'], saltValue: 'AAEC', spinCount: 1 }
  sheet.passwordRanges = ['A1:A2', 'B1'].map(
    (address, i) => new UserProtectedRange({ ranges: [rangeOf(screens, address)], hashValue: hashes[i], ...hashed }),
  )
  // C1 and the second row from B2 on belong to no range, so protection locks them without a
  // password that could open them.
  sheet.protection = new SheetProtectionInfo({ sheet: true }).share()
  return screens
}

describe('cells with a password', () => {
  /**
   * Responds to the question for a password like the app, with the password that the user types. Returns the list of
   * questions.
   */
  const answerWith = (screens: TestScreens, password: string | undefined): string[] => {
    const asked: string[] = []
    screens.editor.zyl_registerCallback('zyl_onConfirmAction', (kind, reply, cell) => {
      asked.push(kind)
      // Replies without trying to unlock anything, which is how the test for a question without an
      // answer expects no error to be reported.
      if (password === undefined) return reply(false, true)
      // The result of the command goes straight to the waiting request: true lets the editor open,
      // and false keeps the cell locked.
      void screens.editor.zyl_unlockRange(password, cell as { row: number; column: number })!.then(reply)
    })
    return asked
  }
  const type = async (screens: TestScreens, cell: string, text: string): Promise<void> => {
    screens.select(cell)
    // Opening can wait for a password, so the outcome arrives in a callback. The promise also has
    // to resolve after a refusal, or the test would hang here.
    const isOpen = await new Promise<boolean>(done => openCellEditor(screens.editor.view!, { text }, done))
    if (isOpen) closeCellEditor(screens.editor.view!)
  }

  test('ask for the password once and can then be edited', async () => {
    const screens = await openProtected()
    const asked = answerWith(screens, 'open')
    await type(screens, 'A1', '7')
    await type(screens, 'A2', '8')
    // A1 and A2 are in the same range, so the answer for A1 also covers A2 and the list has one
    // question instead of two.
    expect([screens.rows('A1:A2'), asked, screens.errors]).toEqual([['7', '8'], ['RangeUnlockConfirm'], []])
  })

  test.each([
    ['a wrong password', 'wrong', ['RangePasswordWrongError']],
    ['a question without an answer', undefined, []],
  ])('stay unchanged after %s', async (_answer, password, errors) => {
    const screens = await openProtected()
    answerWith(screens, password)
    await type(screens, 'A1', '7')
    expect([screens.rows('A1'), screens.errors]).toEqual([['1'], errors])
    // A refused request must also reset this flag, or the view would still count as waiting for an
    // editor.
    expect(screens.editor.view!.isOpeningEditor).toBe(false)
  })

  test('stay locked without a question if they have different passwords or none', async () => {
    const screens = await openProtected()
    const asked = answerWith(screens, 'open')
    const view = screens.editor.view!.activeSheetView
    const answers: boolean[] = []
    // A1 with B1 needs two different passwords, and C1 has none. One question could not unlock
    // either request, so both are answered with false and an error. The answers are compared
    // without waiting, which means they have to arrive during the call.
    for (const ranges of [['A1', 'B1'], ['C1']]) {
      checkProtectedRanges(
        view,
        ranges.map(address => rangeOf(screens, address)),
        isAllowed => answers.push(isAllowed),
      )
    }
    expect([answers, asked, screens.errors]).toEqual([[false, false], [], Array(2).fill('ProtectedSheetCellError')])
  })

  test('refuse input immediately if no cells may be selected', async () => {
    const screens = await openProtected()
    // In these flags, true forbids the action. With both kinds of selection forbidden, typing in
    // A1 is refused although its range has a password.
    const flags = { sheet: true, selectLockedCells: true, selectUnlockedCells: true }
    screens.sheet.protection = new SheetProtectionInfo(flags).share()
    await type(screens, 'A1', '7')
    expect([screens.rows('A1'), screens.editor.view!.isOpeningEditor]).toEqual([['1'], false])
  })
})

test('protecting a sheet selects a cell that can still be selected', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | 2', '3 | 4'] })
  // Rows and columns count from 0, so this unlocks B2, the cell to which the selection must move
  // from the locked A1.
  screens.sheet.changeCell(1, 1, cell => (cell.format = new CellFormat({ locked: false })))
  screens.select('A1')
  setSheetProtection(screens.sheet, new SheetProtectionInfo({ sheet: true, selectLockedCells: true }))
  expect(screens.sheet.selection.activeRange.toA1()).toBe('B2')
})

test('protecting a sheet can select a cell in an unlocked column beside the filled cells', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1 | 2', '3 | 4'] })
  const { sheet } = screens
  // Index 3 is column D, while the values fill A and B. Column C stays locked, so the search for a
  // cell to select has to go past it to D1.
  const column = sheet.allColumns.copyFor(3)
  column.format = new CellFormat({ locked: false })
  sheet.putColumn(3, column)
  setSheetProtection(sheet, new SheetProtectionInfo({ sheet: true, selectLockedCells: true }))
  expect(sheet.selection.activeRange.toA1()).toBe('D1')
})

test('a new conditional format comes first, and clearing a scope removes its cells from the formats', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2', '3'] })
  const { editor, sheet } = screens
  const rule = () => new CondFormatRule({ type: CondFormatType.duplicateValues })
  // Shows a format as its priority and ranges, such as "2 A1,A3".
  const shown = (): string[] =>
    sheet.conditionalFormats.map(({ priority, ranges = [] }) => `${priority} ${ranges.map(each => each.toA1()).join()}`)
  screens.select('A1:A3')
  editor.zyl_setConditionalFormats([rule()])
  screens.select('A2')
  editor.zyl_setConditionalFormats([rule()])
  // The second rule takes priority 1 and moves the first one to 2. The texts are sorted, so the
  // order of the sheet's list doesn't matter here.
  expect(shown().sort()).toEqual(['1 A2', '2 A1:A3'])
  // The selected cell is in no table, so nothing is removed. This call must not add an undo step
  // either.
  editor.zyl_clearConditionalFormats(sheet.conditionalFormats, FormatScope.table)
  expect(shown()).toHaveLength(2)
  // Removes A2 from both formats. The format that had just this cell disappears, and the other
  // keeps A1 and A3 with its priority 2.
  editor.zyl_clearConditionalFormats(sheet.conditionalFormats, FormatScope.selection)
  expect(shown()).toEqual(['2 A1,A3'])
  // Deletes the remaining format by its id and adds the preset for the selected A2 in the same
  // call, which makes one undo step.
  editor.zyl_setConditionalFormats([], [sheet.conditionalFormats[0]!.id!], { dataBar: 0 })
  expect(shown()).toEqual(['1 A2'])
  editor.zyl_clearConditionalFormats(sheet.conditionalFormats, FormatScope.sheet)
  expect(shown()).toEqual([])
  // Three calls that set formats and two that clear something make five steps. Clearing the table
  // scope changed nothing and isn't counted.
  expect(screens.undoAll()).toBe(5)
})

test('pivot tables refer to the same conditional formats after others were added or removed', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2', '3'] })
  const { editor, sheet } = screens
  const type = CondFormatType.duplicateValues
  const [first] = [1, 2].map(priority =>
    addCondFormatRule(sheet, new CondFormatRule({ type, priority, pivot: true, ranges: [new CellRectangle(0, 0)] })),
  )
  const conditionalFormats = [1, 2].map(priority => withDefaults(PivotConditionalFormat, { priority }))
  // The table knows its formats just by the priorities 1 and 2, so these numbers have to follow
  // when the sheet's formats are renumbered.
  sheet.pivotTables = [withDefaults(PivotTable, { id: 'Pivot', conditionalFormats }).share()]
  // Returns the priorities in the pivot table beside those of the sheet's pivot formats. Both
  // lists must stay equal. The rule added below has no `pivot` flag and is left out.
  const priorities = (): readonly unknown[] => [
    sheet.pivotTables[0]!.conditionalFormats?.map(({ priority }) => priority),
    sheet.conditionalFormats.flatMap(({ pivot, priority }) => (pivot ? priority : [])),
  ]
  // The new rule comes first with priority 1, which moves 1 and 2 to 2 and 3 on both sides.
  editor.zyl_setConditionalFormats([new CondFormatRule({ type })])
  expect(priorities()).toEqual([
    [2, 3],
    [2, 3],
  ])
  // The deleted format had priority 2 by now. Its reference goes with it, and the other one keeps
  // 3, because the gap isn't closed.
  editor.zyl_setConditionalFormats([], [first!.id!])
  expect(priorities()).toEqual([[3], [3]])
  sheet.workbook.history.undo()
  sheet.workbook.history.undo()
  expect(priorities()).toEqual([
    [1, 2],
    [1, 2],
  ])
})

test('all cells with the same validation can be selected, and then the previous selection is restored', async () => {
  const screens = await TestScreens.open({ Sheet1: [] })
  const { editor, sheet } = screens
  // Applies equal settings in two separate steps. Selecting by the first rule must still find both
  // areas.
  for (const address of ['A1', 'C3:C4']) {
    applyToSelection(sheet, [rangeOf(screens, address)], new ValidationRule({ type: ValidationType.whole }))
  }
  screens.select('B2')
  const [rule] = sheet.validations
  const selected = () => sheet.selection.ranges.map(range => range.toA1()).join()
  editor.zyl_selectSameValidation(rule!, true)
  expect(selected()).toBe('A1,C3:C4')
  // Restores B2, which was selected before the call with true.
  editor.zyl_selectSameValidation(rule!, false)
  expect(selected()).toBe('B2')
})
