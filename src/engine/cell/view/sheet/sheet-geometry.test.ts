/*
 * Checks that sizes, scrolling and hit tests of a sheet view agree with each other and with the
 * painted pixels. Sizes, hidden lines and frozen cells are set on the model, and the view lays out
 * its lines again when a position is next asked for. A new zoom is different, as it takes effect
 * only with the next drawing. The broadest test gives each cell a colour that contains its row and
 * column, so that a pixel read from the canvas tells which cell was painted there.
 */
import { describe, expect, test } from 'vitest'
import { RgbColor } from '../../format/cell-colors'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { formatProperties } from '../../format/style-manager'
import { CellRectangle, lastSheetRow } from '../../model/cell-rectangle'
import { setFormat } from '../../model/range/range-format'
import { setFrozenCell, setViewSetting } from '../../model/sheet-settings'
import { setColumnsHidden, setColumnWidth, setRowHeight, setRowsHidden } from '../../model/lines/sheet-sizes'
import type { Workbook } from '../../model/workbook'
import { testWorkbook } from '../../model/workbook.test-model'
import { cellAtPoint, columnAtX, rowAtY } from './cell-hit-tests'
import type { SheetGridView } from './sheet-grid-view'
import { pixelsOf, testView } from './sheet-view.test-model'
import { changeZoom } from './sheet-updates'
import { horizontalScrollRange, scrollPosition, scrollTo, verticalScrollRange } from './visible-range'

test('column widths in characters are converted to whole pixels', () => {
  const workbook = testWorkbook()
  const [sheet] = workbook.sheets
  // With digits 7 pixels wide, 8.7109375 characters come to 60.98 pixels and 9.140625 to 63.98,
  // which become 61 and 64.
  setColumnWidth(sheet!, 8.7109375, 1)
  setColumnWidth(sheet!, 9.140625, 2)
  const view = testView(workbook)
  expect([workbook.maxDigitWidth, ...[0, 1, 2].map(column => view.columnWidth(column))]).toEqual([7, 64, 61, 64])
  expect([1, 2].map(column => view.columnRecords.width96(column))).toEqual([61, 64])
})

test('sizes contain fractions of pixels only in the print preview', () => {
  const workbook = testWorkbook()
  const view = testView(workbook, { zoom: 1.37 })
  // The exact width is 64 * 1.37 = 87.68 pixels, which is rounded to 88 on the screen.
  expect([view.columnWidth(0), view.rowHeight(0)]).toEqual([88, 53])
  Object.assign(view.bookView, { isPrintPreview: true })
  // The flag alone doesn't change sizes that are laid out already, so all columns and rows must be
  // marked as outdated.
  view.outdateLayout()
  expect([view.columnWidth(0), view.rowHeight(0), view.columnWidth(10_000)]).toEqual(
    [87.68, 53.43, 87.68].map(size => expect.closeTo(size, 2)),
  )
})

test('a new zoom is applied when the sheet is next drawn, which also shows the active cell', () => {
  const workbook = testWorkbook()
  const view = testView(workbook).draw()
  workbook.sheets[0]!.selection.reset(new CellRectangle(2, 60))
  view.cellCanvas.setZoom(2)
  changeZoom(view, false)
  expect([view.columnWidth(0), view.visibleCellRange.r1]).toEqual([64, 0])
  view.draw()
  // `containsCell` takes the row first, whereas `CellRectangle` takes the column first. Both refer
  // to column 2 and row 60 here.
  expect([view.columnWidth(0), view.visibleCellRange.containsCell(60, 2)]).toEqual([128, true])
})

test('merged cells have a part in the frozen columns and one beside them, which is scrolled', () => {
  const workbook = testWorkbook()
  setFrozenCell(workbook.sheets[0]!, { row: 0, column: 1 })
  const view = testView(workbook).draw()
  const lefts = (): number[] => view.getVisibleParts(new CellRectangle(0, 0, 2, 0)).map(({ left }) => left)
  const [start = 0, ...others] = lefts()
  // Both parts report the left edge of the whole range rather than their own, so they are equal
  // until the view is scrolled.
  expect(others).toEqual([start])
  scrollTo(view, { horizontal: 1 })
  // The part in the scrolling pane comes first in the list, and the frozen one after it.
  const [scrolled = 0, frozen] = lefts()
  expect([scrolled < start, frozen]).toEqual([true, start])
})

