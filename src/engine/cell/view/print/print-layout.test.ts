/*
 * Lays out test sheets on paper and compares the pages with expected ranges or, for random sheets,
 * with rules that any layout must keep. The helpers write page settings and names straight into
 * the model, and a new `PaperSheet` then measures it, so settings have to be complete before that
 * object is created. `checkPages` ends by changing the model to try a larger scale, after which
 * the sheet no longer has its page breaks and fitting.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { AnchorKind, CAnchorCoords } from '../../../common/drawing/objects/sheet-anchor'
import { setMetricsMode } from '../../../common/libfont/face-metrics'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { showPlaces } from '../../model/drawings/places.test-model'
import { insertDrawingIntoSheet } from '../../model/drawings/sheet-drawings'
import { changePageBreak } from '../../model/page/page-breaks'
import { PageOrder, PageOrientation } from '../../model/page/page-setup'
import { SheetProperties } from '../../model/sheet-properties'
import { setColumnWidth, setRowHeight, setRowsHidden } from '../../model/lines/sheet-sizes'
import { testWorkbook } from '../../model/workbook.test-model'
import type { Worksheet } from '../../model/worksheet'
import { PivotSheet } from '../../pivot/layout/pivot-sheets.test-model'
import '../drawings/drawing-layer'
import '../pivot/pivot-layer'
import { layOutPages, scaleOf } from './print-layout'
import type { PageLines } from './page-lines'
import { PaperSheet } from './print-measure'

// Text widths and row heights decide the expected ranges, so each test starts with the same fonts
// and metrics.
beforeEach(() => {
  installTestFonts()
  setMetricsMode('plain')
})

type Setup = Partial<NonNullable<Worksheet['pageOptions']['pageSetup']>>

/**
 * Changes copies of the options and of their page setup, and shares the result again. Settings
 * from earlier calls remain unless they are overwritten.
 */
function setUp(sheet: Worksheet, setup: Setup, more: Partial<Worksheet['pageOptions']> = {}): void {
  const options = sheet.pageOptions.copy()
  options.pageSetup = Object.assign(options.pageSetup.copy(), setup)
  sheet.pageOptions = Object.assign(options, more).share()
}

function setName(sheet: Worksheet, name: string, reference: string): void {
  sheet.workbook.dependencyGraph.names.edit(
    undefined,
    { name, reference, sheetId: sheet.id, isTable: false },
    { skipsChecks: true },
  )
}

/**
 * Page counts have an effect only together with `fitToPage`. Without it, `fittedCounts` returns 0
 * for both directions.
 */
function fitTo(sheet: Worksheet, fitToWidth: number, fitToHeight: number): void {
  const properties = sheet.properties.copy()
  properties.pageSetUpPr = Object.assign(properties.pageSetUpPr.copy(), { fitToPage: true })
  sheet.properties = properties
  setUp(sheet, { fitToWidth, fitToHeight })
}

const sheetOf = (...rows: string[]): Worksheet => testWorkbook({ Sheet1: rows }).sheets[0]!
const rangesOf = (sheet: Worksheet): string[] =>
  layOutPages(new PaperSheet(sheet)).pages.map(({ range }) => range.toA1())

// A row of 15 points is 20 pixels high. 48 rows take 960 pixels or 254 mm, which is what the
// margins leave of the 297 mm of A4.
test('50 rows of 15 points take two A4 pages', () => {
  const sheet = sheetOf(...Array.from({ length: 50 }, (_, row) => String(row)))
  setRowHeight(sheet, 15, 0, 49)
  expect(rangesOf(sheet)).toEqual(['A1:A48', 'A49:A50'])
})

test('an empty sheet has one page, even with invalid paper settings', () => {
  const sheet = sheetOf()
  expect(rangesOf(sheet)).toEqual(['A1'])
  // Sizes that aren't positive are replaced by those of A4, and the scale is reduced to the
  // largest one allowed.
  setUp(sheet, { width: 0, height: -5, scale: 4000 }, {})
  expect(rangesOf(sheet)).toEqual(['A1'])
})

test('texts that overflow into empty columns are printed to their end', () => {
  expect(rangesOf(sheetOf('1', 'a text that is much longer than its column', '2'))).toEqual(['A1:D3'])
})

