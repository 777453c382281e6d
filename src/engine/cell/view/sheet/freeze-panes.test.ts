/*
 * Checks freezing from the command down to the drawn view, and the dragging of frozen lines and of
 * column and row edges. Two states have to be told apart: the sheet's frozen cell, which is saved
 * and undone, and `view.frozenCell`, which leaves out rows or columns that don't fit into the
 * view. Most of the tests change the sheet through a view and then compare one or both. Rows and
 * columns are counted from 0, so a frozen cell C4 means 2 columns and 3 rows.
 */
import { describe, expect, test } from 'vitest'
import { CellRectangle, lastSheetColumn, lastSheetRow, wholeSheet } from '../../model/cell-rectangle'
import { setRowsHidden } from '../../model/lines/sheet-sizes'
import { mergeCells } from '../../model/range/range-merge'
import { getFrozenCell, setFrozenCell as setFrozenCellOfSheet } from '../../model/sheet-settings'
import { FrozenPane, SheetViewRecord } from '../../model/sheet-view-record'
import { insertColumns, insertRows, removeColumns } from '../../model/structure/insert-delete'
import { testWorkbook } from '../../model/workbook.test-model'
import { redrawSelectionMarks } from '../sheet-painting/selection-marks'
import { columnAtX } from './cell-hit-tests'
import { freezePanes, frozenCellAfterInsertDelete, setFrozenCell } from './freeze-panes'
import { frozenLineGripAt } from './grip-hit-tests'
import { drawColumnResizeGuide, drawFrozenLineGuide, drawRowResizeGuide } from './resize-guides'
import { initMetrics } from './sheet-metrics'
import type { SheetGridView } from './sheet-grid-view'
import { testView } from './sheet-view.test-model'
import { scrollTo } from './visible-range'

/**
 * Reads the sheet's own setting, not what the view has room for. A1 means that nothing is frozen.
 */
const frozenIn = ({ model }: SheetGridView): string => getFrozenCell(model).toA1()

