/*
 * Each test acts as a user with keys, pointer points, fill handle drags or name box text, and most
 * then compare the selection as text. That text gives the ranges first and the active cell after
 * `at`; a lone cell is written without it. Each test creates its own user, so hidden lines, merged
 * areas and frozen panes don't carry over. Numeric positions are zero-based, while the texts use
 * A1 notation.
 */
import { describe, expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { FilterColumn } from '../../model/filters/filter-column'
import { ValueFilter } from '../../model/filters/value-filter'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { mergeCells } from '../../model/range/range-merge'
import { setFormat } from '../../model/range/range-format'
import { formatProperties } from '../../format/style-manager'
import { setColumnsHidden, setRowHeight, setRowsHidden } from '../../model/lines/sheet-sizes'
import { setViewSetting } from '../../model/sheet-settings'
import { TestUser } from '../book/book-view.test-model'
import { moveSelectionPoint } from '../book/selection-moves'
import { fillDrag } from '../input/grid-drags'
import { columnAtX } from '../sheet/cell-hit-tests'
import { freezePanes } from '../sheet/freeze-panes'
import { scrollPosition, scrollTo } from '../sheet/visible-range'
import { goToNameBoxText, selectionNameText } from './name-box'
import { splitSelectionToVisibleRows } from './visible-rows'

/** Creates a user whose sheet has the merged area B2:C3. Column F and rows 7 to 8 are hidden. */
function createUser(): TestUser {
  // Each string is a row, and `|` separates its cells. D2 holds the value farthest to the right
  // and A10 the lowest one, so Control+End leads to D10 although that cell is blank.
  const user = new TestUser(['1|2|3', '4| 5 ||6', '', '7', '', '', '', '', '', '8'])
  mergeCells(user.sheet.getRangeByAddress('B2:C3')!)
  setColumnsHidden(user.sheet, true, 5)
  setRowsHidden(user.sheet, true, 6, 7)
  return user
}

// Crossing a merged area keeps the row or column in which it was entered: Enter from C1 makes C2
// active, and the next one leads to C4. Enter after Tab returns to the column where the Tabs
// began: A4, B4, C4, then A5. An arrow key ends such a run, so Enter then goes straight down from
// D4 to D5. Shift+Tab past the start moves the start along: C4, D4, C4, B4, then B5.
test.each([
  ['A1', 'ArrowRight', 'B1'],
  ['A1', 'ArrowLeft', 'A1'],
  ['E1', 'ArrowRight', 'G1'],
  ['E1', 'ArrowRight ArrowLeft', 'E1'],
  ['A6', 'ArrowDown', 'A9'],
  ['A2', 'ArrowRight', 'B2:C3 at B2'],
  ['A3', 'ArrowRight ArrowRight', 'D3'],
  ['B2', 'Shift+ArrowRight', 'B2:D3 at B2'],
  ['B2', 'Shift+ArrowRight Shift+ArrowLeft', 'B2:C3 at B2'],
  ['B2', 'Shift+ArrowLeft', 'A2:C3 at B2'],
  ['D2', 'Shift+ArrowLeft', 'B2:D3 at D2'],
  ['D2', 'Shift+ArrowLeft Shift+ArrowLeft Shift+ArrowRight', 'B2:D3 at D2'],
  ['E1', 'Shift+ArrowRight', 'E1:G1 at E1'],
  ['A1', 'Shift+ArrowDown Shift+ArrowDown Shift+ArrowUp Shift+ArrowUp Shift+ArrowUp', 'A1'],
  ['A1', 'Control+ArrowRight', 'C1'],
  ['A1', 'Control+ArrowDown', 'A2'],
  ['A2', 'Control+ArrowDown', 'A4'],
  ['A4', 'Control+ArrowDown', 'A10'],
  ['A10', 'Control+ArrowDown', 'A1048576'],
  ['A1048576', 'Control+ArrowUp', 'A10'],
  ['A1', 'Control+ArrowDown Control+Shift+ArrowRight', 'A2:C3 at A2'],
  ['B2', 'Control+ArrowRight', 'D2'],
  ['B2', 'Control+End', 'D10'],
  ['B2:C3', 'Control+Shift+ArrowRight', 'B2:D3 at B2'],
  ['B2:C3', 'Control+Shift+End', 'B2:D10 at B2'],
  ['B2', 'Shift+ArrowLeft Control+Shift+End', 'B2:D10 at B2'],
  ['D4', 'Home', 'A4'],
  ['D4', 'Control+End', 'D10'],
  ['D4', 'Control+Home', 'A1'],
  ['C1', 'Enter', 'B2:C3 at C2'],
  ['C1', 'Enter Enter', 'C4'],
  ['A4', 'Tab Tab Enter', 'A5'],
  ['A4', 'Tab Tab Enter Tab Enter Enter', 'A9'],
  ['C4', 'Tab Shift+Tab Shift+Tab Enter', 'B5'],
  ['A4', 'Tab Tab ArrowRight Enter', 'D5'],
  ['A4', 'Tab Tab Shift+Enter', 'B2:C3 at C3'],
  ['A1', 'Control+a', 'A1:D4 at A1'],
  ['A1', 'Control+a Control+a', '1:1048576 at A1'],
  ['D4', 'Control+ ', 'D:D at D4'],
  ['D4', 'Shift+ ', '4:4 at D4'],
])('from %s, the keys %s select %s', (start, keys, expected) => {
  const user = createUser()
  user.select(start)
  // A space after a plus is the space bar, as in `Control+ `, so only the other spaces separate
  // keys.
  user.press(...keys.split(/(?<!\+) /))
  expect(user.selected).toBe(expected)
})

test('after whole columns or rows are selected, the cell that typing overwrites is shown', () => {
  const user = createUser()
  const names = user.hear('zyl_onSelectionNameChanged')
  for (const key of ['Control+ ', 'Shift+ ']) {
    user.select('D4')
    user.press(key)
    expect(names.at(-1)).toEqual(['D4'])
  }
  // The first column and row that can scroll are hidden.
  setColumnsHidden(user.sheet, true, 0)
  setRowsHidden(user.sheet, true, 0)
  // With column A and row 1 hidden, the first visible cell becomes active: B4, D2 and, for A1:C3,
  // B2. A hidden cell that is selected on its own stays active, as A1 shows.
  user.select('4:4')
  expect(names.at(-1)).toEqual(['B4'])
  user.select('D:D')
  expect(names.at(-1)).toEqual(['D2'])
  user.select('A1:C3')
  expect(names.at(-1)).toEqual(['B2'])
  user.select('A1')
  expect(names.at(-1)).toEqual(['A1'])
})

test('typing into a selected row or column never overwrites its frozen name', () => {
  const user = new TestUser(['|Price|Sum', 'Ada||1', 'Ben||2'])
  freezePanes(user.view.activeSheetView, undefined, { column: 1, row: 1 })
  const names = user.hear('zyl_onSelectionNameChanged')
  user.select('3:3')
  user.select('C:C')
  expect(names.slice(-2)).toEqual([['B3'], ['C2']])
  setColumnsHidden(user.sheet, true, 1)
  setRowsHidden(user.sheet, true, 1)
  // Column B and row 2 are hidden now, so the first visible cell outside the frozen panes is C3
  // for both selections.
  user.select('3:3')
  user.select('C:C')
  expect(names.slice(-2)).toEqual([['C3'], ['C3']])
})

test('typing into a selected row or column fills in its frozen name if that is blank', () => {
  const user = new TestUser(['Shifts', '|Mon|Tue', 'Ann|E|L'])
  mergeCells(user.sheet.getRangeByAddress('A1:D1')!)
  freezePanes(user.view.activeSheetView, undefined, { column: 1, row: 2 })
  const cellIn = (lines: string) => {
    user.select(lines)
    return user.selected.split(' ').at(-1)
  }
  // A4 and D2 are frozen but blank, so typing there replaces no name. D1 is no choice for column
  // D, because it belongs to the merged title.
  expect(['4:4', 'D:D'].map(cellIn)).toEqual(['A4', 'D2'])
  // Only the title is still visible above the columns.
  setRowsHidden(user.sheet, true, 1)
  setColumnsHidden(user.sheet, true, 0)
  expect(['4:4', 'D:D'].map(cellIn)).toEqual(['B4', 'D3'])
})

test('typing into a selected row or column never overwrites a merged title that also covers others', () => {
  const user = new TestUser(['Budget', 'House|Rent', '|Power'])
  for (const cells of ['A1:D1', 'A2:A3']) mergeCells(user.sheet.getRangeByAddress(cells)!)
  // B1 is part of the title A1:D1 and A3 is part of A2:A3, so column B begins at B2 and row 3 at
  // B3. A:D and 2:3 contain the whole merged area and may begin with it.
  const cells = ['B:B', '3:3', 'A:D', '2:3'].map(lines => {
    user.select(lines)
    return user.selected
  })
  expect(cells).toEqual(['B:B at B2', '3:3 at B3', 'A:D at A1', '2:3 at A2'])
  // The title alone is frozen, and the next rows are out of sight.
  freezePanes(user.view.activeSheetView, undefined, { column: 0, row: 1 })
  scrollTo(user.view.activeSheetView, { horizontal: 0, vertical: 9 })
  user.select('B:B')
  expect(user.selected).toBe('B:B at B4')
})

test('the sheet scrolls while the fill handle is dragged to its edge', () => {
  const user = createUser()
  const drag = fillDrag(user.view, () => false)
  expect(drag.move({ x: 100, y: 499 })).toEqual({ rows: 1, columns: 0 })
  expect(drag.move({ x: 100, y: 200 })).toEqual({ rows: 0, columns: 0 })
})

// The pairs give a column or row and the pixels past its left or top edge. Four pixels into column
// D and row 2 still mean the corner of C1, but twelve pixels into D mean D1. Dragging back up from
// A3 keeps the row under the pointer, so A1:A2 remains.
test.each([
  ['close to another corner', 'A1', [3, 4], [1, 4], 'A1:C1 at A1'],
  ['in the next column', 'A1', [3, 12], [0, 0], 'A1:D1 at A1'],
  ['straight above', 'A1:A3', [1, 4], [1, 4], 'A1:A2 at A1'],
] as const)('a fill handle dropped %s ends at the cell that was meant', (_place, from, right, down, filled) => {
  const user = new TestUser(['1', '2', '3'])
  for (const isRightToLeft of [false, true]) {
    setViewSetting(user.sheet, 'rightToLeft', isRightToLeft)
    user.select(from)
    const { activeSheetView: sheet } = user.view
    const drag = fillDrag(user.view, () => false)
    // `toCanvasX` turns the position into one on the canvas, so that both writing directions aim
    // at the same cell.
    drag.move({ x: sheet.toCanvasX(sheet.columnLeft(right[0]) + right[1]), y: sheet.rowTop(down[0]) + down[1] })
    drag.end()
    expect(user.selected).toBe(filled)
  }
})

test('a fill handle dropped in the middle of a very low row fills it', () => {
  const user = new TestUser(['1', '2', '3'])
  setRowHeight(user.sheet, 6, 0, 9)
  user.select('A1')
  const { activeSheetView: sheet } = user.view
  const drag = fillDrag(user.view, () => false)
  // This is the middle of row 4. In such low rows it is so close to the edge above that the
  // tolerance around corners, tested before, could wrongly pick A3.
  drag.move({ x: sheet.columnLeft(0) + 1, y: (sheet.rowTop(3) + sheet.rowTop(4)) / 2 })
  drag.end()
  expect(user.selected).toBe('A1:A4 at A1')
})

test('Enter and Tab go through a selection in turn and skip merged and hidden cells', () => {
  const user = createUser()
  user.select('A1:C4')
  const seen = Array.from({ length: 10 }, () => {
    user.press('Enter')
    return user.selected.split(' ').at(-1)
  })
  // B2:C3 counts as one cell, so the selection has nine stops. The ninth Enter wraps around to A1
  // and the tenth reaches A2. From there Shift+Enter goes back to A1, and Shift+Tab wraps
  // backwards to C4.
  expect(seen).toEqual(['A2', 'A3', 'A4', 'B1', 'B2', 'B4', 'C1', 'C4', 'A1', 'A2'])
  user.press('Shift+Enter', 'Shift+Tab')
  expect(user.selected).toBe('A1:C4 at C4')
})

test('a selected row scrolls sideways only if Enter leads to a cell that is not completely visible', () => {
  const user = new TestUser([], { width: 300 })
  const { activeSheetView: view } = user.view
  scrollTo(view, { horizontal: 3 })
  user.select('2:2')
  user.press('Enter')
  expect([user.selected, scrollPosition(view).horizontal]).toEqual(['2:2 at B2', 3])
  // Four more steps lead from B2 to F2. Column 5 at x 299, the last pixel of the width, shows that
  // the sheet scrolled no further than F needs.
  user.press('Enter', 'Enter', 'Enter', 'Enter')
  expect([user.selected, columnAtX(view, 299)?.column]).toEqual(['2:2 at F2', 5])
})

test('the left and right arrow keys are swapped in a right-to-left sheet', () => {
  const user = new TestUser()
  setViewSetting(user.sheet, 'rightToLeft', true)
  user.press('ArrowLeft', 'ArrowLeft', 'ArrowRight', 'Shift+ArrowLeft')
  expect(user.selected).toBe('B1:C1 at B1')
})

describe('selecting with the pointer', () => {
  /** Presses in the middle of a cell, or on a header if the column or row is -1. */
  function press(user: TestUser, [column, row]: readonly [number, number], isStart = true): void {
    const { activeSheetView: sheet } = user.view
    // Half of `cellsLeft` lies in the row headers and half of `cellsTop` in the column headers, so
    // -1 for both hits the corner that selects the whole sheet.
    const x = column < 0 ? sheet.cellsLeft / 2 : sheet.columnLeft(column) + 5
    const y = row < 0 ? sheet.cellsTop / 2 : sheet.rowTop(row) + 5
    moveSelectionPoint(user.view, x, y, { isStart, isPointer: true })
  }

  // The first place decides what is selected: a drag that begins on a column header keeps
  // selecting whole columns, even when it moves down into the cells. A drag from D4 to C3 grows to
  // B2:D4, because a merged area is never selected in part.
  test.each([
    [[[0, 3]], 'A4'],
    [[[1, 1]], 'B2:C3 at B2'],
    [[[3, -1]], 'D:D at D1'],
    [[[-1, 3]], '4:4 at A4'],
    [[[-1, -1]], '1:1048576 at A1'],
    [
      [
        [0, 0],
        [3, 3],
      ],
      'A1:D4 at A1',
    ],
    [
      [
        [3, 3],
        [2, 2],
      ],
      'B2:D4 at D4',
    ],
    [
      [
        [1, -1],
        [3, 2],
      ],
      'B:D at B1',
    ],
  ] as const)('a press that moves over the places %j (column, row) selects %s', ([start, end], expected) => {
    const user = createUser()
    press(user, start)
    if (end) press(user, end, false)
    expect(user.selected).toBe(expected)
  })

  test.each([
    [{ selectLockedCells: true }, 'A1', 'B4'],
    [{ selectLockedCells: true, selectUnlockedCells: true }, 'A1', 'A1'],
    [{}, 'D1', 'B4'],
  ])('a protection with %j lets the user select only what it allows', (forbidden, afterLocked, afterFree) => {
    const user = createUser()
    setFormat(user.sheet.getRangeByAddress('B4')!, formatProperties.locked, false)
    user.sheet.protection = new SheetProtectionInfo({ sheet: true, ...forbidden }).share()
    press(user, [3, 0])
    expect(user.selected).toBe(afterLocked)
    press(user, [1, 3])
    expect(user.selected).toBe(afterFree)
    // If locked cells can't be selected, a drag to one of them changes nothing either.
    press(user, [1, 2], false)
    // The drag goes to B3, which belongs to B2:C3, so the selection grows from B4 to B2:C4 where
    // locked cells can be selected.
    expect(user.selected).toBe('selectLockedCells' in forbidden ? afterFree : 'B2:C4 at B4')
  })
})

test('a sheet whose columns are all hidden keeps its selection', () => {
  const user = new TestUser()
  // These are all 16,384 columns of a sheet, so no key or press finds a visible cell to go to.
  setColumnsHidden(user.sheet, true, 0, 16_383)
  user.press('ArrowRight', 'Shift+ArrowRight', 'End', 'Control+ArrowRight')
  moveSelectionPoint(user.view, 300, 100, { isStart: true, isPointer: true })
  expect(user.sheet.selection.ranges).toHaveLength(1)
})

test('the last cell of a sheet is completely visible, although its long row numbers need more room', () => {
  const user = new TestUser([], { width: 600 })
  user.select('XFD1048576')
  // A seven-digit row number widens the row headers and pushes the cells to the right. A scroll
  // position that was worked out with narrower headers could cut off the last column.
  const { x, width } = user.view.activeSheetView.cellRect(16_383, 1_048_575)
  expect(x + width).toBeLessThanOrEqual(600)
})

test('the name box shows the name of the selection, defines names and finds cells', () => {
  const user = createUser()
  const sheet = user.view.activeSheetView
  const name = (sizeText = false): string => selectionNameText(sheet, sizeText)
  user.select('B2')
  expect(name()).toBe('B2')
  user.select('A4:B6')
  expect([name(), name(true)]).toEqual(['A4', '3R x 2C'])
  // An unknown but valid name is defined for the selected cells and leads nowhere, hence the empty
  // result. Later it is found regardless of case.
  expect(goToNameBoxText(sheet, 'Costs')).toEqual([])
  expect(name()).toBe('Costs')
  user.select('D4')
  expect(goToNameBoxText(sheet, 'costs').map(range => range.toA1())).toEqual(['A4:B6'])
  expect(goToNameBoxText(sheet, 'C3:A1,F9')).toEqual([new CellRectangle(0, 0, 2, 2), new CellRectangle(5, 8)])
  const errors = user.hear('zyl_onError')
  const { names } = user.workbook.dependencyGraph
  names.edit(undefined, { name: 'Rate', reference: '5', sheetId: undefined, isTable: false })
  // Rate stands for a number and not for cells, so there is nothing to select. It must neither be
  // redefined for the selection nor cause an error.
  expect([goToNameBoxText(sheet, 'rate'), names.find('Rate', undefined)?.reference, errors]).toEqual([[], '5', []])
  expect(goToNameBoxText(sheet, 'R1C1')).toEqual([])
  expect(goToNameBoxText(sheet, 'not a name')).toEqual([])
  expect(errors).toHaveLength(2)
})

test('after splitting the selection, only rows that the filter shows are selected', () => {
  const listUser = new TestUser(Array.from({ length: 10 }, (_, row) => String(row)))
  const { sheet } = listUser
  const split = (): string => {
    listUser.select('A1:B12')
    splitSelectionToVisibleRows(listUser.view.activeSheetView)
    return listUser.selected
  }
  setRowsHidden(sheet, true, 3)
  setRowsHidden(sheet, true, 6)
  expect(split()).toBe('A1:B12 at A1')
  const isEven = new FilterColumn({ colId: 0, filters: new ValueFilter({ values: ['0'] }) })
  sheet.autoFilter = new AutoFilterModel({ ref: new CellRectangle(0, 0, 0, 9), filterColumns: [isEven] }).share()
  // Rows 4 and 7 were hidden before the filter was set, and only its presence makes the split
  // leave them out. Rows 11 and 12 lie below the filtered range A1:A10 and stay selected.
  expect(split()).toBe('A1:B3 A5:B6 A8:B12 at A1')
})
