/*
 * Runs fills on small workbooks built from lists of row texts, where "|" separates cells, and
 * compares the cells afterwards as one string of displayed texts or formulas. The fill handle, the
 * format painter and the series command change a sheet through their public calls, so collecting,
 * series, merged areas and history are exercised together. Undo and redo are checked by comparing
 * descriptions of the whole workbook taken before and after. Within a test the steps build on each
 * other: later expectations include cells left by earlier fills. The last two tests call helpers
 * directly and need no workbook.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { fontProperties } from '../../format/style-manager'
import { CellRectangle } from '../cell-rectangle'
import { removeWorksheet } from '../book/workbook-sheets'
import { cellSeams } from '../cells/cell-seams'
import { displayedText } from '../cells/displayed-text'
import { registerRowFilter } from '../lines/filtered-rows'
import { mergeCells } from '../range/range-merge'
import { setFormat } from '../range/range-format'
import { setRowsHidden } from '../lines/sheet-sizes'
import type { Workbook } from '../workbook'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import { FillDateUnit, stepDate } from './date-steps'
import { applyFormatPainter } from './format-painter'
import { detectHeaderRow } from './header-detection'
import { findInListByCase } from './series-fit'
import { getPromoteTarget, promote } from './promote'
import { SeriesFill, type SeriesSettings, SeriesType } from './series-fill'

beforeEach(resetEngine)

/**
 * Looks only in the first sheet, so formulas that refer to other sheets are tested from there. The
 * address has to be valid, because a missing range isn't handled.
 */
const rangeOf = (workbook: Workbook, address: string) => workbook.sheets[0]!.getRangeByAddress(address)!

/** Returns the displayed texts of a range row by row, or formulas where there are any. Blank cells are "-". */
function textsOf(workbook: Workbook, address: string): string {
  const { sheet, rectangle } = rangeOf(workbook, address)
  const texts: string[] = []
  const { r1, c1, r2, c2 } = rectangle
  for (let row = r1; row <= r2; row++) {
    for (let column = c1; column <= c2; column++) {
      texts.push(
        sheet.visitCell(row, column, cell => {
          // A cell that doesn't exist and one that displays nothing both give "-", so these tests
          // can't tell them apart by text.
          if (!cell) return '-'
          return cell.formula ? `=${cellSeams.getFormulaText(cell, 'stored')}` : displayedText(cell) || '-'
        }),
      )
    }
  }
  // Texts may contain spaces themselves: three cells with "Item 10" to "Item 12" are compared as
  // one string, without marks between the cells.
  return texts.join(' ')
}