describe('freezing', () => {
  test('depends on the command or on the selection', () => {
    const workbook = testWorkbook()
    const [sheet] = workbook.sheets
    const view = testView(workbook)
    const notices: string[] = []
    // The notice is sent only when the sheet changes between frozen and unfrozen. The second
    // `firstRow` returns early, and `firstColumn` replaces one frozen line by another, so A2
    // remains the only notice until the sheet is unfrozen.
    view.bookView.bus.handle('updateSheetViewSettings', () => void notices.push(frozenIn(view)))
    freezePanes(view, 'firstRow')
    freezePanes(view, 'firstRow')
    freezePanes(view, 'firstColumn')
    expect([frozenIn(view), notices]).toEqual(['B1', ['A2']])
    freezePanes(view)
    expect([frozenIn(view), view.frozenCell, notices]).toEqual(['A1', null, ['A2', 'A1']])

    const frozenFor = (range: CellRectangle, row = range.r1, column = range.c1): string => {
      // Without this reset, `freezePanes` would unfreeze the sheet left frozen by the call before,
      // instead of looking at the selection.
      setFrozenCell(view, 0, 0)
      sheet!.selection.reset(range, { row, column })
      freezePanes(view)
      return frozenIn(view)
    }
    // Whole rows 5 to 7 are selected, and the first of them is frozen too, so the scrolling part
    // starts at row 6. In the same way, columns C and D give D1.
    expect(frozenFor(new CellRectangle(0, 4, lastSheetColumn, 6))).toBe('A6')
    expect(frozenFor(new CellRectangle(2, 0, 3, lastSheetRow))).toBe('D1')
    expect(frozenFor(new CellRectangle(2, 3))).toBe('C4')
    mergeCells(sheet!.getRangeByAddress('B2:C4')!)
    // The active cell is C3, inside the merged area, but the upper left cell of the selected range
    // counts. The area is therefore not cut by the frozen lines.
    expect(frozenFor(new CellRectangle(1, 1, 2, 3), 2, 2)).toBe('B2')
    const { c2, r2 } = view.visibleCellRange
    setFrozenCell(view, 0, 0)
    // At A1, half of the visible cells are frozen. The visible range starts at 0 once the sheet is
    // unfrozen, so halving its last column and row is enough.
    const expected = new CellRectangle(Math.trunc(c2 / 2), Math.trunc(r2 / 2)).toA1()
    expect(frozenFor(new CellRectangle(0, 0))).toBe(expected)
    // The sheet is still frozen here. A given cell takes priority over unfreezing.
    freezePanes(view, undefined, { row: 3, column: 1 })
    expect(frozenIn(view)).toBe('B4')
  })

  // Columns A and B are frozen. Deleting B and C takes away one of them, and deleting A to F both.
  // A column inserted at C, directly behind the frozen ones, joins them, while one inserted at D
  // doesn't.
  test.each([
    ['deleting', 'columns', 'B1:C1', 1],
    ['deleting', 'columns', 'C1:D1', 2],
    ['deleting', 'columns', 'A1:F1', 0],
    ['inserting', 'columns', 'C1', 3],
    ['inserting', 'columns', 'D1', 2],
    ['inserting', 'rows', 'A1', 2],
  ] as const)('with two frozen columns, %s the %s %s leaves %i frozen columns', (change, kind, range, column) => {
    const view = testView(testWorkbook())
    setFrozenCell(view, 2, 0)
    // The result is null, not the old cell, if nothing changes, so the rows that expect 2 columns
    // are compared with null.
    const after = frozenCellAfterInsertDelete(view, kind, CellRectangle.fromA1(range)!, change === 'inserting')
    expect(after).toEqual(column === 2 ? null : { row: 0, column })
  })

  test('is adjusted when rows or columns are inserted or deleted, also in undo and redo', () => {
    const workbook = testWorkbook()
    const [sheet] = workbook.sheets
    const view = testView(workbook)
    freezePanes(view, undefined, { row: 3, column: 2 })
    const states = [frozenIn(view)]
    for (const change of [
      () => insertRows(sheet!, 1, 2),
      () => removeColumns(sheet!, 0),
      () => insertColumns(sheet!, 5),
      () => insertRows(sheet!, 0),
    ]) {
      change()
      view.draw()
      states.push(frozenIn(view))
    }
    expect(states).toEqual(['C4', 'C6', 'B6', 'B6', 'B7'])
    // Each undo leads back to the state before one change, so the last state is left out and the
    // others are taken in reverse order. The scrolling rows must start directly below the frozen
    // ones each time.
    for (const state of states.slice(0, -1).reverse()) {
      workbook.history.undo()
      view.draw()
      expect([frozenIn(view), view.visibleCellRange.r1]).toEqual([state, view.frozenRows])
    }
    // The fifth undo takes back the freezing itself, which is why the redo loop below begins with
    // C4 and runs through all five states.
    workbook.history.undo()
    expect(frozenIn(view)).toBe('A1')
    for (const state of states) {
      workbook.history.redo()
      expect(frozenIn(view)).toBe(state)
    }
  })
})

// The split counts decide, and the first visible cell is used only if both are 0. Counts beyond
// the sheet are limited to the last column, XFD, and one that isn't a number counts as 0. Panes in
// the state "split" freeze nothing.
test.each([
  ['frozen', 0, 1, 'B200', 'A2'],
  ['frozenSplit', 2, 0, 'H1', 'C1'],
  ['frozen', 0, 0, 'B3', 'B3'],
  ['frozen', 1e9, Number.NaN, 'B3', 'XFD1'],
  ['split', 1200, 900, 'B200', 'A1'],
])('a file with "%s" panes at %d, %d and first cell %s is frozen at %s', (state, xSplit, ySplit, first, expected) => {
  const workbook = testWorkbook()
  const pane = new FrozenPane({ state, xSplit, ySplit, topLeftCell: CellRectangle.fromA1(first)! })
  workbook.sheets[0]!.view = new SheetViewRecord({ pane })
  expect(frozenIn(testView(workbook))).toBe(expected)
})

