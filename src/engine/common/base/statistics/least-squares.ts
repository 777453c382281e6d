/** Straight lines, and planes of any dimension, that lie as near to points as they can. */
import { householderRows } from './householder'
import { meanOf } from './moments'

export interface Fit {
  /** By variable; 0 for one that depends on the others. */
  readonly coefficients: readonly number[]
  readonly constant: number
}

export interface FitStatistics {
  readonly coefficientErrors: readonly number[]
  /** Undefined without a constant term. */
  readonly constantError: number | undefined
  readonly degrees: number
  /** The sums of squares that the variables explain, and that is left. */
  readonly explained: number
  readonly residual: number
  /** How many variables have a coefficient of their own. */
  readonly rank: number
}

/** Each variable has a value for each of the known ones. */
export function regressionCore(
  known: ArrayLike<number>,
  variables: readonly ArrayLike<number>[],
  hasConstant: boolean,
): Fit & { readonly statistics: FitStatistics } {
  // Deviations from the means keep the digits that large numbers have in common out of the squares.
  const centre = (values: ArrayLike<number>) => (hasConstant ? meanOf(values) : 0)
  const without = (values: ArrayLike<number>, mean: number) => Float64Array.from(values, value => value - mean)
  const means = variables.map(centre)
  const knownMean = centre(known)
  const rows = variables.map((variable, k) => without(variable, means[k]!))
  const target = without(known, knownMean)
  const { used, diagonal } = householderRows(rows, target)
  const rank = used.length

  /** An element of the triangular matrix, which stands in the rows of the used variables. */
  const upper = (row: number, column: number) => (row === column ? diagonal[row]! : rows[used[column]!]![row]!)
  const solution = solveUpper(upper, target.subarray(0, rank))
  const coefficients = new Array<number>(variables.length).fill(0)
  for (const [i, k] of used.entries()) coefficients[k] = solution[i]!
  const constant = hasConstant ? constantOf(knownMean, coefficients, means) : 0

  const explained = sumOfSquares(target.subarray(0, rank))
  const left = sumOfSquares(target.subarray(rank))
  // Less than rounding leaves is a perfect fit.
  const residual = left <= 1e-29 * known.length * (explained + left) ? 0 : left
  const degrees = Math.max(0, known.length - rank - Number(hasConstant))
  const variance = degrees === 0 ? 0 : residual / degrees
  const coefficientErrors = new Array<number>(variables.length).fill(0)
  const shares = inverseRows(upper, rank)
  for (const [i, k] of used.entries()) coefficientErrors[k] = Math.sqrt(variance * sumOfSquares(shares[i]!))
  let constantShare = 1 / known.length
  for (let j = 0; j < rank; j++) {
    const sum = used.reduce((total, k, i) => total + means[k]! * shares[i]![j]!, 0)
    constantShare += sum * sum
  }
  const constantError = hasConstant ? Math.sqrt(variance * constantShare) : undefined
  const statistics = { coefficientErrors, constantError, degrees, explained, residual, rank }
  return { coefficients, constant, statistics }
}

/** What the variables leave of the mean; 0 when that is only what rounding leaves. */
function constantOf(mean: number, coefficients: readonly number[], means: readonly number[]): number {
  let rest = mean
  let size = Math.abs(mean)
  for (const [k, coefficient] of coefficients.entries()) {
    rest -= coefficient * means[k]!
    size += Math.abs(coefficient * means[k]!)
  }
  return Math.abs(rest) <= 4 * Number.EPSILON * size ? 0 : rest
}

type Triangle = (row: number, column: number) => number

function solveUpper(upper: Triangle, target: ArrayLike<number>): Float64Array {
  const solution = Float64Array.from(target)
  for (let row = solution.length - 1; row >= 0; row--) {
    for (let column = row + 1; column < solution.length; column++)
      solution[row]! -= upper(row, column) * solution[column]!
    solution[row]! /= upper(row, row)
  }
  return solution
}

/** The rows of the inverse matrix. */
function inverseRows(upper: Triangle, size: number): Float64Array[] {
  const rows = Array.from({ length: size }, () => new Float64Array(size))
  for (let column = 0; column < size; column++) {
    const unit = new Float64Array(column + 1)
    unit[column] = 1
    for (const [row, value] of solveUpper(upper, unit).entries()) rows[row]![column] = value
  }
  return rows
}

function sumOfSquares(values: ArrayLike<number>): number {
  let sum = 0
  for (let i = 0; i < values.length; i++) sum += values[i]! ** 2
  return sum
}