test('printed groups of a pivot table begin left of their items, without room for a plus or minus sign', () => {
  const { sheet } = new PivotSheet({ rows: [0, 1] })
  const { view } = new PaperSheet(sheet)
  // A missing indent counts as 0, so only the check of the item proves that indents are present at
  // all.
  const [group = 0, item = 0] = [3, 4].map(row => view.cellCache.get(row, 0).text?.indent)
  expect(group).toBe(0)
  expect(item).toBeGreaterThan(0)
})

test('drawings are printed to their end, even if rows are lower on paper than on the screen', () => {
  const sheet = sheetOf('1')
  setRowHeight(sheet, 15, 0, 49)
  // On the screen, each of these rows is 15 mm high.
  showPlaces(sheet)
  // The frame ends 120 mm from the top. On paper a row of 20 pixels is about 5.29 mm high, and 120
  // / 5.29 = 22.7, so the drawing ends in row 23. With the 15 mm of the screen it would already
  // end in row 8.
  const frame = { x: 0, y: 100, width: 10, height: 20 }
  const drawing = createShape('rect', frame)
  const coords = new CAnchorCoords({ posX: 0, posY: frame.y, extX: frame.width, extY: frame.height }).share()
  drawing.drawingBase = new DrawingAnchor(drawing, { kind: AnchorKind.Absolute, editAs: AnchorKind.Absolute, coords })
  sheet.workbook.history.runAction(0, () => void insertDrawingIntoSheet(sheet, drawing))
  expect(rangesOf(sheet)).toEqual(['A1:A23'])
})

test('each range of the print area and each page break begins a page, and titles are repeated on later pages', () => {
  const sheet = sheetOf('a | b', ...Array.from({ length: 99 }, () => '1 | 2'))
  setRowHeight(sheet, 15, 0, 99)
  setName(sheet, 'Print_Area', 'Sheet1!$A$1:$B$60,Sheet1!$A$90:$A$95')
  setName(sheet, 'Print_Titles', 'Sheet1!$1:$2')
  changePageBreak(sheet, false, undefined, { id: 10, manual: true })
  const { pages, printRanges } = layOutPages(new PaperSheet(sheet))
  // The break with the id 10 lies in front of the row with index 10, which is row 11. The first
  // page contains the title rows itself. On the second, the two titles leave room for 46 of 48
  // rows, so it ends with row 56.
  expect(pages.map(({ range, titleRows }) => `${range.toA1()} ${titleRows ? 'titles' : ''}`)).toEqual([
    'A1:B10 ',
    'A11:B56 titles',
    'A57:B60 titles',
    'A90:A95 titles',
  ])
  expect(printRanges.map(({ firstPage, lastPage }) => [firstPage, lastPage])).toEqual([
    [0, 2],
    [3, 3],
  ])
  setName(sheet, 'Print_Area', 'no area')
})

test('pages are ordered down first or across first', () => {
  const sheet = sheetOf('1 | 2')
  setColumnWidth(sheet, 90, 0, 1)
  // A row of 400 points is about 533 pixels high. Two of them exceed the 960 pixels of a page, so
  // each page has one row.
  setRowHeight(sheet, 400, 0, 2)
  setName(sheet, 'Print_Area', 'Sheet1!$A$1:$B$2')
  expect(rangesOf(sheet)).toEqual(['A1', 'A2', 'B1', 'B2'])
  setUp(sheet, { pageOrder: PageOrder.overThenDown })
  expect(rangesOf(sheet)).toEqual(['A1', 'B1', 'A2', 'B2'])
  setUp(sheet, { orientation: PageOrientation.landscape })
  expect(rangesOf(sheet)).toHaveLength(4)
})

describe('pages of random sheets', () => {
  test.each(Array.from({ length: 40 }, (_, seed) => seed + 1))('contain each cell once (seed %i)', seed => {
    // A multiplicative generator makes each seed repeatable. The products stay far below 2^53, so
    // they are exact, and `random(end)` returns 0 to `end` - 1.
    let state = seed * 7919
    const random = (end: number): number => (state = (state * 48271) % 2147483647) % end
    const sheet = sheetOf()
    const [rows, columns] = [1 + random(200), 1 + random(30)]
    for (let times = random(12); times > 0; times--) setRowHeight(sheet, 1 + random(409), random(rows), random(rows))
    for (let times = random(6); times > 0; times--)
      setColumnWidth(sheet, 1 + random(200), random(columns), random(columns))
    for (let times = random(6); times > 0; times--) setRowsHidden(sheet, true, random(rows), random(rows))
    for (let times = random(4); times > 0; times--)
      changePageBreak(sheet, random(2) === 0, undefined, { id: 1 + random(30) })
    setUp(sheet, { scale: 10 + random(300) }, { headings: random(2) === 0 })
    // The sheet has no cells, so the print area determines how far the pages reach.
    setName(sheet, 'Print_Area', `Sheet1!$A$1:${sheet.getRangeByIndexes(rows - 1, columns - 1).rectangle.toA1()}`)
    if (random(2)) setName(sheet, 'Print_Titles', `Sheet1!$${1 + random(5)}:$6`)
    const isFitted = random(3) === 0
    // Each count can be 0, which leaves that direction free. If both are 0, the scale set above
    // applies.
    if (isFitted) fitTo(sheet, random(3), random(4))
    checkPages(new PaperSheet(sheet), isFitted)
  })
})

