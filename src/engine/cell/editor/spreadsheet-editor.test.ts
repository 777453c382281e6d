/*
 * Runs a real `SpreadsheetEditor` through its commands and checks what the user notices: when
 * typed text reaches its cell, what undo restores and scrolls to, which errors are reported and
 * what a saved file contains. Each test opens its own editor with `openEditor`, types with
 * `typeInto` and reads results with `valueOf`. Typed text first exists only in the cell editor.
 * Saving, finishing or committing writes it to the cell, and many of the tests are about the time
 * in between.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { setMetricsMode } from '../../common/libfont/face-metrics'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { resetEngine } from '../../common/base/reset-engine'
import { pointerDown, pointerMove, pointerUp } from '../../common/drawing/control/controller'
import { zyl_CStroke } from '../../common/drawing/format/stroke-conversion'
import { documentCodec } from '../../common/editor/document-io/document-codecs'
import { runScript } from '../../common/scripting/run-script'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { FontScheme } from '../format/cell-font'
import { CellRectangle } from '../model/cell-rectangle'
import { RangeUser, UserAccessRange } from '../model/protection/user-access-range'
import { describeWorkbook } from '../model/workbook.test-model'
import { openCellEditor } from '../view/book/cell-editing'
import { applyTextStyle } from '../view/cell-editor/editor-formats'
import { drawingObjectsOf } from '../view/drawings/sheet-drawing-objects'
import { CellTextInput } from '../view/input/cell-text-input'
import { freezePanes } from '../view/sheet/freeze-panes'
import { scrollTo } from '../view/sheet/visible-range'
import './commands/commands'
import { SpreadsheetEditor } from './spreadsheet-editor'

/**
 * Opens an editor whose first sheet contains `rows`, starting at A1. The engine is reset first, so
 * nothing is left from the previous test. The cells are filled outside the history, so undo can't
 * empty them and a new document has nothing to undo. The size is set last, since it belongs to the
 * view, and the scrolling tests depend on it.
 */
async function openEditor(rows: readonly (readonly string[])[]): Promise<SpreadsheetEditor> {
  resetEngine()
  installTestFonts()
  setMetricsMode('plain')
  const editor = new SpreadsheetEditor()
  const [sheet] = editor.workbook.sheets
  editor.workbook.history.withoutRecording(() => {
    rows.forEach((row, r) => row.forEach((text, c) => sheet!.getRangeByIndexes(r, c).setValueText(text)))
  })
  await editor.documentOpened()
  editor.view?.resize({ width: 390, height: 600 })
  return editor
}

/**
 * Inserts text at the caret without removing any around it. The first call on a closed cell
 * replaces its value, as "2" does with "1" below, and later calls add to what has been typed.
 */
const typeInto = ({ view }: SpreadsheetEditor, text: string): void => {
  new CellTextInput(view!, () => false).replaceAroundCaret(0, 0, text, 0)
}
/**
 * Reads from the first sheet. For a formula this is the result, so a cell with `=2+1` gives "3".
 */
const valueOf = ({ workbook }: SpreadsheetEditor, address: string): string | undefined =>
  workbook.sheets[0]?.getRangeByAddress(address)?.getValueText()

test('saving includes pending input, and undo applies to the cell editor while it is open', async () => {
  const editor = await openEditor([['1']])
  const states: [boolean, boolean][] = []
  editor.zyl_registerCallback('zyl_onUndoStateChanged', (canUndo, canRedo) => states.push([canUndo, canRedo]))
  typeInto(editor, '2')
  // The cell editor is open, so this takes back the typing, not a change of the workbook. The text
  // returns to "1", and the typed "2" can be redone.
  editor.zyl_undo()
  expect([editor.view?.cellEditor.text, editor.history.canUndo(), editor.history.canRedo()]).toEqual(['1', false, true])
  editor.zyl_redo()
  // Text that is still in the cell editor doesn't count as a change of the document.
  expect(editor.zyl_isDocumentModified()).toBe(false)
  editor.zyl_Save(false)
  expect([valueOf(editor, 'A1'), editor.isDocumentModified()]).toEqual(['2', false])
  editor.zyl_closeCellEditor()
  // With the cell editor closed, undo applies to the workbook. It takes back the value that was
  // just saved, so the document differs from the saved one again.
  editor.zyl_undo()
  expect([valueOf(editor, 'A1'), editor.isDocumentModified()]).toEqual(['1', true])
  expect(states.at(-1)).toEqual([false, true])
  typeInto(editor, '3')
  editor.zyl_undoAllChanges()
  expect([valueOf(editor, 'A1'), editor.view?.cellEditor.isOpen]).toEqual(['1', false])
  openCellEditor(editor.view!, {})
  // This is read after the cell editor has opened and before anything is typed, when there is
  // nothing to undo in it. The first character then makes undo possible.
  const [canUndo] = states.at(-1)!
  typeInto(editor, '4')
  expect([canUndo, states.at(-1)]).toEqual([false, [true, false]])
})

