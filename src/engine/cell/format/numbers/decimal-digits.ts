/** Numbers as decimal digits. Formats work with the 15 digits that people see, and never with the binary fraction. */

export const maxDigits = 15

/** Number in the form 0.DIGITS × 10^point. */
export interface DecimalDigits {
  /** Digits without zeros at the end. Empty for the number 0. */
  readonly digits: string
  /** Number of digits before the decimal point. Negative if zeros follow the point. */
  readonly point: number
}

/** Returns the digits of the absolute value. `value` must be finite. */
export function splitNumber(value: number): DecimalDigits {
  if (value === 0) return { digits: '', point: 0 }
  // Most numbers in cells are whole ones, for which `toExponential` takes several times as long.
  if (Number.isInteger(value) && Math.abs(value) < 10 ** maxDigits) {
    const digits = String(Math.abs(value))
    return { digits: trimZeros(digits), point: digits.length }
  }
  const text = Math.abs(value).toExponential(maxDigits - 1)
  const digits = text[0]! + text.slice(2, maxDigits + 1)
  return { digits: trimZeros(digits), point: Number(text.slice(maxDigits + 2)) + 1 }
}

/**
 * Rounds to `places` decimal places, or before the decimal point if `places` is negative. Halves are rounded away from
 * zero.
 */
export function roundToPlaces(number: DecimalDigits, places: number): DecimalDigits {
  const { digits, point } = number
  const digitCount = point + places
  if (digitCount >= digits.length) return number
  if (digitCount < 0) return { digits: '', point: 0 }
  const head = digits.slice(0, digitCount)
  if (digits[digitCount]! < '5') return head === '' ? { digits: '', point: 0 } : { digits: trimZeros(head), point }
  const raised = String(Number(head) + 1)
  return { digits: trimZeros(raised), point: raised.length > digitCount ? point + 1 : point }
}

/** Returns the digits before the decimal point, or "" for numbers below 1. */
export function integerDigits({ digits, point }: DecimalDigits): string {
  return point <= 0 ? '' : digits.slice(0, point).padEnd(point, '0')
}

/** Returns the digits after the decimal point, without zeros at the end. */
export function fractionDigits({ digits, point }: DecimalDigits): string {
  return point >= 0 ? digits.slice(point) : '0'.repeat(-point) + digits
}

export function trimZeros(digits: string): string {
  let end = digits.length
  while (digits[end - 1] === '0') end--
  return digits.slice(0, end)
}
