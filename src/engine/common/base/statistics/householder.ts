/** A variable whose own part is smaller than this share of it depends on the ones before. */
const dependence = 1e-12

interface Decomposition {
  /** The variables that don't depend on the ones before them. */
  readonly used: readonly number[]
  /** The diagonal of the triangular matrix; the rest of its column is the beginning of the used variable's row. */
  readonly diagonal: readonly number[]
}

/**
 * Turns the rows, a variable each, so that a triangular matrix is left of them; the target is turned in the same way. Its
 * first numbers then belong to the used variables, and all others are what those cannot explain.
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

/** Of the numbers from `first` on, without squares that overflow. */
function lengthOf(row: Float64Array, first: number): number {
  let largest = 0
  for (let i = first; i < row.length; i++) largest = Math.max(largest, Math.abs(row[i]!))
  if (largest === 0) return 0
  let squares = 0
  for (let i = first; i < row.length; i++) squares += (row[i]! / largest) ** 2
  return largest * Math.sqrt(squares)
}
