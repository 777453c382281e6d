import { fractionDigits, integerDigits, maxDigits, roundToPlaces, splitNumber } from './decimal-digits'
import { currentLocale, type LocaleInfo } from './locales'

/** Digits that are written out in front of the decimal separator, and behind it, before an exponent takes over. */
const longestInteger = 21
const longestFraction = 19
/** Zeros that may follow the separator of a number that has to be narrow. */
const narrowZeros = 3

/** Numbers as cells without a format show them. No digit is lost, so that the text can be read back. */
export const GeneralFormatter = {
  /** `budget`: the significant digits that there is room for. With fewer than 15 the number is rounded to them. */
  format(value: number, locale: LocaleInfo = currentLocale(), budget = maxDigits): string {
    if (!Number.isFinite(value)) return String(value)
    if (value === 0) return '0'
    const sign = value < 0 ? '-' : ''
    const exact = splitNumber(value)
    const isNarrow = budget < maxDigits
    const room = Math.max(budget, 1)
    const number = isNarrow ? roundToPlaces(exact, room - exact.point) : exact
    const { digits, point } = number
    const hasExponent = isNarrow
      ? point > room || point < -narrowZeros
      : point > longestInteger || digits.length - point > longestFraction
    if (!hasExponent) return sign + joinParts(integerDigits(number) || '0', fractionDigits(number), locale)
    const exponent = String(Math.abs(point - 1)).padStart(2, '0')
    return `${sign}${joinParts(digits[0]!, digits.slice(1), locale)}E${point > 0 ? '+' : '-'}${exponent}`
  },
}

function joinParts(integer: string, fraction: string, { decimalSeparator }: LocaleInfo): string {
  return fraction === '' ? integer : integer + decimalSeparator + fraction
}
