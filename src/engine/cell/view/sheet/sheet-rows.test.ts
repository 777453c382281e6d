/*
 * Checks how a sheet view sizes rows, spreads text over neighbouring cells and shortens numbers,
 * by changing a small in-memory workbook and reading the results back. The usual path is to build
 * a workbook, open it with `testView`, change the model, call `draw` and compare pixel sizes.
 * Automatic heights are settled during `draw` and stored in the model in points, so a height read
 * before drawing may be outdated. At pixel ratio 1 and zoom 1, a stored height of 60 points gives
 * 60 * 96 / 72 = 80 pixels. A row without a stored height is 39 pixels high instead, which is its
 * 20-pixel text height times `defaultRowScale`, 1.95.
 */
import { describe, expect, test } from 'vitest'
import { HorizontalAlign } from '../../format/cell-alignment'
import { alignmentProperties, fontProperties } from '../../format/style-manager'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { setTypedText } from '../../model/cells/cell-values'
import { mergeCells } from '../../model/range/range-merge'
import { setFormat } from '../../model/range/range-format'
import { setViewSetting } from '../../model/sheet-settings'
import { SheetRow } from '../../model/lines/rows-columns'
import {
  resetRowHeights,
  setColumnsHidden,
  setColumnWidth,
  setRowHeight,
  setRowsHidden,
} from '../../model/lines/sheet-sizes'
import { insertRows } from '../../model/structure/insert-delete'
import { describeWorkbook, testWorkbook } from '../../model/workbook.test-model'
import { registerSheetLayer, SheetLayerLevel, type MovedLines } from '../sheet-painting/sheet-layer'
import { testView } from './sheet-view.test-model'
import { overflowWidth } from './text-overflow'
import { scrollTo } from './visible-range'

/**
 * Wrapped in a column of the default 64 pixels, this needs 140 pixels, which is 105 points.
 */
const longText = 'A text that is much longer than its column is wide'

