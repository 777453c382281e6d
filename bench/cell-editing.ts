/** Measures what a keystroke costs, in a cell with a long text and on a large sheet. */
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { TestUser } from '../src/engine/cell/view/book/book-view.test-model'
import { insertText } from '../src/engine/cell/view/cell-editor/editor-text'

function measure(what: string, step: () => void): void {
  // Twenty runs without timing let the code warm up. Of the 100 sorted times, index 50 is the
  // median, and index 95 leaves out the four slowest, so a single pause for garbage collection
  // does not decide the printed maximum.
  for (let i = 0; i < 20; i++) step()
  const times = Array.from({ length: 100 }, () => {
    const start = performance.now()
    step()
    return performance.now() - start
  }).sort((a, b) => a - b)
  console.log(`${what.padEnd(60)} ${times[50]!.toFixed(2).padStart(8)} ms, at most ${times[95]!.toFixed(2)}`)
}

const user = new TestUser()
const { cellEditor, canvases } = user.view
user.press('F2')
// The phrase has 27 characters, so 370 copies make 9,990. Each measurement then adds 120 more,
// which hardly changes the length.
insertText(cellEditor, 'Some words of a long text. '.repeat(370))
measure('a character typed after 10,000 others', () => user.type('x'))
cellEditor.moveTo(5000)
measure('a character typed in the middle of 10,000', () => user.type('x'))
user.press('Escape')

const { sheet } = user
for (let column = 0; column < 10; column++) {
  for (let row = 0; row < 100_000; row++) {
    sheet.changeCell(row, column, cell => {
      cell.value = CellValue.number(row)
    })
  }
}
user.select('C50000')
// Draws what the selection has left to draw, so that this does not count in the first key press.
canvases.flush()
// Right and left bring the selection back to C50000, so all steps start from the same cell. The
// printed time covers both presses.
measure('an arrow key on a sheet of a million cells', () => user.press('ArrowRight', 'ArrowLeft'))
measure('drawing the marks of the selection', () => {
  user.view.requestMarks()
  canvases.flush()
})
