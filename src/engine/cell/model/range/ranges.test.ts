/*
 * Checks what commands on ranges do to small sheets: values, formats, borders, links, merged areas
 * and sorting. A test builds its sheet from strings, runs commands, and compares texts, formats or
 * addresses with the expected ones. Many tests also describe the whole workbook before a command
 * and again after undoing it, so that leftovers show up. The current index of the history tells
 * whether a command added an undo step: it is -1 for a new workbook and 0 after the first step.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../../common/base/reset-engine'
import { HorizontalAlign } from '../../format/cell-alignment'
import { BorderSide, BorderStyle, CellBorder, type SideName } from '../../format/cell-border'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFont } from '../../format/cell-font'
import type { CellFormat } from '../../format/cell-format'
import { fontProperties, formatProperties } from '../../format/style-manager'
import { CellRectangle } from '../cell-rectangle'
import { TextRun } from '../cells/cell-access'
import { setRuns, setTypedText } from '../cells/cell-values'
import { applyFormatPainter } from '../fill/format-painter'
import { promote } from '../fill/promote'
import { registerRowFilter } from '../lines/filtered-rows'
import { SheetHyperlink } from '../sheet-hyperlink'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { LineOrder } from './line-order'
import { getFirstCellBorder, setBorder, setSameBorder } from './range-borders'
import { clearRange } from './range-clear'
import { clearFormats, setFormat } from './range-format'
import { addHyperlink, getHyperlinks } from './range-hyperlinks'
import { mergeCells, unmergeCells } from './range-merge'
import { refuseSort, sortKeepingBorders, sortRange } from './range-sort'
import { generalAlignment, setValueText } from './range-values'

beforeEach(resetEngine)

const { ID } = c_oZylError

/**
 * Each string is a row with its cells divided by "|", so '1|2' and '3' fill A1, B1 and A2. An
 * empty part leaves its cell blank.
 */
function openSheet(...rows: readonly string[]): Worksheet {
  return testWorkbook({ Sheet1: rows }).sheets[0]!
}

const at = (sheet: Worksheet, address: string) => sheet.getRangeByAddress(address)!

/**
 * Reads the format stored in the cell itself. A cell without a record gives undefined even if its
 * row or column has a format.
 */
function formatAt(sheet: Worksheet, address: string): CellFormat | undefined {
  const { r1, c1 } = at(sheet, address).rectangle
  return sheet.visitCell(r1, c1, cell => cell?.format)
}

/** Returns the formulas or texts of the cells, row by row, with "-" for empty cells. */
function textsOf(sheet: Worksheet, address: string): string {
  const { r1, c1, r2, c2 } = at(sheet, address).rectangle
  const texts: string[] = []
  for (let row = r1; row <= r2; row++) {
    for (let column = c1; column <= c2; column++) {
      const { formula, valueText } = sheet.getRangeByIndexes(row, column).getCellFormulaInfo()
      // A blank cell has "" for both and falls through to "-". A zero is the text "0", so it isn't
      // mistaken for a blank cell.
      texts.push(formula || valueText || '-')
    }
  }
  return texts.join(' ')
}

test('Ranges are cut to the sheet, and their corners may be in any order', () => {
  const sheet = openSheet()
  // Rows -2 to 5 are cut to 0 to 5, and columns 3 to 20,000 to 3 to 16,383, which is D1:XFD6.
  expect(sheet.getRangeByIndexes(5, 20_000, -2, 3).rectangle.toA1()).toBe('D1:XFD6')
  expect(() => sheet.getRangeByIndexes(-3, 0)).toThrow(RangeError)
})

