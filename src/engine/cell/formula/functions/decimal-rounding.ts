/** Rounding of the decimal number that people see, not of the binary fraction behind it: 1.005 to two places is 1.01. */
import { maxDigits, splitNumber } from '../../format/numbers/decimal-digits'

/** `half` away from zero, `down` towards zero, `up` away from it. */
export type RoundingMode = 'half' | 'down' | 'up'

/** Keeps so many decimal places; with a negative number, zeros stand in front of the decimal point. */
export function roundDecimal(value: number, places: number, mode: RoundingMode = 'half'): number {
  if (!Number.isFinite(value) || value === 0) return value
  const { digits, point } = splitNumber(value)
  const kept = point + places
  if (kept > maxDigits) return value
  const head = Number(digits.slice(0, Math.max(kept, 0)) || '0') * 10 ** Math.max(0, kept - digits.length)
  const isCut = kept < digits.length
  const isRaised = isCut && (mode === 'up' || (mode === 'half' && kept >= 0 && digits[kept]! >= '5'))
  // Written out, so that no product adds an error.
  const magnitude = Number(`${head + Number(isRaised)}e${-Math.max(-400, Math.min(places, 400))}`)
  return Math.sign(value) * magnitude || 0
}

/** Without the last digits, which come from calculating with binary fractions. */
export function withoutNoise(value: number): number {
  return Number.isFinite(value) ? Number(value.toPrecision(maxDigits)) : value
}
