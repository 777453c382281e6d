/*
 * Checks the widths that columns get for numbers, wrapped texts, filter buttons and rotated
 * letters. Each test builds a small workbook, formats its cells and measures them through a view.
 * Widths are in characters, so a test that expects pixels multiplies them by `maxDigitWidth`.
 */
import { expect, test } from 'vitest'
import { HorizontalAlign } from '../../format/cell-alignment'
import { CellFont } from '../../format/cell-font'
import { alignmentProperties, formatProperties } from '../../format/style-manager'
import { wholeSheet } from '../../model/cell-rectangle'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { setColumnWidth } from '../../model/lines/sheet-sizes'
import { setFormat, setNumberFormat } from '../../model/range/range-format'
import { testWorkbook } from '../../model/workbook.test-model'
import { buttonCells } from '../sheet-painting/table-marks'
import { fittedWidth, widenForNumbers } from './fitted-width'
import { testView } from './sheet-view.test-model'

const long = 'a note with several words'

// Both rows of the first column give 15 characters, "Jul" four times and then "May" four times. A
// filter by length alone would skip the second row, so texts with letters have to be measured
// whatever their length.
test('a column is wide enough for each month, although the names have the same length', () => {
  const workbook = testWorkbook({ Sheet1: ['7/1/2026 | 7/1/2026', '5/1/2026 | 7/1/2026'] })
  const [sheet] = workbook.sheets
  const view = testView(workbook)
  setNumberFormat(sheet!.getRangeByAddress('A1:B2')!, 'mmm mmm mmm mmm')
  widenForNumbers(view, wholeSheet)
  const [wide, narrow] = [0, 1].map(column => sheet!.columns[column]!.width!)
  expect(wide).toBeGreaterThan(narrow!)
})

// The longest length is kept for each font. With a single maximum, the 4 digits in size 40 would
// be skipped after the 5 digits in the default font.
test('a column is wide enough for a short number in large digits below a longer one', () => {
  const workbook = testWorkbook({ Sheet1: ['12345', '1234'] })
  const [sheet] = workbook.sheets
  const font = new CellFont({ size: 40 }).share()
  setFormat(sheet!.getRangeByAddress('A2')!, formatProperties.font, font)
  widenForNumbers(testView(workbook), wholeSheet)
  expect(sheet!.columns[0]!.width).toBeGreaterThan(14)
})

test('a column is fitted to the present lines of wrapped texts, but not narrower than a word', () => {
  const workbook = testWorkbook({ Sheet1: [long, '1'] })
  const [sheet] = workbook.sheets
  const view = testView(workbook)
  const cells = sheet!.getRangeByAddress('A1:A2')!
  setFormat(cells, alignmentProperties.wrapText, true)
  // The room for wrapping comes from the view, so the view is drawn after each change of the width
  // and before the measurement.
  const fittedFrom = (width: number): number => {
    setColumnWidth(sheet!, width, 0)
    view.draw()
    return fittedWidth(view, cells.rectangle)
  }
  const whole = fittedFrom(60)
  // One character less than the whole text needs moves the last word to a second line, and "a note
  // with several" then decides the width. From a width of 1, the longest word decides, because
  // words aren't broken.
  const twoLines = fittedFrom(whole - 1)
  const word = fittedFrom(1)
  expect([whole, twoLines, word]).toEqual([expect.closeTo(22, 0), expect.closeTo(17, 0), expect.closeTo(7, 0)])
  // Fitting a fitted column again must not change it, or repeated fits would make it ever
  // narrower.
  for (const fitted of [whole, twoLines, word]) expect(fittedFrom(fitted)).toBe(fitted)
})

// The button is 20 pixels wide. A centred text needs that room at both ends, hence 40. In the
// wrapped header, the button stands beside "kg", and both together are narrower than "Weight",
// hence 0.
test.each([
  ['a header', HorizontalAlign.left, false, 20],
  ['a centred header', HorizontalAlign.center, false, 40],
  ['a header with a short last line, which leaves enough,', HorizontalAlign.left, true, 0],
])('the room for the filter button of %s is added to a fitted column', (_, horizontal, wrapText, added) => {
  const workbook = testWorkbook({ Sheet1: ['Weight kg', '5'] })
  const [sheet] = workbook.sheets
  const cells = sheet!.getRangeByAddress('A1:A2')!
  setFormat(cells, alignmentProperties.horizontal, horizontal)
  setFormat(cells, alignmentProperties.wrapText, wrapText)
  setColumnWidth(sheet!, 7, 0)
  const view = testView(workbook).draw()
  const fit = (): number => fittedWidth(view, cells.rectangle, { buttons: buttonCells(view, cells.rectangle) })
  const before = fit()
  addFilterOrTable(sheet!, cells.rectangle)
  expect((fit() - before) * workbook.maxDigitWidth).toBeCloseTo(added, 0)
})

// At a right angle only the height of the line counts, and for stacked letters only the widest
// letter, so the length of the text doesn't matter.
test.each([
  ['downwards', 180],
  ['one below the other', 255],
])('a column can be narrow if the letters run %s', (_, textRotation) => {
  const workbook = testWorkbook({ Sheet1: [long] })
  const cells = workbook.sheets[0]!.getRangeByAddress('A1')!
  setFormat(cells, alignmentProperties.textRotation, textRotation)
  expect(fittedWidth(testView(workbook).draw(), cells.rectangle)).toBeLessThan(4)
})