test.each([
  [['1', '.', '5'], ['1', '1', '1.5'], true],
  [['=2', '+', '1'], ['2', '2', '3'], true],
  [['=', 'T（“one”）'], ['7', 'one'], true],
  [['=', 'SUM('], ['7', '7'], false],
])('saving in the middle of typing %j stores %j without interrupting the user', async (parts, values, isWhole) => {
  const editor = await openEditor([['7']])
  const errors: number[] = []
  editor.zyl_registerCallback('zyl_onError', id => errors.push(id))
  // Each part is saved before the next is typed. An incomplete formula leaves the cell as it was:
  // `=2+` keeps the 2 that `=2` stored, and `=SUM(` keeps the original 7. Full-width parentheses
  // and curly quotes are accepted in a formula.
  const saved = parts.map(part => {
    typeInto(editor, part)
    editor.zyl_Save(true)
    return valueOf(editor, 'A1')
  })
  // The whole text is still in the cell editor and no error was reported. The incomplete formula
  // is refused once `finishInput` is called, with a single error.
  expect([editor.view!.cellEditor.text, saved, errors]).toEqual([parts.join(''), values, []])
  expect([editor.finishInput(), errors.length]).toEqual(isWhole ? [true, 0] : [false, 1])
})

test('a script that runs in the middle of typing neither interrupts the user nor moves the edited cell', async () => {
  const editor = await openEditor([['1', '2'], ['3']])
  await realScriptEngine()
  typeInto(editor, '12')
  // The script reads 12 from A1, so it sees the input typed so far. Its deletion would move A2 up
  // into the edited cell, but has no effect: A2 and B2 keep their values, and the next digits
  // continue the same input to 1200.
  const { value } = await runScript(
    editor,
    'Api.GetRange("B2").SetValue(7); Api.GetRange("A1:B1").Delete("up"); Api.GetRange("A1").GetValue()',
  )
  typeInto(editor, '00')
  editor.finishInput()
  expect([value, ...['A1', 'A2', 'B2'].map(address => valueOf(editor, address))]).toEqual([12, '1200', '3', '7'])

  typeInto(editor, '5')
  // When the script writes to the edited cell itself, its value wins and the cell editor closes
  // without writing the 5.
  await runScript(editor, 'Api.GetRange("A1").SetValue(8)')
  expect([editor.view!.cellEditor.isOpen, valueOf(editor, 'A1')]).toEqual([false, '8'])
})

test('input into a part of an array formula is only refused when the user has finished', async () => {
  const editor = await openEditor([])
  const range = editor.workbook.sheets[0]!.getRangeByAddress('A1:A2')!
  // One array formula fills A1:A2, so A1 can't be changed alone.
  range.setValueText('=7', { arrayRange: range.rectangle })
  const errors: number[] = []
  editor.zyl_registerCallback('zyl_onError', id => errors.push(id))
  typeInto(editor, '5')
  // Saving skips the input silently. The error follows when the user finishes.
  editor.zyl_Save(true)
  expect([valueOf(editor, 'A1'), errors]).toEqual(['7', []])
  expect([editor.finishInput(), errors]).toEqual([false, [c_oZylError.ID.ArrayFormulaCutError]])
})

test('discarding the input restores the previous value, even after a save', async () => {
  const editor = await openEditor([['7']])
  for (const digit of ['1', '2']) {
    typeInto(editor, digit)
    editor.zyl_Save(true)
  }
  // `true` discards the input. The saves had already stored 1 and then 12, so the cell has to go
  // back to 7, which makes the document differ from the last save.
  editor.zyl_closeCellEditor(true)
  expect([valueOf(editor, 'A1'), editor.isDocumentModified()]).toEqual(['7', true])
})

