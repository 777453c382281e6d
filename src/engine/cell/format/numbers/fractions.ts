import type { FractionToken } from './format-tokens'

const largestDenominator = 10_000_000

/** Number as a fraction format shows it. */
export interface Fraction {
  readonly integer: number
  readonly numerator: number
  /** 0 if only the integer part is shown, because nothing is left for the fraction. */
  readonly denominator: number
}

/**
 * Returns a fraction that fits the token and is close to `part`, a number from 0 to 1. If `showsInteger` is false,
 * `integer` is included in the numerator. Otherwise a fraction of 1 increases the integer part.
 */
export function computeFractions(token: FractionToken, part: number, integer: number, showsInteger: boolean): Fraction {
  let [numerator, denominator] =
    token.fixedDenominator === undefined
      ? nearestFraction(part, Math.min(10 ** token.denominator.length, largestDenominator))
      : [Math.round(part * token.fixedDenominator), token.fixedDenominator]
  if (numerator <= 0) {
    numerator = 0
    denominator = showsInteger ? 0 : Math.max(denominator, 1)
  }
  if (!showsInteger) return { integer: 0, numerator: numerator + denominator * integer, denominator }
  return numerator === denominator
    ? { integer: integer + Math.sign(numerator), numerator: 0, denominator: 0 }
    : { integer, numerator, denominator }
}

/** Returns the last convergent of the continued fraction with a denominator below `limit`. */
function nearestFraction(part: number, limit: number): [numerator: number, denominator: number] {
  if (part <= 0) return [0, 0]
  let [numerator, lastNumerator] = [0, 1]
  let [denominator, lastDenominator] = [1, 0]
  let rest = part
  while (denominator < limit) {
    const quotient = Math.floor(1 / rest)
    rest = 1 / rest - quotient
    ;[numerator, lastNumerator] = [quotient * numerator + lastNumerator, numerator]
    ;[denominator, lastDenominator] = [quotient * denominator + lastDenominator, denominator]
  }
  return [lastNumerator, lastDenominator]
}