describe('values', () => {
  test('an array formula is entered for the whole range, and an invalid formula changes nothing', () => {
    const sheet = openSheet()
    const array = at(sheet, 'B5:C6')
    setValueText(array, '=B2:C3*2', { arrayRange: array.rectangle })
    expect(at(sheet, 'C6').getCellFormulaInfo().arrayRange?.toA1()).toBe('B5:C6')
    expect(setValueText(array, '=1+')).toBe(false)
    expect(textsOf(sheet, 'B5')).toBe('=B2:C3*2')
  })

  test('values without an alignment are aligned by their type', () => {
    const sheet = openSheet("text|שלום|TRUE|=1/0|5|'5")
    setFormat(at(sheet, 'F1'), fontProperties.bold, true)
    at(sheet, 'G1').setNumberFormat('@')
    // Row 0 and column 6 are G1, which has the text format before 5 is typed. H1 stays empty and
    // gets the default, left.
    sheet.changeCell(0, 6, cell => setTypedText(cell, '5'))
    const { left, right, center } = HorizontalAlign
    const aligned = 'ABCDEFGH'.split('').map(column => generalAlignment(at(sheet, `${column}1`)))
    expect(aligned).toEqual([left, right, center, center, right, left, left, left])
  })
})

describe('formats', () => {
  test('where formatted rows and columns cross, cells get both formats', () => {
    const sheet = openSheet('1')
    const { history } = sheet.workbook
    const before = describeWorkbook(sheet.workbook)
    setFormat(at(sheet, '2:2'), fontProperties.bold, true)
    // Row 2 has a format already, so formatting column B creates B2 where they cross. Row 4 is
    // formatted after the column, so B4 is created the other way round.
    setFormat(at(sheet, 'B:B'), fontProperties.italic, true)
    setFormat(at(sheet, '4:4'), fontProperties.bold, true)
    const fonts = ['B2', 'B4'].map(address => formatAt(sheet, address)?.font)
    expect(fonts.map(font => [font?.bold, font?.italic])).toEqual([
      [true, true],
      [true, true],
    ])
    expect([sheet.cellRowCount, sheet.cellColumnCount]).toEqual([4, 2])
    while (history.undo());
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test('Formatting the whole sheet creates no records and keeps the other font properties of rich text', () => {
    const sheet = openSheet('1')
    const font = new CellFont({ name: 'Arial', italic: true })
    sheet.changeCell(1, 1, cell => void setRuns(cell, [new TextRun('a', font), new TextRun('b')]))
    const whole = sheet.getRangeByIndexes(0, 0, 1_048_575, 16_383)
    setFormat(whole, fontProperties.size, 20)
    // Formatting the whole sheet changes the defaults instead of single lines, so there are still
    // no row or column records. The two rows of cells come from the rich text in B2.
    expect([sheet.rows.lastRow, sheet.columns.length, sheet.cellRowCount]).toEqual([-1, 0, 2])
    expect(sheet.getColumnFormat(7)?.font?.size).toBe(20)
    const runs = sheet.visitCell(1, 1, cell => cell?.runs?.map(run => [run.font?.size, run.font?.italic]))
    // The first run has its own font, so it gets the size and keeps italic. The second has none
    // and stays that way.
    expect(runs).toEqual([
      [20, true],
      [undefined, undefined],
    ])
  })

  test('Clearing formats also hides the colour of the column, and does nothing the second time', () => {
    const sheet = openSheet('1|2', '3')
    const { history } = sheet.workbook
    const fill = new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb: 0xff0000 }) })
    setFormat(at(sheet, 'A:A'), formatProperties.fill, fill)
    clearFormats(at(sheet, 'A2:A3'))
    expect(['A1', 'A2', 'A3'].map(address => formatAt(sheet, address)?.fill === undefined)).toEqual([false, true, true])
    const steps = history.currentIndex
    clearFormats(at(sheet, 'A2:A3'))
    expect(history.currentIndex).toBe(steps)
  })

  test('Clearing contents keeps formats, and removes the results of a formula only with the formula', () => {
    const sheet = openSheet('1|2|=A1:A3*2', '3', '4')
    const { history } = sheet.workbook
    setFormat(at(sheet, 'A2'), fontProperties.bold, true)
    // C2:C3 only show results of the array formula in C1, so clearing them does nothing. The
    // single step so far, index 0, is the bold format.
    clearRange(at(sheet, 'C2:C3'), 'contents')
    expect([textsOf(sheet, 'A1:C1'), history.currentIndex]).toEqual(['1 2 =A1:A3*2', 0])
    const before = describeWorkbook(sheet.workbook)
    clearRange(at(sheet, 'A2:C1048576'), 'contents')
    // A3 is empty now, and C3 shows 0 * 2 = 0: the result was recalculated rather than cleared.
    expect(sheet.getRangeByAddress('C3')!.getValueText()).toBe('0')
    // Row 1 contains C1 itself, so its formula goes, and the results in C2:C3 go with it.
    clearRange(at(sheet, '1:1'), 'contents')
    expect(textsOf(sheet, 'A1:C3')).toBe('- - - - - - - - -')
    expect([formatAt(sheet, 'A2')?.font?.bold, history.points.at(-1)!.items.length]).toEqual([true, 2])
    history.undo()
    history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test('Clearing everything removes contents, merged areas, links and formats in one undo step', () => {
    const sheet = openSheet('1|2|=A1', '3|4|=B2')
    const { workbook } = sheet
    addHyperlink(at(sheet, 'A1'), new SheetHyperlink({ location: 'B1' }))
    mergeCells(at(sheet, 'A2:B2'))
    setFormat(at(sheet, '1:1'), fontProperties.bold, true)
    const before = describeWorkbook(workbook)
    clearRange(sheet.getRangeByIndexes(0, 0, 1_048_575, 16_383), 'all')
    expect([sheet.cellRowCount, sheet.merges.count, sheet.hyperlinks.count, sheet.getRowFormat(0)]).toEqual([
      0,
      0,
      0,
      undefined,
    ])
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
  })
})

