/*
 * Tests adding, moving, copying and removing sheets, mostly by comparing text descriptions of the
 * workbook before and after an operation, its undo and its redo. A description contains formulas
 * and their values, so one comparison finds both a wrong reference and an outdated result. In the
 * contents passed to `testWorkbook`, an array item is a row, and ` | ` separates its cells.
 */
import { expect, test } from 'vitest'
import { fillFormula } from '../../formula/range-formulas.test-model'
import { CellRectangle } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import { changePageBreak } from '../page/page-breaks'
import { SheetHyperlink } from '../sheet-hyperlink'
import { setViewSetting } from '../sheet-settings'
import { setRowHeight } from '../lines/sheet-sizes'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { copyWorksheet, createWorksheet, moveWorksheet, removeWorksheet } from './workbook-sheets'

const namesOf = ({ sheets }: ReturnType<typeof testWorkbook>) => sheets.map(({ name }) => name).join(' ')

test('removing a sheet causes reference errors, and undo restores every formula, name and value', () => {
  // Data!C1 is 3, so Sums has 3 * 2 = 6 and, through the name Total, 3 + 1 = 4. Removing Data
  // therefore affects a direct reference as well as one through a name.
  const workbook = testWorkbook({ Data: ['1 | 2 | =A1+B1'], Sums: ['=Data!C1*2 | =Total+1'], Last: ['=Sums!A1'] })
  const { history } = workbook
  workbook.dependencyGraph.editName(undefined, {
    name: 'Total',
    sheetId: undefined,
    reference: 'Data!$C$1',
    isTable: false,
  })
  const before = describeWorkbook(workbook)
  expect(before).toContain('A1 =Data!C1*2 Number 6')
  removeWorksheet(workbook, 0)
  const after = describeWorkbook(workbook)
  expect(after).toContain('#REF!')
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  history.redo()
  expect(describeWorkbook(workbook)).toBe(after)
})

test('a shared formula that lost a cell has the right references after undo and redo of adding its sheet', () => {
  const workbook = testWorkbook()
  const { history } = workbook
  const sheet = createWorksheet(workbook)
  history.runAction(0, () => fillFormula(sheet, new CellRectangle(1, 0, 1, 3), 'A1+$B$9'))
  const before = describeWorkbook(workbook)
  // The arguments are row and column, so this is B3. The typed value takes one cell out of the
  // shared formula.
  history.runAction(0, () => sheet.changeCell(2, 1, cell => setTypedText(cell, '7')))
  // This also undoes adding the sheet, so redo has to restore the sheet and its formula before the
  // last undo gives B3 its formula back.
  history.undo({ all: true })
  while (history.redo());
  history.undo()
  expect(describeWorkbook(workbook).replace(' active', '')).toBe(before.replace(' active', ''))
})

test('sheets are added and moved, also in undo and redo', () => {
  const workbook = testWorkbook({ A: [], B: [], C: [], D: [] })
  // The target 2 counts positions after the sheet has been taken out of the list.
  moveWorksheet(workbook, 0, 2)
  expect(namesOf(workbook)).toBe('B C A D')
  expect(workbook.activeSheet?.name).toBe('A')
  // `b` differs from the existing B only in case, so the sheet gets a default name instead.
  createWorksheet(workbook, 1, 'b')
  expect(namesOf(workbook)).toBe('B Sheet1 C A D')
  workbook.history.undo()
  workbook.history.undo()
  expect(namesOf(workbook)).toBe('A B C D')
  workbook.history.redo()
  workbook.history.redo()
  expect(namesOf(workbook)).toBe('B Sheet1 C A D')
  // Position -1 doesn't exist, so the sheet is added at the end.
  createWorksheet(workbook, -1, 'Last')
  expect(namesOf(workbook)).toBe('B Sheet1 C A D Last')
})

