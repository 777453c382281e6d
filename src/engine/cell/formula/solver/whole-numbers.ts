/** Plans in which some cells have to hold whole numbers: the plan is split where one does not, until all do. */
import { type LinearFunction, valueOf } from './linear-coefficients'
import { type LimitRow, SimplexTableau } from './simplex-tableau'

export interface LinearPlan {
  /** Becomes as large as the rows allow. */
  readonly objective: LinearFunction
  readonly rows: readonly LimitRow[]
  readonly whole: readonly LinearFunction[]
  /** Lists in which no number stands twice. */
  readonly different: readonly (readonly LinearFunction[])[]
  readonly precision: number
}

export interface PlanResult {
  readonly outcome: 'optimal' | 'infeasible' | 'unbounded'
  readonly objective: number
  readonly values: readonly number[]
}

/** So far from a whole number is whole. */
const wholeTolerance = 1e-6

/** Yields after each step, so that the caller can pause or give up; before the end it yields the best plan so far. */
export function* solvePlan(plan: LinearPlan): Generator<PlanResult | undefined, PlanResult> {
  let best: PlanResult | undefined
  const { coefficients } = plan.objective
  // In billions or in billionths, an objective has the same best plan: what counts as 0 is measured by its largest part.
  const unit = coefficients.reduce((largest, value) => Math.max(largest, Math.abs(value)), 0)
  const objectiveRow = coefficients.map(value => value / (unit || 1))
  const open: (readonly LimitRow[])[] = [[]]
  while (open.length > 0) {
    const added = open.pop()!
    const tableau = new SimplexTableau(objectiveRow, [...added, ...plan.rows], plan.precision)
    tableau.bringInVariables()
    while (!tableau.hasFeasibleBasis && !tableau.feasibilityStep()) yield best
    if (!tableau.hasFeasibleBasis) continue
    while (!tableau.optimalityStep()) yield best
    const { values } = tableau
    if (tableau.isUnbounded) return { outcome: 'unbounded', objective: NaN, values }
    const objective = valueOf(plan.objective, values)
    if (best && objective <= best.objective + wholeTolerance * Math.max(unit, Math.abs(best.objective)) * 1e-3) continue
    const branches = branchesOf(plan, values)
    if (branches.length === 0) best = { outcome: 'optimal', objective, values }
    for (const branch of branches) open.push([branch, ...added])
    yield best
  }
  return best ?? { outcome: 'infeasible', objective: NaN, values: [] }
}

/** Limits of which every allowed plan meets one, while the present one meets none; no limits when it is allowed itself. */
function branchesOf({ whole, different }: LinearPlan, values: readonly number[]): LimitRow[] {
  let [split, nearest] = [undefined as LinearFunction | undefined, 0.5 - wholeTolerance]
  for (const cell of whole) {
    const value = valueOf(cell, values)
    const fromHalf = Math.abs(value - Math.floor(value) - 0.5)
    if (fromHalf < nearest) [split, nearest] = [cell, fromHalf]
  }
  if (split) {
    const below = Math.floor(valueOf(split, values))
    return [atLeast(split, below + 1), atMost(split, below)]
  }
  for (const list of different) {
    const seen = new Map<number, LinearFunction>()
    for (const cell of list) {
      const value = Math.round(valueOf(cell, values))
      const same = seen.get(value)
      if (same) return [same, cell].flatMap(each => [atLeast(each, value + 1), atMost(each, value - 1)])
      seen.set(value, cell)
    }
  }
  return []
}

export function atMost({ coefficients, constant }: LinearFunction, limit: number): LimitRow {
  return { coefficients, limit: limit - constant }
}

export function atLeast({ coefficients, constant }: LinearFunction, limit: number): LimitRow {
  return { coefficients: coefficients.map(coefficient => -coefficient), limit: constant - limit }
}
