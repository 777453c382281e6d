/** Measures copying and pasting of many cells, large HTML tables and long texts. */
import { installTestFonts } from '../test/fonts'
import '../src/engine/cell/editor/commands/commands'
import { SpreadsheetEditor } from '../src/engine/cell/editor/spreadsheet-editor'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { htmlToCells } from '../src/engine/cell/view/clipboard/html-to-cells'
import { pasteSheetCells } from '../src/engine/cell/view/clipboard/sheet-paste'
import { copySheetSelection } from '../src/engine/cell/view/clipboard/sheet-copy'
import { setSelection } from '../src/engine/cell/view/selection/change-selection'
import { CopiedData } from '../src/engine/common/clipboard/clipboard-kinds'
import { blocksFromHtml } from '../src/engine/common/clipboard/html/html-walk'
import { readHtml } from '../src/engine/common/clipboard/html/read-html'
import { PasteSpecialState } from '../src/engine/common/clipboard/paste-special-state'
import { findSheetPayload } from '../src/engine/common/clipboard/payloads'
import { paragraphsFromText } from '../src/engine/common/clipboard/plain-text'
import { readSheetPayload } from '../src/engine/common/clipboard/sheet-payload'
import { CRunSpace } from '../src/engine/word/text/run/simple-elements'
import { time } from './support/measure'

installTestFonts()

/** Logs the shortest of three runs, because other processes use the machine too. */
function measure(what: string, step: () => void): void {
  // Each step runs three times, so it must bear repetition. Whatever it changes outside itself,
  // such as `column` below, changes three times.
  const shortest = Math.min(...[1, 2, 3].map(() => time(step)))
  console.log(what.padEnd(46), `${shortest.toFixed(0).padStart(6)} ms`)
}

const editor = new SpreadsheetEditor()
// The view is taken from the editor after this wait, and the steps below use it without a check.
await editor.documentOpened()
const { workbook, view } = editor
const sheet = workbook.activeSheet!
const sheetView = view!.activeSheetView
/**
 * Columns 0 to 9 and rows 0 to 9999 make 10 × 10,000 cells.
 */
const source = new CellRectangle(0, 0, 9, 9999)
// The cells are filled outside the history, so this preparation adds nothing to undo.
workbook.history.withoutRecording(() => {
  sheet.visitEveryCell(source, (cell, row, column) => {
    // Even columns hold texts and odd columns numbers: in row 3, column 2 gets "item 3" and column
    // 1 gets 3 × 1 = 3.
    cell.value = column % 2 === 0 ? CellValue.text(`item ${row}`) : CellValue.number(row * column)
  })
})

let copied = new CopiedData()
measure('100,000 cells copied', () => {
  // Each run fills a new object. The one from the last run stays in `copied`, and the next step
  // pastes from it.
  copied = new CopiedData()
  setSelection(sheetView, source)
  copySheetSelection(view!, copied)
})
/**
 * The source ends at column 9. Pastes start at 12 and move on by 12 each run, so blocks of ten
 * columns never overlap: the copied cells go to 12, 24 and 36, and the HTML to 48, 60 and 72.
 */
let column = 12
const parts = new PasteSpecialState()
measure('100,000 cells pasted', () => {
  // Finding and reading the payload is part of the measured time. The assertions hold only after
  // the copying step has filled `copied`.
  const pasted = readSheetPayload(findSheetPayload(copied.internal!).xls!)!
  setSelection(sheetView, new CellRectangle(column, 0))
  pasteSheetCells(sheetView, pasted, parts, () => {})
  column += 12
})

const cell = '<td style="border:1px solid red"><b>abc</b></td>'
/**
 * 6000 rows of 10 equal cells, each with its own border style and bold text.
 */
const html = `<table>${`<tr>${cell.repeat(10)}</tr>`.repeat(6000)}</table>`
measure('HTML with 60,000 cells pasted into cells', () => {
  setSelection(sheetView, new CellRectangle(column, 0))
  pasteSheetCells(sheetView, htmlToCells(readHtml(html)!)!, parts, () => {})
  column += 12
})
measure('HTML with 60,000 cells made a table', () => {
  // The HTML is parsed again in each run, so the time covers parsing as well as making the blocks.
  blocksFromHtml(readHtml(html)!, { pictures: new Map(), width: 160, createPicture: () => new CRunSpace() })
})

/**
 * The sentence has 37 characters. Ten of them and a line break make 371, and 2700 such lines make
 * 1,001,700 characters.
 */
const text = `${'Some words that somebody has copied. '.repeat(10)}\n`.repeat(2700)
measure('a million characters of plain text pasted', () => void paragraphsFromText(text))