describe('automatic row heights', () => {
  test('change with the contents of the row', () => {
    const workbook = testWorkbook({ Sheet1: ['small', 'large', `${longText}`, 'high', 'custom', 'merged'] })
    const [sheet] = workbook.sheets
    const cell = (address: string) => sheet!.getRangeByAddress(address)!
    const view = testView(workbook)
    view.draw()
    const normal = view.rowHeight(0)
    // Null in the row record stands for the default height, which is scaled for the screen.
    // Heights stored in points are not scaled.
    expect([normal, view.rowRecords.heightPt(0)]).toEqual([39, null])

    setFormat(cell('A2'), fontProperties.size, 48)
    setFormat(cell('A3'), alignmentProperties.wrapText, true)
    setFormat(cell('A4'), alignmentProperties.textRotation, 90)
    // The height is chosen before the font grows, so the row must stay at 20 points although the
    // text no longer fits: 20 * 96 / 72 = 26.7, rounded to 27 pixels.
    setRowHeight(sheet!, 20, 4, 4, true)
    setFormat(cell('A5'), fontProperties.size, 48)
    // A merged cell must not enlarge its rows, so both rows 5 and 6 stay at 39 pixels despite the
    // large font.
    mergeCells(cell('A6:A7'))
    setFormat(cell('A6'), fontProperties.size, 48)
    view.draw()
    const heights = [0, 1, 2, 3, 4, 5, 6].map(row => view.rowHeight(row))
    expect(heights).toEqual([39, 80, 140, expect.closeTo(39, 1), 27, 39, 39])
    expect(view.rowRecords.heightPt(1)).toBe(60)

    setFormat(cell('A2'), fontProperties.size, 11)
    view.draw()
    // When the text shrinks again, the stored height has to disappear from the model. A leftover
    // value in points would be shown unscaled and would no longer follow the default.
    expect([view.rowHeight(1), sheet!.rows.load(1)?.height]).toEqual([39, undefined])
    // Formatting the whole row enlarges it although it has no contents. The row below has to keep
    // its default height.
    setFormat(cell('9:9'), fontProperties.size, 48)
    view.draw()
    expect([view.rowHeight(8), view.rowHeight(9)]).toEqual([80, 39])
    setFormat(cell('9:9'), fontProperties.size, 11)
    view.draw()
    expect(view.rowHeight(8)).toBe(39)
    // Text of this size needs more than the largest row height, so the model and the row record
    // both end at 409.5 points.
    setFormat(cell('A2'), fontProperties.size, 409)
    view.draw()
    expect([sheet!.rows.load(1)?.height, view.rowRecords.heightPt(1)]).toEqual([409.5, 409.5])
  })

  test('are restored by undo', () => {
    const workbook = testWorkbook({ Sheet1: ['x'] })
    const view = testView(workbook).draw()
    setFormat(workbook.sheets[0]!.getRangeByAddress('1:1')!, fontProperties.size, 48)
    expect(view.draw().rowHeight(0)).toBe(80)
    workbook.history.undo()
    expect(view.draw().rowHeight(0)).toBe(39)
  })

  test('are not used if the user has chosen a height for all rows', () => {
    const workbook = testWorkbook({ Sheet1: ['x', 'x'] })
    const [sheet] = workbook.sheets
    const view = testView(workbook).draw()
    setRowHeight(sheet!, 30, 0, lastSheetRow, true)
    setColumnWidth(sheet!, 20, 0, lastSheetColumn)
    setFormat(sheet!.getRangeByAddress('A1')!, fontProperties.size, 48)
    view.draw()
    // A height chosen for all rows turns off the scaling by 1.95, so 30 points give exactly 40
    // pixels. A1 doesn't grow either, despite its large font.
    expect([view.rowHeight(0), view.rowHeight(1), view.columnWidth(0)]).toEqual([40, 40, 140])
    resetRowHeights(sheet!, 0, lastSheetRow)
    expect(view.draw().rowHeight(1)).toBe(39)
    // `undo` returns a falsy value when nothing is left to undo, which ends the loop.
    while (workbook.history.undo()) continue
    view.draw()
    expect([view.rowHeight(0), view.rowHeight(1), view.columnWidth(0)]).toEqual([39, 39, 64])
  })

  test('do not keep rows hidden after undo if the rows have grown while they were hidden', () => {
    const workbook = testWorkbook({ Sheet1: ['x'] })
    const [sheet] = workbook.sheets
    const view = testView(workbook).draw()
    setRowsHidden(sheet!, true, 0, lastSheetRow)
    setFormat(sheet!.getRangeByAddress('A1')!, fontProperties.size, 48)
    view.draw()
    while (workbook.history.undo()) continue
    expect(view.draw().rowHeight(0)).toBe(39)
    setRowsHidden(sheet!, true, 0, lastSheetRow)
    // The second round enlarges empty cells in hidden rows and also draws after every undo step,
    // so heights are measured in the states between the steps too.
    setFormat(sheet!.getRangeByAddress('B9:D11')!, fontProperties.size, 30)
    view.draw()
    while (workbook.history.undo()) view.draw()
    expect([view.draw().rowHeight(8), sheet!.countHiddenRows(0, 99)]).toEqual([39, 0])
  })

  test('are not used for a new row between rows with the same chosen height, but below a higher title', () => {
    const workbook = testWorkbook({ Sheet1: ['Title', 'x', 'x'] })
    const [sheet] = workbook.sheets
    const view = testView(workbook).draw()
    setRowHeight(sheet!, 60, 0, 0, true)
    setRowHeight(sheet!, 45, 1, 2, true)
    const heights = () => [0, 1, 2, 3, 4].map(row => view.draw().rowHeight(row))
    const before = heights()
    // The new row lies between two rows of 45 points and takes over their height, 60 pixels. The
    // next insertion lies between the title of 60 points and a row of 45, so that row gets the
    // default of 39. Together this gives 80, 39, 60, 60, 60.
    insertRows(sheet!, 2)
    insertRows(sheet!, 1)
    expect(heights()).toEqual([80, 39, 60, 60, 60])
    workbook.history.undo()
    workbook.history.undo()
    expect(heights()).toEqual(before)
  })

  test('do not replace a lower height from the file as long as the text fits', () => {
    const workbook = testWorkbook({ Sheet1: ['x', 'x', 'x'] })
    const [sheet] = workbook.sheets
    const cell = (address: string) => sheet!.getRangeByAddress(address)!
    for (const index of [0, 1, 2]) {
      // 15 points are 20 pixels, less than the 39 of a default row. The outline level is set so
      // that the test notices if undo restores the height but loses other properties of the row.
      sheet!.rows.store(Object.assign(new SheetRow(index), { height: 15, fileHeight: 15, outlineLevel: 7 }))
    }
    const view = testView(workbook).draw()
    const heights = () => [0, 1, 2].map(row => view.rowHeight(row))
    expect(heights()).toEqual([20, 20, 20])
    sheet!.changeCell(0, 0, cell => setTypedText(cell, 'typed'))
    setFormat(cell('A2'), fontProperties.size, 48)
    setRowHeight(sheet!, 30, 2, 2, true)
    view.draw()
    // Typing a text that fits keeps the 20 pixels from the file. The larger font needs 60 points,
    // so row 1 grows to 80, and the chosen 30 points give 40.
    expect(heights()).toEqual([20, 80, 40])
    while (workbook.history.undo()) continue
    view.draw()
    expect([...heights(), sheet!.rows.getOutlineLevel(1)]).toEqual([20, 20, 20, 7])
    insertRows(sheet!, 1)
    sheet!.changeCell(1, 0, cell => setTypedText(cell, 'new'))
    view.draw()
    expect(heights()).toEqual([20, 20, 20])
  })

  // The new row takes over a low height from the file, 16.5 * 96 / 72 = 22 pixels, but not one of
  // 60 points, where it gets the default of 39.
  test.each([
    [16.5, 22],
    [60, 39],
  ])('of a new row below one of %d points from the file are %d pixels', (height, expected) => {
    const workbook = testWorkbook({ Sheet1: ['x', 'x'] })
    const [sheet] = workbook.sheets
    for (const index of [0, 1]) sheet!.rows.store(Object.assign(new SheetRow(index), { height, fileHeight: height }))
    const view = testView(workbook).draw()
    insertRows(sheet!, 1)
    expect(view.draw().rowHeight(1)).toBe(expected)
    insertRows(sheet!, 1, 3)
    expect(view.draw().rowHeight(2)).toBe(expected)
  })

  test('ignore text that wraps in hidden columns', () => {
    const workbook = testWorkbook({ Sheet1: [`${longText} | x`] })
    const [sheet] = workbook.sheets
    setFormat(sheet!.getRangeByAddress('A1')!, alignmentProperties.wrapText, true)
    // A hidden column has width 0, so wrapping its text there would give a uselessly high row. The
    // text counts again as soon as the column is shown.
    setColumnsHidden(sheet!, true, 0)
    const view = testView(workbook).draw()
    expect([view.rowHeight(0), sheet!.rows.load(0)?.height]).toEqual([39, undefined])
    setColumnsHidden(sheet!, false, 0)
    expect(view.draw().rowHeight(0)).toBe(140)
  })

  test('are the same in points on every screen', () => {
    const pointsOn = (pixelRatio: number, zoom: number) => {
      const workbook = testWorkbook({ Sheet1: [longText] })
      setFormat(workbook.sheets[0]!.getRangeByAddress('A1')!, alignmentProperties.wrapText, true)
      testView(workbook, { pixelRatio, zoom }).draw()
      // Returns points from the model, not pixels, because the stored height must not depend on
      // the screen where the workbook was opened.
      return workbook.sheets[0]!.rows.load(0)?.height
    }
    expect([pointsOn(1, 0.7), pointsOn(3, 1.37), pointsOn(2, 1)]).toEqual(Array(3).fill(pointsOn(1, 1)))
  })

  test('are the only thing that changes when a workbook is viewed', () => {
    const rows = Array.from({ length: 80 }, (_, row) => `${row} | ${longText} | ${longText}`)
    const workbook = testWorkbook({ Sheet1: rows })
    const [sheet] = workbook.sheets
    setRowHeight(sheet!, 15, 10, 20)
    // B15 is in row 14, within the rows 10 to 20 whose height was set above, so its wrapped text
    // must not change the row. B41 is in row 40, which has no such height and is the one that may
    // change.
    setFormat(sheet!.getRangeByAddress('B15')!, alignmentProperties.wrapText, true)
    setFormat(sheet!.getRangeByAddress('B41')!, alignmentProperties.wrapText, true)
    const canUndo = workbook.history.canUndo()
    const view = testView(workbook)
    const before = describeWorkbook(workbook).split('\n')
    // Scrolls in small steps until the 80 filled rows have passed, so that drawing reaches row 40
    // as well.
    for (let screen = 0; view.visibleCellRange.r1 < 80; screen++) {
      scrollTo(view, { vertical: 40 * screen })
      view.draw()
    }
    const after = describeWorkbook(workbook).split('\n')
    expect(after.filter(line => !before.includes(line))).toEqual([expect.stringMatching(/^row 40 height=/)])
    expect(workbook.history.canUndo()).toBe(canUndo)
  })
})

