/** Measures writing and reading large workbooks. */
import '../src/engine/cell/model/registrations'
import '../src/engine/common/binary/xlsy/registrations'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { setTypedText } from '../src/engine/cell/model/cells/cell-values'
import { Cell } from '../src/engine/cell/model/cells/cell'
import { Workbook } from '../src/engine/cell/model/workbook'
import { createWorkbook } from '../src/engine/cell/model/book/workbook-opening'
import { XlsyFileReader } from '../src/engine/common/binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../src/engine/common/binary/xlsy/xlsy-file-writer'
import { measureOnce } from './support/measure'

const rows = 100_000

function numbers(): Workbook {
  const workbook = createWorkbook()
  // One cell object is reused for all million cells, which avoids creating an object for each.
  const cell = new Cell(workbook.sheets[0]!)
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < 10; column++) {
      // Row 3, column 7 gets 3.7, so nine of ten columns hold fractions.
      cell.makeNew(row, column, 0).value = CellValue.number(row + column / 10)
      cell.store()
    }
  }
  return workbook
}

/** Creates a workbook with a text, a number, a truth value and a formula in every row. */
function mixed(): Workbook {
  const workbook = createWorkbook()
  const sheet = workbook.sheets[0]!
  workbook.history.withoutRecording(() => {
    // The lock holds back calculation until all rows are filled. Otherwise formulas could be
    // calculated while cells are still being added.
    workbook.dependencyGraph.lockRecalc()
    for (let row = 0; row < rows; row++) {
      const rowNumber = row + 1
      // Row 4 gets `Name 4`, `4`, `TRUE` and `=B5*2+$B$1`, which results in 4 × 2 + 0 = 8. Each
      // name occurs 20 times, and all formulas refer to B1.
      const texts = [`Name ${row % 5000}`, String(row), row % 3 ? 'TRUE' : 'FALSE', `=B${rowNumber}*2+$B$1`]
      texts.forEach((text, column) => sheet.changeCell(row, column, cell => setTypedText(cell, text)))
    }
    workbook.dependencyGraph.unlockRecalc()
  })
  return workbook
}

// Each workbook is built once, outside the measurements. The three rounds show how much faster
// warmed-up code is.
for (const [name, build] of Object.entries({ 'a million numbers': numbers, 'mixed rows with formulas': mixed })) {
  const workbook = build()
  for (let round = 0; round < 3; round++) {
    // The raw form gives the bytes whose number is printed below. The base64 form is what the
    // reader gets.
    const bytes = measureOnce(`${name}, written`, () => new XlsyFileWriter(workbook).write({ form: 'raw' }))
    const payload = measureOnce(`${name}, written in base64`, () => new XlsyFileWriter(workbook).write())
    console.log(`${(bytes.length / 1e6).toFixed(1)} MB`)
    // Each reading fills a new workbook, so nothing from an earlier round is left in it.
    measureOnce(`${name}, read`, () => new XlsyFileReader().read(payload, new Workbook()))
  }
}
