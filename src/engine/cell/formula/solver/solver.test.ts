/*
 * Tests the solver at three levels: formulas in a workbook, linear plans given as bare
 * coefficients, and a single exchange in the tableau. The workbook tests go through
 * `createSolverModel()` and `solve()` and share the cells in `rows`, while the bare plans drive
 * the generator of `solvePlan()` by hand. Random integer plans are compared with a search through
 * all points, so their expected results don't depend on the solver.
 */
import { expect, test } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { describeWorkbook, testWorkbook } from '../../model/workbook.test-model'
import { randomNumbers } from '../functions/statistics/randoms.test-model'
import { SimplexTableau } from './simplex-tableau'
import { createSolverModel, expandConstraints, SolverKind, type SolverParams } from './solver-model'
import { keepPlan, solve } from './solver-run'
import { solvePlan } from './whole-numbers'

type Limit = readonly [reference: string, operator: '<=' | '=' | '>=', constraint: string]
type Options = Partial<SolverParams> & { readonly limits?: readonly Limit[] }

/**
 * `limits` is taken out of the options and comes back through `getConstraints`, with the operators
 * as numbers. The other options are spread last, so they replace the defaults.
 */
function paramsOf({ limits = [], ...others }: Options): SolverParams {
  const operators = { '<=': 1, '=': 2, '>=': 3 } as const
  return {
    objective: 'C1',
    variables: 'A1:B1',
    kind: SolverKind.Maximise,
    isNonNegative: true,
    method: 'simplex',
    getConstraints: () =>
      limits.map(([reference, operator, constraint]) => ({ reference, operator: operators[operator], constraint })),
    ...others,
  }
}

/** The variables are in A1:B1 and the objective is in C1. The other cells are used by the limits. */
const rows = ['1|1|=3*A1+5*B1|=2*B1|=3*A1+2*B1|=A1*B1|4|12|18|x']
const limits: readonly Limit[] = [
  ['A1', '<=', '4'],
  ['D1:E1', '<=', 'H1:I1'],
]

/**
 * Brings three kinds of result into a form that a table can list: the error id if the model is
 * refused, the objective followed by A1 and B1 if a best plan is found, and otherwise the name of
 * the outcome.
 */
async function outcomeOf(options: Options) {
  const model = createSolverModel(paramsOf(options), testWorkbook({ Sheet1: rows }))
  if (typeof model === 'number') return model
  const { outcome, objective, values } = await solve(model)
  return outcome === 'optimal' ? [objective, ...values] : outcome
}

