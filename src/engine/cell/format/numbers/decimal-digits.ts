/** Numbers as the digits that people see: formats work on these 15, never on the binary fraction behind them. */

export const maxDigits = 15

/** 0.DIGITS × 10^point. The digits end without a zero; those of zero are empty. */
export interface DecimalDigits {
  readonly digits: string
  /** How many digits stand in front of the decimal point; negative when zeros follow it. */
  readonly point: number
}

/** Of the absolute value of a finite number. */
export function splitNumber(value: number): DecimalDigits {
  if (value === 0) return { digits: '', point: 0 }
  const text = Math.abs(value).toExponential(maxDigits - 1)
  const digits = text[0]! + text.slice(2, maxDigits + 1)
  return { digits: trimZeros(digits), point: Number(text.slice(maxDigits + 2)) + 1 }
}

/** Keeps `places` digits behind the decimal point, before it when negative. Halves round away from zero. */
export function roundToPlaces(number: DecimalDigits, places: number): DecimalDigits {
  const { digits, point } = number
  const kept = point + places
  if (kept >= digits.length) return number
  if (kept < 0) return { digits: '', point: 0 }
  const head = digits.slice(0, kept)
  if (digits[kept]! < '5') return head === '' ? { digits: '', point: 0 } : { digits: trimZeros(head), point }
  const raised = String(Number(head) + 1)
  return { digits: trimZeros(raised), point: raised.length > kept ? point + 1 : point }
}

/** The digits in front of the decimal point, empty below 1. */
export function integerDigits({ digits, point }: DecimalDigits): string {
  return point <= 0 ? '' : digits.slice(0, point).padEnd(point, '0')
}

/** Those behind it, without zeros at the end. */
export function fractionDigits({ digits, point }: DecimalDigits): string {
  return point >= 0 ? digits.slice(point) : '0'.repeat(-point) + digits
}

export function trimZeros(digits: string): string {
  let end = digits.length
  while (digits[end - 1] === '0') end--
  return digits.slice(0, end)
}
