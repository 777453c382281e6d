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

/** Digits that are written out in front of the decimal separator, and behind it, before an exponent takes over. */
const longestInteger = 21
const longestFraction = 19
/** Zeros that may follow the separator of a number that has to be narrow. */
const narrowZeros = 3

/** Numbers as cells without a format show them. */
export const GeneralFormatter = {
  /**
   * `budget`: the significant digits that there is room for. With fewer than 15 the number is rounded to them. Digits
   * behind the 19th decimal place are cut off.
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

  /** Keeps all 15 digits, for texts that are read back: what is opened for editing must not become another number. */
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