/** Gives each cell its own colour, which contains the cell's row and column. */
function colorCells(workbook: Workbook, rows: number, columns: number): void {
  const [sheet] = workbook.sheets
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      // Row 3 and column 5 give 0x800305. Row and column have 8 bits each, so both must stay below
      // 256.
      const fgColor = new RgbColor({ rgb: 0x800000 | (row << 8) | column })
      const fill = new CellFill({ patternType: FillPattern.solid, fgColor })
      setFormat(sheet!.getRangeByIndexes(row, column), formatProperties.fill, fill)
    }
  }
}

function coloredView(settings: {
  frozen: boolean
  rightToLeft: boolean
  zoom: number
  pixelRatio: number
}): SheetGridView {
  const workbook = testWorkbook()
  const [sheet] = workbook.sheets
  // The coloured cells must reach beyond the visible ones, because the test reads a colour from
  // each visible cell. At zoom 0.5, the 17 shown columns of default width alone take 17 * 32 = 544
  // pixels, more than the canvas width of 420.
  colorCells(workbook, 30, 20)
  setColumnWidth(sheet!, 4.3, 1)
  setColumnsHidden(sheet!, true, 4, 5)
  setRowHeight(sheet!, 11.3, 2)
  setRowsHidden(sheet!, true, 6)
  if (settings.frozen) setFrozenCell(sheet!, { row: 2, column: 1 })
  setViewSetting(sheet!, 'rightToLeft', settings.rightToLeft)
  return testView(workbook, { ...settings, width: 420, height: 380 })
}

describe.each([
  [false, false],
  [true, false],
  [false, true],
  [true, true],
])('with frozen cells %s and right-to-left %s', (frozen, rightToLeft) => {
  test.each([0.5, 1, 1.37, 3])('at zoom %d, points and cell positions match the painted cells', zoom => {
    // A ratio other than 1 reveals a mix-up of layout pixels, in which `cellRect` measures, and
    // canvas pixels, which the panes and hit tests use.
    const pixelRatio = zoom === 1 ? 2 : 1
    const view = coloredView({ frozen, rightToLeft, zoom, pixelRatio })
    const line = frozen ? pixelRatio : 0
    for (const position of [{}, { horizontal: 2.35, vertical: 3.15 }]) {
      scrollTo(view, position)
      view.draw()
      const colorAt = pixelsOf(view)
      let count = 0
      for (const { range, clip } of view.panes()) {
        // Mirroring swaps the two edges in a right-to-left sheet. On a canvas 420 pixels wide,
        // edges at 50 and 400 become 370 and 20, so they are sorted again.
        const [clipLeft, clipRight] = [view.toCanvasX(clip.left), view.toCanvasX(clip.right)].toSorted((a, b) => a - b)
        for (let row = range.r1; row <= range.r2; row++) {
          for (let column = range.c1; column <= range.c2; column++) {
            const { x, y, width, height } = view.cellRect(column, row)
            // A line covers the end of the frozen cells.
            const left = Math.max(Math.min(x, x + width) * pixelRatio, clipLeft!) + (rightToLeft ? line : 0)
            const right = Math.min(Math.max(x, x + width) * pixelRatio, clipRight!) - (rightToLeft ? 0 : line)
            const top = Math.max(y * pixelRatio, clip.top)
            const bottom = Math.min((y + height) * pixelRatio, clip.bottom) - line
            // Hidden cells, and those entirely outside the clip, have no pixel to compare.
            if (right <= left || bottom <= top) continue
            count++
            // The four corner pixels are tested, since an error of one pixel in a position shows
            // up there first.
            for (const pixelX of [left, right - 1]) {
              for (const level of [top, bottom - 1]) {
                const shown = colorAt(pixelX, level)
                expect([(shown >> 8) & 0xff, shown & 0xff]).toEqual([row, column])
                // Adding 0.5 aims at the middle of the pixel instead of its edge, which could be
                // the border between two cells.
                expect([rowAtY(view, level + 0.5)?.row, columnAtX(view, pixelX + 0.5)?.column]).toEqual([row, column])
              }
            }
          }
        }
      }
      // Without this, the test would also pass if all cells were skipped.
      expect(count).toBeGreaterThan(4)
    }
  })
})

