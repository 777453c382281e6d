/** Tails and densities of the F and t distributions. */
import { betaTerm, logBeta } from './gamma-beta'
import { regularizedBeta } from './incomplete-beta'

/** Returns the probability of more than x in the F distribution. */
export function fRightTail(x: number, df1: number, df2: number): number {
  const [left, right] = fShares(x, df1, df2)
  return regularizedBeta(right, df2 / 2, df1 / 2, left)
}

/** Returns the probability of less than x in the F distribution. */
export function fLeftTail(x: number, df1: number, df2: number): number {
  const [left, right] = fShares(x, df1, df2)
  return regularizedBeta(left, df1 / 2, df2 / 2, right)
}

/** Returns the point of the beta distribution that belongs to x, and the difference between that point and 1. */
function fShares(x: number, df1: number, df2: number): [number, number] {
  const ratio = (df1 / df2) * x
  return ratio < 1 ? [ratio / (1 + ratio), 1 / (1 + ratio)] : [1 / (1 + 1 / ratio), 1 / ratio / (1 + 1 / ratio)]
}

/**
 * Returns the probability that a value of the t distribution is farther from 0 than `t`. `tails` is 1 to count only one
 * side, and 2 to count both.
 */
export function tTail(t: number, df: number, tails: number): number {
  return (fRightTail(t * t, 1, df) * tails) / 2
}

export function fDensity(x: number, df1: number, df2: number): number {
  if (x === 0) return [NaN, 1, 0][Math.sign(df1 - 2) + 1]!
  return betaTerm(...fShares(x, df1, df2), df1 / 2, df2 / 2) / x
}

export function tDensity(t: number, df: number): number {
  const size = Math.abs(t)
  // If t is 0 or almost 0, its square is insignificant compared to the degrees of freedom.
  if (t * t < df * 1e-17) return Math.exp(-logBeta(0.5, df / 2)) / Math.sqrt(df)
  return betaTerm(...fShares(t * t, 1, df), 0.5, df / 2) / size
}
