/** Measures commands on whole columns and very many cells of a long list, each with its undo and redo. */
import { TestScreens } from '../src/engine/cell/editor/spreadsheet.test-model'
import { Cell } from '../src/engine/cell/model/cells/cell'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { promote } from '../src/engine/cell/model/fill/promote'
import type { Worksheet } from '../src/engine/cell/model/worksheet'

const rows = 50_000
const columns = 16

/** Fills the sheet with columns of numbers, a column of names among them, and four columns of formulas at the end. */
function fill(sheet: Worksheet): void {
  // One cell object serves the whole sheet: `makeNew` moves it to a position, and `store` has to
  // follow the value before the next move.
  const cell = new Cell(sheet)
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      // Gives 0 to 999.99 in mixed order: row index 13 of the first column gets 102,947 % 100,000
      // / 100 = 29.47. 7919 shares no factor with 100,000, so no number comes twice in a column.
      const number = ((row * 7919 + column * 104_729) % 100_000) / 100
      cell.makeNew(row, column, 0).value = column === 4 ? CellValue.text(`Name ${number}`) : CellValue.number(number)
      cell.store()
    }
  }
  const formulas = ['=A1*2', '=SUM(A1:D1)', '=IF(A1>500,B1,C1)', '=Q1+$A$1']
  formulas.forEach((formula, i) => sheet.getRangeByIndexes(0, columns + i).setValueText(formula))
  // Relative addresses move down with the rows while `$A$1` stays, so all four formula columns
  // read column A.
  promote(sheet.getRangeByAddress('Q1:T1')!, true, rows - 1, { isCopy: true })
  sheet.workbook.dependencyGraph.recalculate()
}

const screens = await TestScreens.open({ Sheet1: [] })
const { editor, sheet } = screens
const { history } = editor.workbook
// The filling stays out of the history, so undoing a command can't reach it.
history.withoutRecording(() => fill(sheet))
history.clear()

function time(step: () => void): string {
  const start = performance.now()
  step()
  // Drawing counts too, so what waits for the canvases is drawn before the clock is read.
  editor.view?.canvases.flush()
  return `${(performance.now() - start).toFixed(0).padStart(7)} ms`
}

function measure(what: string, selected: string, command: () => void): void {
  screens.select(selected)
  // The fourth step is run but not printed. It leaves the sheet as it was before the command, so
  // the next measurement starts from the same list.
  const times = [command, () => history.undo(), () => history.redo(), () => history.undo()].map(time)
  console.log(what.padEnd(48), ...times.slice(0, 3))
}

console.log(' '.repeat(48), '   command       undo       redo')
for (const range of ['A:A', 'A:T', 'X1:AG20000']) {
  measure(`${range} becomes bold`, range, () => editor.zyl_setCellProperty('bold', true))
}
measure('A:A gets a number format', 'A:A', () => editor.zyl_setCellProperty('numberFormat', '0.00'))
// No formula reads J, R or E to N, so emptying them shows the cost without dependent formulas,
// unlike column A further down.
for (const range of ['J:J', 'R:R', 'E1:N20000', 'A1:XFD1048576']) {
  measure(`${range} is emptied`, range, () => editor.zyl_emptyCells())
}
measure('A:A, which 200,000 formulas read, is emptied', 'A:A', () => editor.zyl_emptyCells())
measure('A:A is deleted', 'A:A', () => editor.zyl_deleteLines('columns'))
measure('A:B is merged', 'A:B', () => editor.zyl_mergeCells(1))
measure('A:A is fitted to its numbers', 'A:A', () => editor.zyl_autofitLines('columns'))
measure('the list is sorted by names', 'E1', () => editor.zyl_sortCells(false, true))
// Both fives are set unrecorded, so undoing the commands below leaves them in place.
history.withoutRecording(() => ['X1', 'Y1'].forEach(address => sheet.getRangeByAddress(address)!.setValueText('5')))
measure('5 goes on through X:X', 'X:X', () => editor.zyl_fillHandleDone())
measure('5 goes on through Y1:Y200000', 'Y1:Y200000', () => editor.zyl_fillHandleDone())
for (const formula of ['=SUM(ROUND(SORT(A:A),0))', '=SUMPRODUCT(A:A*B:B)']) {
  measure(`${formula} is typed`, 'W1', () => sheet.getRangeByAddress('W1')!.setValueText(formula))
}