describe('scrolling', () => {
  test('reaches the last row and column of the sheet, and moves by single pixels', () => {
    const view = testView(testWorkbook({ Sheet1: ['1'] }))
    // Each round aims beyond twice the current range, as the range can grow while the view
    // scrolls. The limit of 1000 rounds makes a range that stops growing fail the expectation
    // below instead of looping forever.
    for (let round = 0; round < 1000 && view.visibleCellRange.r2 < 1_048_575; round++) {
      scrollTo(view, { vertical: 2 * verticalScrollRange(view) + 100 })
    }
    expect(view.visibleCellRange.r2).toBe(1_048_575)
    for (let round = 0; round < 1000 && view.visibleCellRange.c2 < 16_383; round++) {
      scrollTo(view, { horizontal: 2 * horizontalScrollRange(view) + 100 })
    }
    expect(view.visibleCellRange.c2).toBe(16_383)
    scrollTo(view, { horizontal: 0, vertical: 0.3 })
    // A unit of the scroll position is 10 pixels here, so 0.3 leaves 3 pixels of the first row
    // scrolled away.
    expect([scrollPosition(view).vertical, view.scrollCorrectionY()]).toEqual([0.3, 3])
  })

  test('goes back to the last rows that are visible if all rows below them are hidden', () => {
    const workbook = testWorkbook({ Sheet1: ['1'] })
    const view = testView(workbook)
    scrollTo(view, { vertical: 100 })
    // Only rows 0 to 4 still take up room, and they fit into the view, so nothing may remain
    // scrolled away.
    setRowsHidden(workbook.sheets[0]!, true, 5, lastSheetRow)
    expect(scrollPosition(view).vertical).toBe(0)
    expect(view.visibleCellRange.r1).toBe(0)
  })
})

describe('a cell at a point', () => {
  test('is the one after a border, and can be beyond the laid-out columns', () => {
    const workbook = testWorkbook()
    const view = testView(workbook)
    const { columnCount } = view
    // The point at 192 lies exactly on the border between columns 2 and 3, and belongs to column 3
    // with offset 0.
    expect(cellAtPoint(view, 3 * 64, 0)).toMatchObject({ column: 3, columnOffset: 0, row: 0 })
    // Columns after the laid-out ones count with the default width of 64 pixels, so 5 pixels
    // remain within the tenth column after `columnCount`.
    expect(cellAtPoint(view, (columnCount + 10) * 64 + 5, 0, { skipRows: true })).toEqual({
      column: columnCount + 10,
      columnOffset: 5,
      row: null,
      rowOffset: 0,
    })
    // Points far outside the sheet end at its last column and row.
    expect(cellAtPoint(view, 1e9, 1e9)).toMatchObject({ column: 16_383, row: 1_048_575 })
  })

  test('is at most in the first column without its own settings if such columns are hidden', () => {
    const workbook = testWorkbook({ Sheet1: ['1 | 2'] })
    const [sheet] = workbook.sheets
    sheet!.getColumn(0)
    sheet!.getColumn(1)
    sheet!.allColumns.hidden = true
    const view = testView(workbook)
    // Columns from 2 on have no width, so column 1000 begins where column 2 does.
    expect([view.columnCount, view.columnLeft(1000)]).toEqual([2, view.columnLeft(2)])
    expect(cellAtPoint(view, 5000, 0).column).toBe(2)
    // Unlike `cellAtPoint`, `columnAtX` stays at the last column that is laid out.
    expect(columnAtX(view, 500)?.column).toBe(1)
    // Nothing is compared after this. The test only requires that such a sheet can be drawn
    // without an exception.
    view.draw()
  })
})

test('a point in front of the cells hits the columns that are scrolled away', () => {
  const view = testView(testWorkbook())
  // 64 units are 640 pixels, or ten columns of 64 pixels, so column 10 becomes the first visible
  // one.
  scrollTo(view, { horizontal: 64 })
  expect(view.visibleCellRange.c1).toBe(10)
  const { cellsLeft } = view
  // One pixel before the cells lies column 9. A point 5000 pixels further left is beyond the 640
  // scrolled pixels, and ends at column 0.
  expect([columnAtX(view, cellsLeft - 1)?.column, columnAtX(view, -5000)?.column]).toEqual([9, 0])
  expect(columnAtX(view, -5000, { noExtrapolation: true })).toBeNull()
})

test('a cell that is scrolled out of its pane has no pane', () => {
  const workbook = testWorkbook()
  setFrozenCell(workbook.sheets[0]!, { row: 1, column: 2 })
  const view = testView(workbook)
  scrollTo(view, { horizontal: 64 })
  // Columns 0 and 1 are frozen, and scrolling by ten columns makes 12 the first one beside them.
  // Column 3 is therefore in neither pane.
  expect(view.paneOfCell(3, 5)).toBeNull()
  expect([view.paneOfCell(0, 0), view.paneOfCell(12, 5)]).toMatchObject([
    { range: { c1: 0, c2: 1, r1: 0, r2: 0 }, offsetX: 0, offsetY: 0 },
    { range: { c1: 12, r1: 1 }, offsetX: 640, offsetY: 0 },
  ])
})