test('The best plan is written in one step, which can be undone', async () => {
  const workbook = testWorkbook({ Sheet1: rows })
  const before = describeWorkbook(workbook)
  const model = createSolverModel(paramsOf({ limits }), workbook)
  if (typeof model === 'number') throw new Error(`refused: ${model}`)
  const { outcome, objective, values } = await solve(model)
  // The limits mean A1 <= 4, 2*B1 <= 12 and 3*A1+2*B1 <= 18. With B1 = 6 the last one leaves A1 =
  // 2, and the objective is 3*2+5*6 = 36.
  expect([outcome, objective, values]).toEqual(['optimal', 36, [2, 6]])
  // Solving must leave no trace. The cells and the history may only change when `keepPlan()`
  // writes the values.
  expect([describeWorkbook(workbook), workbook.history.points.length]).toEqual([before, 0])
  keepPlan(model, values)
  expect(workbook.sheets[0]!.visitCell(0, 2, cell => cell?.number)).toBe(36)
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

const { ID } = c_oZylError
// Lists are the objective, A1 and B1. With integers, A1 = 1 and B1 = 2 use 3+4 = 7 of the allowed
// 7.5 and give 3+10 = 13; B1 = 3 alone would give 15, but its own limit excludes it. Different
// values are a permutation of 1 and 2, and 13 is better than the 11 of the reverse order.
test.each<[string, Options, unknown]>([
  ['minimises the objective', { kind: SolverKind.Minimise, limits: [['E1', '>=', '6']] }, [6, 2, 0]],
  ['reaches a given value', { kind: SolverKind.Value, target: '7,5', limits: [['B1', '=', '0']] }, [7.5, 2.5, 0]],
  [
    'allows negative variables',
    { kind: SolverKind.Minimise, isNonNegative: false, limits: [['A1:B1', '>=', '-5']] },
    [-40, -5, -5],
  ],
  [
    'finds integers',
    {
      limits: [
        ['E1', '<=', '7,5'],
        ['A1:B1', '=', 'integer'],
        ['B1', '<=', '2.5'],
      ],
    },
    [13, 1, 2],
  ],
  [
    'finds values of 0 or 1',
    {
      limits: [
        ['A1:B1', '=', 'binary'],
        ['E1', '<=', '4'],
      ],
    },
    [5, 0, 1],
  ],
  ['finds different values', { limits: [['A1:B1', '=', 'AllDifferent']] }, [13, 1, 2]],
  ['reports an objective that can grow without end', {}, 'unbounded'],
  ['reports an objective without any limits', { isNonNegative: false }, 'unbounded'],
  ['reports limits that no plan can meet', { limits: [['A1', '<=', '-1']] }, 'infeasible'],
  ['reports an objective that is a product of variables', { objective: 'F1', limits }, 'notLinear'],
  ['reports an unknown method', { method: 'gradient' }, 'noSuchMethod'],
  ['stops after the allowed number of steps', { limits, options: { limit: '1' } }, 'limit'],
  ['refuses an objective without a formula', { objective: 'A1' }, ID.SolverObjectiveFormulaError],
  ['refuses two objectives', { objective: 'C1:D1' }, ID.SolverSingleCellError],
  ['refuses variables that contain formulas', { variables: 'B1:C1' }, ID.SolverVariableFormulaError],
  ['refuses missing variables', { variables: '' }, ID.SolverRangeError],
  ['refuses a limit on a removed sheet', { limits: [['Gone!A1', '<=', '4']] }, ID.SolverRangeError],
  [
    'refuses more cells than it can solve',
    { variables: 'A1:A5000', limits: [['D1:D5000', '<=', '4']] },
    ID.SolverRangeError,
  ],
  ['refuses a text as a limit', { limits: [['A1', '<=', 'much']] }, ID.SolverRangeError],
])('The solver %s', async (_what, options, expected) => {
  expect(await outcomeOf(options)).toEqual(expected)
})

test('A limit with "=" becomes two inequalities for each cell, in the order of the cells', () => {
  const model = createSolverModel(
    paramsOf({
      isNonNegative: false,
      limits: [
        ['A1:B1', '=', 'G1:I1'],
        ['A1', '=', 'integer'],
      ],
    }),
    testWorkbook({ Sheet1: rows }),
  )
  if (typeof model === 'number') throw new Error(`refused: ${model}`)
  const expanded = expandConstraints(model.constraints)
  // By the numbers in `paramsOf()`, 3 is ">=" and 1 is "<=". A1 is paired with G1 (column 6) and
  // B1 with H1 (column 7). I1 has no partner and adds nothing, nor does the integer limit.
  expect(
    expanded.map(({ cell, operator, limit }) => [cell.column, operator, typeof limit === 'object' && limit.column]),
  ).toEqual([
    [0, 3, 6],
    [0, 1, 6],
    [1, 3, 7],
    [1, 1, 7],
  ])
})

/** Solves a plan in which no variable may be negative. */
function resultOf(objective: number[], limitRows: [number[], number][], isWhole = false) {
  const unit = (k: number, value: number) => Float64Array.from(objective, (_value, i) => (i === k ? value : 0))
  // Rows only express upper limits, so "not negative" is written as -x <= 0 for each variable.
  const steps = solvePlan({
    objective: { coefficients: Float64Array.from(objective), constant: 0 },
    rows: [
      ...limitRows.map(([coefficients, limit]) => ({ coefficients, limit })),
      ...objective.map((_value, k) => ({ coefficients: unit(k, -1), limit: 0 })),
    ],
    whole: isWhole ? objective.map((_value, k) => ({ coefficients: unit(k, 1), constant: 0 })) : [],
    different: [],
    precision: 1e-9,
  })
  // The cap turns a solver that never ends into a failed test instead of one that hangs. Values
  // yielded on the way are ignored, as only the returned one is final.
  for (let count = 0; count < 20_000; count++) {
    const step = steps.next()
    if (step.done) return step.value
  }
  throw new Error('no end')
}

// With the unit 1e-11 both coefficients are smaller than the precision of 1e-9, so this fails
// unless the objective is scaled first. The objective itself isn't compared because it grows with
// the unit.
test('The unit of the objective does not affect the best plan', () => {
  for (const unit of [1e-11, 1, 1e12]) {
    const { outcome, values } = resultOf(
      [3 * unit, 5 * unit],
      [
        [[1, 0], 4],
        [[0, 2], 12],
        [[3, 2], 18],
      ],
    )
    expect([outcome, ...values]).toEqual(['optimal', expect.closeTo(2, 9), expect.closeTo(6, 9)])
  }
})

// Two limits are 0, so steps can exchange variables without improving the objective and come back
// to an earlier state. The best plan has 0.04 and 1 as its first and third values:
// 0.75*0.04+0.02*1 = 0.05.
test('Plans are solved even if the usual steps would repeat forever', () => {
  const result = resultOf(
    [0.75, -150, 0.02, -6],
    [
      [[0.25, -60, -0.04, 9], 0],
      [[0.5, -90, -0.02, 3], 0],
      [[0, 0, 1, 0], 1],
    ],
  )
  expect(result.objective).toBeCloseTo(0.05, 12)
})

test('Small integer plans have the same result as trying all values', () => {
  const random = randomNumbers(5)
  const whole = (from: number, to: number) => from + Math.floor(random() * (to - from + 1))
  for (let round = 0; round < 60; round++) {
    const objective = [whole(-4, 9), whole(-4, 9), whole(-4, 9)]
    // The first limit keeps the sum at 6 or less. As no variable is negative, each lies between 0
    // and 6, which makes the plan bounded and leaves 7*7*7 = 343 points to try.
    const limitRows: [number[], number][] = [
      [[1, 1, 1], 6],
      ...Array.from({ length: 3 }, (): [number[], number] => [
        [whole(-3, 6), whole(-3, 6), whole(-3, 6)],
        whole(-4, 14),
      ]),
    ]
    let best = -Infinity
    for (let i = 0; i < 343; i++) {
      // Reads `i` as three digits in base 7. For example, 100 = 2+0*7+2*49 becomes [2, 0, 2].
      const point = [i % 7, Math.floor(i / 7) % 7, Math.floor(i / 49)]
      const at = (row: number[]) => row.reduce((sum, value, k) => sum + value * point[k]!, 0)
      if (limitRows.every(([row, limit]) => at(row) <= limit)) best = Math.max(best, at(objective))
    }
    const result = resultOf(objective, limitRows, true)
    // Only the objectives are compared, since several plans can be equally good. Adding 0 turns -0
    // into 0, which `toBe` would otherwise treat as different.
    expect(result.outcome === 'infeasible' ? -Infinity : Math.round(result.objective * 1e6) / 1e6 + 0).toBe(best + 0)
  }
})

// From 4x+s = 8 follows x = 2-0.25s, and the objective 3x becomes 6-0.75s. Afterwards label 0
// belongs to the row and label 1 to the column.
test('pivotExchange() swaps a variable of a row with one of a column', () => {
  const tableau = new SimplexTableau([3], [{ coefficients: [4], limit: 8 }], 1e-9)
  tableau.pivotExchange(1, 1)
  expect(tableau.matrix.map(row => [...row])).toEqual([
    [-6, -0.75],
    [2, 0.25],
  ])
  expect([tableau.values, tableau.rowLabels, tableau.columnLabels]).toEqual([[2], [-1, 0], [-1, 1]])
})
