/*
 * Times how long a change takes to work its way through sheets with up to 200,000 formulas, and
 * compares it with a limit for each case. Sheets are built by attaching parsed formulas straight
 * to the cells and calculating them once, so that the timed part starts from finished results. The
 * timed changes then mostly go through an action of the history, as typing does. A counter shared
 * by the cases makes each typed number differ from the one before.
 */
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { attachFormula, shareFormula } from '../src/engine/cell/model/cells/cell-formula'
import { CellFormulaParent } from '../src/engine/cell/model/cells/cell-formula-parent'
import { setTypedText } from '../src/engine/cell/model/cells/cell-values'
import '../src/engine/cell/model/registrations'
import { Workbook } from '../src/engine/cell/model/workbook'
import { insertSheet } from '../src/engine/cell/model/book/workbook-sheets'
import { Worksheet } from '../src/engine/cell/model/worksheet'
import { ParsedFormula } from '../src/engine/cell/formula/parsed-formula'
import { compareWithLimit } from './support/measure'

const count = 100_000

function newSheet(): Worksheet {
  const workbook = new Workbook()
  const sheet = new Worksheet(workbook, 0)
  insertSheet(workbook, sheet)
  return sheet
}

/**
 * Rows and columns count from 0, while the formula texts count rows from 1. A text that starts
 * with an equals sign becomes a formula, which some of the cases below rely on.
 */
function type(sheet: Worksheet, row: number, column: number, text: string): void {
  sheet.workbook.history.runAction(0, () => sheet.changeCell(row, column, cell => setTypedText(cell, text)))
}

/** Puts a separate formula into each cell, or a single shared formula into all cells if `isShared` is true. */
function fill(sheet: Worksheet, range: CellRectangle, text: (row: number) => string, isShared = false): void {
  const parse = (row: number, column: number) => {
    const formula = new ParsedFormula(text(row), new CellFormulaParent(sheet, row, column), sheet)
    formula.parse({ isFromFile: true })
    return formula
  }
  // Parsed for the first cell of the range. When shared, its text stands for the whole range and
  // the other rows are never asked for theirs: in the downward chain A2 gets A1+1, and A3 reads A2
  // through the same formula.
  const shared = parse(range.r1, range.c1)
  if (isShared) shareFormula(shared, range)
  sheet.visitEveryCell(range, (cell, row, column) => attachFormula(cell, isShared ? shared : parse(row, column)))
  // Attaching a formula this way does not go through typing, so the range is marked by hand before
  // calculating. Otherwise the first timed change could have to pay for the first results too.
  sheet.workbook.dependencyGraph.markRangeDirty(sheet.id, range)
  sheet.workbook.dependencyGraph.recalculate()
}

let value = 0
/**
 * CellRectangle takes the column before the row. A start of 1 leaves the first row free for the
 * number that a chain begins with.
 */
const column = (c: number, from = 0) => new CellRectangle(c, from, c, count - 1)

for (const isShared of [false, true]) {
  const kind = isShared ? 'shared' : 'single'
  const down = newSheet()
  fill(down, column(0, 1), row => `A${row}+1`, isShared)
  compareWithLimit(`a chain of 100,000 cells downwards, ${kind}`, 300, () => type(down, 0, 0, String(++value)))

  const up = newSheet()
  // Row index 0 reads A2, and so on down to index 99,998, which reads A100000. That last cell has
  // no formula and receives the typed number.
  fill(up, new CellRectangle(0, 0, 0, count - 2), row => `A${row + 2}+1`, isShared)
  compareWithLimit(`a chain of 100,000 cells upwards, ${kind}`, 300, () => type(up, count - 1, 0, String(++value)))

  const star = newSheet()
  fill(star, column(1), () => '$A$1*2', isShared)
  compareWithLimit(`100,000 cells that read one cell, ${kind}`, 300, () => type(star, 0, 0, String(++value)))
}

const large = newSheet()
for (const c of [1, 2]) fill(large, column(c), row => `A${row + 1}*${c}`)
// Ten formulas in column E read D1, the cell typed into below. The 200,000 in columns B and C read
// column A, so a typed number should cost no more for their being there.
for (let row = 0; row < 10; row++) type(large, row, 4, '=$D$1+1')
compareWithLimit('a number typed beside 200,000 formulas, of which ten read it', 5, () =>
  type(large, 0, 3, String(++value)),
)
compareWithLimit('a formula typed beside 200,000 formulas', 5, () => type(large, 1, 5, `=D1+${++value}`))

const spills = newSheet()
spills.workbook.history.runAction(0, () => {
  // Each formula multiplies three cells and so fills E to G of its row. All of them read A1, so
  // one typed number changes 10,000 results.
  for (let row = 0; row < count / 10; row++) spills.changeCell(row, 4, cell => setTypedText(cell, '=$A$1:$C$1*2'))
})
compareWithLimit('10,000 results of three cells each', 300, () => type(spills, 0, 0, String(++value)))

const groups = newSheet()
for (let c = 1; c <= 10; c++) fill(groups, new CellRectangle(c, 0, c, count / 10 - 1), row => `A${row + 1}*${c}`, true)
compareWithLimit('a row inserted above 100,000 formulas in ten shared groups', 50, () => {
  // A full row of 16,384 columns, from index 0 to 16,383.
  const block = new CellRectangle(0, 0, 16_383, 0)
  // The graph is told before the cells move, and finish is called once they have moved;
  // calculation comes last, on the new positions. Passes add up: each one pushes the formulas a
  // row further down.
  const change = groups.workbook.dependencyGraph.notifyShift(groups.id, block, { rows: 1, columns: 0 })
  // The list of columns can have gaps where no store exists.
  for (const store of groups.cellColumns) store?.insertRows(0, 1)
  change.finish()
  groups.workbook.dependencyGraph.recalculate()
})
