/**
 * Measures scripts in a workbook, without the interpreter. Setting 100,000 values may take at most twice as long as
 * typing them. Setting a list of rows may take at most a tenth longer than pasting it. Searches only visit existing
 * cells.
 */
import { installTestFonts } from '../test/fonts'
import { withSheetScript } from '../src/engine/cell/api/script-change'
import { SheetApi } from '../src/engine/cell/api/sheet-api'
import '../src/engine/cell/editor/commands/commands'
import { SpreadsheetEditor } from '../src/engine/cell/editor/spreadsheet-editor'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { copySheetSelection } from '../src/engine/cell/view/clipboard/sheet-copy'
import { pasteSheetCells } from '../src/engine/cell/view/clipboard/sheet-paste'
import { setSelection } from '../src/engine/cell/view/selection/change-selection'
import { CopiedData } from '../src/engine/common/clipboard/clipboard-kinds'
import { PasteSpecialState } from '../src/engine/common/clipboard/paste-special-state'
import { findSheetPayload } from '../src/engine/common/clipboard/payloads'
import { readSheetPayload } from '../src/engine/common/clipboard/sheet-payload'

installTestFonts()

const editor = new SpreadsheetEditor()
// The workbook and the view are taken from the editor only after the document is open.
await editor.documentOpened()
const { workbook, view } = editor
const { history } = workbook
const sheet = workbook.activeSheet!
const api = new SheetApi(workbook).GetActiveSheet()!

/** Returns the shortest time of five runs, in ms. Each run is a single undo step, and is undone. */
function measure(what: string, step: () => void): number {
  const times = Array.from({ length: 5 }, () => {
    const start = performance.now()
    history.runAction(0, () => withSheetScript({ onEnd: [] }, step))
    // The clock stops before the undo, which restores the sheet for the next run without being
    // counted.
    const time = performance.now() - start
    history.undo()
    return time
  })
  // Garbage collection and compilation can only make a run longer, so the shortest one is the
  // least disturbed.
  const best = Math.min(...times)
  console.log(`${what.padEnd(46)} ${best.toFixed(1).padStart(8)} ms`)
  return best
}

const height = 10_000
const width = 10
/**
 * Even columns hold texts and odd ones numbers: row 3 has `item 3` in column 4 and 15 in column 5.
 */
const valueAt = (row: number, column: number): string | number => (column % 2 === 0 ? `item ${row}` : row * column)
/**
 * The list is built in advance, so its creation isn't part of any measured time.
 */
const rows = Array.from({ length: height }, (_, row) => Array.from({ length: width }, (_value, i) => valueAt(row, i)))

function eachCell(put: (row: number, column: number) => void): void {
  for (let row = 0; row < height; row++) for (let column = 0; column < width; column++) put(row, column)
}

const typed = measure('cells typed one by one', () =>
  eachCell((row, column) => void sheet.getRangeByIndexes(row, column).setValueText(String(valueAt(row, column)))),
)
/**
 * The script interface counts rows and columns from 1, the model from 0, hence the added 1:
 * `GetCells(1, 1)` is the model's cell 0, 0.
 */
const single = measure('cells set one by one by a script', () =>
  eachCell((row, column) => void api.GetCells(row + 1, column + 1)?.SetValue(valueAt(row, column))),
)
// A missed limit is only printed. It doesn't end the run or change its exit code.
if (single > 2 * typed) console.log('too slow')

const all = api.GetRange('A1:J10000')!
// The runs above were undone, so the cells are filled again, this time to stay. They are the
// source of the copy and the cells that are read and searched further down.
history.runAction(0, () => withSheetScript({ onEnd: [] }, () => all.SetValue(rows)))
const copied = new CopiedData()
const { activeSheetView } = view!
setSelection(activeSheetView, new CellRectangle(0, 0, width - 1, height - 1))
copySheetSelection(view!, copied)
// Column 12 is M, so the paste covers M1:V10000, the same area that the list of rows fills below.
// Only then can the two times be compared.
setSelection(activeSheetView, new CellRectangle(12, 0))
const payload = findSheetPayload(copied.internal!).xls!
const pasted = measure('pasted', () => {
  // Reading the payload is part of the measured paste, while copying and finding the payload are
  // not.
  pasteSheetCells(activeSheetView, readSheetPayload(payload)!, new PasteSpecialState(), () => {})
})
const listed = measure('cells set by a script as a list of rows', () => void api.GetRange('M1:V10000')!.SetValue(rows))
if (listed > 1.1 * pasted) console.log('too slow')

measure('a text set in a whole column', () => void api.GetRange('Z:Z')!.SetValue('x'))

measure('cells read one by one', () => eachCell((row, column) => void api.GetCells(row + 1, column + 1)?.GetValue()))
// Column X lies outside both A:J and M:V, so there is no filled cell on the way down at which the
// search could stop.
measure('100 times: finding the end of an empty column', () => {
  for (let i = 0; i < 100; i++) api.GetRange('X1')!.End('xlDown')
})
// Five of the ten columns contain this word, which makes 50,000 cells. So 1,000 steps don't come
// round to the first one again. Each search goes on from the cell found before.
measure('1,000 cells found, one after the other', () => {
  let cell = all.Find('item')
  for (let i = 0; i < 1000; i++) cell = all.FindNext(cell)
})
