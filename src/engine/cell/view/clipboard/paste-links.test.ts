/*
 * Tests pasting links to copied cells, from the same sheet, another sheet or another workbook. The
 * tests copy from one `TestScreens` into the clipboard of `phone`, paste into the same or a second
 * one, and compare the formulas, the stored values and the list of external workbooks. Document
 * titles matter, because another workbook can be linked only if its title is known and differs
 * from that of the target.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestPhone, type TestPhone } from '../../../../../test/phone'
import { resetEngine } from '../../../common/base/reset-engine'
import { XlsyFileReader } from '../../../common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../../common/binary/xlsy/xlsy-file-writer'
import { TestScreens } from '../../editor/spreadsheet.test-model'
import { CellRectangle } from '../../model/cell-rectangle'
import { displayedText } from '../../model/cells/displayed-text'
import { ExternalReference } from '../../model/external/external-reference'
import { applyToColumn } from '../../model/filters/filter-apply'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { TopFilter } from '../../model/filters/top-filter'
import { Workbook } from '../../model/workbook'

let phone: TestPhone

beforeEach(() => {
  resetEngine()
  phone = installTestPhone()
})

async function open(title: string, sheets: Readonly<Record<string, readonly string[]>>): Promise<TestScreens> {
  const screens = await TestScreens.open(sheets)
  screens.editor.documentTitle = title
  return screens
}

/**
 * Takes the two steps of a user: an ordinary paste, which must have finished, and then the choice
 * to turn its result into links.
 */
async function pasteLink({ editor }: TestScreens): Promise<void> {
  await editor.zyl_Paste()
  editor.zyl_SpecialPaste('link')
}

const linksOf = ({ editor }: TestScreens) =>
  editor.workbook.externalReferences.map(link => link instanceof ExternalReference && link.data)

/**
 * Returns the stored values, whereas `rows` shows the formulas of linked cells. Text comes before
 * numbers, and a position without a cell gives undefined.
 */
const valuesIn = ({ sheet }: TestScreens, address: string) => {
  const found: unknown[] = []
  const range = sheet.getRangeByAddress(address)!.rectangle
  sheet.visitPositions(range, cell => void found.push(cell?.text ?? cell?.number))
  return found
}

test('cells of another workbook are linked with their values, but without other contents', async () => {
  const budget = await open('Budget.xlsx', { 'My costs': ['1|secret', '2|=A2*2'], Other: ['secret'] })
  budget.select('A1:A2')
  await budget.editor.zyl_Copy()
  expect(phone.clip).not.toContain('secret')
  // `phone` is not replaced here, so the copied cells are still on the clipboard when the second
  // workbook pastes them.
  resetEngine()
  // The fifth row puts a text into C5, directly below the two linked cells, where it must survive.
  const sums = await open('Sums.xlsx', { Sheet1: ['', '', '', '', '| | old'] })
  sums.select('C3')
  await pasteLink(sums)
  expect([sums.rows('C3:C5'), valuesIn(sums, 'C3:C4')]).toEqual([
    ["='[1]My costs'!A1", "='[1]My costs'!A2", 'old'],
    [1, 2],
  ])
  expect(linksOf(sums)).toMatchObject([{ path: 'Budget.xlsx', sheetNames: ['My costs'] }])

  // Writes and reads the workbook to see that the link, the formula and the value are saved. Row 2
  // and column 2 count from zero and mean C3.
  const saved = new Workbook()
  new XlsyFileReader().read(new XlsyFileWriter(sums.editor.workbook).write(), saved)
  expect(saved.externalReferences).toHaveLength(1)
  expect(saved.sheets[0]!.visitCell(2, 2, cell => [cell?.formula?.text, cell?.number])).toEqual(["'[1]My costs'!A1", 1])
  // The paste, its change into links and the added workbook have to be undone together, as one
  // step.
  expect(sums.undoAll()).toBe(1)
})

test('cells that are linked later use the existing link, with current values if their workbook was the last one copied in this web page', async () => {
  const budget = await open('Budget.xlsx', { Costs: ['1|5'] })
  const clips: string[] = []
  // Each cell is changed to 7 after it was copied, so the clips hold the old values 1 and 5. A
  // result of 7 can therefore only come from the workbook itself, as for B1, which was copied
  // last.
  for (const address of ['A1', 'B1']) {
    budget.select(address)
    await budget.editor.zyl_Copy()
    clips.push(phone.clip)
    budget.sheet.getRangeByAddress(address)!.setValueText('7')
  }
  const sums = await open('Sums.xlsx', { Sheet1: [] })
  for (const clip of clips) {
    phone.copy('html', clip)
    await pasteLink(sums)
    sums.select('B1')
  }
  // The page remembers only the last copied workbook, so A1 has the value from the clipboard.
  expect([sums.rows(), valuesIn(sums, 'A1:B1')]).toEqual([['=[1]Costs!A1|=[1]Costs!B1'], [1, 7]])
  expect(linksOf(sums)).toHaveLength(1)
})

test('linked dates are shown as dates', async () => {
  const screens = await open('Budget.xlsx', { Sheet1: ['1/2/2024'] })
  screens.select('A1')
  await screens.editor.zyl_Copy()
  screens.select('B1')
  await pasteLink(screens)
  // The linked cell holds a number, which looks like a date only because the number format is
  // copied with it.
  expect(screens.sheet.visitCell(0, 1, cell => cell && displayedText(cell))).toBe('1/2/2024')
})

test('links refer to the copied cells, without hidden rows and rows between several ranges', async () => {
  const screens = await open('Budget.xlsx', { Sheet1: ['Sum', '3', '9', '4', '8'], Other: ['1', '2', '3'] })
  const { editor, sheet } = screens
  const { workbook } = editor
  addFilterOrTable(sheet, CellRectangle.fromA1('A1:A5')!)
  // Keeps the two largest numbers, 9 in A3 and 8 in A5. With the heading in A1, three rows are
  // copied, and their links stand in C1 to C3 without gaps.
  applyToColumn(sheet, undefined, 'A1', { filter: new TopFilter({ val: 2 }) })
  screens.select('A1:A5')
  await editor.zyl_Copy()
  workbook.showSheet(workbook.sheets[1]!)
  screens.select('C1')
  await pasteLink(screens)
  expect(screens.rows('C1:C5')).toEqual(['=Sheet1!A1', '=Sheet1!A3', '=Sheet1!A5'])
  // Now the source is the sheet that is shown, so the references need no sheet name. A2 lies
  // between the ranges and gets no link.
  screens.select('A1', 'A3')
  await editor.zyl_Copy()
  screens.select('D1')
  await pasteLink(screens)
  expect(screens.rows('D1:D5')).toEqual(['=A1', '=A3'])
})