test('input is kept if the user loses the right to edit while typing, except an incomplete formula', async () => {
  const editor = await openEditor([['1']])
  typeInto(editor, '2')
  // Losing the connection takes away the right to edit, so the input is written at this moment.
  editor.zyl_coAuthoringDisconnect()
  expect([valueOf(editor, 'A1'), editor.isDocumentModified()]).toEqual(['2', true])

  const other = await openEditor([['1']])
  typeInto(other, '=SUM(')
  other.commitPendingInput()
  // The incomplete formula could not be committed and stays in the cell editor as unwritten input.
  // The disconnection then drops it and closes the cell editor.
  expect([other.isDocumentModified(), other.hasUnwrittenInput]).toEqual([false, true])
  other.zyl_coAuthoringDisconnect()
  expect([valueOf(other, 'A1'), other.view?.cellEditor.isOpen, other.hasUnwrittenInput]).toEqual(['1', false, false])
})

test('the user that the host has set cannot change cells that belong to others', async () => {
  const editor = await openEditor([['1']])
  editor.user = { id: 'me', name: 'Me' }
  const users = [new RangeUser({ id: 'you' })]
  const [sheet] = editor.workbook.sheets
  // Only the user "you" may change A1. The same command is therefore refused for "me" and works
  // after the editor's user has changed.
  sheet!.userAccessRanges = [new UserAccessRange({ id: '1', range: new CellRectangle(0, 0), users }).share()]
  editor.zyl_emptyCells()
  expect(valueOf(editor, 'A1')).toBe('1')
  editor.user = { id: 'you', name: 'You' }
  editor.zyl_emptyCells()
  expect(valueOf(editor, 'A1')).toBe('')
})

test('formulas can contain the name of the document', async () => {
  const editor = await openEditor([['1']])
  editor.documentTitle = 'Budget.xlsx'
  typeInto(editor, '=CELL("filename")')
  editor.commitPendingInput()
  // The result consists of the title in brackets and the name of the sheet.
  expect(editor.workbook.sheets[0]!.visitCell(0, 0, cell => cell?.text)).toBe('[Budget.xlsx]Sheet1')
})

test('commands return sheets, cells and the beginning of the document', async () => {
  const editor = await openEditor([
    ['Budget', '', '2.5'],
    ['Rent', '900'],
  ])
  // The limit counts characters, with a space between cells: 6 + 1 + 3 + 1 + 4 = 15. The empty
  // cell B1 adds nothing, and 900 no longer fits.
  expect(editor.zyl_getDocumentHead(15)).toBe('Budget 2.5 Rent')
  expect([editor.zyl_getWorksheetsCount(), editor.zyl_getWorksheetName(0), editor.zyl_getWorksheetName(3)]).toEqual([
    1,
    'Sheet1',
    '',
  ])
  editor.zyl_setWorksheetRange('A:B')
  const info = editor.zyl_getCellInfo()!
  expect([info.zyl_getSelectionType(), info.zyl_getLocked(), info.text]).toEqual([2, false, 'Budget'])
  expect(info.zyl_getXfs().zyl_getWrapText()).toBe(false)
  editor.zyl_setLocale('de-DE')
  // C1 contains a number, so its text follows the new locale.
  expect(valueOf(editor, 'C1')).toBe('2,5')
  const zooms: number[] = []
  editor.zyl_registerCallback('zyl_onZoomChanged', zoom => zooms.push(zoom))
  editor.zyl_setZoom(1.5)
  // Setting the same zoom again must not report a change, so one call is expected.
  editor.zyl_setZoom(1.5)
  expect(zooms).toEqual([1.5])
})

test('undo and redo scroll to the cells that they select, unless some of them are visible', async () => {
  const editor = await openEditor([['1']])
  const view = editor.view!
  const { activeSheetView } = view
  const firstRow = () => activeSheetView.visibleCellRange.r1
  typeInto(editor, '2')
  editor.commitPendingInput()
  // Rows count from 0. Row 899 is far from A1, so a first visible row of 0 afterwards proves that
  // undo or redo has scrolled.
  const goTo = (row: number) => view.showCell(activeSheetView, { row, column: 0 })
  goTo(899)
  editor.zyl_undo()
  expect(firstRow()).toBe(0)
  goTo(899)
  editor.zyl_redo()
  expect(firstRow()).toBe(0)
  scrollTo(activeSheetView, { vertical: 1 })
  editor.zyl_undo()
  expect(activeSheetView.scrolledY).toBe(0)
  // The end of a cell that is wider than the view stays visible.
  editor.zyl_setColumnWidth(255)
  // The cell is now wider than the view of 390, so its end is still visible and undo has no reason
  // to scroll sideways.
  scrollTo(activeSheetView, { horizontal: 100 })
  editor.zyl_setCellProperty('bold', true)
  editor.zyl_undo()
  expect(activeSheetView.scrolledX).toBeGreaterThan(0)
  // A frozen column can be wider than the room that it leaves for the others.
  editor.zyl_setColumnWidth(30)
  freezePanes(activeSheetView, 'firstColumn')
  scrollTo(activeSheetView, { vertical: 1 })
  editor.zyl_setCellProperty('bold', true)
  editor.zyl_undo()
  expect([activeSheetView.frozenColumns, activeSheetView.scrolledY]).toEqual([1, 0])
  // The selection covers rows 0 to 950. Row 899 is among them, so a part of the selection is
  // visible and the view has to stay where it is.
  editor.workbook.activeSheet!.selection.reset(new CellRectangle(0, 0, 0, 950))
  typeInto(editor, '3')
  editor.commitPendingInput()
  goTo(899)
  const before = firstRow()
  editor.zyl_undo()
  expect(firstRow()).toBe(before)
})