test('sheet layers are told the first row that has moved', () => {
  const moves: MovedLines[] = []
  registerSheetLayer({ level: SheetLayerLevel.Drawings, moveLines: (_view, lines) => moves.push(lines) })
  const workbook = testWorkbook({ Sheet1: ['1', '2', '3'] })
  const view = testView(workbook)
  view.draw()
  // Empties the array in place, since the registered layer keeps adding to this same one. What the
  // first draw reported is not part of the test.
  moves.length = 0
  view.draw()
  expect(moves).toEqual([])
  setFormat(workbook.sheets[0]!.getRangeByAddress('A2')!, fontProperties.size, 40)
  view.draw()
  expect(moves).toEqual([{ areRows: true, first: 1 }])
  setViewSetting(workbook.sheets[0]!, 'rightToLeft', true)
  view.draw()
  expect(moves.at(-1)).toEqual({ areRows: true, first: 0 })
})

test('texts overflow into empty neighbours on the sides where they are not aligned', () => {
  const workbook = testWorkbook({ Sheet1: ['| | | | text | | | x'] })
  const [sheet] = workbook.sheets
  const view = testView(workbook)
  const overflow = (align: 'left' | 'center' | 'right', width: number) => {
    const { left, right, maxWidth } = overflowWidth(view, 4, 0, align, width)
    return [left, right, maxWidth]
  }
  // Columns are 64 pixels wide. Left-aligned text of width 100 needs one more column, 128 in
  // total, and right-aligned text of width 150 needs two, 192. Centred text needs half its width
  // on each side: 32 from its own cell plus a whole neighbour gives 96, twice that 192.
  expect([overflow('left', 100), overflow('right', 150), overflow('center', 100)]).toEqual([
    [0, 1, 128],
    [2, 0, 192],
    [1, 1, 192],
  ])
  // Overflow stops at the "x" in column 7, so only columns 5 and 6 are used, however long the text
  // is.
  expect(overflow('left', 1000)).toEqual([0, 2, 192])
  mergeCells(sheet!.getRangeByAddress('C1:D1')!)
  // Column 3 now belongs to a merged area, which stops the overflow even though its cells are
  // empty.
  expect(overflow('right', 150)).toEqual([0, 0, 64])
  setViewSetting(sheet!, 'rightToLeft', true)
  // The alignment refers to the screen, so in a right-to-left sheet the directions are swapped:
  // right-aligned text goes on into column 5, and left-aligned text meets the merged area at
  // column 3.
  expect([overflow('right', 100), overflow('left', 100)]).toEqual([
    [0, 1, 128],
    [0, 0, 64],
  ])
})