describe('borders', () => {
  const thin = new BorderSide({ style: BorderStyle.thin })
  const thick = new BorderSide({ style: BorderStyle.thick })
  // Lists the sides in a fixed order, no matter in which order they were set, and leaves out sides
  // whose style is none.
  const linesAt = (sheet: Worksheet, address: string) => {
    const border = formatAt(sheet, address)?.border
    const names: readonly SideName[] = ['start', 'top', 'end', 'bottom']
    return names.filter(name => border?.[name]?.hasLine()).join(' ')
  }

  test('outer lines are set around the range and inner ones between its cells, and earlier lines are kept', () => {
    const sheet = openSheet()
    // The vertical line between B and C is stored in both neighbours, as the end of B2 and the
    // start of C2.
    setBorder(at(sheet, 'B2:C3'), new CellBorder({ start: thin, end: thin, vertical: thin }))
    setBorder(at(sheet, 'B2:C3'), new CellBorder({ top: thin }))
    expect(['B2', 'C2', 'B3', 'C3'].map(address => linesAt(sheet, address))).toEqual([
      'start top end',
      'start top end',
      'start end',
      'start end',
    ])
    // A side that is left out keeps its line, while one with the style none removes it. Without a
    // border argument, all lines go.
    setBorder(at(sheet, 'B2:C3'), new CellBorder({ top: new BorderSide({ style: BorderStyle.none }) }))
    expect(linesAt(sheet, 'B2')).toBe('start end')
    setBorder(at(sheet, 'B2:C3'))
    expect(linesAt(sheet, 'C3')).toBe('')
  })

  test('A new border removes the line of a neighbouring cell only if that line is different', () => {
    const sheet = openSheet()
    setSameBorder(at(sheet, 'A1'), new CellBorder({ end: thick, top: thick }))
    setSameBorder(at(sheet, 'A2'), new CellBorder({ end: thin }))
    // The thick end of A1 differs from the new thin start of B1 and is removed. The end of A2 is
    // thin already and stays.
    setBorder(at(sheet, 'B1:B2'), new CellBorder({ start: thin }))
    expect([linesAt(sheet, 'A1'), linesAt(sheet, 'A2')]).toEqual(['top', 'end'])
    expect(getFirstCellBorder(at(sheet, 'A1')).end?.style).toBe(BorderStyle.thin)
    setBorder(at(sheet, 'B1:B2'))
    expect(linesAt(sheet, 'A2')).toBe('')
  })
})