describe('Fill handle', () => {
  // Each row has the source cells, the three cells after them and the three before them, both read
  // from left to right. A backwards fill starts next to the source, so its results read from the
  // right: "1|text|4|6" gives 2, then 0, then the repeated text. The text separates the 1 from the
  // series 4, 6, and a single number has no step, so forwards the 1 is just repeated. An empty
  // cell separates nothing: 1 and 3 in "1||3" still form a series with step 2.
  test.each([
    ['1|2', '3 4 5', '-2 -1 0'],
    ['5', '5 5 5', '5 5 5'],
    ['0.1|0.2', '0.3 0.4 0.5', '-0.2 -0.1 0'],
    ['1||3', '5 - 7', '-3 - -1'],
    ['Jan', 'Feb Mar Apr', 'Oct Nov Dec'],
    ['MON', 'TUE WED THU', 'FRI SAT SUN'],
    ['friday', 'saturday sunday monday', 'tuesday wednesday thursday'],
    ['Jan|Apr', 'Jul Oct Jan', 'Apr Jul Oct'],
    ['Item 09', 'Item 10 Item 11 Item 12', 'Item 06 Item 07 Item 08'],
    ['1st', '2nd 3rd 4th', '2nd 1st 0th'],
    ['10th floor|11th floor', '12th floor 13th floor 14th floor', '7th floor 8th floor 9th floor'],
    ['2 of us|4 of us', '6 of us 8 of us 10 of us', '4 of us 2 of us 0 of us'],
    ['text', 'text text text', 'text text text'],
    ['1|text|4|6', '1 text 8', 'text 0 2'],
    ['1/31/2024|2/29/2024', '3/31/2024 4/30/2024 5/31/2024', '10/31/2023 11/30/2023 12/31/2023'],
    ['12/30/2023', '12/31/2023 1/1/2024 1/2/2024', '12/27/2023 12/28/2023 12/29/2023'],
    ['2/29/2024|2/28/2025', '2/28/2026 2/28/2027 2/29/2028', '2/28/2021 2/28/2022 2/28/2023'],
    ['1/1/2024|1/8/2024', '1/15/2024 1/22/2024 1/29/2024', '12/11/2023 12/18/2023 12/25/2023'],
    ['1:00|2:00', '3:00 4:00 5:00', '22:00 23:00 0:00'],
    ['TRUE', 'TRUE TRUE TRUE', 'TRUE TRUE TRUE'],
  ])('%s continues with %s, and backwards with %s', (source, forwards, backwards) => {
    const values = source.split('|')
    // The three empty cells in front put the source at D1 and leave A1:C1 free for the backwards
    // fill.
    const workbook = testWorkbook({ Sheet1: [`|||${source}`] })
    const range = workbook.sheets[0]!.getRangeByIndexes(0, 3, 0, 2 + values.length)
    // A positive count is the distance from the first source cell to the last filled one. Two
    // values in D1:E1 need 4 to reach H1, which fills the three cells F1:H1.
    promote(range, false, values.length + 2)
    // A negative count is the number of cells before the source. The source itself is unchanged by
    // the first fill, so both directions start from the same values.
    promote(range, false, -3)
    expect(textsOf(workbook, 'A1:C1')).toBe(backwards)
    const { sheet } = range
    const { rectangle } = sheet.getRangeByIndexes(0, 3 + values.length, 0, 5 + values.length)
    expect(textsOf(workbook, rectangle.toA1())).toBe(forwards)
  })

  test('Filled formulas have adjusted references, and copies of a single formula become one shared formula', () => {
    const workbook = testWorkbook({ Sheet1: ['|=A1*$B$1|=D2|=A1'] })
    const before = describeWorkbook(workbook)
    promote(rangeOf(workbook, 'B1:D1'), true, 3)
    expect(textsOf(workbook, 'B4:D4')).toBe('=A4*$B$1 =D5 =A4')
    // This is B4, the last copy. The shared range starts at B2, because the source B1 keeps a
    // formula of its own.
    const filled = workbook.sheets[0]!.visitCell(3, 1, cell => cell?.formula?.shared?.range.toA1())
    expect(filled).toBe('B2:B4')
    const after = describeWorkbook(workbook)
    workbook.history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
    workbook.history.redo()
    expect(describeWorkbook(workbook)).toBe(after)
  })

  test('Values in a column are filled with one change, except where they cut an array formula', () => {
    const workbook = testWorkbook({ Sheet1: ['', '', 'x|=A1'] })
    const { history } = workbook
    promote(rangeOf(workbook, 'A3'), true, 9)
    // Nine cells, A4:A12, are filled here, so a change for each cell would give far more than two
    // items.
    expect(history.points[0]!.items).toHaveLength(2)
    const array = rangeOf(workbook, 'A2:B2')
    // The array covers A2:B2, but the fill works column by column. Column A alone would cut the
    // array, so its cells have to be filled one at a time.
    array.setValueText('=J1*2', { arrayRange: array.rectangle })
    const before = describeWorkbook(workbook)
    promote(rangeOf(workbook, 'A3:B3'), true, -2)
    // B3 refers to A1, so a copy one row higher would need a row above the first and loses its
    // reference.
    expect(textsOf(workbook, 'A1:B2')).toBe('x =#REF! x =#REF!')
    history.undo()
    expect(describeWorkbook(workbook)).toBe(before)
  })

  test('Formulas that redo has filled again get their references back when a sheet deletion is undone', () => {
    const workbook = testWorkbook({ Sheet1: ['=Other!A1'], Other: ['5', '6', '7'] })
    const { history } = workbook
    promote(rangeOf(workbook, 'A1'), true, 2)
    const filled = describeWorkbook(workbook)
    removeWorksheet(workbook, 1)
    // Takes back the deletion and then the fill. Redoing both makes the deletion act on the
    // formulas that redo has filled in, and the last undo must restore the references of those
    // same formulas.
    for (let i = 0; i < 2; i++) history.undo()
    for (let i = 0; i < 2; i++) history.redo()
    history.undo()
    expect(describeWorkbook(workbook)).toBe(filled)
    expect(textsOf(workbook, 'A1:A3')).toBe('=Other!A1 =Other!A2 =Other!A3')
  })

  test('A count below the source size empties the end, Ctrl repeats values, and filtered rows are skipped', () => {
    const workbook = testWorkbook({ Sheet1: ['1', '2', '3'] })
    // With a count inside the source, cells from that distance on are emptied: distance 2 from A1
    // is A3.
    promote(rangeOf(workbook, 'A1:A3'), true, 2)
    expect(textsOf(workbook, 'A1:A3')).toBe('1 2 -')
    promote(rangeOf(workbook, 'A1:A2'), true, 4, { isCopy: true })
    expect(textsOf(workbook, 'A1:A5')).toBe('1 2 1 2 1')
    // Row indexes start at 0, so this filters out row 4. The call returns the filter used before,
    // which is registered again at the end.
    const before = registerRowFilter((_, row) => row === 3)
    setRowsHidden(workbook.sheets[0]!, true, 3)
    promote(rangeOf(workbook, 'A1:A2'), true, 5)
    // Row 4 keeps its 2 from the copy before, and the series doesn't lose a value there: 3 goes to
    // A3, and 4 and 5 go to A5 and A6.
    expect(textsOf(workbook, 'A1:A6')).toBe('1 2 3 2 4 5')
    promote(rangeOf(workbook, 'A1:A6'), true, 2)
    expect(textsOf(workbook, 'A1:A6')).toBe('1 2 - 2 - -')
    new SeriesFill(rangeOf(workbook, 'A1:A6'), { byColumns: true, type: SeriesType.Linear, step: 5 }).run()
    // The series command skips the filtered row in the same way, without counting a step for it.
    expect(textsOf(workbook, 'A1:A6')).toBe('1 6 11 2 16 21')
    new SeriesFill(rangeOf(workbook, 'A3:B4'), { byColumns: false, type: SeriesType.Linear }).run()
    // Without a given step, the series along row 3 goes up by 1, from 11 to 12.
    expect(textsOf(workbook, 'A3:B4')).toBe('11 12 2 -')
    registerRowFilter(before)
  })

  test('Nothing is filled or lost at the end of the sheet', () => {
    const workbook = testWorkbook({ Sheet1: ['1|2'] })
    const last = rangeOf(workbook, 'A1048575:A1048576')
    last.setValueText('7')
    // The first source ends at the last row of the sheet and the second starts at the first row,
    // so neither has a cell to fill in its direction.
    expect([promote(last, true, 5), promote(rangeOf(workbook, 'A1:B1'), true, -1)]).toEqual([false, false])
    expect(textsOf(workbook, 'A1048575:A1048576')).toBe('7 7')
  })

  test('Undo selects the source, and redo selects the filled range', () => {
    const workbook = testWorkbook({ Sheet1: ['1'] })
    const [sheet] = workbook.sheets
    promote(rangeOf(workbook, 'A1'), true, 3)
    // Moves the selection to F6, away from source and target, so the expected ranges can only come
    // from undo and redo.
    sheet!.selection.reset(new CellRectangle(5, 5))
    workbook.history.undo()
    expect(sheet!.selection.activeRange.toA1()).toBe('A1')
    workbook.history.redo()
    expect(sheet!.selection.activeRange.toA1()).toBe('A1:A4')
  })

  test("Merged areas are repeated with their source, and prevent fills that don't fit them", () => {
    const workbook = testWorkbook({ Sheet1: ['1', '', '2'] })
    const [sheet] = workbook.sheets
    mergeCells(rangeOf(workbook, 'A1:A2'))
    mergeCells(rangeOf(workbook, 'A3:A4'))
    promote(rangeOf(workbook, 'A1:A4'), true, 7)
    // The covered cells A2 and A4 are empty and don't interrupt the series 1, 2, which continues
    // in A5 and A7.
    expect(textsOf(workbook, 'A5:A8')).toBe('3 - 4 -')
    expect(sheet!.merges.all().map(({ range }) => range.toA1())).toEqual(['A1:A2', 'A3:A4', 'A5:A6', 'A7:A8'])
    // The target would be A3 alone, which has no room for a merged area of two rows and would also
    // cut A3:A4.
    expect(getPromoteTarget(rangeOf(workbook, 'A1:A2'), true, 2)).toBeUndefined()
    // The target A1 is only a part of the merged area A1:A2.
    expect(getPromoteTarget(rangeOf(workbook, 'B1'), false, -1)).toBeUndefined()
    // Whole columns already reach the last row, so there is nothing below them to fill, while they
    // can be filled to the right.
    expect(getPromoteTarget(rangeOf(workbook, 'A:B'), true, 3)).toBeUndefined()
    expect(getPromoteTarget(rangeOf(workbook, 'B:C'), false, 3)?.target.toA1()).toBe('D:E')
  })

  test('Filling whole columns copies their formats', () => {
    const workbook = testWorkbook({ Sheet1: ['1', '2'] })
    setFormat(rangeOf(workbook, 'A:A'), fontProperties.bold, true)
    promote(rangeOf(workbook, 'A:A'), false, 2)
    expect(textsOf(workbook, 'B1:C3')).toBe('1 1 2 2 - -')
    expect(workbook.sheets[0]!.getColumnFormat(2)?.font?.bold).toBe(true)
  })
})

