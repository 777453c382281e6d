/*
 * Checks which changes scripts can make when a sheet is protected, when a range is restricted to
 * certain users, when a script fails and when the user may not edit. The same list of changing
 * calls runs against a small workbook in several of these states, and a description of the
 * workbook taken beforehand shows whether anything was changed. The last test instead builds a
 * protected range through the script calls and checks who can edit it.
 */
import { beforeAll, expect, test } from 'vitest'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { TestScreens } from '../editor/spreadsheet.test-model'
import { CellFormat } from '../format/cell-format'
import { SheetProtectionInfo } from '../model/protection/sheet-protection-info'
import { RangeAccess, RangeUser, UserAccessRange } from '../model/protection/user-access-range'
import { describeWorkbook } from '../model/workbook.test-model'
import { runInSheet } from './scripts.test-model'

beforeAll(() => realScriptEngine())

/** Calls that each change something on an unprotected sheet. */
const calls = `[
  () => at("A1:B2").SetValue(5), () => at("A1:B2").SetValue([[1]]), () => at("B1").SetArrayFormula("=1"), () => at("A1").Delete(), () => sheet.GetRows(2).Delete(),
  () => at("A1:B2").Replace("a", "b"), () => at("A1").SetBorders("Top", "Thin"), () => at("A1").GetCharacters().Insert("x"), () => at("A1").GetCharacters().GetFont().SetBold(true),
  () => sheet.SetHyperlink("A1", "example.com"), () => at("A1").GetFormatConditions().AddTop10(), () => sheet.AddShape(null, "x"), () => sheet.AddChart("A1:B2", false, "line"),
]`

/**
 * Prepares the workbook before the description is taken, so that `isSame` compares only what the
 * scripts do. The preparation stays out of the history, so it can't be undone as a step of its
 * own.
 */
async function openWith(prepare: (screens: TestScreens) => void) {
  const screens = await TestScreens.open({ Data: ['a|1', 'ab|2', '|input'] })
  const { workbook } = screens.editor
  workbook.history.withoutRecording(() => prepare(screens))
  const before = describeWorkbook(workbook)
  return { screens, isSame: () => describeWorkbook(workbook) === before && screens.sheet.drawings.list.length === 0 }
}

test('scripts can only change the unlocked cells of a protected sheet', async () => {
  const { screens, isSame } = await openWith(({ sheet }) => {
    sheet.protection = new SheetProtectionInfo({ sheet: true, objects: true })
    // Row 2 and column 1 are B3, the cell with "input". It is the only cell that is unlocked here.
    sheet.changeCell(2, 1, cell => void (cell.format = new CellFormat({ locked: false })))
  })
  const { lines, error } = await runInSheet(screens, `for (const call of ${calls}) call()`)
  // Refused calls report a line instead of throwing, so the loop reaches the end of the list.
  expect([error, isSame()]).toEqual([undefined, true])
  // There is one line for each of the 13 calls. `Replace` finds "a" in both A1 and A2 but still
  // reports only once.
  expect(lines).toEqual(Array.from({ length: 13 }, () => 'This range is protected.'))
  // The replacement covers locked cells too, but only B3 contains "7", so nothing is refused.
  const { value } = await runInSheet(
    screens,
    'at("B3").SetValue(7); at("A1:B3").Replace("7", "8"); at("B3").GetValue()',
  )
  expect(value).toBe(8)
})

test('scripts can read but not change cells that the user may only view', async () => {
  const { screens, isSame } = await openWith(({ sheet, editor }) => {
    editor.user = { id: 'ann', name: 'Ann' }
    // A user without `access` can edit the range, so Bob can and Ann, who runs the script, can't.
    const users = [new RangeUser({ id: 'bob' }), new RangeUser({ id: 'ann', access: RangeAccess.view })]
    sheet.userAccessRanges = [
      new UserAccessRange({ id: '1', range: sheet.getRangeByAddress('A1:B2')!.rectangle, users }).share(),
    ]
  })
  // The last calls are left out, because shapes and charts don't belong to the cells.
  await runInSheet(screens, `for (const call of ${calls}.slice(0, 11)) call()`)
  expect(isSame()).toBe(true)
  // B3 lies outside the restricted range A1:B2, so writing to it succeeds.
  expect((await runInSheet(screens, '[at("A1").GetValue(), at("B3").SetValue(1)]')).value).toEqual(['a', true])
})

test('a script changes nothing if it fails or if the user may not edit', async () => {
  const { screens, isSame } = await openWith(() => {})
  const failing = `for (const call of ${calls}) call(); throw new Error("no")`
  // The message "no" shows that all calls before the `throw` went through, so there were changes
  // to take back.
  expect((await runInSheet(screens, failing)).error?.message).toBe('no')
  expect([isSame(), screens.editor.history.canUndo(), screens.sheet.selection.activeRange.toA1()]).toEqual([
    true,
    false,
    'A1',
  ])
  screens.editor.withholdRights(['edit'])
  // A missing right to edit ends the script with an error, unlike a protected sheet, where each
  // call only reports a line.
  expect((await runInSheet(screens, 'at("A1").SetValue(5)')).error?.message).toBe('The document can not be edited')
  expect(isSame()).toBe(true)
})

test('a protected range can be edited by the user who runs the script and by users with full access that it adds', async () => {
  const screens = await TestScreens.open({ Data: ['1'] })
  screens.editor.user = { id: 'ann', name: 'Ann' }
  const code =
    'const range = sheet.AddProtectedRange("Mine", "data!$A$1"); range.AddUser("bob", "Bob", "CanView"); range.AddUser("cy", "Cy", "canview")'
  await runInSheet(screens, code)
  const [range] = screens.sheet.userAccessRanges
  // Ann comes first because the range starts with the user who runs the script. "canview" doesn't
  // match "CanView" in case, so Cy gets no `access` entry and keeps full access.
  expect(range?.users?.map(user => user.toObject())).toEqual([
    { id: 'ann', name: 'Ann' },
    { id: 'bob', name: 'Bob', access: RangeAccess.view },
    { id: 'cy', name: 'Cy' },
  ])
  // Bob is listed but may only view, and Dan isn't listed, so neither counts as a user who can
  // edit.
  expect(['ann', 'bob', 'cy', 'dan'].map(id => range?.hasUser(id))).toEqual([true, false, true, false])
})