/**
 * Expects a single print range, because the pages of all ranges are compared with the first one.
 */
function checkPages(printedSheet: PaperSheet, isFitted: boolean): void {
  const { pages, printRanges } = layOutPages(printedSheet)
  const { range } = printRanges[0]!
  for (const areRows of [true, false]) {
    const lines = pages.map(page => (areRows ? page.rows : page.columns))
    // Pages side by side have the same rows, and pages below each other the same columns, so each
    // part is kept once. `skipped` tells apart the parts of one large row: 409 points at 300 per
    // cent are about 1636 pixels, more than a page.
    const distinct = lines.filter(
      (one, index) => lines.findIndex(other => other.first === one.first && other.skipped === one.skipped) === index,
    )
    // The parts must follow each other without gaps or overlaps, from the start of the range to
    // the end of its last line. Repeated titles aren't part of `size`.
    let offset = printedSheet.offset(areRows, areRows ? range.r1 : range.c1)
    for (const { first, skipped, size } of distinct) {
      expect(printedSheet.offset(areRows, first) + skipped).toBeCloseTo(offset, 2)
      offset += size
    }
    expect(offset).toBeCloseTo(printedSheet.offset(areRows, (areRows ? range.r2 : range.c2) + 1), 2)
  }
  for (const { clip, paper: sheet } of pages) {
    expect(clip.x + clip.width).toBeLessThanOrEqual(sheet.width)
    expect(clip.y + clip.height).toBeLessThanOrEqual(sheet.height)
  }
  const counts = isFitted && {
    width: printedSheet.model.pageOptions.pageSetup.fitToWidth ?? 0,
    height: printedSheet.model.pageOptions.pageSetup.fitToHeight ?? 0,
  }
  const scale = scaleOf(printedSheet, [range])
  // At 10 per cent the sheet may still need more pages than wanted, so the counts aren't checked
  // there.
  if (!counts || scale === 10 || counts.width + counts.height === 0) return
  const [across, down] = countsOf(printedSheet)
  if (counts.width) expect(across).toBeLessThanOrEqual(counts.width)
  if (counts.height) expect(down).toBeLessThanOrEqual(counts.height)
  // Fitting only shrinks a sheet, so at 100 per cent a larger scale might fit as well.
  if (scale === 100) return
  // At a scale one percent larger, the sheet wouldn't fit.
  const { model } = printedSheet
  // Breaks are ignored in a fitted direction but would count again without fitting. They are
  // removed so that additional pages come from the scale alone.
  model.rowBreaks.set([])
  model.columnBreaks.set([])
  // New properties switch off fitting. Otherwise the page counts would determine the scale again
  // and `scale + 1` would have no effect.
  model.properties = new SheetProperties()
  setUp(model, { scale: scale + 1 })
  const [more, deeper] = countsOf(new PaperSheet(model))
  // One fitted direction with too many pages is enough. A direction with the count 0 can't exceed
  // anything and is left out.
  expect((counts.width > 0 && more > counts.width) || (counts.height > 0 && deeper > counts.height)).toBe(true)
}

/** Returns the number of pages across and down. */
function countsOf(printedSheet: PaperSheet): [across: number, down: number] {
  const { pages } = layOutPages(printedSheet)
  // A row or column that continues on another page has the same `first` there but a different
  // `skipped`, so both form the key.
  const countOf = (lines: readonly PageLines[]): number =>
    new Set(lines.map(({ first, skipped }) => `${first} ${skipped}`)).size
  return [countOf(pages.map(({ columns }) => columns)), countOf(pages.map(({ rows }) => rows))]
}
