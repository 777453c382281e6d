/*
 * Runs selection commands on small in-memory sheets and compares the resulting cell texts,
 * formulas and ranges. A `TestUser` holds the sheet, the view and the undo history, and is
 * replaced before every test, so edits don't leak from one test to the next. Most tests select
 * cells, insert a function or call an analysis function directly, and then read the cells or the
 * editor. Addresses in texts count from 1, but row and column numbers passed to functions count
 * from 0.
 */
import { beforeEach, expect, test } from 'vitest'
import { CellRectangle } from '../../model/cell-rectangle'
import { setRowsHidden } from '../../model/lines/sheet-sizes'
import { mergeCells } from '../../model/range/range-merge'
import { TestUser } from '../book/book-view.test-model'
import { closeCellEditor } from '../book/cell-editing'
import { insertFormulaItem } from '../book/formula-entry'
import { SelectionInfo } from '../book/selection-info'
import { moveSelectionPoint } from '../book/selection-moves'
import { freezePanes } from '../sheet/freeze-panes'
import { ActionKind, describeViewAction } from './action-description'
import { dataBlockNextTo, rangeCutsTableEdge } from './data-block'
import { filledLinesOfSelection, numericLinesOfSelection } from './filled-lines'
import { sumFormula } from './sum-formula'

/**
 * The third row leaves B3 and C3 blank, so column B has a gap between 3 and 5. Several expected
 * ranges depend on this gap.
 */
const rows = ['Item | Price | Count', 'Tea | 3 | 10', 'Cake ||', 'Milk | 5 | 2']
let user: TestUser
// `void` makes the hook return nothing, because Vitest would call a returned function as cleanup.
beforeEach(() => void (user = new TestUser(rows)))

// For D2 the suggestion stops before the text in A2. A6 gets no argument because A5 above it is
// blank, and LEN gets none although B4 is filled.
test.each([
  // The range begins below the blank cell.
  ['B5', 'SUM', '=SUM(B4)'],
  ['D2', 'MAX', '=MAX(B2:C2)'],
  ['A6', 'SUM', '=SUM()'],
  ['B5', 'LEN', '=LEN()'],
])('in %s, inserting the function %s begins the formula %s', (cell, name, expected) => {
  user.select(cell)
  insertFormulaItem(user.view, name, 'function', true)
  const { cellEditor } = user.view
  // The caret stands before the closing bracket, so that typing continues the arguments.
  expect([cellEditor.text, cellEditor.caret]).toEqual([expected, expected.length - 1])
})

test.each([
  ['4:4', '', 'B4 =SUM(B2:B3)'],
  ['D:D', '', 'D2 =SUM(B2:C2)'],
  ['D:D', 'Total', 'D2 =SUM(B2:C2)'],
])('SUM goes into the first cell of %s that is not for its frozen name "%s"', (lines, name, expected) => {
  user = new TestUser(['|Mon|Tue', 'Ann|1|2', 'Ben|3|4'])
  freezePanes(user.view.activeSheetView, undefined, { column: 1, row: 1 })
  user.select(lines)
  // The typed name lands in the frozen cell D1, which is blank and therefore active after D:D is
  // selected. The sum must still go to D2 once D1 is filled.
  if (name !== '') user.type(name)
  closeCellEditor(user.view)
  // Listening has to begin before the insertion, since the last name heard shows which cell became
  // active.
  const names = user.hear('zyl_onSelectionNameChanged')
  insertFormulaItem(user.view, 'SUM', 'function', true)
  expect(`${names.at(-1)?.[0]} ${user.view.cellEditor.text}`).toBe(expected)
})

test('a tap on the grid replaces the range that was suggested as argument of a function', () => {
  user.select('B5')
  insertFormulaItem(user.view, 'SUM', 'function', true)
  expect(user.view.isPickingReferences).toBe(true)
  // The column comes first here: column 2 and row 1 are C2. The 5 added below moves the point off
  // the cell's corner.
  const { left, top } = user.view.activeSheetView.getVisibleCell(2, 1)!
  moveSelectionPoint(user.view, left + 5, top + 5, { isStart: true, isPointer: true })
  expect(user.view.cellEditor.text).toBe('=SUM(C2)')
})

// B2:C5 ends in a blank row, which takes the sums itself and is left out of their ranges.
test.each([
  ['B2:B4', { B5: '=SUM(B2:B4)' }],
  ['B2:C5', { B5: '=SUM(B2:B4)', C5: '=SUM(C2:C4)' }],
  ['B2:C2', { D2: '=SUM(B2:C2)' }],
  ['B:B', { B5: '=SUM(B1:B4)' }],
  // The cell after the selection is filled.
  ['A2:B2', { C2: '10', D2: '=SUM(A2:B2)' }],
])('inserting SUM for %s adds all sums in one undo step and overwrites nothing', (range, expected) => {
  user.select(range)
  insertFormulaItem(user.view, 'SUM', 'function', true)
  expect(user.view.cellEditor.isOpen).toBe(false)
  for (const [cell, text] of Object.entries(expected)) expect(user.textOf(cell)).toBe(text)
  user.workbook.history.undo()
  // One undo must empty the history, which proves that the sums of B5 and C5 share a step.
  expect([user.textOf('B5'), user.workbook.history.canUndo()]).toEqual(['', false])
})

