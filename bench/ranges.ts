/** Measures formatting, filling and sorting of ranges, and undoing each of these. */
import { Random } from '../test/random'
import { fontProperties } from '../src/engine/cell/format/style-manager'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { promote } from '../src/engine/cell/model/fill/promote'
import { setFormat } from '../src/engine/cell/model/range/range-format'
import { sortRange } from '../src/engine/cell/model/range/range-sort'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'
import { measureOnce } from './support/measure'

const rows = 100_000

// Each round builds its own workbook, so the second one does not start with the cells and undo
// steps of the first, but does run on code that is already warm.
for (let round = 0; round < 2; round++) {
  // One row with a number, a formula and a text in columns 0, 1 and 2, which the list of cases
  // below refers to by index.
  const workbook = testWorkbook({ Sheet1: ['1|=A1*2|Item 1'] })
  const { history } = workbook
  const sheet = workbook.sheets[0]!
  measureOnce('an empty column is formatted', () => {
    setFormat(sheet.getRangeByAddress('H:H')!, fontProperties.bold, true)
  })
  for (const [what, column] of [
    ['numbers', 0],
    ['formulas', 1],
    ['texts', 2],
  ] as const) {
    measureOnce(`${rows} ${what} are filled down`, () => {
      promote(sheet.getRangeByIndexes(0, column), true, rows)
    })
    // Empties the filled cells again, so the next column is filled in a sheet of the same size.
    measureOnce('undo of the filled cells', () => history.undo())
  }

  const random = new Random(1)
  for (const [what, valueOf] of [
    ['numbers', () => CellValue.number(random.below(rows))],
    ['texts', () => CellValue.text(`Name ${random.below(rows)}`)],
  ] as const) {
    // Rows 0 to 99,999 and columns 0 to 9, which makes a million cells.
    const range = sheet.getRangeByIndexes(0, 0, rows - 1, 9)
    sheet.visitEveryCell(range.rectangle, cell => {
      // B1 still holds the formula =A1*2 from the start, so formulas are removed before plain
      // values are set.
      cell.formula = undefined
      cell.value = valueOf()
    })
    measureOnce(`${rows} rows by ten columns are sorted by ${what}`, () => {
      sortRange(range, [{ line: 0 }])
    })
    measureOnce('undo of the sorted rows', () => history.undo())
  }
}