test('The format painter copies formats and merged areas, but no values', () => {
  const workbook = testWorkbook({ Sheet1: ['1|2', '', '3|4', '5|6'] })
  const [sheet] = workbook.sheets
  setFormat(rangeOf(workbook, 'B1'), fontProperties.bold, true)
  mergeCells(rangeOf(workbook, 'A3:A4'))
  // A4:B4 contains only the lower half of the merged area A3:A4, so the painter refuses it. A3:B4
  // contains all of it.
  expect(applyFormatPainter(rangeOf(workbook, 'A1:B1'), rangeOf(workbook, 'A4:B4'))).toBe(false)
  expect(applyFormatPainter(rangeOf(workbook, 'A1:B1'), rangeOf(workbook, 'A3:B4'))).toBe(true)
  expect(textsOf(workbook, 'A3:B4')).toBe('3 4 - 6')
  const bold = ['A3', 'B3', 'B4'].map(address => {
    const { r1, c1 } = rangeOf(workbook, address).rectangle
    return sheet!.visitCell(r1, c1, cell => cell?.format?.font?.bold ?? false)
  })
  // The one-row source is repeated in both target rows, so column B becomes bold and column A
  // doesn't. The source has no merged areas, so the one in the target is removed.
  expect([bold, sheet!.merges.count]).toEqual([[false, true, true], 0])
  applyFormatPainter(rangeOf(workbook, 'B1'), rangeOf(workbook, 'D:E'))
  // The format is stored for the columns themselves, and the sheet still has cells in two columns
  // only.
  expect([sheet!.getColumnFormat(4)?.font?.bold, sheet!.cellColumnCount]).toEqual([true, 2])
  // On whole rows, merged areas are repeated only as far as there are cells.
  mergeCells(rangeOf(workbook, 'A1:B1'))
  applyFormatPainter(rangeOf(workbook, 'A1:B1'), rangeOf(workbook, '1:1048576'))
  expect(sheet!.merges.all().map(({ range }) => range.toA1())).toEqual(['A1:B1', 'A2:B2', 'A3:B3', 'A4:B4'])
})

