/**
 * Smallest share of a variable that must be independent of the previous ones. Below it, the variable counts as
 * dependent.
 */
const dependence = 1e-12

interface Decomposition {
  /** Indices of the variables that don't depend on previous ones. */
  readonly used: readonly number[]
  /**
   * Diagonal of the triangular matrix. The other elements of a column are at the beginning of the row of its variable.
   */
  readonly diagonal: readonly number[]
}

/**
 * Reduces the matrix `variables`, with one variable per row, to a triangular matrix by Householder reflections.
 * `target` is reflected in the same way. Afterwards, its first numbers belong to the used variables, and the others are
 * what the variables can't explain. Both are modified.
 */
export function householderRows(variables: readonly Float64Array[], target: Float64Array): Decomposition {
  const used: number[] = []
  const diagonal: number[] = []
  const lengths = variables.map(variable => lengthOf(variable, 0))
  for (const [k, variable] of variables.entries()) {
    const first = used.length
    const length = lengthOf(variable, first)
    if (length === 0 || length <= dependence * lengths[k]!) continue
    const sign = variable[first]! >= 0 ? 1 : -1
    for (let i = first; i < variable.length; i++) variable[i]! /= length
    const factor = 1 / (1 + Math.abs(variable[first]!))
    variable[first]! += sign
    used.push(k)
    diagonal.push(-sign * length)
    for (let j = k + 1; j <= variables.length; j++) reflect(variables[j] ?? target, variable, first, factor)
  }
  return { used, diagonal }
}

function reflect(row: Float64Array, mirror: Float64Array, first: number, factor: number): void {
  let product = 0
  for (let i = first; i < row.length; i++) product += mirror[i]! * row[i]!
  product *= factor
  for (let i = first; i < row.length; i++) row[i]! -= product * mirror[i]!
}

/** Returns the length of the vector from `first` on. Scales the numbers first, so that their squares don't overflow. */
function lengthOf(row: Float64Array, first: number): number {
  let largest = 0
  for (let i = first; i < row.length; i++) largest = Math.max(largest, Math.abs(row[i]!))
  if (largest === 0) return 0
  let squares = 0
  for (let i = first; i < row.length; i++) squares += (row[i]! / largest) ** 2
  return largest * Math.sqrt(squares)
}
