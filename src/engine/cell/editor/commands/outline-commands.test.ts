/*
 * Checks grouping of rows and columns through the editor's commands and through the functions
 * behind the buttons in the view. Nine rows with the letters a to i serve as the sheet, so that a
 * string of the visible letters shows at a glance which rows are hidden. Several tests also
 * compare the number of undo steps, which proves that a command without effect leaves no step
 * behind. The last test mixes these changes at random and compares the whole workbook after undo
 * and redo.
 */
import { expect, test, vi } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import type { AutoFilterDialogOptions } from '../../model/filters/filter-dialog-values'
import { setCollapsed } from '../../model/lines/sheet-outline'
import { setRowsHidden } from '../../model/lines/sheet-sizes'
import { insertRows, removeRows } from '../../model/structure/insert-delete'
import { describeWorkbook } from '../../model/workbook.test-model'
import { openFilterMenuAtCursor } from '../../view/filters/filter-buttons'
import { startPress } from '../../view/input/grid-press'
import { toggleGroup } from '../../view/outline/outline-changes'
import { levelButtonBox } from '../../view/outline/outline-painter'
import { refreshLayout } from '../../view/sheet/visible-range'
import { TestScreens } from '../spreadsheet.test-model'

const open = () => TestScreens.open({ Sheet1: ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i'] })

/**
 * Groups each address in a step of its own, so every call that has an effect adds one undo step.
 * Cells such as A2:A7 group their rows, while B:C groups columns.
 */
function group(screens: TestScreens, ...addresses: string[]): void {
  for (const address of addresses) {
    screens.select(address)
    screens.editor.zyl_changeOutline(true)
  }
}

/** Returns the letters in the visible rows. */
function shown({ sheet }: TestScreens): string {
  return Array.from('abcdefghi', (text, row) => (sheet.isRowHidden(row) ? '' : text)).join('')
}

/**
 * Closes the row group if it is open, and opens it otherwise. `level` counts from 1 for the
 * outermost groups, and `index` selects a group within the level.
 */
function tap({ editor }: TestScreens, level: number, index = 0): void {
  const view = editor.view!.activeSheetView
  toggleGroup(view, true, level, view.outline.levels(true)[level]![index]!)
}

test('groups can be nested, closed and opened, and inner groups that were closed stay closed', async () => {
  const screens = await open()
  group(screens, 'A2:A7', '3:4')
  const { outline } = screens.editor.view!.activeSheetView
  // The entry at index 0 is empty because levels count from 1. Lines count from 0, so rows 2 to 7
  // are 1 to 6.
  expect(outline.levels(true)).toEqual([[], [{ start: 1, end: 6 }], [{ start: 2, end: 3 }]])
  tap(screens, 2)
  expect(shown(screens)).toBe('abefghi')
  tap(screens, 1)
  expect(shown(screens)).toBe('ahi')
  tap(screens, 1)
  expect(shown(screens)).toBe('abefghi')
  screens.editor.zyl_showOutlineLevel('rows', 3)
  expect(shown(screens)).toBe('abcdefghi')
  screens.editor.zyl_showOutlineLevel('rows', 1)
  expect(shown(screens)).toBe('ahi')
  screens.editor.zyl_showOutlineLevel('rows', 1)
  // Two groupings, three taps and two changes of level make seven steps. The repeated call for
  // level 1 found nothing to close and added none.
  expect(screens.undoAll()).toBe(7)
})

test.each([
  ['rows', 'A3', 'A5 at A5'],
  ['rows', 'A3:B6', 'A3:B6 at A5'],
  ['rows', 'A1', 'A1 at A1'],
  ['columns', 'C1:C2', 'D1:D2 at D1'],
  ['columns', 'B1:D2', 'B1:D2 at D1'],
] as const)('after a group of %s was closed, the selection %s is %s', async (kind, selected, expected) => {
  const screens = await open()
  const { editor, sheet } = screens
  group(screens, '2:4', 'B:C')
  screens.select(selected)
  editor.zyl_showOutlineLevel(kind, 1)
  const { activeRange, activeCell } = sheet.selection
  // Closing hides rows 2 to 4 or columns B and C. A selection that is hidden completely moves to
  // the next visible line, so A3 becomes A5. One that is partly visible keeps its range, and only
  // its active cell moves.
  expect(`${activeRange.toA1()} at ${new CellRectangle(activeCell.column, activeCell.row).toA1()}`).toBe(expected)
})

test('the button of a level is always drawn as released after a press, even if no group was left to close', async () => {
  const screens = await open()
  const view = screens.editor.view!
  view.resize({ width: 400, height: 400 })
  group(screens, '2:3')
  refreshLayout(view.activeSheetView)
  const { x, y, width, height } = levelButtonBox(view.activeSheetView, 0, false)
  const point = { x: x + width / 2, y: y + height / 2 }
  const draws = vi.spyOn(view, 'requestDraw')
  for (let times = 0; times < 2; times++) {
    const drag = startPress(view, point, 1, { shiftKey: false, ctrlKey: false, metaKey: false })
    // Draws caused by the press are dropped, so that only those of the release count. The second
    // round matters most: the group is already closed, so no change of the sheet could cause a
    // draw.
    draws.mockClear()
    drag?.end()
    expect([shown(screens), draws.mock.calls.length > 0]).toEqual(['adefghi', true])
  }
  // One step is the grouping and the other is the first press.
  expect(screens.undoAll()).toBe(2)
})

test('groups can be nested up to seven levels, and rows that leave all groups are shown', async () => {
  const screens = await open()
  group(screens, ...Array.from({ length: 8 }, () => '2:3'))
  // Seven levels and the unused entry at index 0 make eight, so the eighth grouping had no effect.
  expect(screens.editor.view!.activeSheetView.outline.levels(true)).toHaveLength(8)
  screens.editor.zyl_showOutlineLevel('rows', 1)
  screens.select('2:3')
  for (let times = 0; times < 7; times++) screens.editor.zyl_changeOutline(false)
  expect(shown(screens)).toBe('abcdefghi')
  expect(screens.editor.view!.activeSheetView.outline.levels(true)).toEqual([])
  // Seven groupings, one closing and seven removals make 15 steps.
  expect(screens.undoAll()).toBe(15)
})

test('rows that a filter hides stay hidden when their group is opened', async () => {
  const screens = await open()
  const { editor } = screens
  screens.select('A1')
  editor.zyl_setFilter(true)
  const heard = screens.hear('zyl_onFilterMenu')
  openFilterMenuAtCursor(editor.view!.activeSheetView)
  // The menu is reported asynchronously, so its values can't be read directly after the call.
  await vi.waitFor(() => expect(heard).toHaveLength(1))
  const menu = heard[0]![0] as AutoFilterDialogOptions
  const values = menu.values.map(item => ({ ...item, visible: item.text !== 'c' }))
  editor.zyl_applyFilter({ ...menu, values, filter: undefined })
  group(screens, '2:6')
  tap(screens, 1)
  expect(shown(screens)).toBe('aghi')
  tap(screens, 1)
  // Row c stays hidden although its group is open, because the filter still excludes it. Removing
  // the groups below must not show it either.
  expect(shown(screens)).toBe('abdefghi')
  screens.select('A1')
  editor.zyl_clearOutline()
  expect(shown(screens)).toBe('abdefghi')
  screens.undoAll()
})

test('clearing groups removes all of them if one cell is selected, and otherwise only their selected parts', async () => {
  const screens = await open()
  group(screens, '2:3', '5:7', 'B:C')
  const { outline } = screens.editor.view!.activeSheetView
  // The selection covers rows 6 to 9 and columns A to D. Of the group 5:7 only row 5 remains, the
  // group 2:3 isn't touched, and the columns B and C lose their group.
  screens.select('A6:D9')
  screens.editor.zyl_clearOutline()
  expect([outline.levels(true)[1], outline.levels(false)]).toEqual([
    [
      { start: 1, end: 2 },
      { start: 4, end: 4 },
    ],
    [],
  ])
  // A9 is in no group, but a single cell stands for the whole sheet.
  screens.select('A9')
  screens.editor.zyl_clearOutline()
  expect(outline.levels(true)).toEqual([])
  screens.undoAll()
})

test('placing buttons before their groups also marks the rows before closed groups, and repeating it changes nothing', async () => {
  const screens = await open()
  const { editor, sheet } = screens
  group(screens, '3:4', '7:8')
  tap(screens, 1, 1)
  const marks = () =>
    Array.from('abcdefghi')
      .filter((_text, row) => sheet.rows.load(row)?.collapsed)
      .join('')
  // Only the second group, rows g and h, is closed. Its mark is on the row after it.
  expect(marks()).toBe('i')
  editor.zyl_setSummaryPosition(false, 'rows')
  // Row f, before the closed group, gets a mark too, and the mark on i remains.
  expect(marks()).toBe('fi')
  const before = describeWorkbook(editor.workbook)
  editor.zyl_setSummaryPosition(false, 'rows')
  expect(describeWorkbook(editor.workbook)).toBe(before)
  tap(screens, 1, 1)
  expect(shown(screens)).toBe('abcdefghi')
  screens.undoAll()
})

test('random grouping, closing and insertions can be undone and redone completely', async () => {
  let seed = 7
  // A fixed seed gives the same sequence in every run, so a failure can be repeated. The products
  // stay far below 2 ** 53 and are therefore exact.
  const random = (end: number): number => (seed = (seed * 48271) % 2147483647) % end
  const screens = await open()
  const { editor, sheet } = screens
  const { workbook, view } = editor
  const { outline } = view!.activeSheetView
  for (let round = 0; round < 150; round++) {
    const [from, length] = [random(12), random(6)]
    const areRows = random(3) > 0
    const step = random(9)
    // With `from` 4 and `length` 2, this selects either the rows 5:7 or the cells A5:C6.
    screens.select(areRows ? `${from + 1}:${from + length + 1}` : `A${from + 1}:C${from + 2}`)
    const levels = outline.levels(true)
    // Index 0 is skipped. Three entries give level 1 or 2, and without groups the result is level
    // 1, which has no entry.
    const level = 1 + random(Math.max(1, levels.length - 1))
    // Step 0 ungroups, while 1 and 2 group, so that groups build up over the rounds. Step 4 with a
    // longer selection falls through to the last two branches, as step 8 does.
    if (step < 3) editor.zyl_changeOutline(step > 0)
    else if (step === 3) editor.zyl_showOutlineLevel('rows', level)
    else if (step === 4 && length === 0) editor.zyl_clearOutline()
    else if (step === 5) editor.zyl_setSummaryPosition(random(2) === 0, 'rows')
    else if (step === 6) (random(2) ? insertRows : removeRows)(sheet, from, from + 1)
    else if (step === 7) setRowsHidden(sheet, random(2) === 0, from, from + length)
    else if (levels[level]?.length) tap(screens, level, random(levels[level].length))
    else setCollapsed(sheet, true, from, true)
  }
  const after = describeWorkbook(workbook)
  screens.undoAll()
  // The loop has no body, because each call redoes one step and its result tells whether to go on.
  while (workbook.history.redo());
  expect(describeWorkbook(workbook)).toBe(after)
})
