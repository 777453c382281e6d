/*
 * These tests run the page commands of the editor on small sheets, and then check the calculated
 * pages, the page layout of the view, the drawn picture or the undo history. Options usually reach
 * the sheet as an altered copy, either through zyl_setPageOptions, which can record an undo step,
 * or by direct assignment, which prepares a state without one. Tests that read the page layout
 * first give the view a size and redraw the selection marks. Shared settings, such as the
 * reference style and the platform's screen, are put back afterwards, because other tests use them
 * too.
 */
import { expect, test } from 'vitest'
import { applyFitToPage } from '../../model/page/page-changes'
import { platform } from '../../../common/base/platform'
import { c_oZylRestrictionType } from '../../../common/base/constants/restriction-type'
import { referenceStyle } from '../../formula/text/formula-language'
import { HeaderFooterRecord } from '../../model/page/header-footer-record'
import { getPrintTitles } from '../../model/page/print-titles'
import { PrintedErrors } from '../../model/page/page-setup'
import type { Worksheet } from '../../model/worksheet'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { formatProperties } from '../../format/style-manager'
import { setFormat } from '../../model/range/range-format'
import { CellRectangle } from '../../model/cell-rectangle'
import { SheetViewKind } from '../../model/sheet-view-record'
import { pageEdgeDrag } from '../../view/print/page-drag'
import { printAreaOf } from '../../view/print/print-ranges'
import { redrawSelectionMarks } from '../../view/sheet-painting/selection-marks'
import { pageLayoutEdgeAt } from '../../view/sheet/grip-hit-tests'
import { setFitToPages } from '../../view/print/fit-to-pages'
import { isSelectionOutsidePrintArea, printTitlesPresetRange } from '../../view/print/page-options'
import { textOfPage } from '../../view/print/page-header-footer'
import { drawPagePicture, type PrintPages } from '../../view/print/print-pages'
import { calcPrintPages } from '../../view/print/print-pages'
import { TestScreens } from '../spreadsheet.test-model'

/**
 * Builds changed page options without touching those of the sheet. It needs only an object with
 * pageOptions, so a test can also pass options that zyl_getPageOptions returned.
 */
function optionsWith(
  { pageOptions }: Pick<Worksheet, 'pageOptions'>,
  setup: Partial<Worksheet['pageOptions']['pageSetup']>,
) {
  const options = pageOptions.copy()
  // The page setup is copied separately because Object.assign writes into its first argument.
  options.pageSetup = Object.assign(options.pageSetup.copy(), setup)
  return options
}

/**
 * Fills A1:B120, since the bar separates columns: the first row holds 0 and 2, the last one 119
 * and 2. At full scale a page takes 48 of these rows.
 */
const rows = Array.from({ length: 120 }, (_, row) => `${row} | 2`)

test('all page options are changed in one step, and setting the same ones again adds no step', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  // The scale of 400 contradicts fitting to one page. Fitting wins, so the scale that is read back
  // below is less than 60.
  const change = {
    options: optionsWith(sheet, { fitToWidth: 1, fitToHeight: 1, scale: 400 }),
    titles: { rows: '1:2', columns: 'A:A' },
    headerFooter: new HeaderFooterRecord({ oddHeader: '&CR&&D' }),
  }
  for (let times = 0; times < 2; times++) editor.zyl_setPageOptions(new Map([[0, change]]))
  const { scale = 0 } = sheet.pageOptions.pageSetup
  expect(scale).toBeLessThan(60)
  expect(editor.zyl_calcPrintPages()!.pages).toHaveLength(1)
  // The titles were given without dollar signs, but are read back as absolute references.
  expect(getPrintTitles(sheet)).toEqual({ rows: '$1:$2', columns: '$A:$A' })
  // This fits the sheet to the numbers of pages it already has, so the history still contains a
  // single step.
  setFitToPages(sheet, 1, 1)
  expect(screens.undoAll()).toBe(1)
})

