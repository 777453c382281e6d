/*
 * Tests the parts of a sheet around its cells, such as row records, line styles, hyperlinks,
 * sparklines, page settings, sort captions and watched cells, as well as number input, calculation
 * settings and custom functions. Most tests build a small workbook from rows of text separated by
 * bars, call one model function and compare the result. Where a change goes into the history, the
 * state is also compared after undo, in some tests as a text description of the whole workbook.
 * The tests share no workbook, but some change state outside it, so the engine is reset after each
 * one.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { MemoryStream } from '../../common/base/memory-stream'
import { resetEngine } from '../../common/base/reset-engine'
import { CellFont } from '../format/cell-font'
import { CellFormat } from '../format/cell-format'
import { CellStyle, CellStyles } from '../format/cell-styles'
import { ArrayValue } from '../formula/array-value'
import { referenceStyle } from '../formula/text/formula-language'
import { FunctionRegistry, registerFunctions } from '../formula/function-registry'
import { NumberOperand } from '../formula/value-operands'
import { setCalculationSettings } from './calculation-settings'
import { CellRectangle } from './cell-rectangle'
import { CellWatch } from './cell-watch'
import { setTypedText } from './cells/cell-values'
import { setLineStyle } from './lines/line-style'
import { checkNumberInput } from './number-input'
import { HeaderFooterRecord } from './page/header-footer-record'
import { setHeaderFooter, setPageOptions } from './page/page-changes'
import { PageMargins } from './page/page-options'
import { PageOrientation, PageSetup } from './page/page-setup'
import { PaperSizeTable } from './page/paper-sizes'
import { getPrintTitles } from './page/print-titles'
import { writeRowRecord, type FormatTable } from './lines/row-record'
import { SheetRow } from './lines/rows-columns'
import { SheetHyperlink } from './sheet-hyperlink'
import { renameWorksheet } from './sheet-settings'
import { SortDialogSettings } from './sort-captions'
import { addSparklineGroup } from './sparklines/sparkline-changes'
import { SparklineGroup } from './sparklines/sparkline-group'
import { checkSparklineRanges, sparklinesFromRanges } from './sparklines/sparkline-ranges'
import { findSparklineStyle, sparklineStyles, withSparklineStyle } from './sparklines/sparkline-styles'
import { insertRows } from './structure/insert-delete'
import { moveBlock } from './structure/move-block'
import { describeWorkbook, testWorkbook } from './workbook.test-model'
import type { Worksheet } from './worksheet'

// Some tests switch `referenceStyle` to R1C1 or register functions. Neither belongs to a workbook,
// so without the reset they could affect the tests that follow.
afterEach(resetEngine)

const range = (address: string): CellRectangle => CellRectangle.fromA1(address)!

// Each case gives the row's properties, the height expected in the record and whether the row
// counts as empty. Heights are written in twips, 20 to a point: 409.55 gives 8191 and 15 gives
// 300. A height of 409.6 would give 8192, which is over the limit, and 0 is written instead.
test.each<[string, Partial<SheetRow>, number, boolean]>([
  ['the last row', { index: 1_048_575 }, 0, true],
  ['the highest row', { height: 409.55 }, 8191, false],
  ['a hidden row that is too high', { height: 409.6, hidden: true }, 0, false],
  ['a row with a format', { height: 15, format: new CellFormat() }, 300, false],
])('writes the record of %s', (_, properties, twips, isEmpty) => {
  const stream = new MemoryStream()
  // Stands for a table in which any format has the index 5, the number expected in the record of
  // the formatted row.
  const formats: FormatTable = { indexOf: () => 5 }
  // The index 3 holds unless the case sets its own, as the one for the last row does.
  const row = Object.assign(new SheetRow(3), properties)
  expect(writeRowRecord(stream, row, 0, formats)).toBe(isEmpty)
  // `slice` copies the bytes into a buffer of their own, so offset 0 is the start of the record
  // and the length counts nothing else.
  const data = new DataView(stream.getData().slice().buffer)
  // The second byte is the number of bytes after it: 19 in all, less the first two, gives 17.
  expect([data.byteLength, data.getUint8(1)]).toEqual([19, 17])
  expect([data.getUint32(2, true), data.getUint16(10, true)]).toEqual([row.index, twips])
  expect(data.getUint32(6, true)).toBe(properties.format ? 5 : 0)
  // The flags add up: 16 for a hidden row and 64 for a row with its own format.
  expect(data.getUint8(13)).toBe((properties.hidden ? 16 : 0) + (properties.format ? 64 : 0))
})

test('setting a named style on a row applies the formats that the style includes, and undo restores the old ones', () => {
  const { sheets, history } = testWorkbook()
  const sheet = sheets[0]!
  const format = new CellFormat({ font: new CellFont({ bold: true, size: 20 }) })
  const style = new CellStyle({ name: 'Big', xfId: 7, format, applyFill: false, applyBorder: false })
  sheet.workbook.cellStyles = new CellStyles([])
  sheet.workbook.cellStyles.add(style)
  const before = describeWorkbook(sheet.workbook)
  const line = { index: 2, isRow: true }
  expect(setLineStyle(sheet, line, 'Big')).toBe(style)
  expect([sheet.getRowFormat(2)?.xfId, sheet.getRowFormat(2)?.font?.size]).toEqual([7, 20])
  // The result is undefined if the line already has the style, and also if no style has the given
  // name.
  expect(setLineStyle(sheet, line, 'Big')).toBeUndefined()
  expect(setLineStyle(sheet, line, 'None')).toBeUndefined()
  const after = describeWorkbook(sheet.workbook)
  history.undo()
  expect(describeWorkbook(sheet.workbook)).toBe(before)
  history.redo()
  expect(describeWorkbook(sheet.workbook)).toBe(after)
  // The same call on a column, made without recording, is expected not to give that column the
  // format of the style.
  history.withoutRecording(() => setLineStyle(sheet, { index: 4, isRow: false }, 'Big'))
  expect([sheet.getColumnFormat(4)?.xfId, sheet.getColumnFormat(4)?.font?.size]).not.toEqual([7, 20])
})

describe('hyperlinks', () => {
  // The last four addresses don't lead to a range on a single sheet of this workbook: a bare name,
  // an unknown sheet, another workbook and a span of sheets. They keep their text as the location
  // and get no separate sheet or range. An address in R1C1 style becomes an absolute one in A1
  // style, and a range without a sheet gets Sheet1 in its location only.
  test.each<[string, Partial<SheetHyperlink>]>([
    ['#Sheet2!A1', { locationSheet: 'Sheet2', locationRange: 'A1', location: 'Sheet2!A1' }],
    [
      "#'My Sheet'!R2C1:R3C2",
      { locationSheet: 'My Sheet', locationRange: '$A$2:$B$3', location: "'My Sheet'!$A$2:$B$3" },
    ],
    ['#B2', { locationRange: 'B2', location: 'Sheet1!B2' }],
    ['#Prices', { location: 'Prices' }],
    ['#Gone!A1', { location: 'Gone!A1' }],
    ['#[1]Sheet2!A1', { location: '[1]Sheet2!A1' }],
    ['#Sheet1:Sheet2!A1', { location: 'Sheet1:Sheet2!A1' }],
  ])('converts the address %s to %j', (hyperlink, expected) => {
    const workbook = testWorkbook({ Sheet1: [], Sheet2: [], 'My Sheet': [] })
    const link = new SheetHyperlink({ hyperlink }).convertHashAddress(workbook)
    const { locationSheet, locationRange, location, tooltip } = link
    expect({ locationSheet, locationRange, location }).toEqual({
      locationSheet: undefined,
      locationRange: undefined,
      ...expected,
    })
    // The original address, with its hash sign, moves to the tooltip, and the link no longer has
    // an external address.
    expect([tooltip, link.hyperlink]).toEqual([hyperlink, undefined])
  })

  test('accept ranges in both reference styles', () => {
    const locationOf = (locationRange: string): string | undefined =>
      new SheetHyperlink({ locationSheet: 'My Sheet', locationRange }).buildLocation().location
    // R1C2 is understood even while the A1 style is active.
    expect(locationOf('R1C2')).toBe("'My Sheet'!$B$1")
    // In R1C1 style, C3 means the whole third column and no longer a cell. B2 has no meaning
    // there, so it is still read as an A1 address.
    referenceStyle.isR1C1 = true
    expect([locationOf('C3'), locationOf('B2')]).toEqual(["'My Sheet'!$C:$C", "'My Sheet'!B2"])
    expect(new SheetHyperlink({ locationRange: 'A1' }).buildLocation().location).toBe('A1')
  })
})

describe('sparklines', () => {
  // The number of cells decides the direction. Three cells for A1:D3, which has three rows and
  // four columns, take one row each; three cells for A1:C4, with three columns and four rows, take
  // one column each.
  test.each([
    ['A1:D3', 'E1:E3', ['Sheet1!A1:D1', 'Sheet1!A2:D2', 'Sheet1!A3:D3'], '$E$3'],
    ['A1:C4', 'A5:C5', ['Sheet1!A1:A4', 'Sheet1!B1:B4', 'Sheet1!C1:C4'], '$C$5'],
  ])('data %s in the cells %s: each cell gets one row or column of the data', (data, location, formulas, last) => {
    const sparklines = sparklinesFromRanges({ sheetName: 'Sheet1', range: range(data) }, range(location))
    expect(sparklines.map(({ formula }) => formula)).toEqual(formulas)
    expect(sparklines.at(-1)?.location?.toA1()).toBe(last)
  })

  // F1:I3 has three rows and four columns, so a single line of three or four cells fits, whether
  // it runs down or across. A1:B3 is two columns wide and gives the error code 351.
  test('need as many cells as the data has rows or columns', () => {
    const errors = ['A1:A3', 'A1:D1', 'A1:B3', 'A1:A4'].map(location =>
      checkSparklineRanges(range('F1:I3'), range(location)),
    )
    expect(errors).toEqual([0, 0, 351, 0])
  })

  test('a new group has a gallery style, and every gallery style is recognised again', () => {
    const group = new SparklineGroup().setDefaults()
    expect(findSparklineStyle(group)).toBe(30)
    // Applies each of the 36 styles to the same group and looks it up again. Two styles that the
    // search can't tell apart would make this fail, since one of them would come back with the
    // index of the other.
    expect(sparklineStyles.map((_, i) => findSparklineStyle(withSparklineStyle(group, i)))).toEqual(
      Array.from({ length: 36 }, (_, i) => i),
    )
  })

  test('update their data references when the sheet is renamed', () => {
    const { sheets, history } = testWorkbook({ Data: [], Other: [] })
    const sparklines = sparklinesFromRanges({ sheetName: 'Data', range: range('A1:A3') }, range('B1'))
    addSparklineGroup(sheets[1]!, new SparklineGroup({ sparklines }))
    // Reads the formula from the sheet on each call, so the test also works if a change replaces
    // the group with a new object.
    const formula = (): string | undefined => sheets[1]!.sparklineGroups[0]?.sparklines?.[0]?.formula
    renameWorksheet(sheets[0]!, 'My data')
    // The new name contains a space, so the reference needs quotes around it.
    expect(formula()).toBe("'My data'!A1:A3")
    history.undo()
    expect(formula()).toBe('Data!A1:A3')
  })

  test('follow their data even if the reference writes the sheet name in a different case', () => {
    const { sheets } = testWorkbook({ Data: [], Other: [] })
    const [data, other] = sheets
    const sparklines = sparklinesFromRanges({ sheetName: 'data', range: range('A2:A4') }, range('B1'))
    addSparklineGroup(other!, new SparklineGroup({ sparklines }))
    const formula = (): string | undefined => other!.sparklineGroups[0]?.sparklines?.[0]?.formula
    // Inserts rows 0 to 1, which are two rows, so A2:A4 becomes A4:A6. The sheet name stays as the
    // reference wrote it.
    insertRows(data!, 0, 1)
    expect(formula()).toBe('data!A4:A6')
    // After a move the reference is written with the sheet's own spelling, "Data".
    moveBlock(data!, range('A4:A6'), { row: 0, column: 2 })
    expect(formula()).toBe('Data!C1:C3')
  })

  test('are copied with their cells, and read the cells at the same distance', () => {
    const { sheets } = testWorkbook({ Data: [], Other: [] })
    const [data, other] = sheets
    const sparklines = sparklinesFromRanges({ sheetName: 'Data', range: range('A1:B2') }, range('C1:C2'))
    addSparklineGroup(data!, new SparklineGroup({ sparklines }))
    // Lists the sparklines of a sheet as row number and data reference, in the order of their
    // groups.
    const all = ({ sparklineGroups }: Worksheet): string[] =>
      sparklineGroups.flatMap(group => group.sparklines!.map(each => `${each.location!.r1 + 1}: ${each.formula}`))
    // The copy goes one row down and overlaps its source. Cell C2 loses its own sparkline to the
    // copy of C1, whose data moves from row 1 to row 2, and C3 gets the copy of C2 with the data
    // of row 3.
    moveBlock(data!, range('C1:C2'), { row: 1, column: 2 }, { isCopy: true })
    expect(all(data!)).toEqual(['1: Data!A1:B1', '2: Data!A2:B2', '3: Data!A3:B3'])
    // The data of C1 isn't part of the copied block, and two columns to the left of column A there
    // are no cells. The copy keeps its reference to the sheet Data.
    moveBlock(data!, range('C1'), { row: 8, column: 0 }, { isCopy: true, targetSheet: other! })
    // Here the block includes the data, so the copy reads the copied cells A5:B5 on the target
    // sheet.
    moveBlock(data!, range('A2:C2'), { row: 4, column: 0 }, { isCopy: true, targetSheet: other! })
    expect(all(other!)).toEqual(['9: Data!A1:B1', '5: Other!A5:B5'])
  })
})

describe('printing', () => {
  test('each changed page setting is recorded separately and restored by undo', () => {
    const { sheets, history } = testWorkbook()
    const sheet = sheets[0]!
    const before = describeWorkbook(sheet.workbook)
    const options = sheet.pageOptions.copy()
    // The nested margins and page setup are copied before they are changed, so the sheet's own
    // settings stay as they are until `setPageOptions` compares and replaces them.
    options.pageMargins = Object.assign(options.pageMargins.copy(), { left: 5 }) satisfies PageMargins
    options.pageSetup = Object.assign(options.pageSetup.copy(), {
      orientation: PageOrientation.landscape,
    }) satisfies PageSetup
    setPageOptions(sheet, options)
    // Two settings differ, the margins and the page setup, but the history point has three items.
    // The count is one higher than the number of changes, as in the test of the calculation
    // settings.
    expect([history.points.at(-1)?.items.length, sheet.pageOptions.isEqual(options)]).toEqual([3, true])
    setHeaderFooter(sheet, new HeaderFooterRecord({ oddHeader: '&C&P', differentFirst: true }))
    setHeaderFooter(sheet, new HeaderFooterRecord({ oddFooter: '&F' }))
    // The second record has no `oddHeader`, yet the header from the first call is still there.
    expect([sheet.headerFooter.oddHeader, sheet.headerFooter.oddFooter]).toEqual(['&C&P', '&F'])
    // One undo for each of the three calls above leads back to the initial state.
    history.undo()
    history.undo()
    history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test("print titles are read from the sheet's defined name", () => {
    const workbook = testWorkbook({ Sheet1: [], Sheet2: [] })
    const sheet = workbook.sheets[0]!
    expect(getPrintTitles(sheet)).toEqual({ rows: undefined, columns: undefined })
    // Only whole rows and whole columns of the sheet itself count as print titles. The single cell
    // $C$4 and the column on Sheet2 are left out of the result.
    const reference = 'Sheet1!$1:$2,Sheet1!$A:$B,Sheet1!$C$4,Sheet2!$D:$D'
    workbook.dependencyGraph.editName(undefined, { name: 'Print_Titles', sheetId: sheet.id, reference, isTable: false })
    expect(getPrintTitles(sheet)).toEqual({ rows: '$1:$2', columns: '$A:$B' })
  })

  test('finds the size of a paper code, and the code of a paper size', () => {
    // Sizes are in millimetres, such as 210 by 297 for A4. A code without a known size gives
    // undefined.
    expect([PaperSizeTable.getSize(1), PaperSizeTable.getSize(9), PaperSizeTable.getSize(69)]).toEqual([
      { width: 215.9, height: 279.4 },
      { width: 210, height: 297 },
      undefined,
    ])
    expect(PaperSizeTable.findCode(297, 420)).toBe(8)
  })
})

test('sort keys are labelled with their header cells', () => {
  const sheet = testWorkbook({ Sheet1: ['Name||', 'a|1|x', 'b|2|y'] }).sheets[0]!
  const captions = (address: string, options: ConstructorParameters<typeof SortDialogSettings>[2]): string[] => {
    const settings = new SortDialogSettings(sheet, range(address), options)
    settings.buildCaptions()
    return settings.captions
  }
  // The headers are read from row 1, just above the range. An empty header cell falls back to the
  // column letter in parentheses.
  expect(captions('A2:C3', { hasHeaders: true })).toEqual(['Name', '(Column B)', '(Column C)'])
  // If the keys are rows, the headers are in the column to the left of the range, here column A.
  expect(captions('B2:C3', { areKeysColumns: false, hasHeaders: true })).toEqual(['a', 'b'])
  expect(captions('A2:C3', { areKeysColumns: false })).toEqual(['Row 2', 'Row 3'])
  // This range has 600 columns, 0 to 599, and a sort level that uses column 550.
  const wide = new SortDialogSettings(sheet, new CellRectangle(0, 1, 599, 3))
  wide.levels.push({ key: 550 })
  wide.buildCaptions()
  // Counts only the entries that are filled: 501 instead of 600, among them the one for the sort
  // key. Column 550 is UE, because 551 is 21 times 26 plus 5.
  expect([Object.keys(wide.captions).length, wide.captions[550]]).toEqual([501, 'Column UE'])
})

test('recompute returns whether the texts of a watched cell have changed', () => {
  const sheet = testWorkbook({ Sheet1: ['2|=A1*2'] }).sheets[0]!
  const { workbook } = sheet
  const watch = new CellWatch(sheet, range('B1'))
  expect(watch.recompute({ title: 'Book' })).toBe(true)
  expect([watch.value, watch.formula, watch.reference, watch.bookName, watch.name]).toEqual([
    '4',
    '=A1*2',
    'B1',
    'Book',
    undefined,
  ])
  // A forced run finds the same texts, so it returns false and doesn't take over the new title.
  expect([watch.recompute({ isForced: true, title: 'New' }), watch.bookName]).toEqual([false, 'Book'])
  workbook.dependencyGraph.editName(undefined, {
    name: 'Twice',
    sheetId: undefined,
    reference: 'Sheet1!$B$1',
    isTable: false,
  })
  // The new value of A1 changes the watched result, but the watch isn't marked as dirty, so
  // `recompute` returns false.
  workbook.history.runAction(0, () => sheet.changeCell(0, 0, cell => setTypedText(cell, '5')))
  expect(watch.recompute()).toBe(false)
  // Once marked, the watch reads the cell again: 5 times 2 gives 10, and it finds the name that
  // now refers to B1.
  watch.isDirty = true
  expect([watch.recompute(), watch.value, watch.name]).toEqual([true, '10', 'Twice'])
})

// A comma is read as a decimal separator, never as a thousands separator, so "1,000" is 1. Spaces
// around the number are ignored, a percent sign divides by 100, and an empty text is no error but
// has no value.
test.each<[string, number, number | undefined]>([
  ['1,5', 0, 1.5],
  ['1,000', 0, 1],
  [' 12 ', 0, 12],
  ['', 0, undefined],
  ['-.5', 0, -0.5],
  ['50%', 0, 0.5],
  ['12s', 350, undefined],
  ['.', 350, undefined],
])('the text "%s" in a number field has the error code %i and the value %s', (input, error, value) => {
  expect(checkNumberInput(input)).toEqual([error, value])
})

test('each changed calculation setting is recorded separately', () => {
  const workbook = testWorkbook()
  const { history, dependencyGraph } = workbook
  setCalculationSettings(workbook, { iterative: false, maximumIterations: 100, maximumChange: 0.5 })
  // Only `maximumChange` differs from the initial 0.001, and the history point has two items for
  // it.
  expect(history.points.at(-1)?.items).toHaveLength(2)
  expect(dependencyGraph.iteration.maximumChange).toBe(0.5)
  history.undo()
  expect(dependencyGraph.iteration).toEqual({ iterative: false, maximumIterations: 100, maximumChange: 0.001 })
})

describe('custom functions', () => {
  test('are removed regardless of case, and formulas that call them then show #NAME?', () => {
    // The function must be registered before the workbook is built, because the formula =MINE()+1
    // is already expected to give 8 then.
    registerFunctions('Custom', [
      { name: 'MINE', minArguments: 0, maxArguments: 0, evaluate: () => new NumberOperand(7) },
    ])
    const workbook = testWorkbook({ Sheet1: ['=MINE()+1'] })
    const valueOf = (): unknown => workbook.sheets[0]!.visitCell(0, 0, cell => cell?.number ?? cell?.text)
    expect(valueOf()).toBe(8)
    // The second call finds nothing left to remove and returns false.
    expect([workbook.customFunctions.remove('mine'), workbook.customFunctions.remove('mine')]).toEqual([true, false])
    workbook.dependencyGraph.recalculate()
    expect([valueOf(), FunctionRegistry.find('MINE')]).toEqual(['#NAME?', undefined])
  })

  test('convert returned arrays to cell values', () => {
    const { customFunctions } = testWorkbook()
    // An array result is turned into rows of plain values, and any other result, such as an error,
    // into its single value.
    const valuesOf = (...args: Parameters<typeof customFunctions.arrayResult>): unknown => {
      const result = customFunctions.arrayResult(...args)
      return result instanceof ArrayValue ? result.getMatrix().map(row => row.map(({ value }) => value)) : result.value
    }
    // A flat array becomes one row. In nested arrays, a row that is too short is filled up with
    // #N/A.
    expect(valuesOf([1, 2, 3])).toEqual([[1, 2, 3]])
    expect(valuesOf([[1], ['a', true]])).toEqual([
      [1, '#N/A'],
      ['a', true],
    ])
    // With the type "number", the text "1" and the value true are both converted to 1.
    expect(valuesOf(['1', true], 'number')).toEqual([[1, 1]])
    // An object in the array, an empty array or a text that isn't a number makes the whole result
    // #VALUE!, not just the one element.
    expect([valuesOf([[1], [{}]]), valuesOf([]), valuesOf(['x'], 'number')]).toEqual(['#VALUE!', '#VALUE!', '#VALUE!'])
  })
})
