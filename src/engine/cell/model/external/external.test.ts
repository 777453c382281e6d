/*
 * Checks how links to other workbooks copy cells, feed formulas, update, lose a sheet and store
 * their paths. Most tests start from a workbook whose formulas read a second in-memory workbook
 * through `[1]`, then change that second workbook and pass it to an update in place of an opened
 * file. Because formulas see only the copies in the link, a change to the source shows up only
 * after the update. Several tests compare text descriptions of the whole workbook to prove that
 * undo restores it completely. The book source and the formula language are shared by the whole
 * module, so they are reset after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { ReferenceData } from '../../../common/base/external-data-link'
import { historyBytes } from '../../../../../test/random-records'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { setFormulaTranslation } from '../../formula/text/formula-language'
import { fillFormula } from '../../formula/range-formulas.test-model'
import { registerMissingFunctions } from '../../formula/missing-functions.test-model'
import { CellRectangle } from '../cell-rectangle'
import { CellValue } from '../cells/cell-value'
import { setTypedText } from '../cells/cell-values'
import type { Workbook } from '../workbook'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { ExternalCell, ExternalDefinedName, ExternalValueType, valueOfCopy } from './external-cells'
import { externalPathFromText, externalPathToText } from './external-path'
import { ExternalReference, ExternalReferenceData, removeLinkedSheet } from './external-reference'
import { refreshLink, registerBookSource, replaceLinks } from './link-updates'

registerMissingFunctions()
// Both settings outlive a test. Without the reset, a later test would open the previous test's
// workbook or read formulas in its language.
afterEach(() => {
  registerBookSource(undefined)
  setFormulaTranslation(undefined)
})

/** Updates the first link of a workbook from `source`. Returns false if the other workbook isn't available. */
async function update(workbook: Workbook, source: Workbook | 'deleted' | undefined): Promise<boolean> {
  registerBookSource(async () => source)
  // The link must be read anew on each call, because an update puts a different object at this
  // position.
  const link = workbook.externalReferences[0] as ExternalReference
  const refreshed = await refreshLink(workbook, link)
  // A result only means that the other workbook was available. `replaceLinks` still skips a link
  // whose data are equal, so `true` doesn't prove that anything changed.
  if (refreshed) replaceLinks(workbook, new Map([[link, refreshed]]))
  return refreshed !== undefined
}

const numberFormat = (code: string): CellFormat => new CellFormat({ num: new CellNumberFormat({ code }) })

/** Returns a workbook whose first row reads the workbook `prices` through a link. */
function openLinked(): { workbook: Workbook; prices: Workbook; link: ExternalReference; values: () => unknown[] } {
  // The cells are A1 to E1: a number, a text that looks like a number, a boolean, a date and a
  // text that looks like a formula. The apostrophe keeps `001` and `=A1` as texts.
  const prices = testWorkbook({ Prices: ["21|'001|TRUE|1-2|'=A1"] })
  const sheet = prices.sheets[0]!
  const empty = new ExternalReference(new ExternalReferenceData({ path: 'Prices.xlsx' }))
  // The arguments are first column, first row, last column and last row, so this is row 1 across
  // 16,384 columns.
  const wholeRow = new CellRectangle(0, 0, 16_383, 0)
  const name = new ExternalDefinedName({ name: 'Best', reference: '=Prices!$A$1' })
  // The cells are copied first because that also adds the sheet name. The names are then set on a
  // copy of the data, since a link is immutable.
  const link = new ExternalReference(
    Object.assign(empty.withCells([{ sheet, range: wholeRow }]).data.copy(), { definedNames: [name] }),
  )
  const workbook = testWorkbook()
  // The link must be in the list before the formulas are typed: `[1]` means the first link,
  // counted from 1.
  workbook.externalReferences.push(link)
  const formulas = ['=[1]Prices!A1*2', '=[1]Prices!B1', '=[1]Prices!C1', '=[1]Prices!E1', '=[1]!Best', '=[1]Gone!A1']
  workbook.history.runAction(0, () =>
    formulas.forEach((text, column) => workbook.sheets[0]!.changeCell(0, column, cell => setTypedText(cell, text))),
  )
  // A boolean result has no text here and appears as its number, so TRUE is expected as 1.
  const values = (): unknown[] =>
    formulas.map((_, column) => workbook.sheets[0]!.visitCell(0, column, cell => cell?.text ?? cell?.number))
  return { workbook, prices, link, values }
}

