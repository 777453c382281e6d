/*
 * Exercises commands that affect a workbook as a whole: defined names, protected ranges, goal seek
 * and copying sheets, as well as queries about a sheet's data and selection. The tests change one
 * sheet and check the effects on others, such as formulas that must follow a new name. They also
 * check that a refused or failed command reports it and that related changes form a single undo
 * step.
 */
import { expect, test, vi } from 'vitest'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { CellRectangle } from '../../model/cell-rectangle'
import { UserAccessRange } from '../../model/protection/user-access-range'
import { createWorksheet } from '../../model/book/workbook-sheets'
import { testWorkbook } from '../../model/workbook.test-model'
import { insertCopiedSheets } from '../../view/book/copied-sheets'
import { externalReferencesOfCell } from '../../view/book/external-references-of-cell'
import { getData, selectionScreenRect } from '../../view/book/sheet-queries'
import { TestScreens } from '../spreadsheet.test-model'

test('renaming a defined name also changes formulas on other sheets', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1', '2'], Other: ['=1'] })
  const { editor } = screens
  const { workbook } = editor
  const from = { name: 'Costs', reference: 'Sheet1!$A$1:$A$2', isTable: false, sheetId: undefined }
  const heard = screens.hear('zyl_onEditDefName')
  editor.zyl_editDefinedName(undefined, from)
  // The formula is on the other sheet, so renaming has to reach beyond the sheet that the name
  // refers to.
  workbook.sheets[1]!.getRangeByAddress('A1')!.setValueText('=SUM(Costs)')
  const to = { ...from, name: 'Expenses' }
  editor.zyl_editDefinedName(from, to)
  // Nothing differs here, so this must neither send an event nor add an undo step. That is why two
  // events are expected, for adding and for renaming.
  editor.zyl_editDefinedName(to, to)
  expect(screens.rows('A1', workbook.sheets[1])).toEqual(['=SUM(Expenses)'])
  expect(heard).toHaveLength(2)
  editor.zyl_editDefinedName(undefined, to)
  // The call before this one fails because the name exists already, and this one because A1 would
  // be read as a cell.
  editor.zyl_editDefinedName(undefined, { ...from, name: 'A1' })
  expect(screens.errors).toEqual(['InvalidNameError', 'InvalidNameError'])
  expect(screens.undoAll()).toBe(3)
})

test('renaming a table also changes the formulas that refer to it', async () => {
  const screens = await TestScreens.open({ Sheet1: ['Item | Price', 'Tea | 3', 'Milk | 4'] })
  const { editor, sheet } = screens
  screens.select('A1:B3')
  editor.zyl_addTable('TableStyleMedium2', true)
  const { name } = sheet.tables[0]!
  sheet.getRangeByAddress('D1')!.setValueText(`=SUM(${name}[Price])`)
  // Tables are renamed with the same command as defined names. `isTable` tells it to change the
  // table.
  const record = { name, reference: '', isTable: true, sheetId: undefined }
  editor.zyl_editDefinedName(record, { ...record, name: 'Prices' })
  expect([sheet.tables[0]!.name, screens.rows('D1')]).toEqual(['Prices', ['=SUM(Prices[Price])']])
  expect(sheet.getRangeByAddress('D1')!.getValueText()).toBe('7')
  screens.undoAll()
})

test('a protected range can be moved to another sheet in one step', async () => {
  const screens = await TestScreens.open({ Sheet1: ['1'], Other: ['2'] })
  const { editor } = screens
  const [first, second] = editor.workbook.sheets
  const record = new UserAccessRange({ id: 'r', name: 'mine', range: new CellRectangle(0, 0) }).share()
  const [here, there] = [first!, second!].map(({ id }) => ({ sheetId: id, record }))
  editor.zyl_changeProtectedRange(undefined, here)
  // Moving removes the range from one sheet and adds it to the other, but counts as one step. With
  // adding and deleting, that makes three.
  editor.zyl_changeProtectedRange(here, there)
  expect([first, second].map(sheet => sheet!.userAccessRanges.length)).toEqual([0, 1])
  editor.zyl_deleteProtectedRanges([there!])
  expect(second!.userAccessRanges).toEqual([])
  expect(screens.undoAll()).toBe(3)
})