test('a copied sheet has the row heights, page breaks, links, merged cells and settings of its source', () => {
  const workbook = testWorkbook({ Data: ['1'] })
  const sheet = workbook.sheets[0]!
  sheet.merges.add(new CellRectangle(1, 1, 2, 2), undefined)
  sheet.hyperlinks.add(new CellRectangle(0, 0), new SheetHyperlink({ location: 'B1' }))
  setViewSetting(sheet, 'showZeros', false)
  setRowHeight(sheet, 30, 4)
  changePageBreak(sheet, true, undefined, { id: 3 })
  copyWorksheet(workbook, sheet)
  // The first line of a sheet's description contains its name and id, which differ between the two
  // sheets, so it is cut off.
  const [copy, original] = describeWorkbook(workbook)
    .split('\n\n')
    .map(text => text.slice(text.indexOf('\n')))
  expect(copy).toBe(original)
  expect(copy).toContain('merged')
  // The copy is at position 1. If it shared its rows with the source, the source's height of 30
  // would change too.
  setRowHeight(workbook.sheets[1]!, 20, 4)
  expect(sheet.rows.load(4)?.height).toBe(30)
})

test('a copied sheet has its own formulas and names, and references to other sheets stay the same', () => {
  const workbook = testWorkbook({
    Data: ['2 | =A1*Rate', '=Data!A1+Other!A1 | =First+Fifth'],
    Other: ['5 | =Data!A1'],
  })
  const { history, sheets, dependencyGraph } = workbook
  // Rate belongs to the sheet Data, the other two to the workbook. First refers to the sheet that
  // is copied, Fifth to one that isn't.
  for (const [name, reference, sheetId] of [
    ['Rate', 'Data!$A$1*10', sheets[0]!.id],
    ['First', 'Data!$A$1', undefined],
    ['Fifth', 'Other!$A$1', undefined],
  ] as const) {
    dependencyGraph.editName(undefined, { name, sheetId, reference, isTable: false })
  }
  // Otherwise undoing everything below would also undo the definitions of the names, which
  // `before` contains.
  history.clear()
  const before = describeWorkbook(workbook)
  expect(copyWorksheet(workbook, sheets[0]!, { position: 0 }).newSheetName).toBe('Data (1)')
  workbook.showSheet(sheets[0]!)
  // `sheets` is the workbook's current list, so position 0 is now the copy. Its own Rate becomes 3
  // * 10 = 30 and its B1 3 * 30 = 90, while the source keeps 2 * 20 = 40.
  history.runAction(0, () => sheets[0]!.changeCell(0, 0, cell => setTypedText(cell, '3')))
  const after = describeWorkbook(workbook)
  expect(after).toMatch(
    /^Data \(1\) #\d+ active\nA1 Number 3\nB1 =A1\*Rate Number 90\nA2 ='Data \(1\)'!A1\+Other!A1 Number 8\n/,
  )
  // First is 3 in the copy and still 2 in the source, so adding Fifth gives 8 here and 7 there.
  expect(after).toContain('B2 =First+Fifth Number 8')
  expect(after).toContain('B1 =A1*Rate Number 40')
  expect(after).toContain('B2 =First+Fifth Number 7')
  history.undo({ all: true })
  expect(describeWorkbook(workbook)).toBe(before)
  while (history.redo());
  expect(describeWorkbook(workbook)).toBe(after)
})

test('a sheet copied from another workbook brings along the defined names that it uses', () => {
  const other = testWorkbook({ Data: ['5 | =Own+Rate'], Rest: [] })
  const sheet = other.sheets[0]!
  const define = (workbook: typeof other, name: string, reference: string, sheetId?: string) =>
    workbook.dependencyGraph.editName(undefined, { name, sheetId, reference, isTable: false })
  define(other, 'Own', 'Data!$A$1', sheet.id)
  define(other, 'Base', 'Data!$A$1*10')
  // The copied formula doesn't mention Base, which is needed only through Rate. Rate is 5 * 10 + 1
  // = 51, so the formula gives 5 + 51 = 56.
  define(other, 'Rate', 'Base+1')
  define(other, 'Unused', 'Rest!$A$1')
  const workbook = testWorkbook({ Data: ['7'] })
  // A name that the target workbook already has. If the copied formula used it, the result would
  // be 1005.
  define(workbook, 'Rate', '1000')
  const { history } = workbook
  const before = describeWorkbook(workbook)
  copyWorksheet(workbook, sheet)
  workbook.showSheet(workbook.sheets[1]!)
  const after = describeWorkbook(workbook)
  expect(after).toContain('B1 =Own+Rate Number 56')
  expect(after).not.toContain('Unused')
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  history.redo()
  expect(describeWorkbook(workbook)).toBe(after)
})