test('Formulas read copied cells with their types, and names of the other workbook', () => {
  const { link, values } = openLinked()
  // A1 holds 21, so the first formula gives 21 * 2 = 42. `Best` refers to the same cell and gives
  // 21, while `Gone` is not a sheet of the link.
  expect(values()).toEqual([42, '001', 1, '=A1', 21, '#REF!'])
  // The copied range spans the whole row, but empty cells get no copies, so only the five filled
  // cells are stored.
  expect(link.data.sheetDataSets?.[0]?.rows?.[0]?.cells).toHaveLength(5)
})

test('A formula keeps its value if no cells of the linked workbook were copied, and the user is notified', () => {
  const workbook = testWorkbook({ Sheet1: ['3'] })
  const [sheet] = workbook.sheets
  // The link knows the sheet `Prices` but holds no cells of it, unlike a link whose copied range
  // happens to be empty.
  workbook.externalReferences.push(
    new ExternalReference(new ExternalReferenceData({ path: 'Prices.xlsx', sheetNames: ['Prices'] })),
  )
  const heard: string[] = []
  workbook.eventBus.handle('zyl_onFormulaKept', (cell: string) => void heard.push(cell))
  const type = (column: number, text: string) =>
    workbook.history.runAction(0, () => sheet!.changeCell(0, column, cell => setTypedText(cell, text)))
  type(1, '=[1]Prices!A1*A1')
  // Puts a result in B1 that the formula can't compute from the link, as if it had been stored
  // with the workbook.
  sheet!.changeCell(0, 1, cell => {
    cell.value = CellValue.number(42)
  })
  // B1 also reads A1, so this edit makes it recalculate. It must keep 42 and report its address
  // instead of computing 0 * 4.
  type(0, '4')
  expect([sheet!.visitCell(0, 1, cell => cell?.number), heard.at(-1)]).toEqual([42, 'B1'])
})