test('A link is listed for each of its cells, and emptying a cell removes its link', () => {
  const sheet = openSheet('a|b', 'c')
  const { history } = sheet.workbook
  const link = new SheetHyperlink({ hyperlink: 'https://example.com' })
  addHyperlink(at(sheet, 'A1:B1'), link)
  const steps = history.currentIndex
  addHyperlink(at(sheet, 'B1'), link.copy())
  addHyperlink(at(sheet, 'A1'), new SheetHyperlink())
  expect(history.currentIndex).toBe(steps)
  // The new link takes B1 over from the first one, which shrinks to A1. A link without a location
  // is listed as 'out'.
  addHyperlink(at(sheet, 'B1:B2'), new SheetHyperlink({ location: 'A1' }), { keepsStyle: true })
  const linksOf = (address: string) =>
    getHyperlinks(at(sheet, address)).map(cell => [cell.row, cell.column, cell.link.location ?? 'out'])
  expect(linksOf('A1:C3')).toEqual([
    [0, 0, 'out'],
    [0, 1, 'A1'],
    [1, 1, 'A1'],
  ])
  at(sheet, 'B1').setValueText('')
  expect(sheet.hyperlinks.all().map(({ range }) => range.toA1())).toEqual(['A1', 'B2'])
  addHyperlink(at(sheet, 'A1:B1'), link)
  expect(sheet.hyperlinks.all().map(({ range }) => range.toA1())).toEqual(['A1:B1', 'B2'])
})

