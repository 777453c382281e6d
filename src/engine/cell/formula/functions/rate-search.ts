import type { FormulaErrorKind } from '../error-value'

/**
 * Value of an equation at a certain rate. The rate solves the equation if `value` is 0. `largest` is the absolute value
 * of the equation's largest term.
 */
export interface Equation {
  readonly value: number
  readonly largest: number
}

const precision = 1e-10
const mostSteps = 60
const mostHalvings = 200

/**
 * Returns the rate above -100 % that solves the equation, or the #NUM! error. Starts with Newton's method from the
 * guess, and if that fails, halves an interval that starts or ends at the guess.
 */
export function findRate(equation: (rate: number) => Equation, guess: number): number | FormulaErrorKind {
  if (!(guess > -1)) return 'num'
  const isSolved = (rate: number): boolean => {
    const { value, largest } = equation(rate)
    return Math.abs(value) <= precision * largest
  }
  const followed = followTangents(rate => equation(rate).value, guess)
  if (followed !== undefined && isSolved(followed)) return followed
  const halved = halveInterval(rate => equation(rate).value, guess)
  return halved !== undefined && isSolved(halved) ? halved : 'num'
}

function followTangents(valueAt: (rate: number) => number, guess: number): number | undefined {
  let rate = guess
  for (let step = 0; step < mostSteps; step++) {
    const value = valueAt(rate)
    const width = 1e-6 * (1 + rate)
    const slope = (valueAt(rate + width) - valueAt(rate - width)) / (2 * width)
    const next = rate - value / slope
    if (!Number.isFinite(next) || next <= -1) return undefined
    if (Math.abs(next - rate) <= 1e-15 * (1 + Math.abs(next))) return next
    rate = next
  }
  return rate
}

function halveInterval(valueAt: (rate: number) => number, guess: number): number | undefined {
  const start = valueAt(guess)
  // Looks farther and farther from the guess for a change of sign. `growth` is the factor between 1 + rate at the guess
  // and at the end.
  for (let growth = 1.05; growth < 1e6; growth *= growth < 2 ? 1.05 : 1.5) {
    for (const end of [(1 + guess) * growth - 1, (1 + guess) / growth - 1]) {
      const value = valueAt(end)
      if (!Number.isFinite(value) || value * start > 0) continue
      return halve(valueAt, guess, end)
    }
  }
  return undefined
}

function halve(valueAt: (rate: number) => number, first: number, second: number): number {
  let [low, high] = [first, second]
  const isLowPositive = valueAt(low) > 0
  for (let step = 0; step < mostHalvings; step++) {
    const middle = (low + high) / 2
    if (middle === low || middle === high) break
    if (valueAt(middle) > 0 === isLowPositive) low = middle
    else high = middle
  }
  return Math.abs(valueAt(low)) < Math.abs(valueAt(high)) ? low : high
}