test('undo restores the panes and the scroll position of a file', () => {
  const workbook = testWorkbook()
  const [sheet] = workbook.sheets
  // One row is frozen, and the rows below it are scrolled to row 200. Comparing the whole pane
  // after undo covers this scroll position too, which the frozen cell alone wouldn't show.
  const pane = new FrozenPane({ state: 'frozenSplit', ySplit: 1, topLeftCell: new CellRectangle(1, 199) })
  sheet!.view = new SheetViewRecord({ pane })
  const view = testView(workbook)
  // The second change unfreezes the sheet, because it is already frozen. Each change is undone
  // before the next, so all three start from the pane of the file.
  for (const change of [() => insertRows(sheet!, 0, 1), () => freezePanes(view), () => setFrozenCell(view, 2, 8)]) {
    change()
    expect(frozenIn(view)).not.toBe('A2')
    workbook.history.undo()
    expect(sheet!.view.pane?.toObject()).toEqual(pane.toObject())
  }
})

test('frozen rows and columns that fill the view scroll with the others, and those that leave room stay', () => {
  const workbook = testWorkbook()
  setFrozenCellOfSheet(workbook.sheets[0]!, { row: 59, column: 2 })
  const view = testView(workbook, { width: 300, height: 500 })
  const shown = (): unknown[] => [view.frozenCell?.toA1() ?? null, view.visibleCellRange.r1]
  view.draw()
  // The 59 rows don't fit into 500 pixels and are left out of the view's frozen cell, while the 2
  // columns stay frozen.
  expect(shown()).toEqual(['C1', 0])
  scrollTo(view, { vertical: 600 })
  expect(view.visibleCellRange.r1).toBeGreaterThan(100)
  // When a keyboard covers the lower part of the view, the frozen rows only scroll if no other row fits below them.
  setFrozenCell(view, 2, 8)
  // The first row below them is hidden, as it can be in a filtered list.
  setRowsHidden(workbook.sheets[0]!, true, 8)
  // The unused rows can be hidden, too.
  setRowsHidden(workbook.sheets[0]!, true, 99, lastSheetRow)
  scrollTo(view, { vertical: 0 })
  // This is the lower edge of the first shown row below the frozen ones. A view of exactly this
  // height can keep them frozen, and one pixel less can't. As row index 8 is hidden, starting at 8
  // or at 9 shows the same rows.
  const endOfNextRow = view.rowTop(10)
  for (const [height, frozen, firstRow] of [
    [endOfNextRow, 'C9', 9],
    [endOfNextRow - 1, 'C1', 0],
    [500, 'C9', 8],
  ] as const) {
    view.cellCanvas.setShownHeight(height)
    initMetrics(view)
    view.draw()
    expect([...shown(), view.scrolledY]).toEqual([frozen, firstRow, 0])
    // No row is skipped when the rows above it are frozen again.
    if (firstRow === 0) scrollTo(view, { vertical: 1 })
  }
  setRowsHidden(workbook.sheets[0]!, false, 99, lastSheetRow)
  scrollTo(view, { vertical: 600 })
  const before = view.visibleCellRange.r1
  setFrozenCell(view, 9, 99)
  // Neither 9 columns nor 99 rows fit, so the view freezes nothing and keeps its scroll position,
  // but the sheet still stores J100. The next command therefore unfreezes instead of freezing
  // again.
  expect([shown(), frozenIn(view)]).toEqual([[null, before], 'J100'])
  freezePanes(view)
  expect(frozenIn(view)).toBe('A1')
})

test('the frozen lines can be grabbed at the headers and dropped between columns', () => {
  const view = testView(testWorkbook())
  const { cellsLeft, cellsTop, headersHeight } = view
  expect(frozenLineGripAt(view, cellsLeft, headersHeight / 2)).toEqual({
    result: true,
    cursor: 'move',
    name: 'FrozenColumnsLine',
  })
  // Both lines are within reach at this corner, and the rows' line wins because it is tested last.
  // A point 9 pixels away is beyond the margin of 2.
  expect(frozenLineGripAt(view, cellsLeft, cellsTop).name).toBe('FrozenRowsLine')
  expect(frozenLineGripAt(view, cellsLeft + 9, 5)).toEqual({ result: false, cursor: 'move', name: '' })
  const options = { snapToAnchor: true, noExtrapolation: true }
  // The result is the column whose right edge is nearest. Columns are 64 pixels wide, so between
  // the edges at 64 and 128 the result changes at 96: 90 gives column 0 and 100 gives column 1.
  expect([60, 90, 100, 170].map(x => columnAtX(view, cellsLeft + x, options)?.column)).toEqual([0, 0, 1, 2])
  drawFrozenLineGuide(view, cellsLeft + 100, 5, 'FrozenColumnsLine')
  drawFrozenLineGuide(view, 5, cellsTop + 100, 'FrozenRowsLine')
})

