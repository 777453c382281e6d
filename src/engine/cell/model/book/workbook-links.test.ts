/*
 * Checks how paths of linked workbooks are split, and how links are removed, restored and filled
 * from pasted cells. A small link class holds worksheets directly, so formulas such as
 * `=[2]Prices!A1` can be calculated without a file. The number in such a formula is the link's
 * position in `externalReferences` plus one, so removing a link changes the numbers of those
 * behind it.
 */
import { afterAll, expect, test } from 'vitest'
import { string } from '../../../common/base/records/records'
import { CellRectangle } from '../cell-rectangle'
import { setTypedText } from '../cells/cell-values'
import { registerDataClass } from '../history/data-classes'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { Worksheet } from '../worksheet'
import {
  addExternalReferenceFromPaste,
  getExternalReferenceLocation,
  removeExternalReferences,
  type LinkedBook,
  type PastedCells,
} from './workbook-links'
import { registerWorkbookSeams, workbookSeams } from './workbook-seams'

test.each([
  ['/home/me/Book.xlsx', '/home/me/', 'Book.xlsx'],
  ['file:///C:\\files\\Book.xlsx', 'file:///C:\\files\\', 'Book.xlsx'],
  ['https://host/files/Book.xlsx', 'https://host/files/', 'Book.xlsx'],
  ['C:\\files\\Book.xlsx', 'C:\\files\\', 'Book.xlsx'],
  ['a\\b.xlsx', '', 'a\\b.xlsx'],
  ['Book.xlsx', '', 'Book.xlsx'],
])('splits %s into the folder and the name', (text, path, name) => {
  const workbook = testWorkbook()
  workbook.externalReferences.push({ path: text, localSheets: new Map(), withCells: () => new WholeSheets([]) })
  expect(getExternalReferenceLocation(workbook, 0)).toEqual({ path, name })
})

/** A link that keeps whole sheets instead of copies of single cells. */
class WholeSheets implements LinkedBook {
  /**
   * Links to be removed are looked up by path. Instances share this one, so a new, empty instance
   * is enough to name a link in the list.
   */
  readonly path: string = 'Prices.xlsx'
  readonly localSheets: ReadonlyMap<string, Worksheet>

  constructor(sheets: readonly Worksheet[]) {
    this.localSheets = new Map(sheets.map(sheet => [sheet.name, sheet]))
  }

  withCells(cells: readonly PastedCells[]): WholeSheets {
    return new WholeSheets([...this.localSheets.values(), ...cells.map(({ sheet }) => sheet)])
  }
}

registerDataClass(999, WholeSheets, { path: string })

/**
 * Must be a copy, because registering assigns into the `workbookSeams` object itself.
 */
const seamsBefore = { ...workbookSeams }
afterAll(() => registerWorkbookSeams(seamsBefore))

test('formulas read another workbook until its link is removed, and then keep their values', () => {
  const workbook = testWorkbook({ Sheet1: ['', ''] })
  const { history, sheets } = workbook
  const prices = new Worksheet(workbook, -1)
  prices.name = 'Prices'
  history.withoutRecording(() => prices.changeCell(0, 0, cell => setTypedText(cell, '21')))
  // Without a `path`, this counts as a link of another kind. It takes positions 0 and 2, so the
  // linked books have the numbers 2 and 4.
  const others = { type: 1, data: new Uint8Array() }
  workbook.externalReferences.push(others, new WholeSheets([prices]), others, new WholeSheets([prices]))
  history.runAction(0, () => sheets[0]!.changeCell(0, 0, cell => setTypedText(cell, '=[2]Prices!A1*2')))
  history.runAction(0, () => sheets[0]!.changeCell(0, 1, cell => setTypedText(cell, '=[4]Prices!A1')))
  const name = { name: 'Price', sheetId: undefined, reference: '[2]Prices!$A$1', isTable: false }
  workbook.dependencyGraph.editName(undefined, name)
  const before = describeWorkbook(workbook)
  expect(before).toContain('A1 =[2]Prices!A1*2 Number 42')

  // The first link with this path is at position 1. A1 is fixed at 21 * 2 = 42 before the link
  // goes, and `[4]` becomes `[3]`.
  removeExternalReferences(workbook, [new WholeSheets([])])
  expect(describeWorkbook(workbook)).toContain('A1 Number 42\nB1 =[3]Prices!A1 Number 21')
  // Only cells are replaced by their values. A defined name isn't a cell formula, so its reference
  // to the removed link becomes an error.
  expect(workbook.dependencyGraph.findName('Price', undefined)?.reference).toBe('#REF!')
  expect(workbook.externalReferences).toHaveLength(3)
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  expect(workbook.externalReferences).toHaveLength(4)
})

test('pasted cells are added to the link to their workbook, which is created if necessary', () => {
  const workbook = testWorkbook()
  const scratch = testWorkbook({ Prices: [], Costs: [] })
  const [prices, costs] = scratch.sheets.map(sheet => ({ sheet, range: new CellRectangle(0, 0) }))
  registerWorkbookSeams({
    findLink: ({ externalReferences }) => (externalReferences.length > 0 ? 0 : 'new'),
    createLink: () => new WholeSheets([]),
  })
  const paste = (cells: PastedCells) => addExternalReferenceFromPaste(workbook, [cells], { title: 'Book' }, scratch)
  const namesOf = () => workbook.externalReferences.map(link => 'path' in link && [...link.localSheets.keys()].join())
  paste(prices!)
  // `expect` receives the list itself before `paste` runs, but compares it afterwards, when it
  // contains the link that the second paste returned.
  expect(workbook.externalReferences).toEqual([paste(costs!)])
  expect(namesOf()).toEqual(['Prices,Costs'])
  workbook.history.undo()
  expect(namesOf()).toEqual(['Prices'])
  workbook.history.undo()
  expect(namesOf()).toEqual([])
})
