/** Linear regression with any number of variables, by the method of least squares. */
import { householderRows } from './householder'
import { meanOf } from './moments'

export interface Fit {
  /** Coefficient of each variable, or 0 if the variable depends on previous ones. */
  readonly coefficients: readonly number[]
  readonly constant: number
}

export interface FitStatistics {
  readonly coefficientErrors: readonly number[]
  /** Standard error of the constant, or undefined without a constant term. */
  readonly constantError: number | undefined
  readonly degrees: number
  /** Sum of squares that the variables explain. */
  readonly explained: number
  /** Sum of squares that the variables don't explain. */
  readonly residual: number
  /** Number of variables that don't depend on previous ones. */
  readonly rank: number
}

/** Fits `known` as a linear function of `variables`. Each variable has one value for each known value. */
export function regressionCore(
  known: ArrayLike<number>,
  variables: readonly ArrayLike<number>[],
  hasConstant: boolean,
): Fit & { readonly statistics: FitStatistics } {
  // Subtracting the means first keeps precision if large numbers have many digits in common.
  const centre = (values: ArrayLike<number>) => (hasConstant ? meanOf(values) : 0)
  const without = (values: ArrayLike<number>, mean: number) => Float64Array.from(values, value => value - mean)
  const means = variables.map(centre)
  const knownMean = centre(known)
  const rows = variables.map((variable, k) => without(variable, means[k]!))
  const target = without(known, knownMean)
  const { used, diagonal } = householderRows(rows, target)
  const rank = used.length

  /** Returns an element of the triangular matrix, which is stored in the rows of the used variables. */
  const upper = (row: number, column: number) => (row === column ? diagonal[row]! : rows[used[column]!]![row]!)
  const solution = solveUpper(upper, target.subarray(0, rank))
  const coefficients = new Array<number>(variables.length).fill(0)
  for (const [i, k] of used.entries()) coefficients[k] = solution[i]!
  const constant = hasConstant ? constantOf(knownMean, coefficients, means) : 0

  const explained = sumOfSquares(target.subarray(0, rank))
  const unexplained = sumOfSquares(target.subarray(rank))
  // A residual within the rounding error means a perfect fit.
  const residual = unexplained <= 1e-29 * known.length * (explained + unexplained) ? 0 : unexplained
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

/**
 * Returns the constant term: the part of the mean that the variables don't explain. Returns 0 if it is within the
 * rounding error.
 */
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

/** Returns the rows of the inverse matrix. */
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