test('undo and redo of ink do not scroll to the selected cells', async () => {
  const editor = await openEditor([['1']])
  const view = editor.view!
  const { activeSheetView } = view
  // A1 stays selected while the view is far below it. If undo of ink went to the selected cells,
  // the first visible row would change.
  view.showCell(activeSheetView, { row: 899, column: 0 })
  const before = activeSheetView.visibleCellRange.r1
  const { controller } = drawingObjectsOf(view)
  const finger = { button: 'left', clickCount: 1, ctrl: false, shift: false, isFinger: true, isPressed: true } as const
  editor.zyl_StartDrawInk(new zyl_CStroke())
  pointerDown(controller, finger, 30, 9000, 0)
  pointerMove(controller, finger, 60, 9005, 0)
  pointerUp(controller, { ...finger, isPressed: false }, 60, 9005, 0)
  const inks = [editor.zyl_HaveInks()]
  for (const step of ['zyl_undo', 'zyl_redo'] as const) {
    editor[step]()
    inks.push(editor.zyl_HaveInks())
  }
  // The ink exists after drawing, is gone after undo and is back after redo.
  expect([inks, activeSheetView.visibleCellRange.r1]).toEqual([[true, false, true], before])
})

test('undo selects and shows the drawing that it restores', async () => {
  const editor = await openEditor([['1']])
  const view = editor.view!
  editor.zyl_addShapeOnSheet('rect')
  // The new shape is selected, so this command deletes the shape and not the contents of the cell.
  editor.zyl_emptyCells()
  expect(editor.workbook.activeSheet!.drawings.list).toEqual([])
  view.showCell(view.activeSheetView, { row: 899, column: 0 })
  editor.zyl_undo()
  expect([view.isDrawingSelected, view.activeSheetView.visibleCellRange.r1]).toEqual([true, 0])
})

test('the saved file contains the typed text with its fonts', async () => {
  const editor = await openEditor([['1'], ['=A1+1']])
  typeInto(editor, 'one two 仮名😀')
  const { cellEditor } = editor.view!
  // Characters 4 to 7 are "two", the end not included. Only this part gets the bold style and the
  // font.
  cellEditor.select(4, 7)
  applyTextStyle(cellEditor, 'b', true)
  applyTextStyle(cellEditor, 'fn', 'Arial')
  editor.commitPendingInput()
  const codec = documentCodec('cell')!
  // Words that begin with "#" after a space are left out of the comparison. The workbook is looked
  // up at each call, so the second description is of what was read back.
  const contents = () => describeWorkbook(editor.workbook).replaceAll(/ #\S+/g, '')
  const before = contents()
  // Writes the document and reads the bytes back into the same editor, so the checks below see
  // what the file preserves.
  codec.read(new Uint8Array(codec.write()))
  await editor.documentOpened()
  const runs = editor.workbook.sheets[0]!.visitCell(0, 0, cell =>
    cell?.runs?.map(({ text, font }) => [text, font?.name, font?.scheme, font?.bold]),
  )
  expect(runs).toEqual([
    ['one ', undefined, undefined, undefined],
    // A font that was chosen for the text does not change with the theme.
    ['two', 'Arial', FontScheme.none, true],
    [' 仮名😀', undefined, undefined, undefined],
  ])
  // The runs alone would not show a loss elsewhere, so the whole workbook is compared as well. A2
  // adds 1 to a text, which gives #VALUE!.
  expect(contents()).toBe(before)
  expect(valueOf(editor, 'A2')).toBe('#VALUE!')
})
