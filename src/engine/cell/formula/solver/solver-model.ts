/** The input of the solver: cells that may change, the objective, and the limits. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { Range } from '../../model/range/range'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import type { TrialCell } from './trial-values'
import { cellsOf, checkSolverReference, readSolverReference } from './solver-references'

export const SolverOperator = { AtMost: 1, Equal: 2, AtLeast: 3 } as const
export type SolverOperator = (typeof SolverOperator)[keyof typeof SolverOperator]
export const SolverKind = { Maximise: 1, Minimise: 2, Value: 3 } as const
export type SolverKind = (typeof SolverKind)[keyof typeof SolverKind]

const kindWords = ['integer', 'binary', 'AllDifferent'] as const
/**
 * Kinds of values that cells must have instead of a limit: integers, 0 or 1, or each of the numbers from 1 on exactly
 * once.
 */
type KindWord = (typeof kindWords)[number]

/** Input from the user interface. Numbers are texts with a decimal point or comma. */
export interface SolverParams {
  readonly objective: string
  readonly variables: string
  readonly kind: SolverKind
  /** Wanted value of the objective for the kind `Value`. */
  readonly target?: string
  readonly isNonNegative: boolean
  readonly method: 'simplex' | (string & {})
  /** `limit` is the largest number of steps, and `precision` the largest number that counts as 0. */
  readonly options?: { readonly limit?: string; readonly precision?: string }
  getConstraints(): readonly SolverConstraintParams[]
}

interface SolverConstraintParams {
  readonly reference: string
  readonly operator: SolverOperator
  /** A reference, a number, or one of the words "integer", "binary" and "AllDifferent". */
  readonly constraint: string
}

interface SolverConstraint {
  readonly left: Range
  readonly operator: SolverOperator
  readonly right: number | Range | KindWord
}

export interface SolverModel extends Pick<SolverParams, 'kind' | 'isNonNegative' | 'method'> {
  readonly workbook: Workbook
  readonly objective: TrialCell
  readonly variables: readonly TrialCell[]
  readonly target: number | undefined
  readonly constraints: readonly SolverConstraint[]
  readonly limit: number
  readonly precision: number
}

const usualLimit = 100_000
/** Largest number of variables × limited cells. More would take minutes, and most of the memory. */
const maximumSize = 1_000_000
const usualPrecision = 1e-9

/**
 * Reads the input of the solver, or returns an error id if a part can't be used. References without a sheet refer to
 * the active one.
 */
export function createSolverModel(params: SolverParams, workbook: Workbook): SolverModel | ErrorId {
  const sheet = workbook.activeSheet
  if (!sheet) return c_oZylError.ID.SolverRangeError
  const { kind, isNonNegative, method, options = {} } = params
  const objective = readSolverReference(params.objective, sheet)
  const variables = readSolverReference(params.variables, sheet)
  const error = checkSolverReference(objective, 'objective') || checkSolverReference(variables, 'variables')
  if (error || !objective || !variables) return error
  const target = readNumber(params.target ?? '')
  const constraints = buildSolverConstraints(params.getConstraints(), sheet)
  if (!constraints || (kind === SolverKind.Value && target === undefined)) return c_oZylError.ID.SolverRangeError
  if (isNonNegative) constraints.push({ left: variables, operator: SolverOperator.AtLeast, right: 0 })
  const limitedCount = constraints.reduce((count, { left }) => count + cellsOf(left).length, 0)
  if (cellsOf(variables).length * limitedCount > maximumSize) return c_oZylError.ID.SolverRangeError
  const positive = (text = '') => Math.max(0, readNumber(text) ?? 0)
  return {
    workbook,
    objective: cellsOf(objective)[0]!,
    variables: cellsOf(variables),
    kind,
    target,
    constraints,
    isNonNegative,
    method,
    limit: positive(options.limit) || usualLimit,
    precision: positive(options.precision) || usualPrecision,
  }
}

function readNumber(text: string): number | undefined {
  const number = Number(text.replaceAll(',', '.'))
  return text.trim() === '' || !Number.isFinite(number) ? undefined : number
}

/** Reads the constraints, or returns undefined if one can't be read. */
function buildSolverConstraints(
  list: readonly SolverConstraintParams[],
  sheet: Worksheet,
): SolverConstraint[] | undefined {
  const constraints: SolverConstraint[] = []
  for (const { reference, operator, constraint } of list) {
    const left = readSolverReference(reference, sheet)
    const right =
      kindWords.find(word => word === constraint) ?? readNumber(constraint) ?? readSolverReference(constraint, sheet)
    if (!left || right === undefined) return undefined
    constraints.push({ left, operator, right })
  }
  return constraints
}

/** A cell that must be at most, or at least, a number or the value of another cell. */
export interface ConstraintRow {
  readonly cell: TrialCell
  readonly operator: typeof SolverOperator.AtMost | typeof SolverOperator.AtLeast
  readonly limit: number | TrialCell
}

/**
 * Returns one row for each limited cell, or two if it must be equal to its limit. Constraints on the kind of values
 * have no rows.
 */
export function expandConstraints(constraints: readonly SolverConstraint[]): ConstraintRow[] {
  return constraints.flatMap(({ left, operator, right }) => {
    if (typeof right === 'string') return []
    const limits = typeof right === 'number' ? [right] : limitCells(right)
    return cellsOf(left).flatMap((cell, i): ConstraintRow[] => {
      const limit = limits[Math.min(i, limits.length - 1)]!
      if (operator !== SolverOperator.Equal) return [{ cell, operator, limit }]
      const { AtLeast, AtMost } = SolverOperator
      return [AtLeast, AtMost].map(side => ({ cell, operator: side, limit }))
    })
  })
}

/** Returns the cells with the limits: all cells of a single column, otherwise the first row. */
function limitCells(range: Range): TrialCell[] {
  const { width } = range.rectangle
  return width === 1 ? cellsOf(range) : cellsOf(range).slice(0, width)
}
