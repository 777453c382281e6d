/*
 * Times heavy spreadsheet calculations: functions over long ranges, many formulas that read one
 * range, and the solver. The sheets are filled and the formulas parsed beforehand, so that the
 * timed steps hold little but calculation. Synchronous steps go to `compareWithLimit`, which runs
 * them twice and prints the second duration beside the wanted one. The last part has to await the
 * solver, so it makes its own untimed and timed run.
 */
import { formulaOf } from '../src/engine/cell/formula/formula.test-model'
import { createSolverModel, SolverKind, SolverOperator } from '../src/engine/cell/formula/solver/solver-model'
import { solve } from '../src/engine/cell/formula/solver/solver-run'
import { solvePlan } from '../src/engine/cell/formula/solver/whole-numbers'
import { CellRectangle } from '../src/engine/cell/model/cell-rectangle'
import { CellValue } from '../src/engine/cell/model/cells/cell-value'
import { setTypedText } from '../src/engine/cell/model/cells/cell-values'
import { testWorkbook } from '../src/engine/cell/model/workbook.test-model'
import type { Worksheet } from '../src/engine/cell/model/worksheet'
import { compareWithLimit } from './support/measure'

function fill(sheet: Worksheet, columns: number, rows: number, value: (row: number, column: number) => number): void {
  sheet.visitEveryCell(new CellRectangle(0, 0, columns - 1, rows - 1), (cell, row, column) => {
    cell.value = CellValue.number(value(row, column))
  })
}

const workbook = testWorkbook({ Numbers: [], Points: [], Series: [], Counts: [] })
const [numbers, points, series, counts] = workbook.sheets as [Worksheet, Worksheet, Worksheet, Worksheet]
/**
 * The text is parsed once, here, and the returned step only calculates. Z9 is the cell of the
 * formula and lies outside the ranges read below, so no formula refers to itself.
 */
const calculate = (text: string, sheet: Worksheet) => {
  const { formula } = formulaOf(text, sheet, { cell: 'Z9' })
  return () => void formula.calculate()
}

fill(numbers, 1, 1_000_000, row => row)
compareWithLimit('AVERAGE over a million numbers', 20, calculate('AVERAGE(A1:A1000000)', numbers))

const { dependencyGraph } = workbook
dependencyGraph.lockRecalc()
for (let row = 0; row < 10_000; row++) {
  counts.changeCell(row, 0, cell => setTypedText(cell, `=COUNTIF(Numbers!$A$1:$A$10000,${row})`))
}
dependencyGraph.unlockRecalc()
compareWithLimit('10,000 COUNTIFs over 10,000 rows', 300, () => {
  // A1 lies in the range of all 10,000 formulas, so marking it dirty makes them due again although
  // no number changes. A43 holds 42, for example, and the formula that counts 42 finds it once.
  dependencyGraph.markCellDirty(numbers.id, 0, 0)
  dependencyGraph.recalculate()
})

fill(points, 11, 10_000, (row, column) => Math.sin(row * (column + 1)) + column)
compareWithLimit(
  'LINEST with 10 variables and 10,000 rows',
  50,
  calculate('LINEST(A1:A10000,B1:K10000,TRUE,TRUE)', points),
)

// The wave repeats after about 12.6 rows, as sin(row / 2) has the period 4π. The times run from 0
// to 999, so the forecast for 1010 lies 11 steps past the data.
fill(series, 2, 1000, (row, column) => (column === 0 ? row : row + 9 * Math.sin(row / 2) + Math.sin(row * row)))
compareWithLimit(
  'a forecast over 1,000 points with season search',
  200,
  calculate('FORECAST.ETS(1010,B1:B1000,A1:A1000)', series),
)

const size = 100
const unit = (k: number, value: number) => Float64Array.from({ length: size }, (_value, i) => (i === k ? value : 0))
const plan = {
  objective: { coefficients: Float64Array.from({ length: size }, (_value, k) => 1 + (k % 7)), constant: 0 },
  rows: [
    ...Array.from({ length: size }, (_row, r) => ({
      coefficients: Float64Array.from({ length: size }, (_value, k) => 1 + ((r * 31 + k * 17) % 13)),
      limit: 1000 + r,
    })),
    ...Array.from({ length: size }, (_row, k) => ({ coefficients: unit(k, -1), limit: 0 })),
  ],
  whole: [],
  different: [],
  precision: 1e-9,
}
compareWithLimit('a plan with 100 variables and 100 constraints', 100, () => {
  const steps = solvePlan(plan)
  // `solvePlan` returns an iterator, so this loop has to drive it to its end for the plan to be
  // solved.
  while (!steps.next().done);
})

const planSheet = testWorkbook({ Plan: [] })
const [cells] = planSheet.sheets as [Worksheet]
planSheet.history.runAction(0, () => {
  // The first row of the sheet is left to the variables. Row index 1 puts the objective in CW2,
  // and 2 to 101 put the constraints in CW3:CW102. The addresses fit a size of 100 only, as CV is
  // the hundredth column.
  for (let row = 1; row <= size + 1; row++) {
    for (let column = 0; column < size; column++) {
      cells.changeCell(row, column, cell => (cell.value = CellValue.number(1 + ((row * 31 + column * 17) % 13))))
    }
    const last = CellRectangle.fromA1('CV1')!.c1
    cells.changeCell(row, last + 1, cell => setTypedText(cell, `=SUMPRODUCT($A$1:$CV$1,A${row + 1}:CV${row + 1})`))
  }
})
const model = createSolverModel(
  {
    objective: 'CW2',
    variables: 'A1:CV1',
    kind: SolverKind.Maximise,
    isNonNegative: true,
    method: 'simplex',
    getConstraints: () => [{ reference: 'CW3:CW102', operator: SolverOperator.AtMost, constraint: '1000' }],
  },
  planSheet,
)
if (typeof model === 'number') throw new Error(`The plan was refused: ${model}`)
await solve(model)
const start = performance.now()
const { outcome } = await solve(model)
console.log(`the same from cells with formulas: ${outcome} in ${(performance.now() - start).toFixed(0)} ms`)