test('a sheet that is not fitted to pages uses its scale, even if its file contains a number of pages to fit it to', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  // Assigning the options directly sets the numbers of pages without turning on fitting, and
  // leaves the history empty.
  sheet.pageOptions = optionsWith(sheet, { fitToWidth: 1, fitToHeight: 1 }).share()
  // Starts from the options the editor reports, changes some of them and sends all of them back,
  // as a dialog would do.
  const choose = (setup: Parameters<typeof optionsWith>[1]): void => {
    const { options } = editor.zyl_getPageOptions(0)!
    editor.zyl_setPageOptions(new Map([[0, { options: optionsWith({ pageOptions: options }, setup) }]]))
  }
  // Sending back the reported options unchanged must not count as a change, even though the sheet
  // has numbers of pages that it doesn't use.
  choose({})
  expect(sheet.workbook.history.canUndo()).toBe(false)
  // Half the scale puts 96 rows instead of 48 on a page, so 120 rows need two pages.
  choose({ scale: 50 })
  expect([sheet.pageOptions.pageSetup.scale, editor.zyl_calcPrintPages()!.pages.length]).toEqual([50, 2])
  // The same numbers that had no effect when assigned directly do turn on fitting when they are
  // chosen through the command.
  choose({ fitToWidth: 1, fitToHeight: 1 })
  expect(editor.zyl_calcPrintPages()!.pages).toHaveLength(1)
})

test('printing the whole workbook can be limited to a list of sheets', async () => {
  const { editor } = await TestScreens.open({ One: ['1'], Two: ['2'], Three: ['3'] })
  const printed = (sheetIndexes?: readonly number[]) =>
    calcPrintPages(editor.workbook, { kind: 'workbook', ...(sheetIndexes && { sheetIndexes }) }).pages.map(
      ({ sheetIndex }) => sheetIndex,
    )
  // The pages follow the order of the list, not that of the workbook: [2, 0] prints the third
  // sheet before the first.
  expect([printed(), printed([2, 0])]).toEqual([
    [0, 1, 2],
    [2, 0],
  ])
})

test('blank pages are left out, except for one of an empty sheet', async () => {
  // The 20 bars put the note into U121, far from the other contents. The pages between them have
  // nothing to print.
  const { editor, sheet } = await TestScreens.open({ Sheet1: [...rows, `${'|'.repeat(20)}note`], Sheet2: [] })
  const printed = () =>
    calcPrintPages(editor.workbook, { kind: 'workbook' }).pages.map(
      ({ sheetIndex, range, sheetPageIndex }) => `${sheetIndex} ${range.toA1()} ${sheetPageIndex}`,
    )
  const fill = (address: string, rgb: number) =>
    setFormat(
      sheet.getRangeByAddress(address)!,
      formatProperties.fill,
      new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb }) }),
    )
  // A page takes 48 rows and the ten columns A to J. The third page ends at row 121 because of the
  // note.
  const list = ['0 A1:J48 0', '0 A49:J96 1', '0 A97:J121 2']
  // White cells look like blank paper, so U1:U48 and U49:U96 are still left out. The page numbers
  // within the sheet skip them: U97:U121 follows as 3. The empty second sheet gets its one page
  // and starts at 0 again.
  fill('U1:U50', 0xffffff)
  expect(printed()).toEqual([...list, '0 U97:U121 3', '1 A1 0'])

  // A visible colour in U50 is enough to print U49:U96, although the cell has no contents.
  fill('U50', 0xff0000)
  // The text runs from I1 over J1 into K1. That makes K1:T48 a page with something to see,
  // although its own cells are empty.
  sheet.getRangeByAddress('I1')!.setValueText('a text that continues on the next page')
  // Pages go down the sheet first and then to the right, so K1:T48 comes after all pages of the
  // columns A to J.
  const all = [...list, '0 K1:T48 3', '0 U49:U96 4', '0 U97:U121 5', '1 A1 0']
  expect(printed()).toEqual(all)
  // Repeated titles alone don't fill a page.
  editor.zyl_setPageOptions(new Map([[0, { options: sheet.pageOptions, titles: { columns: 'A:A', rows: '' } }]]))
  expect(printed()).toHaveLength(all.length)
})