// Growth by -3 would continue with -27, which isn't above 20 but still ends the series, so the
// limit isn't a plain comparison with the signed value. For the months, 1 is January 1, 1900 as a
// date number. January has 31 days and February counts as 29, so March 1 is 61, and May 1 is 61 +
// 31 + 30 = 122.
test.each<[string, SeriesSettings, string]>([
  ['steps of 0.1', { byColumns: true, type: SeriesType.Linear, step: 0.1 }, '1 1.1 1.2 1.3 1.4'],
  ['growth by the factor -3 up to 20', { byColumns: true, type: SeriesType.Growth, step: -3, stop: 20 }, '1 -3 9 - -'],
  ['growth by the factor 2 up to 5', { byColumns: true, type: SeriesType.Growth, step: 2, stop: 5 }, '1 2 4 - -'],
  [
    'steps of two months',
    { byColumns: true, type: SeriesType.Date, step: 2, dateUnit: FillDateUnit.Month },
    '1 61 122 183 245',
  ],
  ['automatic steps', { byColumns: true, type: SeriesType.AutoFill }, '1 1 1 1 1'],
])('The series command fills in a series with %s', (_name, settings, expected) => {
  const workbook = testWorkbook({ Sheet1: ['1'] })
  expect(new SeriesFill(rangeOf(workbook, 'A1:B5'), settings).run()).toBe(true)
  expect(textsOf(workbook, 'A1:A5')).toBe(expected)
})