test('goal seek accepts a decimal comma and any names of sheets, and changes nothing if it finds no solution', async () => {
  const screens = await TestScreens.open({ Sheet1: ['2 | =A1*2'], 'Plan, new!': ['1'] })
  const { editor } = screens
  const answers: unknown[] = []
  const plan = editor.workbook.sheets[1]!
  plan.getRangeByAddress('B1')!.setValueText('=A1*3')
  // The comma and exclamation mark inside the quotes belong to the sheet's name. Only the first of
  // the two areas is used, and "1,5" is read as 1.5, so A1 has to become 0.5.
  editor.zyl_startGoalSeek("'Plan, new!'!$B$1,A5", '1,5', "'Plan, new!'!A1", result => answers.push(result))
  expect(Number(plan.getRangeByAddress('A1')!.getValueText())).toBeCloseTo(0.5, 2)
  // The result is now 1 whatever A1 contains, so 7 can't be reached. A1 must get its old value
  // back without a new undo step.
  plan.getRangeByAddress('B1')!.setValueText('=A1*0+1')
  const steps = editor.workbook.history.points.length
  editor.zyl_startGoalSeek("'Plan, new!'!B1", '7', "'Plan, new!'!A1", result => answers.push(result))
  expect(answers).toEqual([expect.objectContaining({ found: true }), { found: false, value: undefined }])
  expect(editor.workbook.history.points).toHaveLength(steps)
  editor.zyl_startGoalSeek('nothing', '7', 'A1')
  expect(screens.errors).toHaveLength(1)
  Object.assign(editor.view!.coEditing, { isGloballyLocked: true })
  // This goal could be reached with 4 in A1, so the lock is the only reason for the failure.
  editor.zyl_startGoalSeek('Sheet1!B1', '8', 'Sheet1!A1', result => answers.push(result))
  expect(answers.slice(2)).toEqual([{ found: false, value: undefined }])
})

test('copied sheets are inserted at the given position and refer to each other', async () => {
  const screens = await TestScreens.open({ One: ['7'], Two: ['8'] })
  const { editor } = screens
  const { workbook, view } = editor
  const source = testWorkbook({ One: ['5'], Two: ['=One!A1*2'] })
  editor.zyl_insertCopiedSheets(source.sheets, 1, ['Three', 'Four'])
  // The command doesn't return a promise, so the test waits until the last inserted sheet is
  // active.
  await vi.waitFor(() => expect(workbook.activeSheet?.name).toBe('Four'))
  expect(workbook.sheets.map(({ name }) => name)).toEqual(['One', 'Three', 'Four', 'Two'])
  expect([workbook.activeSheet?.name, screens.rows('A1')]).toEqual(['Four', ['=Three!A1*2']])
  // 10 is twice the 5 of the copied sheet. A formula that still referred to the workbook's own
  // "One" would give 14.
  expect(workbook.activeSheet!.getRangeByAddress('A1')!.getValueText()).toBe('10')
  expect(screens.undoAll()).toBe(1)
  const [other] = testWorkbook({ One: ['6'] }).sheets
  // The sheets come from two workbooks this time, and still form one undo step.
  await insertCopiedSheets(view!, [...source.sheets, other!], 0, ['Three', 'Four', 'Five'], () => [])
  expect([workbook.activeSheet?.name, screens.rows('A1', workbook.sheets[1])]).toEqual(['Five', ['=Three!A1*2']])
  expect(screens.undoAll()).toBe(1)
  const text = new TextDecoder().decode(new XlsyFileWriter(testWorkbook({ Text: ['1'] })).write())
  // Copied sheets can also arrive as the text of a file after a prefix. No names are given, so the
  // sheet's own name is used.
  await insertCopiedSheets(view!, [`xslData;${text}`], 0, [], () => [])
  expect(workbook.sheets[0]!.name).toContain('Text')
  // Unreadable text is reported as an error instead of making the call fail.
  await insertCopiedSheets(view!, ['xslData;nothing'], 0, [], () => [])
  expect(screens.errors).toEqual(['SheetCopyLossError'])
})

test('the data of a sheet ends with its last text, and its size is limited', async () => {
  const screens = await TestScreens.open({ Sheet1: ['', '', '| three'] })
  const { sheet, editor } = screens
  expect(getData(sheet)).toEqual([
    ['', ''],
    ['', ''],
    ['', 'three'],
  ])
  expect(getData(createWorksheet(editor.workbook))).toEqual([])
  // This is the last possible cell of a sheet. Without a limit, the result would have more than a
  // million rows.
  sheet.getRangeByAddress('XFD1048576')!.setValueText('end')
  expect(getData(sheet)).toHaveLength(610)
  expect(externalReferencesOfCell(sheet, new CellRectangle(1, 2))).toBeUndefined()
  editor.view!.resize({ width: 400, height: 400 })
  screens.select('B2:C3')
  const [first, last] = selectionScreenRect(editor.view!.activeSheetView, { x: 100, y: 10 })
  // The two rectangles are those of the first and last selected cell. C starts where B ends, and
  // the given offset cancels out in the difference.
  expect(last.x - first.x).toBeCloseTo(first.width)
})
