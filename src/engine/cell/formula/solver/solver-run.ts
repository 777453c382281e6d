/** Finds the best plan for a solver model, and writes it into the cells. */
import { platform } from '../../../common/base/platform'
import { CellValue, CellValueData } from '../../model/cells/cell-value'
import { setValueData } from '../../model/cells/cell-values'
import type { TrialCell } from './trial-values'
import { isExpected, type LinearFunction, linearCoefficients, valuesAt } from './linear-coefficients'
import { cellsOf } from './solver-references'
import { type ConstraintRow, expandConstraints, SolverKind, type SolverModel, SolverOperator } from './solver-model'
import { atLeast, atMost, type LinearPlan, type PlanResult, solvePlan } from './whole-numbers'

interface SolverResult {
  /**
   * Result of the search. `limit` means that the allowed steps have been taken. The values are then the best ones so
   * far, if there are any.
   */
  readonly outcome: PlanResult['outcome'] | 'notLinear' | 'noSuchMethod' | 'limit'
  readonly objective: number | undefined
  /** Values of the variable cells in their order, or an empty list without a plan. */
  readonly values: readonly number[]
}

/** Longest time in ms for which the solver blocks the page. */
const sliceLength = 12

/** Finds the best plan without changing any cell. `keepPlan` writes the values. */
export async function solve(model: SolverModel): Promise<SolverResult> {
  const without = (outcome: SolverResult['outcome']): SolverResult => ({ outcome, objective: undefined, values: [] })
  if (model.method !== 'simplex') return without('noSuchMethod')
  const functions = readFunctions(model)
  if (!functions) return without('notLinear')
  const steps = solvePlan(planOf(model, functions))
  let step = steps.next()
  let sliceStart = platform.elapsed()
  for (let count = 1; !step.done && count < model.limit; count++) {
    if (platform.elapsed() - sliceStart > sliceLength) {
      await new Promise(resolve => platform.requestFrame(resolve))
      sliceStart = platform.elapsed()
    }
    step = steps.next()
  }
  const found = step.value
  if (!found) return without('limit')
  if (found.outcome !== 'optimal') return without(found.outcome)
  const values = found.values.map(withoutRounding)
  const objective = checkPlan(model, functions, values)
  return objective === undefined
    ? without('notLinear')
    : { outcome: step.done ? 'optimal' : 'limit', objective, values }
}

/** Writes the values into the variable cells, as one step of undo. */
export function keepPlan({ workbook, variables }: SolverModel, values: readonly number[]): void {
  workbook.history.runAction(0, () => {
    for (const [k, { sheet, row, column }] of variables.entries()) {
      const data = new CellValueData(CellValue.number(values[k]!))
      sheet.changeCell(row, column, cell => setValueData(cell, data))
    }
  })
}

/** Removes rounding errors: 1.9999999999998 becomes 2. */
function withoutRounding(value: number): number {
  const whole = Math.round(value)
  return Math.abs(value - whole) <= 1e-9 * Math.max(1, Math.abs(value)) ? whole + 0 : value
}

type Functions = ReadonlyMap<string, { readonly cell: TrialCell; readonly linear: LinearFunction }>

const keyOf = ({ sheet, row, column }: TrialCell) => `${sheet.id},${row},${column}`

/** Returns all cells of the model as linear functions of the variables, or undefined if they are not linear. */
function readFunctions({ workbook, variables, objective, constraints }: SolverModel): Functions | undefined {
  const cells = new Map<string, TrialCell>()
  const named = [
    objective,
    ...constraints.flatMap(({ left }) => cellsOf(left)),
    ...expandConstraints(constraints).flatMap(({ limit }) => (typeof limit === 'number' ? [] : [limit])),
  ]
  for (const cell of named) cells.set(keyOf(cell), cell)
  // The functions of the variable cells themselves are already known.
  const variableIndexes = new Map(variables.map((cell, k) => [keyOf(cell), k]))
  const otherCells = [...cells].filter(([key]) => !variableIndexes.has(key))
  const found = linearCoefficients(
    workbook,
    variables,
    otherCells.map(([, cell]) => cell),
  )
  if (!found) return undefined
  const functions = new Map(otherCells.map(([key, cell], i) => [key, { cell, linear: found[i]! }]))
  for (const [key, k] of variableIndexes) {
    const coefficients = new Float64Array(variables.length)
    coefficients[k] = 1
    functions.set(key, { cell: variables[k]!, linear: { coefficients, constant: 0 } })
  }
  return functions
}

function planOf(model: SolverModel, functions: Functions): LinearPlan {
  const { kind, constraints, target = 0, precision } = model
  const linearOf = (cell: TrialCell) => functions.get(keyOf(cell))!.linear
  const objective = linearOf(model.objective)
  const rows = expandConstraints(constraints).map(row => limitRow(row, linearOf))
  const whole: LinearFunction[] = []
  const different: LinearFunction[][] = []
  for (const { left, right } of constraints) {
    if (typeof right !== 'string') continue
    const cells = cellsOf(left).map(linearOf)
    whole.push(...cells)
    if (right === 'AllDifferent') different.push(cells)
    if (right === 'integer') continue
    const [least, most] = right === 'binary' ? [0, 1] : [1, cells.length]
    rows.push(...cells.flatMap(cell => [atMost(cell, most), atLeast(cell, least)]))
  }
  if (kind === SolverKind.Value) rows.push(atMost(objective, target), atLeast(objective, target))
  const sign = { [SolverKind.Maximise]: 1, [SolverKind.Minimise]: -1, [SolverKind.Value]: 0 }[kind]
  const scaled = {
    coefficients: objective.coefficients.map(value => value * sign),
    constant: objective.constant * sign,
  }
  return { objective: scaled, rows, whole, different, precision }
}

function limitRow({ cell, operator, limit }: ConstraintRow, linearOf: (cell: TrialCell) => LinearFunction) {
  const bound = operator === SolverOperator.AtMost ? atMost : atLeast
  if (typeof limit === 'number') return bound(linearOf(cell), limit)
  // The limit can also depend on the variables.
  const [left, right] = [linearOf(cell), linearOf(limit)]
  const coefficients = left.coefficients.map((value, k) => value - right.coefficients[k]!)
  return bound({ coefficients, constant: left.constant - right.constant }, 0)
}

/**
 * Returns the objective that the sheet calculates for the plan, or undefined if a cell doesn't have its expected value.
 */
function checkPlan(
  { workbook, variables, objective }: SolverModel,
  functions: Functions,
  values: readonly number[],
): number | undefined {
  const all = [...functions.values()]
  const found = valuesAt(
    workbook,
    variables,
    values,
    all.map(({ cell }) => cell),
  )
  const isRight = found?.every((value, i) => isExpected(all[i]!.linear, values, value))
  return isRight ? found![all.findIndex(({ cell }) => keyOf(cell) === keyOf(objective))] : undefined
}