test('a sheet that is fitted to pages without a number of pages is printed on one page', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  // Turns on fitting without giving any numbers of pages, which counts as one page in each
  // direction.
  applyFitToPage(sheet, true)
  const count = () => editor.zyl_calcPrintPages()!.pages.length
  expect(count()).toBe(1)
  // A zero leaves the number of pages in that direction open. The width still has to fit on one
  // page, but the 120 rows may break again.
  setFitToPages(sheet, 1, 0)
  expect(count()).toBeGreaterThan(1)
})

test('in read-only mode the chosen page options are shown, but there is nothing to undo', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  const view = editor.view!
  view.resize({ width: 600, height: 500 })
  editor.zyl_setRestriction(c_oZylRestrictionType.View)
  // Applies a scale through the command, then redraws the marks, so that the layout read from the
  // view belongs to the new scale.
  const shownPages = (scale: number): number | undefined => {
    editor.zyl_setPageOptions(new Map([[0, { options: optionsWith(sheet, { scale }) }]]))
    redrawSelectionMarks(view.activeSheetView)
    return view.activeSheetView.pageLayout?.pages.length
  }
  // At a scale of 50 a page takes 96 rows, so 120 rows need 2 pages. At 200 it takes 24, which
  // gives 5.
  expect([shownPages(50), shownPages(200)]).toEqual([2, 5])
  // In read-only mode the command applies the options directly, without a lock or a recorded
  // action, so the history stays empty.
  expect(sheet.workbook.history.canUndo()).toBe(false)
})

test('page breaks are only calculated up to the visible rows, and not at all if everything fits on one page', async () => {
  const screens = await TestScreens.open({ Sheet1: Array.from({ length: 3000 }, (_, row) => `${row}`) })
  const { editor, sheet } = screens
  const view = editor.view!
  const sheetView = view.activeSheetView
  view.resize({ width: 600, height: 500 })
  // The calculation for printing covers all 3000 rows, whatever is visible, and serves as the
  // reference for the layouts of the view.
  const all = editor.zyl_calcPrintPages()!.pages.map(({ range }) => range.toA1())
  const shownPages = (): readonly string[] | undefined => {
    redrawSelectionMarks(sheetView)
    return sheetView.pageLayout?.pages.map(range => range.toA1())
  }
  const first = shownPages()!
  expect(first.length).toBeLessThan(5)
  // Showing the last row makes the layout reach the end of the sheet, so it has to match the
  // complete list.
  view.showCell(sheetView, { row: 2999, column: 0 })
  expect(shownPages()).toEqual(all)
  // The shorter layout must be the beginning of the complete one. Otherwise page breaks would jump
  // while the user scrolls down.
  expect(all.slice(0, first.length)).toEqual(first)
  setFitToPages(sheet, 1, 1)
  // Drops the layout of the earlier scale, so that it can't be mistaken for a new one. With a
  // single page there are no breaks to show.
  sheetView.pageLayout = undefined
  expect(shownPages()).toBeUndefined()
})

test('print titles are typed in the reference style of the user, and an empty text removes them', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  const set = (columns: string, titleRows: string) =>
    editor.zyl_setPageOptions(new Map([[0, { options: sheet.pageOptions, titles: { columns, rows: titleRows } }]]))
  // The reference style is shared by everything that runs here, so it is switched back even if a
  // command throws.
  referenceStyle.isR1C1 = true
  try {
    // In this style C1:C2 means the first two columns and R3 the third row, which are A:B and 3:3
    // in the other style.
    set('C1:C2', 'R3')
    // Sends back the titles exactly as they were reported. They must be understood in the same
    // style and must not add an undo step.
    const { columns = '', rows: titleRows = '' } = editor.zyl_getPageOptions(0)!.titles
    set(columns, titleRows)
  } finally {
    referenceStyle.isR1C1 = false
  }
  expect(getPrintTitles(sheet)).toEqual({ rows: '$3:$3', columns: '$A:$B' })
  // A text that is no reference leaves the titles as they are, unlike an empty text, which removes
  // them.
  set('nonsense!', '')
  expect(getPrintTitles(sheet).columns).toBe('$A:$B')
  const view = editor.view!.activeSheetView
  expect(printTitlesPresetRange(view, 'current', true)).toBe('$A:$B')
  // No rows are frozen in this sheet, so that preset has no range to offer.
  expect([printTitlesPresetRange(view, 'first', false), printTitlesPresetRange(view, 'frozen', false)]).toEqual([
    '$1:$1',
    undefined,
  ])
  set('', '')
  // The titles are kept as a defined name of the sheet. Removing both of them must remove the name
  // too, not leave an empty one.
  expect(sheet.workbook.dependencyGraph.names.findIn('Print_Titles', sheet.id)).toBeUndefined()
  // The two steps are the first titles and their removal. Neither the repeated titles nor the
  // invalid text added one.
  expect(screens.undoAll()).toBe(2)
})