test('sums of filled cells go into the next row that has room', () => {
  user = new TestUser(['1 | 5', '2 | 6', '3 | 7', '| 8'])
  user.select('A1:B2')
  insertFormulaItem(user.view, 'SUM', 'function', true)
  // Row 3 is full, so row 4 is used for A4. B4 already holds 8 and column B gets no sum, not even
  // in B5.
  expect(['A3', 'A4', 'B4', 'B5'].map(cell => user.textOf(cell))).toEqual(['3', '=SUM(A1:A2)', '8', ''])
  user.select('A:A')
  insertFormulaItem(user.view, 'SUM', 'function', true)
  // The sum now in A4 counts as contents, so the whole column is added up to there and the result
  // goes into A5.
  expect(user.textOf('A5')).toBe('=SUM(A1:A4)')
})

test('sums go neither into hidden rows nor into cells that a merged area covers', () => {
  user = new TestUser(['1 | 5', '2 | 6'])
  setRowsHidden(user.sheet, true, 2)
  mergeCells(user.sheet.getRangeByAddress('A4:B4')!)
  user.select('A1:B2')
  insertFormulaItem(user.view, 'SUM', 'function', true)
  user.select('B1:B2')
  insertFormulaItem(user.view, 'SUM', 'function', true)
  // Row 3 is hidden, so the first sum goes into A4. B4 is covered by the merged area, which sends
  // the second one on to B5.
  expect(['A3', 'B3', 'A4', 'B4', 'B5'].map(cell => user.textOf(cell))).toEqual([
    '',
    '',
    '=SUM(A1:A2)',
    '',
    '=SUM(B1:B2)',
  ])
})

test("finds the rows and columns of a selection that have contents or numbers, where dates don't count as numbers", () => {
  const { sheet } = user
  user.select('A3:C900')
  expect(filledLinesOfSelection(sheet)).toEqual({ columns: [0, 1, 2], rows: [2, 3] })
  // Row 3 has only the text in A3, so it is missing here, as is column A.
  expect(numericLinesOfSelection(sheet)?.nonText).toEqual({ columns: [1, 2], rows: [3] })
  user.select('A1:A4')
  expect(numericLinesOfSelection(sheet)).toBeNull()
  user.select('E5')
  user.type('1/2/2020')
  user.press('Enter')
  // Three cells are selected because a single cell would give null anyway, whatever its format.
  user.select('E4:E6')
  expect(numericLinesOfSelection(sheet)).toBeNull()
})

test('finds the block of data next to a cell, and describes actions for reading out', () => {
  const { sheet } = user
  expect(dataBlockNextTo(sheet, { row: 0, column: 0 }, 1)?.toA1()).toBe('A2:C4')
  // The block starts at B4, widens to A4:C4, and goes on to row 3 because A3 is filled, although
  // B3 is blank. The limit of 2 rows ends it there.
  expect(dataBlockNextTo(sheet, { row: 4, column: 1 }, -1, 2)?.toA1()).toBe('A3:C4')
  expect(dataBlockNextTo(sheet, { row: 4, column: 0 }, 1)).toBeNull()
  expect(rangeCutsTableEdge(sheet, 'A1:B2')).toBe(false)
  // The positions enclose the range in the text: `=SUM(` takes characters 0 to 4, and `B2:B9` ends
  // before position 10.
  expect(sumFormula(sheet, { row: 9, column: 1 }, 'sum', new CellRectangle(1, 1, 1, 8))).toEqual({
    text: '=SUM(B2:B9)',
    reference: { start: 5, end: 10 },
  })
  user.select('B4')
  expect(describeViewAction(sheet, { kind: ActionKind.Key, keyCode: 40 })).toEqual({ address: 'B4', text: '5' })
  expect(describeViewAction(sheet, { kind: ActionKind.Key, keyCode: 65 })).toBeNull()
  expect(describeViewAction(sheet, { kind: ActionKind.Sheet })).toMatchObject({ data: { lastCell: 'C4' } })
})

test('screen readers say the result of a formula, and which cells are selected', () => {
  const spoken = (range: string) => {
    user.select(range)
    return new SelectionInfo(user.sheet).spokenText
  }
  user.select('B5')
  user.type('=SUM(B2:B4)/16')
  user.press('Enter')
  mergeCells(user.sheet.getRangeByAddress('A6:B6')!)
  // B5 is (3 + 5) / 16 = 0.5. Several cells are read as an address without contents, while a
  // merged area counts as its first cell. The blank after A6 and C3 precedes an empty text.
  expect([spoken('B5'), spoken('A2:B5'), spoken('A6:B6'), spoken('C3')]).toEqual(['B5 0.5', 'A2:B5', 'A6 ', 'C3 '])
})
