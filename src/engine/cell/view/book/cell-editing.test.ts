/*
 * Drives an open workbook the way a user does, with typed text, key presses and taps, and checks
 * what the cell editor writes, picks, refuses or undoes. A new `TestUser` supplies the workbook,
 * view and editor of a test; its strings are the rows of the sheet, with `|` between cells. Input
 * goes through the view to the editor, and the results are read back as cell texts, values,
 * selection, raised events and undo history. Order matters throughout, because Enter and Tab move
 * the selection and the next input goes to the cell reached.
 */
import { describe, expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { c_oZylRestrictionType } from '../../../common/base/constants/restriction-type'
import { areCellColorsEqual, RgbColor } from '../../format/cell-colors'
import { CellFont } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { addCondFormatRule } from '../../model/conditional/cond-format-list'
import { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { formatProperties } from '../../format/style-manager'
import { SheetProtectionInfo } from '../../model/protection/sheet-protection-info'
import { UserAccessRange } from '../../model/protection/user-access-range'
import { setFormat, setNumberFormat } from '../../model/range/range-format'
import { mergeCells } from '../../model/range/range-merge'
import { registerSheetSeams } from '../../model/sheet-seams'
import { setColumnWidth } from '../../model/lines/sheet-sizes'
import { createWorksheet } from '../../model/book/workbook-sheets'
import { insertText } from '../cell-editor/editor-text'
import { completeName } from '../cell-editor/formula-help'
import { frozenLineDrag } from '../input/grid-drags'
import { TestUser } from './book-view.test-model'
import { changeCells } from './cell-changes'
import { CellRectangle } from '../../model/cell-rectangle'
import { CondFormatType, ValidationOperator } from '../../format/format-names'
import { ValidationFormula } from '../../model/validation/validation-formula'
import { applyToSelection } from '../../model/validation/validation-list'
import { ValidationErrorStyle, ValidationRule, ValidationType } from '../../model/validation/validation-rule'
import { setViewSetting } from '../../model/sheet-settings'
import { clearCells } from './cell-edits'
import { closeCellEditor, openCellEditor, writeTypedSoFar } from './cell-editing'
import { insertFormulaItem, updateFunctionArguments } from './formula-entry'
import { moveSelectionPoint } from './selection-moves'
import { shownName } from './view-requests'

const { ID } = c_oZylError

/** Taps a cell. If `isStart` is false, the selection is extended to the cell. */
function tap({ view }: TestUser, column: number, row: number, isStart = true): void {
  // The point lies 5 pixels inside the cell, so it hits this cell and not the border to its
  // neighbour.
  const { activeSheetView: sheet } = view
  const [x, y] = [sheet.columnLeft(column) + 5, sheet.rowTop(row) + 5]
  moveSelectionPoint(view, x, y, { isStart, isPointer: true })
}

// The view raises `zyl_onEditCell` when its state changes, not for each character, so the two
// characters of "12" give a single 'text'. Undo also has to bring the selection back from B1 to
// A1.
test('a typed value is written, moves the selection on, and is undone in one step', () => {
  const user = new TestUser(['1 | =A1*2'])
  const states = user.hear('zyl_onEditCell')
  user.type('12')
  user.press('Tab')
  expect([user.valueOf('A1'), user.valueOf('B1'), user.selected]).toEqual(['12', '24', 'B1'])
  expect(states).toEqual([['text'], ['closed']])
  user.workbook.history.undo()
  expect([user.valueOf('A1'), user.valueOf('B1'), user.selected]).toEqual(['1', '2', 'A1'])
  user.workbook.history.redo()
  expect(user.valueOf('B1')).toBe('24')
})

test('digits remain text after the kinds of apostrophe that phones type', () => {
  const user = new TestUser()
  // The first four inputs end up with a straight apostrophe, whichever kind was typed. The last
  // one keeps its curly apostrophe, because there it belongs to the word. The full-width equals
  // sign after an apostrophe stays as typed, since the cell holds text and no formula.
  for (const typed of ["'007", '‘007', '’=1', '’＝1', '’s Hertogenbosch']) {
    user.type(typed)
    user.press('Enter')
  }
  const texts = ['A1', 'A2', 'A3', 'A4', 'A5'].map(cell => user.textOf(cell))
  expect(texts).toEqual(["'007", "'007", "'=1", "'＝1", '’s Hertogenbosch'])
})

// Characters are replaced where they belong to the formula, not inside its string literals: `"a
// “b” c"` keeps its curly quotes, while `”d”` becomes `"d"`. In the last row the full-width quotes
// become plain ones, but the colon between them stays full-width. The quotes around Sheet1
// disappear because that name needs none.
test.each([
  ['=IF(1>0,“yes”,„no“)', '=IF(1>0,"yes","no")'],
  ['="a “b” c"&”d”', '="a “b” c"&"d"'],
  ['=“it’s”&LEN(‘Sheet1’!B9)', '="it’s"&LEN(Sheet1!B9)'],
  ['=١٫٥*٢+LEN("٣")', '=1.5*2+LEN("٣")'],
  ['=१.५*२', '=1.5*2'],
  ['＝SUM（１．５，2）＊LEN("（）")＋LEN(＂：＂)', '=SUM(1.5,2)*LEN("（）")+LEN("：")'],
])('the formula %s, with quotes, signs and digits that phones type, becomes %s', (typed, expected) => {
  const user = new TestUser()
  user.type(typed)
  user.press('Enter')
  expect(user.textOf('A1')).toBe(expected)
})

test('a column without its own width widens for dates and whole numbers, in the same undo step', () => {
  const user = new TestUser()
  const { view, sheet, workbook } = user
  const normal = view.activeSheetView.columnWidth(0)
  // Types into the cell and returns the width of its column afterwards. The view is flushed first,
  // so that the width is read after the pending painting was done.
  const widthAfter = (cell: string, text: string): number => {
    user.select(cell)
    user.type(text)
    user.press('Enter')
    view.canvases.flush()
    return view.activeSheetView.columnWidth(sheet.getRangeByAddress(cell)!.rectangle.c1)
  }
  // A long fraction leaves column A as it was, whereas the whole number typed into D1 widens its
  // column. Column A then grows for the date in A2, and the shorter date in A3 doesn't shrink it
  // again.
  expect(widthAfter('A1', '0.123456789012')).toBe(normal)
  expect(widthAfter('D1', '0049301234567')).toBeGreaterThan(normal)
  const wide = widthAfter('A2', '12/24/2026')
  expect(wide).toBeGreaterThan(normal)
  expect(widthAfter('A3', '1/2/2026')).toBe(wide)
  expect(widthAfter('C1', '$9,500.00')).toBe(normal)
  // The sum of twice 9,500 no longer fits where $9,500.00 did, so the result of a formula can
  // widen the column too.
  expect(widthAfter('C2', '=SUM(C1,C1)')).toBeGreaterThan(normal)
  // Gives column B, which has index 1, a width of its own. The date typed there next must not
  // widen it, although the same date widened column A.
  setColumnWidth(sheet, 4, 1)
  expect(widthAfter('B1', '12/24/2026')).toBeLessThan(normal)
  while (workbook.history.canUndo()) user.press('Control+z')
  view.canvases.flush()
  // The eight points are the seven typed values and the call of `setColumnWidth()`. A widening
  // that made a point of its own would raise the number. Undone points still count, because they
  // are kept for redo.
  expect([view.activeSheetView.columnWidth(0), workbook.history.points.length]).toEqual([normal, 8])
})

test('closing the editor with unchanged or discarded text changes nothing', () => {
  const user = new TestUser(['0.1', "'5", '=1/3'])
  const { currentState } = user.workbook.history
  // F2 opens the editor with the existing content, so ArrowLeft moves the caret instead of closing
  // it. Enter goes down one row each time, which leads from A1 to A4 after three rounds.
  for (let row = 0; row < 3; row++) user.press('F2', 'ArrowLeft', 'Enter')
  user.type('gone')
  user.press('Escape')
  // Comparing the state of the history shows that not even an empty undo step was added, which
  // equal cell values alone would not reveal.
  expect(user.workbook.history.currentState).toBe(currentState)
  expect(user.selected).toBe('A4')
})

test('arrow keys write a typed value, but move the caret in a formula and after F2', () => {
  const user = new TestUser()
  user.type('1')
  user.press('ArrowDown')
  user.type('=1')
  // The caret goes from 2 to 1, between the equals sign and the digit. No reference is picked
  // there, because the formula is already complete.
  user.press('ArrowLeft')
  expect([user.selected, user.view.cellEditor.caret]).toEqual(['A2', 1])
  user.press('Enter', 'ArrowUp', 'F2', 'ArrowUp')
  expect([user.selected, user.valueOf('A2'), user.view.cellEditor.isOpen]).toEqual(['A2', '1', true])
})

test('in a right-to-left sheet, the left arrow key writes a typed value and moves on to the next column', () => {
  const user = new TestUser()
  setViewSetting(user.workbook.sheets[0]!, 'rightToLeft', true)
  user.type('1')
  // Columns run from right to left here, so the cell to the left of A1 is B1.
  user.press('ArrowLeft')
  expect([user.selected, user.valueOf('A1')]).toEqual(['B1', '1'])
})

test('an invalid formula keeps the editor open, and missing parentheses at the end are added', () => {
  const user = new TestUser(['1 | 0'])
  const errors = user.hear('zyl_onError')
  user.select('A2')
  user.type('=1+)')
  user.press('Enter')
  // Leaving the cell by a tap checks the formula just as Enter does. It is the second error, and
  // the selection stays on A2 instead of moving to B1.
  tap(user, 1, 0)
  expect(errors).toHaveLength(2)
  expect([user.view.cellEditor.text, user.selected]).toEqual(['=1+)', 'A2'])
  // Selects the whole edited text, so that what is typed next replaces the invalid formula.
  user.press('Control+a')
  user.type('=OR(AND(A1:B1')
  user.press('Enter')
  expect([user.textOf('A2'), user.valueOf('A2')]).toEqual(['=OR(AND(A1:B1))', 'FALSE'])
  expect(errors).toHaveLength(2)
})

describe('picking references for a formula', () => {
  test('inserts a reference where an operand can be, and the next pick replaces it', () => {
    const user = new TestUser(['1 | 2', '3 | 4'])
    const { cellEditor } = user.view
    user.select('D1')
    user.type('=')
    tap(user, 0, 0)
    expect(cellEditor.text).toBe('=A1')
    // B1 takes the place of A1, since nothing was typed after the first pick. The next tap extends
    // the picked range to B2 instead of starting a new one.
    tap(user, 1, 0)
    tap(user, 1, 1, false)
    expect(cellEditor.text).toBe('=B1:B2')
    user.type('*2+')
    tap(user, 0, 1)
    expect(cellEditor.text).toBe('=B1:B2*2+A2')
    // Picked cells are kept apart from the selection of the sheet, which therefore stays on the
    // edited cell.
    expect(user.selected).toBe('D1')
    user.press('Control+z')
    expect(cellEditor.text).toBe('=B1:B2*2+')
    // The digit completes the formula, so there is no place for an operand at the caret. The tap
    // now writes the formula and selects A1 as usual.
    user.type('1')
    tap(user, 0, 0)
    expect([cellEditor.isOpen, user.selected]).toEqual([false, 'A1'])
    user.select('D2')
    user.type('=')
    tap(user, 0, 0)
    user.press('Enter')
    // If cells were still picked, taps would not open the menu.
    expect([user.textOf('D2'), cellEditor.picked]).toEqual(['=A1', undefined])
  })

  test('inserts a reference before an operand only if the formula is not complete yet', () => {
    const user = new TestUser(['1 | 2', '=SUM(A1:B1)'])
    const { cellEditor } = user.view
    user.select('A2')
    user.press('F2')
    // The caret is now right after the equals sign, so what is typed next goes in front of SUM.
    cellEditor.moveTo(1)
    user.type('IF(COUNT(')
    tap(user, 0, 0)
    tap(user, 1, 0, false)
    // The reference is inserted although SUM follows directly, because the parentheses of IF and
    // COUNT are still open.
    expect(cellEditor.text).toBe('=IF(COUNT(A1:B1SUM(A1:B1)')
    // Both references must be recognized even while the formula can't be read as a whole, with
    // A1:B1 running straight into SUM.
    const colored = cellEditor.formula?.references.map(({ start, end }) => cellEditor.text.slice(start, end))
    expect(colored).toEqual(['A1:B1', 'A1:B1'])
    user.type(')<2,')
    tap(user, 0, 0)
    user.type(',')
    cellEditor.moveTo(cellEditor.text.length)
    user.type(')')
    // With the last parenthesis the formula is complete. The caret again stands before an operand,
    // but this time the tap closes the editor and selects D4.
    cellEditor.moveTo(1)
    tap(user, 3, 3)
    expect([user.textOf('A2'), user.selected]).toEqual(['=IF(COUNT(A1:B1)<2,A1,SUM(A1:B1))', 'D4'])
  })

  // Arrow keys pick cells, starting from D2, if an operand is expected at the caret; otherwise
  // they move the caret. In the third row the first ArrowLeft steps between the parentheses, the
  // second picks C2, and Control+ArrowLeft goes on to A2. In the fifth row three steps lead from
  // the end to just behind A1, where the digit 1 makes it A11.
  test.each([
    ['=', ['ArrowLeft', '/', 'ArrowLeft', 'ArrowLeft', 'ArrowLeft'], '=C2/A2'],
    ['=SUM(', ['ArrowUp', 'Shift+ArrowLeft', ')', 'ArrowLeft', 'ArrowLeft'], '=SUM(C1:D1)'],
    ['=SUM()', ['ArrowLeft', 'ArrowLeft', 'Control+ArrowLeft'], '=SUM(A2)'],
    ['＝SUM（1，', ['ArrowUp', '）'], '＝SUM（1，D1）'],
    ['=A1>=5', ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', '1'], '=A11>=5'],
    ['=1', ['ArrowLeft', 'ArrowUp'], '=1'],
  ])('%s and the keys %j give %s', (typed, keys, expected) => {
    const user = new TestUser(['1 | 2 | 3 | 4', '5 | 6 | 7'])
    user.select('D2')
    user.type(typed)
    for (const key of keys) {
      // Single signs and digits are typed as text; names such as ArrowLeft are pressed as keys.
      if (/^[^\w]$|^\d$/.test(key)) user.type(key)
      else user.press(key)
    }
    expect([user.view.cellEditor.text, user.selected]).toEqual([expected, 'D2'])
  })

  test('inserts whole columns, which are not completed as names', () => {
    const user = new TestUser(['1 | 2'])
    const { activeSheetView, cellEditor } = user.view
    user.select('D1')
    user.type('=SUM(')
    // A point 5 pixels below the upper edge lies in the column header, so the whole of column B is
    // picked.
    moveSelectionPoint(user.view, activeSheetView.columnLeft(1) + 5, 5, { isStart: true, isPointer: true })
    expect([cellEditor.text, completeName(cellEditor)]).toEqual(['=SUM(B:B', undefined])
    // This b was typed rather than picked, so names that begin with it are offered again.
    user.type('+b')
    expect(completeName(cellEditor)?.names).toContain('BASE')
  })

  test('is undone without the function that was inserted before', () => {
    const user = new TestUser(['1'])
    const { cellEditor } = user.view
    user.select('D9')
    insertFormulaItem(user.view, 'SUM', 'function', true)
    tap(user, 0, 0)
    tap(user, 0, 1, false)
    expect(cellEditor.text).toBe('=SUM(A1:A2)')
    // One undo removes both taps together, as the second merely extended the first pick. The
    // inserted function is a step of its own and remains.
    cellEditor.undo()
    expect(cellEditor.text).toBe('=SUM()')
  })

  test('adds the name of another sheet, and shows the sheet of the edited cell again at the end', () => {
    const user = new TestUser(['=1'])
    const [first] = user.workbook.sheets
    // The new sheet is kept out of the history, so the undo at the end of the test applies to the
    // typed formula.
    const other = user.workbook.history.withoutRecording(() => createWorksheet(user.workbook, 1, 'My costs'))
    other.changeCell(1, 1, () => {})
    user.workbook.showSheet(first!)
    user.select('B2')
    user.type('=2*')
    user.workbook.showSheet(other)
    tap(user, 1, 1)
    // The sheet name is quoted because it contains a space.
    expect(user.view.cellEditor.text).toBe("=2*'My costs'!B2")
    expect(shownName(user.view)).toBe('B2')
    expect(user.view.bus.trigger('getFormulaRangesOnSheet', other.id)).toHaveLength(1)
    user.press('Enter')
    expect([user.sheet, user.selected, user.valueOf('B2')]).toEqual([first, 'B3', '0'])
    // The undo is started from the other sheet and has to return to the sheet whose cell it
    // changes.
    user.workbook.showSheet(other)
    user.press('Control+z')
    expect([user.sheet, user.valueOf('B2')]).toEqual([first, ''])
  })
})

test('a merged area is edited in its first cell', () => {
  const user = new TestUser(['', '|one'])
  mergeCells(user.sheet.getRangeByAddress('B2:C3')!)
  user.select('C5')
  // The first key leads from C5 to C4 and the second into the merged area, whose text is in B2.
  // Enter later leaves the area downwards in column C, which the selection came from, and so
  // arrives at C4.
  user.press('ArrowUp', 'ArrowUp', 'F2')
  expect(user.view.cellEditor.text).toBe('one')
  user.type('s')
  user.press('Enter')
  expect([user.textOf('B2'), user.selected]).toEqual(['ones', 'C4'])
})

test('a reformatted word keeps the font that a conditional format gives its cell', () => {
  const user = new TestUser(['one two'])
  const color = new RgbColor({ rgb: 0xff0000 })
  const dxf = new CellFormat({ font: new CellFont({ bold: true, color }) })
  const ranges = [user.sheet.getRangeByAddress('A1')!.rectangle]
  addCondFormatRule(user.sheet, new CondFormatRule({ type: CondFormatType.notContainsBlanks, dxf, ranges }))
  user.press('F2')
  user.view.cellEditor.select(4, 7)
  user.press('Control+i', 'Enter')
  // The second run is "two". It holds the bold red font of the conditional format in addition to
  // the italics, so the word doesn't lose that look by getting a font of its own.
  const font = user.sheet.visitCell(0, 0, cell => cell?.runs?.[1]?.font)
  expect([font?.bold, font?.italic, areCellColorsEqual(font?.color, color)]).toEqual([true, true, true])
})

test.each([
  ['5', 5],
  ['word', undefined],
  ['=“a”&A2', undefined],
])(
  'bold that is chosen before typing %s becomes the font of the cell, without its conditional format',
  (text, number) => {
    const user = new TestUser()
    const dxf = new CellFormat({ font: new CellFont({ italic: true }) })
    const ranges = [user.sheet.getRangeByAddress('A1')!.rectangle]
    // The rule applies while the cell is empty, so its italics are in effect when the editor
    // opens. They must not be written into the cell along with the chosen bold.
    addCondFormatRule(user.sheet, new CondFormatRule({ type: CondFormatType.containsBlanks, dxf, ranges }))
    user.press('F2', 'Control+b')
    user.type(text)
    user.press('Enter')
    const found = user.sheet.visitCell(0, 0, cell => [cell?.number, cell?.runs, cell?.format?.font])
    // The whole content has one font, so it is stored in the format of the cell and there are no
    // separate runs.
    expect(found).toEqual([number, undefined, expect.objectContaining({ bold: true })])
    expect((found[2] as CellFont).italic).not.toBe(true)
  },
)

test('what is typed again is read with the new format of the cell', () => {
  const user = new TestUser(['', '7'])
  const setCode = (code: string) => setNumberFormat(user.sheet.getRangeByAddress('A1:A3')!, code)
  const typeAll = () => {
    user.select('A1')
    for (const text of ['5', '7', '=1+1']) {
      user.type(text)
      user.press('Enter')
    }
    // The row index comes from the digit after the column letter, so this works for rows 1 to 9.
    return ['A1', 'A2', 'A3'].map(address =>
      user.sheet.visitCell(Number(address[1]) - 1, 0, cell => cell?.number ?? cell?.text),
    )
  }
  setCode('@')
  expect(typeAll()).toEqual(['5', '7', '=1+1'])
  setCode('General')
  const { currentState } = user.workbook.history
  user.select('A1')
  // Changing the format doesn't convert what the cells hold, and neither does closing the editor
  // unchanged. Typing the same characters again does: the text "5" becomes the number 5, and
  // "=1+1" becomes a formula with the result 2.
  user.press('F2', 'Enter', 'F2', 'Enter', 'F2', 'Enter')
  expect(user.workbook.history.currentState).toBe(currentState)
  expect(typeAll()).toEqual([5, 7, 2])
})

test('text in several fonts keeps its fonts, also after undo and redo', () => {
  const user = new TestUser(['one two'])
  // Returns text and boldness of each run, or the plain text if the cell has no runs.
  const runs = (): unknown =>
    user.sheet.visitCell(0, 0, cell => cell?.runs?.map(({ text, font }) => [text, font?.bold ?? false]) ?? cell?.text)
  user.press('F2')
  user.view.cellEditor.select(4, 7)
  user.press('Control+b', 'End')
  user.type(' 😀')
  user.press('Enter')
  const written = [
    ['one ', false],
    ['two 😀', true],
  ]
  expect(runs()).toEqual(written)
  user.workbook.history.undo()
  expect(runs()).toBe('one two')
  user.workbook.history.redo()
  expect(runs()).toEqual(written)
  user.select('A1')
  user.press('Control+i')
  const italics = user.sheet.visitCell(0, 0, cell => cell?.runs?.map(({ font }) => font?.italic))
  // The first run has no italics of its own because it follows the format of the cell. The second
  // has its own font, which the command must change as well.
  expect([runs(), italics]).toEqual([written, [undefined, true]])
  const { currentState } = user.workbook.history
  user.press('F2', 'Enter')
  expect(user.workbook.history.currentState).toBe(currentState)
  user.press('ArrowUp', 'F2')
  user.view.cellEditor.select(0, 3)
  user.press('Control+b', 'Enter', 'ArrowUp')
  user.type('new')
  user.press('Enter')
  // The new text replaces both runs and is bold, like the start of the text before it.
  expect(user.sheet.visitCell(0, 0, cell => [cell?.text, cell?.format?.font?.bold])).toEqual(['new', true])
})

describe('cells that the user may not change', () => {
  test('typing, keys and commands do not change protected cells', () => {
    const user = new TestUser(['1 | 2'])
    // Cells are locked unless their format says otherwise, so once the sheet is protected, B1 can
    // be edited and A1 can't.
    setFormat(user.sheet.getRangeByAddress('B1')!, formatProperties.locked, false)
    user.sheet.protection = new SheetProtectionInfo({ sheet: true }).share()
    const errors = user.hear('zyl_onError')
    user.type('9')
    user.press('Delete', 'F2')
    expect([user.valueOf('A1'), user.view.cellEditor.isOpen]).toEqual(['1', false])
    expect(errors.map(([id]) => id)).toEqual(new Array(3).fill(ID.ProtectedSheetCellError))
    user.press('ArrowRight')
    user.type('9')
    user.press('Enter')
    expect(user.valueOf('B1')).toBe('9')
    // Enter had moved on to B2, so ArrowUp returns to B1. Being unlocked permits a change of
    // contents but not of the format. This refusal isn't reported, so the number of errors stays
    // at three.
    user.press('ArrowUp', 'Control+b')
    expect(user.sheet.visitCell(0, 1, cell => cell?.format?.font?.bold)).not.toBe(true)
    expect(errors).toHaveLength(3)
  })

  test('ranges of other users and cells of a read-only document cannot be edited', () => {
    const user = new TestUser(['1'])
    const { r1, c1 } = user.sheet.getRangeByAddress('A1')!.rectangle
    registerSheetSeams({ getCurrentUserId: () => 'me' })
    user.sheet.userAccessRanges = [
      new UserAccessRange({ id: '1', range: user.sheet.getRangeByIndexes(r1, c1).rectangle }).share(),
    ]
    const errors = user.hear('zyl_onError')
    const answers: boolean[] = []
    openCellEditor(user.view, {}, isOpen => answers.push(isOpen))
    expect([answers, errors.map(([id]) => id)]).toEqual([[false], [ID.UserRangeDeniedError]])
    // The id isn't tied to this `TestUser`, so "me" would otherwise still be registered for what
    // runs later.
    registerSheetSeams({ getCurrentUserId: () => undefined })
    user.editor.zyl_setRestriction(c_oZylRestrictionType.View)
    user.type('9')
    user.press('Delete')
    openCellEditor(user.view, {}, isOpen => answers.push(isOpen))
    const frozenLine = frozenLineDrag(user.view, 'FrozenRowsLine')
    frozenLine.move({ x: 5, y: 200 })
    frozenLine.end()
    // The callback is answered with false in a read-only document too, and dragging the line
    // leaves the sheet without frozen rows.
    expect([answers, user.valueOf('A1'), user.sheet.view.pane]).toEqual([[false, false], '1', undefined])
  })
})

test('the user is asked what to do with a value that breaks a validation rule', () => {
  const user = new TestUser(['1'])
  let style: 'stop' | 'warning' = 'stop'
  // Forbids the number 9 in A1:A9. The current `style` goes into the rule when this is called, so
  // it has to be called again after `style` has changed.
  const allowAllBut9 = (): void => {
    const formula1 = new ValidationFormula({ text: '9' })
    const messages = { showErrorMessage: true, errorTitle: 'Rule', error: 'No 9' }
    const kind = { type: ValidationType.whole, operator: ValidationOperator.notEqual }
    const rule = new ValidationRule({ ...kind, ...messages, formula1, errorStyle: ValidationErrorStyle[style] })
    applyToSelection(user.view.workbook.sheets[0]!, [new CellRectangle(0, 0, 0, 8)], rule)
  }
  allowAllBut9()
  const questions = user.hear('zyl_onConfirmAction')
  const reply = (isConfirmed: boolean): void => {
    const [kind, answer, data] = questions.pop()!
    expect([kind, data]).toEqual(['ValidationConfirm', { style, title: 'Rule', text: 'No 9' }])
    if (typeof answer === 'function') answer(isConfirmed)
  }
  user.type('9')
  user.press('Enter')
  // With the style 'stop', a refusal returns to the editor with the typed 9. Confirming, as below,
  // drops the 9 and keeps the old value 1.
  reply(false)
  expect([user.view.cellEditor.text, user.selected]).toEqual(['9', 'A1'])
  user.press('Enter')
  reply(true)
  expect([user.valueOf('A1'), user.selected]).toEqual(['1', 'A2'])
  style = 'warning'
  allowAllBut9()
  user.type('9')
  user.press('Enter')
  // With the style 'warning', confirming writes the value in spite of the rule.
  reply(true)
  expect([user.valueOf('A2'), user.selected]).toEqual(['9', 'A3'])
})

test.each([
  ['gets the case of the list, because phones begin words with a capital', 'food,Rent', true, 'Food food Rent', 1],
  ['gets the case of a list in cells, also if the document is saved before', '=C$1:C$2', true, 'Food food Rent', 1],
  ['stays as it was typed if the cell also accepts other texts', 'food,Rent', false, 'Food Food rent', 0],
])('a typed list entry %s', (_what, text, showErrorMessage, written, questionCount) => {
  const user = new TestUser(['Food||food', '||Rent'])
  const formula1 = new ValidationFormula({ text })
  const rule = new ValidationRule({ type: ValidationType.list, showErrorMessage, formula1 })
  applyToSelection(user.sheet, [new CellRectangle(0, 0, 0, 8)], rule)
  const questions = user.hear('zyl_onConfirmAction')
  // An unchanged value is not replaced by the list entry.
  user.press('F2', 'Enter')
  // The entries go into A2, A3 and A4, since the Enter before left A1. "Car" is not in the list
  // and causes the one question in the cases that show errors.
  for (const typed of ['Food', 'rent', 'Car']) {
    user.type(typed)
    // Writes the text while the editor is still open. The case of the list must be applied even
    // though the cell already holds what was typed.
    writeTypedSoFar(user.view)
    user.press('Enter')
  }
  const texts = ['A1', 'A2', 'A3'].map(cell => user.textOf(cell))
  expect([texts.join(' '), questions.length]).toEqual([written, questionCount])
})

test('text that is typed while a lock is requested is added to the cell', () => {
  const user = new TestUser(['old'])
  const answers: ((isGranted: boolean) => void)[] = []
  // Keeps the answer back, so that the test decides when and how the lock is answered.
  user.view.coEditing.lock = (_locks, done) => {
    if (done) answers.push(done)
    return done === undefined
  }
  user.type('new')
  // The editor isn't open yet. The key must neither discard the waiting text nor keep the editor
  // from opening with it.
  user.press('ArrowDown')
  expect(user.view.cellEditor.isOpen).toBe(false)
  answers.pop()!(true)
  expect(user.view.cellEditor.text).toBe('new')
  closeCellEditor(user.view)
  user.type('more')
  answers.pop()!(false)
  // After a refusal both flags must be false; otherwise the view would still count as opening its
  // editor.
  expect([user.view.cellEditor.isOpen, user.view.isOpeningEditor]).toEqual([false, false])
})

test('functions, names and values chosen from lists are inserted into the cell', () => {
  const user = new TestUser(['1', '1'])
  const { cellEditor } = user.view
  user.select('A3')
  insertFormulaItem(user.view, 'MAX', 'function', true)
  // The numbers above A3 are suggested as the argument, and caret 10 is just before the closing
  // parenthesis.
  expect([cellEditor.text, cellEditor.caret]).toEqual(['=MAX(A1:A2)', 10])
  // "word" is no valid operand, so it is put in quotes as a text argument.
  const result = updateFunctionArguments(user.view, ['A1', 'word'], 1, { isText: true, functionName: 'MAX' })
  expect([cellEditor.text, result?.argumentsText]).toEqual(['=MAX(A1,"word")', 'A1,"word"'])
  user.press('Control+a')
  user.type('=N')
  insertFormulaItem(user.view, 'NOT', 'function')
  expect([cellEditor.text, cellEditor.caret]).toEqual(['=NOT(', 5])
  user.press('Control+a')
  user.type('=A1')
  insertFormulaItem(user.view, 'SUM', 'function', true)
  // A1 is already a complete operand, so a plus sign is placed before the function. Caret 8 is
  // between its empty parentheses.
  expect([cellEditor.text, cellEditor.caret]).toEqual(['=A1+SUM()', 8])
  user.press('Control+a')
  user.type('=MA(A1)')
  cellEditor.moveTo(3)
  insertFormulaItem(user.view, 'MAX', 'function')
  // MAX replaces the typed beginning MA and uses the parenthesis that is already there, instead of
  // adding another.
  expect([cellEditor.text, cellEditor.caret]).toEqual(['=MAX(A1)', 4])
  user.press('Escape')
  // Escape has closed the editor, so the value is written straight into the cell.
  insertFormulaItem(user.view, '7', 'value')
  expect(user.valueOf('A3')).toBe('7')
})

test('clearing several ranges is one undo step and reports its success', () => {
  const user = new TestUser(['1 | 2 | 3'])
  user.select('A1')
  user.sheet.selection.addRange(user.sheet.getRangeByAddress('C1')!.rectangle)
  const answers: boolean[] = []
  changeCells(user.view.activeSheetView, clearCells, undefined, wasMade => answers.push(wasMade))
  expect([user.valueOf('A1'), user.valueOf('B1'), user.valueOf('C1'), answers]).toEqual(['', '2', '', [true]])
  user.workbook.history.undo()
  // A single undo restores both cells and leaves nothing more to undo, because `changeCells()`
  // handles all ranges in one action.
  expect([user.valueOf('A1'), user.valueOf('C1'), user.workbook.history.canUndo()]).toEqual(['1', '3', false])
})

test('a typed line break turns on text wrapping', () => {
  const user = new TestUser()
  user.press('F2')
  insertText(user.view.cellEditor, 'a\nb')
  user.press('Enter')
  expect(user.sheet.visitCell(0, 0, cell => cell?.format?.align?.wrapText)).toBe(true)
})
