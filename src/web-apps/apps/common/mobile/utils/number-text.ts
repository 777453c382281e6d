import { currentLocale } from '../../../../../engine/cell/format/numbers/locales'

/**
 * Returns a number with the decimal separator of the user's language. With `decimals`, it has exactly this many decimal
 * places.
 */
export function numberText(value: number, decimals?: number): string {
  const text = decimals === undefined ? String(value) : value.toFixed(decimals)
  return text.replace('.', currentLocale().decimalSeparator)
}

/**
 * Returns the number that a user has typed with the decimal separator of the language, or undefined if it is negative
 * or not a number.
 */
export function readNumber(typed: string, decimalSeparator = currentLocale().decimalSeparator): number | undefined {
  const [whole = '', fraction = '', ...others] = typed.trim().split(decimalSeparator)
  const isNumber = others.length === 0 && /^\d+$/.test(whole + fraction) && whole !== ''
  return isNumber ? Number(`${whole}.${fraction || 0}`) : undefined
}