test('An update brings new values, changes nothing if the workbook is unavailable, and shows errors if it no longer exists', async () => {
  const { workbook, prices, values } = openLinked()
  const before = describeWorkbook(workbook)
  expect(await update(workbook, undefined)).toBe(false)
  expect(describeWorkbook(workbook)).toBe(before)

  prices.history.runAction(0, () => prices.sheets[0]!.changeCell(0, 0, cell => setTypedText(cell, '5')))
  expect(await update(workbook, prices)).toBe(true)
  expect(values().slice(0, 2)).toEqual([10, '001'])

  expect(await update(workbook, 'deleted')).toBe(true)
  expect(values().slice(0, 3)).toEqual(['#REF!', '#REF!', '#REF!'])
  // Two updates changed the link, each in one undo step. The unavailable one left no step, and the
  // edit of `prices` is in that workbook's own history.
  workbook.history.undo()
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('Cells are copied with their types', () => {
  const sheet = testWorkbook({ Sheet1: ['0.1|0.1|=1/0|TRUE|x'] }).sheets[0]!
  // Both cells hold 0.1, so only the number format can make one a date. A format with just a time
  // leaves the other a number.
  sheet.changeCell(0, 0, cell => (cell.format = numberFormat('m/d/yyyy')))
  sheet.changeCell(0, 1, cell => (cell.format = numberFormat('h:mm')))
  const link = new ExternalReference(new ExternalReferenceData()).withCells([
    { sheet, range: new CellRectangle(0, 0, 9, 9) },
  ])
  const { date, number, error, boolean, text } = ExternalValueType
  const cells = link.data.sheetDataSets?.[0]?.rows?.[0]?.cells?.map(({ value, valueType }) => [value, valueType])
  expect(cells).toEqual([
    ['0.1', date],
    ['0.1', number],
    ['#DIV/0!', error],
    ['TRUE', boolean],
    ['x', text],
  ])
})

test('Copied cells have the same values in every language, and empty cells stay empty', async () => {
  const { workbook, prices } = openLinked()
  const formulas = ['=[1]Prices!C1', '=[1]Prices!A1+1', '=COUNTA([1]Prices!A1:E1)', '=[1]Prices!F1']
  workbook.history.runAction(0, () =>
    formulas.forEach((text, column) => workbook.sheets[0]!.changeCell(1, column, cell => setTypedText(cell, text))),
  )
  const results = (): unknown[] =>
    formulas.map((_, column) => workbook.sheets[0]!.visitCell(1, column, cell => cell?.text ?? cell?.number))
  // TRUE counts as 1, 21 + 1 is 22, five cells are filled, and the empty F1 reads as 0.
  expect(results()).toEqual([1, 22, 5, 0])
  prices.history.runAction(0, () => prices.sheets[0]!.changeCell(0, 0, cell => setTypedText(cell, '')))
  // The translation is set before the update so that the boolean is copied while its word is
  // `WAHR`. C1 must still give 1, and the cleared A1 lowers the count from 5 to 4.
  setFormulaTranslation({ trueWord: 'WAHR', falseWord: 'FALSCH' })
  await update(workbook, prices)
  expect(results()).toEqual([1, 1, 4, 0])
})

test('An update also copies cells that formulas have begun to read, and is no undo step if nothing has changed', async () => {
  const { workbook, prices } = openLinked()
  // Row index 6 and column index 1 are cell B7, which lies outside the copied first row.
  prices.history.runAction(0, () => prices.sheets[0]!.changeCell(6, 1, cell => setTypedText(cell, '7')))
  const [sheet] = workbook.sheets
  workbook.history.runAction(0, () => sheet!.changeCell(1, 0, cell => setTypedText(cell, '=SUM([1]prices!B:B)')))
  const result = (): unknown => sheet!.visitCell(1, 0, cell => cell?.number)
  // B7 has no copy yet, and the only copied cell in column B is the text `001`, which SUM ignores.
  expect(result()).toBe(0)
  await update(workbook, prices)
  expect(result()).toBe(7)
  const { currentIndex } = workbook.history
  await update(workbook, prices)
  // The second update yields equal data, so `replaceLinks` changes no link and the history stays
  // where it was.
  expect(workbook.history.currentIndex).toBe(currentIndex)
})

test('An update copies the cells that every cell of a filled formula reads', async () => {
  const { workbook, prices } = openLinked()
  prices.history.runAction(0, () => prices.sheets[0]!.changeCell(6, 1, cell => setTypedText(cell, '7')))
  const [sheet] = workbook.sheets
  // The formula fills A2 to A4 and shifts down by one row in each cell, so they read B5, B6 and
  // B7. Copying only the written reference B5 would miss the 7 that A4 needs.
  workbook.history.runAction(0, () => fillFormula(sheet!, new CellRectangle(0, 1, 0, 3), '[1]Prices!B5'))
  await update(workbook, prices)
  expect(sheet!.visitCell(3, 0, cell => cell?.number)).toBe(7)
  const [row] = (workbook.externalReferences[0] as ExternalReference).data.sheetDataSets?.[0]?.rows ?? []
  // Adding copies for column B must leave the copies of the first row complete, in order and
  // without duplicates.
  expect(row?.cells?.map(({ reference }) => reference)).toEqual(['A1', 'B1', 'C1', 'D1', 'E1'])
})

test('An update also copies ranges that formulas import by the path of their workbook', async () => {
  const { workbook, prices } = openLinked()
  prices.history.runAction(0, () => prices.sheets[0]!.changeCell(6, 1, cell => setTypedText(cell, '7')))
  const [sheet] = workbook.sheets
  // The first argument must equal the path of the link exactly, otherwise the update doesn't count
  // this range as read through it.
  const formula = '=SUM(IMPORTRANGE("Prices.xlsx","Prices!A1:B9"))'
  workbook.history.runAction(0, () => sheet!.changeCell(1, 0, cell => setTypedText(cell, formula)))
  const result = (): unknown => sheet!.visitCell(1, 0, cell => cell?.number)
  expect(result()).toBe(21)
  await update(workbook, prices)
  // The update adds B7 to the copies, so the sum grows from 21 to 21 + 7 = 28.
  expect(result()).toBe(28)
})

test('A copied cell without a type is a number', () => {
  expect(valueOfCopy(new ExternalCell({ value: '5' }))).toEqual(CellValue.number(5))
  expect(valueOfCopy(new ExternalCell({ value: '5', valueType: ExternalValueType.text }))).toEqual(CellValue.text('5'))
})

test('Removing a linked sheet also removes its data', () => {
  const names = [0, 1, undefined].map(sheetIndex => new ExternalDefinedName({ name: `n${sheetIndex}`, sheetIndex }))
  const link = new ExternalReference(new ExternalReferenceData({ sheetNames: ['a', 'b'], definedNames: names }))
  const { data } = link.withoutSheet('a')
  // Removing index 0 turns `n0` into a name of the whole workbook and moves `n1` from index 1 to
  // 0. The name without a sheet stays as it was.
  expect([data.sheetNames, data.definedNames?.map(({ sheetIndex }) => sheetIndex)]).toEqual([
    ['b'],
    [undefined, 0, undefined],
  ])
  // An unknown sheet returns the same object, which `removeLinkedSheet` uses to tell that there is
  // nothing to do.
  expect(link.withoutSheet('c')).toBe(link)
  expect(link.namesOfSheet(1).map(({ name }) => name)).toEqual(['n1'])
})

test('Formulas that read a removed sheet show an error, and names that refer to other sheets still work', () => {
  const { sheets } = testWorkbook({ Prices: ['21'], Rates: ['3'] })
  const cells = sheets.map(sheet => ({ sheet, range: new CellRectangle(0, 0) }))
  // The name belongs to `Prices` but refers to `Rates`, so it has to outlive the sheet for which
  // it was defined.
  const name = new ExternalDefinedName({ name: 'Best', reference: '=Rates!$A$1', sheetIndex: 0 })
  const data = new ExternalReference(new ExternalReferenceData({ path: 'a' })).withCells(cells).data.copy()
  const link = new ExternalReference(Object.assign(data, { definedNames: [name] }))
  const workbook = testWorkbook()
  workbook.externalReferences.push(link)
  const [sheet] = workbook.sheets
  const formulas = ['=[1]Prices!A1', '=[1]Prices!Best', '=[1]Rates!A1']
  workbook.history.runAction(0, () =>
    formulas.forEach((text, column) => sheet!.changeCell(0, column, cell => setTypedText(cell, text))),
  )
  const before = describeWorkbook(workbook)
  const results = (): unknown[] =>
    formulas.map((_, column) => sheet!.visitCell(0, column, cell => cell?.text ?? cell?.number))
  expect(results()).toEqual([21, 3, 3])
  removeLinkedSheet(workbook, link, 'Prices')
  expect(results()).toEqual(['#REF!', 3, 3])
  // `Prices` can no longer stand before the name, so the formula now names `Rates`, the sheet to
  // which `Best` refers.
  expect(describeWorkbook(workbook)).toContain('[1]Rates!Best')
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  workbook.history.redo()
  expect(results()).toEqual(['#REF!', 3, 3])
})

test('In the undo history, lists are written without a flag that tells whether they exist', () => {
  const data = new ExternalReferenceData({ path: 'a', referenceData: new ReferenceData({ fileKey: 'k' }) })
  const bytes = historyBytes(data)
  expect([...bytes.slice(0, 5)]).toEqual([0, 0, 0, 0, 1])
  // `referenceData` is declared last, so its key comes back correctly only if the fields before it
  // are read with the lengths with which they were written.
  expect(new ExternalReferenceData().read(new BinaryStreamReader(bytes)).referenceData?.fileKey).toBe('k')
})

test.each([
  ['C:\\Käse 100%.xlsx', 'C:%5CK%C3%A4se%20100%25.xlsx'],
  ['https://host/a?b=c#d', 'https://host/a?b=c#d'],
])('escapes and restores the path %s', (path, text) => {
  // A literal `%` becomes `%25`, which keeps it apart from an escape on the way back. Characters
  // with a meaning in addresses, such as `?` and `#`, stay.
  expect(externalPathToText(path)).toBe(text)
  expect(externalPathFromText(text)).toBe(path)
})

test('Invalid escapes stay as they are', () => {
  // Each run of escapes is decoded on its own. `%E4` alone is incomplete UTF-8 and stays, `%zz`
  // isn't hexadecimal, and `%20` still becomes a space.
  expect(externalPathFromText('100%/%E4/%zz/%20')).toBe('100%/%E4/%zz/ ')
  // `encodeURI` throws on a lone surrogate, so it is first replaced by U+FFFD, whose UTF-8 bytes
  // are EF BF BD.
  expect(externalPathToText('\ud800')).toBe('%EF%BF%BD')
})