test('A series needs empty cells, and can be filled backwards from existing values', () => {
  const workbook = testWorkbook({ Sheet1: ['', '', '5', '7'] })
  const settings = { byColumns: true, type: SeriesType.AutoFill }
  // A3:A4 has no empty cell to fill, so the command reports that nothing was done.
  expect(new SeriesFill(rangeOf(workbook, 'A3:A4'), settings).run()).toBe(false)
  const reference = CellRectangle.fromA1('A1:A4')!
  // The count -2 fills two cells before the range, starting from the 5 in A3: 3 in A2, then 1 in
  // A1.
  const backwards = { byColumns: true, type: SeriesType.Linear, step: -2, isDriven: true, reference, count: -2 }
  expect(new SeriesFill(rangeOf(workbook, 'A3:A4'), backwards).run()).toBe(true)
  expect(textsOf(workbook, 'A1:A4')).toBe('1 3 5 7')
})

test('A header row has different types of values than the row below, or is emphasized', () => {
  const workbook = testWorkbook({ Sheet1: ['Name|Sum', 'x|1', 'y|2'] })
  const detect = (address: string) => detectHeaderRow(workbook.sheets[0]!, CellRectangle.fromA1(address)!)
  // In A1:B3 the text "Sum" is above a number. Column A alone has only texts, and a single row has
  // nothing below it to compare with.
  expect([detect('A1:B3'), detect('A2:B3'), detect('A1:B1'), detect('A1:A3')]).toEqual([true, false, false, false])
  setFormat(rangeOf(workbook, 'A1'), fontProperties.bold, true)
  expect([detect('A1:A3'), detect('A2:A3')]).toEqual([true, false])
  setFormat(rangeOf(workbook, 'A2'), fontProperties.bold, true)
  // Emphasis counts only as a difference: once A2 is bold too, A1 no longer stands out.
  expect(detect('A1:A3')).toBe(false)
})

test('Texts are found in a list by the letter case that was probably intended', () => {
  const list = ['MONDAY', 'monday', 'Monday']
  // In these samples the first two letters decide: "MO" selects capitals, "m" small letters, and
  // "Mo" a capital first letter. A text that isn't in the list gives -1.
  const texts = ['MOnday', 'mONDAY', 'MonDay', 'MONDAY', 'monday', 'Tuesday']
  expect(texts.map(text => findInListByCase(list, text))).toEqual([0, 1, 2, 0, 1, -1])
})

test('a number that is too large for a date has no next weekday', () => {
  // From 2 ** 54 on, neighboring floating-point numbers are 4 apart, so adding one day rounds back
  // to the same number and a search day by day would never advance. Steps of 4 give seven
  // different remainders modulo 7, so every day of the week is covered.
  const numbers = Array.from({ length: 7 }, (_, i) => 2 ** 54 + 4 * i)
  expect(numbers.map(number => stepDate(number, FillDateUnit.Weekday, 1))).toEqual(numbers)
})
