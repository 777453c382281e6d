/*
 * Measures worksheet functions over many cells in two ways. First, a sum, lookups and conditional
 * sums in one workbook are each compared with a time limit; the lookups and the conditional sums
 * both read the sheet Table. Then `compareSizes` shows how the time grows when the rows double,
 * mostly with a new workbook that `filledDown` fills for each size.
 */
import { formulaOf } from '../src/engine/cell/formula/formula.test-model'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { setTypedText } from '../src/engine/cell/model/cells/cell-values'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'
import { compareWithLimit } from './support/measure'

const workbook = testWorkbook({ Numbers: [], Table: [], Lookups: [], Sums: [] })
const [numbers, table, lookups, sums] = workbook.sheets as [
  (typeof workbook.sheets)[0],
  (typeof workbook.sheets)[0],
  (typeof workbook.sheets)[0],
  (typeof workbook.sheets)[0],
]

numbers.visitEveryCell(new CellRectangle(0, 0, 0, 999_999), (cell, row) => {
  cell.value = CellValue.number(row)
})
const { formula } = formulaOf('SUM(A1:A1000000)', numbers)
compareWithLimit('SUM over a million numbers', 20, () => void formula.calculate())

const rowCount = 100_000
table.visitEveryCell(new CellRectangle(0, 0, 1, rowCount - 1), (cell, row, column) => {
  // 7919 is a prime that doesn't divide 100,000, so the remainders are all the numbers below
  // 100,000 in a mixed order, each once. Row 1 gets item 7919 and row 13 gets item 2947. Every
  // lookup therefore has exactly one match.
  cell.value = column === 0 ? CellValue.text(`item ${(row * 7919) % rowCount}`) : CellValue.number(row)
})
for (let row = 0; row < rowCount; row++) {
  lookups.changeCell(row, 0, cell => {
    cell.value = CellValue.text(`item ${row}`)
  })
}
const { dependencyGraph } = workbook
// Holds back recalculation while the formulas are entered; otherwise it could run during the
// 100,000 edits.
dependencyGraph.lockRecalc()
for (let row = 0; row < rowCount; row++) {
  lookups.changeCell(row, 1, cell => setTypedText(cell, `=VLOOKUP(A${row + 1},Table!$A$1:$B$${rowCount},2,FALSE)`))
}
dependencyGraph.unlockRecalc()
compareWithLimit('100,000 exact lookups in 100,000 rows', 300, () => {
  // Marks B1 of Table, which lies in the range of every lookup. One dirty cell is therefore enough
  // to make all 100,000 formulas calculate again.
  dependencyGraph.markCellDirty(table.id, 0, 1)
  dependencyGraph.recalculate()
})

const sumCount = 10_000
dependencyGraph.lockRecalc()
for (let row = 0; row < sumCount; row++) {
  // Only the first 10,000 rows of Table are searched, so many criteria match nothing and give 0.
  // Item 7919 stands in row 1 with the number 1, so its sum is 1.
  sums.changeCell(row, 0, cell => setTypedText(cell, `=SUMIFS(Table!$B$1:$B$10000,Table!$A$1:$A$10000,"item ${row}")`))
}
dependencyGraph.unlockRecalc()
compareWithLimit('10,000 conditional sums over 10,000 rows', 500, () => {
  for (let row = 0; row < sumCount; row++) dependencyGraph.markCellDirty(sums.id, row, 0)
  dependencyGraph.recalculate()
})

/**
 * Measures a calculation for `rows` rows and for twice as many. `ratio` is how many times as long the larger one may
 * take. `make` returns the calculation for a number of rows.
 */
function compareSizes(what: string, ratio: number, rows: number, make: (rows: number) => () => void): void {
  // The first pass of each size is untimed. Linear work takes about twice as long for the double
  // size and quadratic work four times. `ratio` is only printed next to the result: 40 ms and 100
  // ms give 2.5, whatever was wanted.
  const [single, double] = [rows, 2 * rows].map(count => {
    const pass = make(count)
    pass()
    const start = performance.now()
    pass()
    return performance.now() - start
  }) as [number, number]
  const times = `${single.toFixed(0).padStart(6)} ms, twice as many ${double.toFixed(0)} ms`
  console.log(`${what.padEnd(60)} ${times}: ${(double / single).toFixed(1)} times as long (wanted ${ratio})`)
}

/**
 * Returns a function for `compareSizes`. It fills column C with formulas, next to numbers in A and B. All formulas are
 * calculated again when A1 changes.
 */
function filledDown(formulaFor: (row: number, last: number) => string): (rows: number) => () => void {
  return rows => {
    const book = testWorkbook()
    const [sheet] = book.sheets as [(typeof book.sheets)[0]]
    sheet.visitEveryCell(new CellRectangle(0, 0, 1, rows - 1), (cell, row) => {
      cell.value = CellValue.number((row * 7919) % rows)
    })
    book.history.runAction(0, () => {
      for (let row = 1; row <= rows; row++) {
        sheet.changeCell(row - 1, 2, cell => setTypedText(cell, `=${formulaFor(row, rows)}`))
      }
    })
    let next = 0
    // Every pass types a number that A1 didn't have before: `rows`, then twice `rows`, and so on.
    // An unchanged value might not cause a recalculation.
    return () =>
      book.history.runAction(0, () => sheet.changeCell(0, 0, cell => setTypedText(cell, String((next += rows)))))
  }
}

// Scanning each range by itself would read 1 + 2 + … + 8,000 cells, about 32 million, and four
// times as many for twice the rows. Staying below 3 requires sharing work between the formulas.
compareSizes(
  'COUNTIF over all rows up to its own',
  3,
  8000,
  filledDown(row => `COUNTIF(A$1:A${row},A${row})`),
)
// The formulas stand in column C and add up all of C, so each one depends on itself and on all
// others.
compareSizes(
  'formulas in a circle',
  5,
  1500,
  filledDown(row => `A${row}/SUM(C:C)`),
)
compareSizes(
  'LOOKUP in a column',
  3,
  4000,
  filledDown((row, last) => `LOOKUP(B${row},A$1:A$${last},B$1:B$${last})`),
)
compareSizes(
  'RANK in a column',
  3,
  4000,
  filledDown((row, last) => `RANK(B${row},A$1:A$${last})`),
)
compareSizes('XLOOKUP of all elements of an array', 3, 50_000, rows => {
  const text = `SUM(XLOOKUP(SEQUENCE(${rows}),SEQUENCE(${rows}),SEQUENCE(${rows})))`
  const { formula: lookup } = formulaOf(text, numbers)
  return () => void lookup.calculate()
})
