/**
 * Solves plans in which some cells must contain integers. A plan is split at a cell that doesn't contain one, until all
 * cells do.
 */
import { type LinearFunction, valueOf } from './linear-coefficients'
import { type LimitRow, SimplexTableau } from './simplex-tableau'

export interface LinearPlan {
  /** Function that becomes as large as the limits in `rows` allow. */
  readonly objective: LinearFunction
  readonly rows: readonly LimitRow[]
  /** Functions whose values must be integers. */
  readonly whole: readonly LinearFunction[]
  /** Lists of functions whose values must all be different. */
  readonly different: readonly (readonly LinearFunction[])[]
  readonly precision: number
}

export interface PlanResult {
  readonly outcome: 'optimal' | 'infeasible' | 'unbounded'
  readonly objective: number
  readonly values: readonly number[]
}

/** Largest distance from an integer at which a number counts as an integer. */
const wholeTolerance = 1e-6

/** Solves a plan in steps. After each step it yields the best plan so far, so that the caller can pause or stop. */
export function* solvePlan(plan: LinearPlan): Generator<PlanResult | undefined, PlanResult> {
  let best: PlanResult | undefined
  const { coefficients } = plan.objective
  // The best plan doesn't depend on the unit of the objective, so the objective is divided by its largest coefficient.
  // Otherwise small coefficients would count as 0.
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

/**
 * Returns limits of which every allowed plan meets at least one, but the current plan meets none. Returns no limits if
 * the current plan is allowed.
 */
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
