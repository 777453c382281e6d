/** Rounds the decimal number that users see, not the binary fraction behind it: 1.005 rounded to two places is 1.01. */
import { maxDigits, splitNumber } from '../../format/numbers/decimal-digits'

/**
 * Direction of rounding: `half` to the nearest number (halves away from zero), `down` towards zero, `up` away from
 * zero.
 */
export type RoundingMode = 'half' | 'down' | 'up'

/**
 * Rounds to `places` decimal places. If `places` is negative, that many digits before the decimal point become zeros.
 */
export function roundDecimal(value: number, places: number, mode: RoundingMode = 'half'): number {
  if (!Number.isFinite(value) || value === 0) return value
  const { digits, point } = splitNumber(value)
  const digitCount = point + places
  if (digitCount > maxDigits) return value
  const head = Number(digits.slice(0, Math.max(digitCount, 0)) || '0') * 10 ** Math.max(0, digitCount - digits.length)
  const isCut = digitCount < digits.length
  const isRaised = isCut && (mode === 'up' || (mode === 'half' && digitCount >= 0 && digits[digitCount]! >= '5'))
  // Reading the number from a text avoids the error of a multiplication.
  const magnitude = Number(`${head + Number(isRaised)}e${-Math.max(-400, Math.min(places, 400))}`)
  return Math.sign(value) * magnitude || 0
}

/** Removes the last digits, which are errors from calculating with binary fractions. */
export function withoutNoise(value: number): number {
  return Number.isFinite(value) ? Number(value.toPrecision(maxDigits)) : value
}
