import {
  type DecimalDigits,
  fractionDigits,
  integerDigits,
  maxDigits,
  roundToPlaces,
  splitNumber,
  trimZeros,
} from './decimal-digits'
import { currentLocale, type LocaleInfo } from './locales'

/** Largest number of digits before the decimal separator. Longer numbers are written with an exponent. */
const longestInteger = 21
/** Largest number of digits after the decimal separator. Smaller numbers are written with an exponent. */
const longestFraction = 19
/** Largest number of zeros after the decimal separator if the number must be narrow. */
const narrowZeros = 3

/** Converts numbers to text as cells without a number format show them. */
export const GeneralFormatter = {
  /**
   * `budget` is the number of significant digits that fit. If it is less than 15, the number is rounded. Digits after
   * the 19th decimal place are cut off.
   */
  format(value: number, locale: LocaleInfo = currentLocale(), budget = maxDigits): string {
    const exact = splitNumber(value)
    if (budget >= maxDigits) {
      return write(value, exact, exact.point > longestInteger || exact.point <= -longestFraction, locale)
    }
    const room = Math.max(budget, 1)
    const rounded = roundToPlaces(exact, room - exact.point)
    return write(value, rounded, rounded.point > room || rounded.point < -narrowZeros, locale)
  },

  /**
   * Returns a text with all 15 digits. Used for texts that are read back, because editing must not change the number.
   */
  formatExactly(value: number, locale: LocaleInfo = currentLocale()): string {
    const exact = splitNumber(value)
    const { digits, point } = exact
    return write(value, exact, point > longestInteger || digits.length - point > longestFraction, locale)
  },
}

function write(value: number, number: DecimalDigits, hasExponent: boolean, locale: LocaleInfo): string {
  if (!Number.isFinite(value)) return String(value)
  if (value === 0) return '0'
  const { digits, point } = number
  const sign = value < 0 ? '-' : ''
  if (!hasExponent) {
    const fraction = trimZeros(fractionDigits(number).slice(0, longestFraction))
    return sign + joinParts(integerDigits(number) || '0', fraction, locale)
  }
  const exponent = String(Math.abs(point - 1)).padStart(2, '0')
  return `${sign}${joinParts(digits[0]!, digits.slice(1), locale)}E${point > 0 ? '+' : '-'}${exponent}`
}

function joinParts(integer: string, fraction: string, { decimalSeparator }: LocaleInfo): string {
  return fraction === '' ? integer : integer + decimalSeparator + fraction
}