test('the print area consists of the selected cells until the whole sheet is printed again', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  expect(isSelectionOutsidePrintArea(sheet)).toBe(false)
  screens.select('A1:A3', 'B7')
  editor.zyl_setPrintArea(true)
  // Each selected range starts a page of its own, even though both would fit on one.
  expect(editor.zyl_calcPrintPages()!.pages.map(({ range }) => range.toA1())).toEqual(['A1:A3', 'B7'])
  screens.select('B:B')
  // Printing the selection ignores the print area. The whole column is cut off at the last used
  // row, and its third page starts at row 97, after two pages of 48 rows.
  expect(editor.zyl_calcPrintPages({ kind: 'selection' })!.pages.at(-1)!.range.toA1()).toBe('B97:B120')
  screens.select('C9')
  expect(isSelectionOutsidePrintArea(sheet)).toBe(true)
  editor.zyl_setPrintArea(false)
  // The print area is already gone, so the second call adds no undo step.
  editor.zyl_setPrintArea(false)
  expect(screens.undoAll()).toBe(2)
})

test('first, odd and even pages have their own headers, and each sheet has a first page', () => {
  const record = new HeaderFooterRecord({
    differentFirst: true,
    differentOddEven: true,
    firstHeader: 'first',
    oddHeader: 'odd',
    evenHeader: 'even',
  })
  // Each pair holds the index of a page in the whole printout and its index within the sheet. The
  // last one begins another sheet.
  const pages = [
    [0, 0],
    [1, 1],
    [2, 2],
    [3, 0],
  ] as const
  const texts = pages.map(([pageIndex = 0, sheetPageIndex = 0]) =>
    textOfPage(record, 'Header', { pageIndex, sheetPageIndex }),
  )
  // Indexes start at 0, so index 1 is the second page and gets the even header. The page with
  // index 3 would be even too, but as the first page of its sheet it gets the first header.
  expect(texts).toEqual(['first', 'even', 'odd', 'first'])
})

/**
 * Returns the average darkness of 64 parts of a printed page, from 0 to 1. It hardly depends on the size of the
 * picture.
 */
function darkness(print: PrintPages, dotsPerMillimetre: number): number[] {
  const canvas = drawPagePicture(print, 0, dotsPerMillimetre)!
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
  const parts = new Array<number>(64).fill(0)
  // A pixel takes four values, and reading one colour channel is enough to tell how dark it is.
  for (let index = 0; index < data.length; index += 4) {
    const [x, y] = [(index / 4) % canvas.width, Math.floor(index / 4 / canvas.width)]
    // Numbers the parts row by row in a grid of 8 by 8. On a canvas of 400 by 600, the last pixel
    // (399, 599) gives 7 + 8 * 7 = 63.
    const part = Math.floor((x * 8) / canvas.width) + 8 * Math.floor((y * 8) / canvas.height)
    parts[part]! += (255 - data[index]!) / 255
  }
  // Each part covers about a 64th of the picture. With 240000 pixels that is 3750, so a black part
  // gives 64 * 3750 / 240000 = 1.
  return parts.map(part => (64 * part) / (canvas.width * canvas.height))
}