test('dragging the edge of a column or row reports its new size', () => {
  const view = testView(testWorkbook(), { pixelRatio: 2, zoom: 1.5 })
  const { cellsLeft, cellsTop } = view
  // One pixel of the sheet is 2 × 1.5 = 3 pixels of the canvas. The edge is dragged to a width of
  // 61, but `x` belongs to the column's present edge, 64 × 3 = 192, and is divided by the pixel
  // ratio of 2.
  expect(drawColumnResizeGuide(view, 0, cellsLeft - 1 + 61 * 3, 0)).toEqual({
    kind: 'ResizeColumn',
    sizeInUnits: 8,
    sizeInPixels: 61,
    x: (cellsLeft - 1 + 192) / 2,
    y: cellsTop / 2,
  })
  // The pointer is left of the column's own left edge. The size stops at 0 and doesn't become
  // negative.
  expect(drawColumnResizeGuide(view, 1, cellsLeft, 0).sizeInPixels).toBe(0)
  expect(drawRowResizeGuide(view, 0, cellsTop - 1 + 60, 0)).toMatchObject({ sizeInPixels: 40, sizeInUnits: 15 })
})

test('frozen columns and rows can be resized, however far the others are scrolled', () => {
  const view = testView(testWorkbook())
  setFrozenCell(view, 2, 2)
  scrollTo(view, { horizontal: 20, vertical: 30 })
  const { cellsLeft, cellsTop } = view
  // Column 1 starts 64 pixels from the left edge of the cells because it is frozen. If the scroll
  // position were included, the size would differ from 50.
  expect(drawColumnResizeGuide(view, 1, cellsLeft + 64 - 1 + 50, 0).sizeInPixels).toBe(50)
  expect(drawRowResizeGuide(view, 1, cellsTop + 39 - 1 + 50, 0).sizeInPixels).toBe(50)
})

// These states leave little or nothing to lay out. Apart from the last line, the test only
// requires that drawing, scrolling, hit tests and selection marks finish without an error.
test.each<[what: string, spoil: (view: SheetGridView) => void]>([
  ['all rows and columns hidden', ({ model }) => void (model.allRows.hidden = model.allColumns.hidden = true)],
  ['default sizes of 0', ({ model }) => void (model.allRows.height = model.allColumns.width = 0)],
  ['a frozen part larger than the canvas', view => setFrozenCell(view, 40, 200)],
  ['a merged area over the whole sheet', ({ model }) => void model.merges.add(wholeSheet, undefined)],
])('with %s, the sheet is still drawn and can be unfrozen', (_, spoil) => {
  const workbook = testWorkbook({ Sheet1: ['1 | text', '2'] })
  const view = testView(workbook)
  spoil(view)
  // Some of the cases set fields of the model directly, so the view is told that its layout is out
  // of date before it draws.
  view.outdateLayout()
  view.draw()
  scrollTo(view, { horizontal: 30, vertical: 1000 })
  view.draw()
  columnAtX(view, 1e6)
  workbook.sheets[0]!.selection.reset(wholeSheet)
  redrawSelectionMarks(view)
  setFrozenCell(view, 1, 1)
  setFrozenCell(view, 0, 0)
  expect(view.frozenCell).toBeNull()
})

test('a canvas without a size draws nothing', () => {
  const view = testView(testWorkbook({ Sheet1: ['1'] }), { width: 0, height: 0 })
  view.draw()
  expect(view.cellCanvas.renderer).toBeUndefined()
})