describe('merging', () => {
  test('keeps the first filled cell and the borders around the merged area', () => {
    const sheet = openSheet('|5|6', '7')
    const side = new BorderSide({ style: BorderStyle.thin })
    setBorder(at(sheet, 'A1:B2'), new CellBorder({ end: side, vertical: side }))
    setFormat(at(sheet, 'B1'), fontProperties.bold, true)
    // Taken after two steps, with indexes 0 and 1, so the loop at the end undoes only while the
    // index is 2 or more.
    const before = describeWorkbook(sheet.workbook)
    expect(mergeCells(at(sheet, 'A1:B2'), 'centred')).toBe(ID.No)
    // A1 is blank, so B1 is the first filled cell, and its 5 and bold font move to A1. The 7 in A2
    // is lost, and C1 lies outside.
    expect(textsOf(sheet, 'A1:C2')).toBe('5 - 6 - - -')
    const { font, align, border } = formatAt(sheet, 'A1')!
    // The line between A and B would now run through the merged area, so A1 loses its end, while
    // B2 keeps the end on the outer edge.
    expect([font?.bold, align?.horizontal, border?.end]).toEqual([true, HorizontalAlign.center, undefined])
    expect(formatAt(sheet, 'B2')?.border?.end?.hasLine()).toBe(true)
    expect(mergeCells(at(sheet, 'B2:C3'))).toBe(ID.MergedAreaCutError)
    const steps = sheet.workbook.history.currentIndex
    mergeCells(at(sheet, 'A1:B2'), 'centred')
    expect(sheet.workbook.history.currentIndex).toBe(steps)
    unmergeCells(at(sheet, 'A1'))
    expect(sheet.merges.count).toBe(0)
    while (sheet.workbook.history.currentIndex >= 2) sheet.workbook.history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test('Merging across merges each row separately', () => {
    const sheet = openSheet('1|2', '|3')
    mergeCells(at(sheet, 'A1:B2'), 'across')
    expect(textsOf(sheet, 'A1:B2')).toBe('1 - 3 -')
    expect(sheet.merges.all().map(({ range }) => range.toA1())).toEqual(['A1:B1', 'A2:B2'])
  })
})

describe('sorting', () => {
  const byA = [{ line: 0 }]

  test('orders numbers, texts, booleans and errors, with empty cells last in both directions', () => {
    const sheet = openSheet('TRUE', 'b', '=1/0', '', '10', 'FALSE', 'A', '9', 'a')
    sortRange(at(sheet, 'A:A'), byA)
    // A and a count as equal without case sensitivity, so they keep their order, also in the
    // descending sort.
    expect(textsOf(sheet, 'A1:A9')).toBe('9 10 A a b FALSE TRUE =1/0 -')
    sortRange(at(sheet, 'A1:A9'), [{ line: 0, isDescending: true }])
    expect(textsOf(sheet, 'A1:A9')).toBe('=1/0 TRUE FALSE b A a 10 9 -')
    sortRange(at(sheet, 'A1:A9'), byA, { isCaseSensitive: true })
    expect(textsOf(sheet, 'A3:A5')).toBe('a A b')
    expect(sortRange(at(sheet, 'A1:A9'), byA, { isCaseSensitive: true })).toBeUndefined()
  })

  test('moves formulas and links with their rows, and leaves references from other cells unchanged', () => {
    const sheet = openSheet('3|1|=A1+B1', '1|2|=A2+B2', '2|3|=A3+$B$1', '=C1')
    const { workbook } = sheet
    addHyperlink(at(sheet, 'B1'), new SheetHyperlink({ location: 'A1' }), { keepsStyle: true })
    addHyperlink(at(sheet, 'B2:B3'), new SheetHyperlink({ location: 'A2' }), { keepsStyle: true })
    const before = describeWorkbook(workbook)
    const moves = sortRange(at(sheet, 'A1:C3'), byA)
    // The row at each index in `to` comes from the one in `from`: row 0 gets the old row 1, and
    // the old row 0 ends up as row 2.
    expect([moves?.from, moves?.to]).toEqual([
      [1, 2, 0],
      [0, 1, 2],
    ])
    // The old second row is now on top, and its =A2+B2 has become =A1+B1 to read its own row. $B$1
    // stays, as does =C1 in A4, outside the sorted rows.
    expect(textsOf(sheet, 'A1:C4')).toBe('1 2 =A1+B1 2 3 =A2+$B$1 3 1 =A3+B3 =C1 - -')
    expect(['C1', 'C2', 'C3'].map(address => at(sheet, address).getValueText())).toEqual(['3', '4', '4'])
    // The link over B2:B3 becomes one link for each row. The cells move, but the locations that
    // they lead to stay.
    expect(sheet.hyperlinks.all().map(({ range, data }) => `${range.toA1()} ${data.location}`)).toEqual([
      'B1 A2',
      'B2 A2',
      'B3 A1',
    ])
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
  })

  test('keeps filtered rows in place, moves equal merged areas as units, and refuses other merged areas', () => {
    const sheet = openSheet('3', '2', '1')
    const before = registerRowFilter((_, row) => row === 1)
    sortRange(at(sheet, 'A1:A3'), byA)
    // registerRowFilter returns the filter that it replaced. Without putting it back, the second
    // row would also stay in place in the sort below.
    registerRowFilter(before)
    expect(textsOf(sheet, 'A1:A3')).toBe('1 2 3')

    const merged = openSheet('||3', '', '||1')
    mergeCells(at(merged, 'B1:C2'))
    // B1:C2 can't trade places with single rows. Once B3:C4 is merged as well, both areas have the
    // same size and move as wholes.
    expect(refuseSort(at(merged, 'B1:C4'))).toBe(ID.SortMergedCellsError)
    mergeCells(at(merged, 'B3:C4'))
    // Column C is covered by merged areas whose values are in B, and the sort still compares those
    // values, 3 and 1.
    sortRange(at(merged, 'B1:C4'), [{ line: 2 }])
    expect(textsOf(merged, 'B1:B4')).toBe('1 - 3 -')
  })

  test('keeps references to other sheets and workbooks, so that each row keeps its values', () => {
    const workbook = testWorkbook({
      Plan: ['3 | =Costs!A1', '1 | =[1]Prices!A2', '2 | =Costs!C1+A3'],
      Costs: ['1 | 2 | 3'],
    })
    const sheet = workbook.sheets[0]!
    const before = describeWorkbook(workbook)
    sortRange(at(sheet, 'A1:B3'), byA)
    // Only A3, a reference of the third formula to its own row, changes, to A2. Prices!A2 stays,
    // although its formula moves up one row.
    expect(textsOf(sheet, 'A1:B3')).toBe('1 =[1]Prices!A2 2 =Costs!C1+A2 3 =Costs!A1')
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
  })

  test('keeps references to cells below, above and beside the range, but a numbering continues the row above', () => {
    const sheet = openSheet('0', '=A1+1|3|=SUM(E2:E3)', '=A2+1|1|=B9', '=A3+1|2|=A1*3', '', '', '', '|5|6', '|7')
    const before = describeWorkbook(sheet.workbook)
    sortRange(at(sheet, 'A2:C4'), [{ line: 1 }])
    const after = describeWorkbook(sheet.workbook)
    // The numbering goes on from the row above, so the old first formula =A1+1 becomes =A3+1 in
    // row 4. In column C, A1 is a fixed cell: =A1*3 moves up a row unchanged.
    expect(textsOf(sheet, 'A2:C4')).toBe('=A1+1 1 =B9 =A2+1 2 =A1*3 =A3+1 3 =SUM(E2:E3)')
    sheet.workbook.history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
    sheet.workbook.history.redo()
    expect(describeWorkbook(sheet.workbook)).toBe(after)
  })

  test('keeps references to a tax rate above and a total below in formulas that also read their own rows', () => {
    const sheet = openSheet('', '|9', '3|=A3*B2|=A3/A6', '1|=A4*B2|=A4/A6', '2|=A5*B2|=A5/A6', '=SUM(A3:A5)')
    const before = describeWorkbook(sheet.workbook)
    sortRange(at(sheet, 'A3:C5'), byA)
    // The old B3 moves to row 5 and becomes =A5*B2. The rate was in the row directly above it, but
    // it isn't treated as a running reference, which would give B4.
    expect(textsOf(sheet, 'A3:C5')).toBe('1 =A3*B2 =A3/A6 2 =A4*B2 =A4/A6 3 =A5*B2 =A5/A6')
    sheet.workbook.history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
  })

  test('lets formulas follow other rows that they read, but a running balance or difference goes on from row to row', () => {
    const sheet = openSheet('3|5|=B1||=B2*2', '1|7|=C1+B2|=B2-B1|=SUM(B1:B3)', '2|4|=C2+B3|=B3-B2|=E1+1')
    const before = describeWorkbook(sheet.workbook)
    sortRange(at(sheet, 'A1:E3'), byA)
    const after = describeWorkbook(sheet.workbook)
    // In columns C and D the pattern stays in place: the start =B1 is on top again, though the row
    // that it came from is now last.
    expect(textsOf(sheet, 'A1:E1')).toBe('1 7 =B1 - =SUM(B1:B3)')
    // The old row 1 is now row 3, so =E1+1 follows it and reads E3. The old B2 is in row 1, so
    // =B2*2 becomes =B1*2.
    expect(textsOf(sheet, 'A2:E2')).toBe('2 4 =C1+B2 =B2-B1 =E3+1')
    expect(textsOf(sheet, 'A3:E3')).toBe('3 5 =C2+B3 =B3-B2 =B1*2')
    sheet.workbook.history.undo()
    expect(describeWorkbook(sheet.workbook)).toBe(before)
    sheet.workbook.history.redo()
    expect(describeWorkbook(sheet.workbook)).toBe(after)
  })

  // A distance exists only if the rows of the address end up as one block of the same size. A3:A4
  // swap within it, which gives 0, but A4:A5 would become rows 3 and 6, which gives undefined.
  test.each([
    ['A3', 1],
    ['A4', -1],
    ['A3:A4', 0],
    ['A4:A5', undefined],
    ['A1:A3', undefined],
    ['A1:A4', 0],
    ['A4:A1048576', undefined],
    ['A5:A1048576', 0],
  ])('moves references to %s by %s rows if the rows 3 and 4 change places, and so do 5 and 6', (address, rows) => {
    const order = new LineOrder(CellRectangle.fromA1('A3:B6')!, [2, 3, 4, 5], [3, 2, 5, 4], false)
    expect(order.distanceOf(CellRectangle.fromA1(address)!)?.rows).toBe(rows)
  })

  test('sorts by two levels, and formulas still calculate from their own rows', () => {
    const random = new Random(7)
    // There are only 20 different pairs for 60 rows, so ties are certain. The third column, the
    // row index, shows whether tied rows keep their order, as they do in toSorted.
    const rows = Array.from({ length: 60 }, (_, row) => [random.below(4), random.below(5), row] as const)
    const sheet = openSheet(
      ...rows.map(([a, b, c], row) => `${a}|${b}|${c}|=A${row + 1}*100+B${row + 1}*10+C${row + 1}`),
    )
    sortRange(at(sheet, 'A1:D60'), [{ line: 0 }, { line: 1, isDescending: true }])
    const sorted = rows.toSorted((one, other) => one[0] - other[0] || other[1] - one[1])
    const expected = sorted.map(([a, b, c]) => `${a} ${b} ${c} ${a * 100 + b * 10 + c}`)
    const found = rows.map((_, row) => [0, 1, 2, 3].map(column => sheet.getRangeByIndexes(row, column).getValueText()))
    expect(found.map(texts => texts.join(' '))).toEqual(expected)
  })

  test('sorts columns by a row, puts cells of one colour first, and can leave borders in place', () => {
    const sheet = openSheet('2|1', 'a|b')
    sortRange(at(sheet, 'A1:B2'), [{ line: 0 }], { byColumns: true })
    expect(textsOf(sheet, 'A1:B2')).toBe('1 2 b a')
    const color = new RgbColor({ rgb: 0xff0000 })
    setFormat(at(sheet, 'A2'), formatProperties.fill, new CellFill({ patternType: FillPattern.solid, fgColor: color }))
    setSameBorder(at(sheet, 'A1'), new CellBorder({ top: new BorderSide({ style: BorderStyle.thin }) }))
    // Cells for which `matches` is true come first. The comparison is with the colour object
    // itself, so it relies on the cell holding that same object.
    sortKeepingBorders(at(sheet, 'A1:B2'), [{ line: 0, matches: cell => cell?.format?.fill?.fgColor === color }])
    expect(textsOf(sheet, 'A1:B2')).toBe('b a 1 2')
    expect([formatAt(sheet, 'A1')?.border?.top?.hasLine(), formatAt(sheet, 'A2')?.border?.top]).toEqual([
      true,
      undefined,
    ])
  })
})

test('Repeating a command adds no undo step', () => {
  const sheet = openSheet('3|x|=A1', '1|y|=A2', '2')
  const { history } = sheet.workbook
  const border = new CellBorder({ top: new BorderSide({ style: BorderStyle.thin }) })
  setBorder(at(sheet, 'A2'), border)
  const commands: readonly (() => unknown)[] = [
    () => sortKeepingBorders(at(sheet, 'A1:C3'), [{ line: 0 }]),
    () => setValueText(at(sheet, 'E1:E3'), '=A1*2'),
    () => promote(at(sheet, 'C1'), true, 6),
    () => promote(at(sheet, 'A1:A2'), false, 1, { isCopy: true }),
    () => mergeCells(at(sheet, 'E1:F2'), 'centred'),
    () => applyFormatPainter(at(sheet, 'E1:F2'), at(sheet, 'G1:H4')),
    () => setFormat(at(sheet, 'A:B'), fontProperties.bold, true),
    () => setBorder(at(sheet, '2:3'), border),
    () => addHyperlink(at(sheet, 'A1:B2'), new SheetHyperlink({ location: 'A1' })),
    () => clearRange(at(sheet, 'A1:B2'), 'all'),
    () => clearRange(at(sheet, 'C:C'), 'contents'),
    () => clearFormats(sheet.getRangeByIndexes(0, 0, 1_048_575, 16_383)),
  ]
  const steps = commands.map(command => {
    command()
    // Measured after the first run, so that only steps of the second run are counted.
    const first = history.currentIndex
    command()
    return history.currentIndex - first
  })
  expect(steps).toEqual(commands.map(() => 0))
  // The border set at the start is step 0, so twelve commands that add one step each end at index
  // 12.
  expect(history.currentIndex).toBe(commands.length)
})