test('a printed page looks the same at another size, zoom and pixel density, and can leave out errors', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  const first = darkness(editor.zyl_calcPrintPages()!, 2)
  // Makes sure that something was drawn at all, since blank pages would pass the comparisons
  // below.
  expect(Math.max(...first)).toBeGreaterThan(0.005)
  editor.zyl_setZoom(3)
  const { screen } = platform
  // Pretends to have a dense touch screen while the second picture is drawn. The platform is
  // shared, so its screen is put back right after that.
  platform.screen = { pixelRatio: 2, isTouch: true }
  const larger = darkness(editor.zyl_calcPrintPages()!, 3)
  platform.screen = screen
  // Edges of letters are smoothed differently at another size, so small differences are allowed.
  larger.forEach((part, index) => expect(Math.abs(part - first[index]!)).toBeLessThan(0.01))
  // The zoom is still 3 here, yet at the same size the picture has to be exactly the same.
  expect(darkness(editor.zyl_calcPrintPages()!, 2)).toEqual(first)
  sheet.getRangeByAddress('A1')!.setValueText('=1/0')
  const total = () => darkness(editor.zyl_calcPrintPages()!, 2).reduce((sum, part) => sum + part)
  const withError = total()
  sheet.pageOptions = optionsWith(sheet, { errors: PrintedErrors.blank }).share()
  // With errors printed as blanks, the cell that divides by zero leaves no ink, so the page as a
  // whole gets lighter.
  expect(total()).toBeLessThan(withError)
})

test('dragging edges in the page break preview sets the print area, and moves or removes page breaks', async () => {
  const screens = await TestScreens.open({ Sheet1: rows })
  const { editor, sheet } = screens
  const view = editor.view!
  sheet.views = [Object.assign(sheet.view.copy(), { view: SheetViewKind.pageBreakPreview })]
  view.resize({ width: 600, height: 500 })
  redrawSelectionMarks(view.activeSheetView)
  // Without a print area, the used cells are the range whose edges can be dragged.
  expect(view.activeSheetView.pageLayout?.printRanges.map(range => range.toA1())).toEqual(['A1:B120'])
  const centreOf = (column: number, row: number) => {
    const { left, top, width, height } = view.activeSheetView.getVisibleCell(column, row)!
    return { x: left + width / 2, y: top + height / 2 }
  }
  // A point on the right edge of column B, which is where column C begins, at the height of the
  // fourth row.
  const edge = { ...centreOf(1, 3), x: view.activeSheetView.columnLeft(2) }
  const hit = pageLayoutEdgeAt(view.activeSheetView, edge.x, edge.y)!
  const drag = pageEdgeDrag(view, hit, () => undefined)!
  // Dropping the edge in the middle of column D includes that column, so the print area becomes
  // A1:D120.
  drag.move(centreOf(3, 3))
  drag.end()
  expect(printAreaOf(sheet).map(range => range.toA1().replaceAll('$', ''))).toEqual(['A1:D120'])

  const range = new CellRectangle(0, 0, 3, 119)
  // Describes the edge between two pages directly, as the hit test would report it, so no page has
  // to end at a visible row.
  const page = { target: 'PageLayoutEdge', kind: 'page', cursor: 'ns-resize', column: 0, range } as const
  const dragRow = (from: number, to: number): void => {
    const moved = pageEdgeDrag(view, { ...page, row: from }, () => undefined)!
    moved.move(centreOf(0, to))
    moved.end()
  }
  // The first drag turns an edge without a break of its own into a manual break. The second one
  // moves that break, so only the one at 5 remains.
  dragRow(7, 4)
  dragRow(4, 5)
  expect(sheet.rowBreaks.all.map(({ id }) => id)).toEqual([5])
  // A break before the first row of the range would separate nothing, so dragging it there removes
  // it.
  dragRow(5, 0)
  expect(sheet.rowBreaks.all).toEqual([])
})

test('drawings are printed with their sheet, and the printed range includes them', async () => {
  const screens = await TestScreens.open({ Sheet1: ['a'] })
  const { editor } = screens
  editor.view!.resize({ width: 600, height: 500 })
  const before = darkness(editor.zyl_calcPrintPages()!, 3)
  screens.select('C5')
  editor.zyl_addShapeOnSheet('rect')
  const print = editor.zyl_calcPrintPages()!
  // The sheet has text only in A1. The shape added at C5 extends the printed range to D9.
  expect(print.pages.map(({ range }) => range.toA1())).toEqual(['A1:D9'])
  // The third part of the second row in the grid of 8 by 8, where the shape is drawn.
  const part = 2 + 8
  expect(darkness(print, 3)[part]).toBeGreaterThan(before[part]! + 0.1)
})