test('texts with line breaks are shown in one line unless their cells wrap', () => {
  const workbook = testWorkbook({ Sheet1: ['x'] })
  const [sheet] = workbook.sheets
  sheet!.changeCell(0, 0, cell => setTypedText(cell, 'one\r\ntwo\nthree'))
  const view = testView(workbook)
  // Reads the cell cache without drawing, so the second check also requires that a format change
  // replaces the cached layout.
  const lineCount = () => view.cellCache.get(0, 0).text!.layout.lines.length
  expect(lineCount()).toBe(1)
  setFormat(sheet!.getRangeByAddress('A1')!, alignmentProperties.wrapText, true)
  expect(lineCount()).toBe(3)
})

test('numbers that don’t fit lose digits or are replaced by "#", but are never cut off', () => {
  const workbook = testWorkbook({ Sheet1: ['1234567.891 | 12345678901234 | 0.000012345 | 45000 | 123456789'] })
  const [sheet] = workbook.sheets
  sheet!.getRangeByAddress('D1')!.setNumberFormat('yyyy-mm-dd hh:mm')
  sheet!.getRangeByAddress('E1')!.setNumberFormat('0.00')
  // Left-aligned text could overflow to the right. The number in A1 must be shortened all the
  // same.
  setFormat(sheet!.getRangeByAddress('A1')!, alignmentProperties.horizontal, HorizontalAlign.left)
  const view = testView(workbook)
  const textsAt = (width: number) => {
    setColumnWidth(sheet!, width, 0, 4)
    view.draw()
    return [0, 1, 2, 3, 4].map(column => {
      const { codePoints } = view.cellCache.get(0, column).text!.layout
      return String.fromCodePoint(...codePoints)
    })
  }
  expect(textsAt(20)).toEqual(['1234567.891', '12345678901234', '0.000012345', '2023-03-15 00:00', '123456789.00'])
  // Numbers without a chosen format are rounded or switch to an exponent, such as 1234567.891 to
  // 1234568. The date and the number with format 0.00 can't give up digits, so they become "#"
  // signs, as many as fit: 8 at width 9 and 5 at width 6.
  expect(textsAt(9)).toEqual(['1234568', '1.23E+13', '1.235E-05', '########', '########'])
  expect(textsAt(6)).toEqual(['1E+06', '1E+13', '1E-05', '#####', '#####'])
})
