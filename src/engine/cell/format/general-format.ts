import { fractionDigits, integerDigits, maxDigits, roundToPlaces, splitNumber, trimZeros } from './decimal-digits'
import { currentLocale, type LocaleInfo } from './locales'

/** Digits in front of the decimal separator, and behind it, before an exponent takes over. */
const longestInteger = 21
const longestFraction = 19
/** Zeros that may follow the separator of a number that has to be narrow. */
const narrowZeros = 3

/** Numbers as cells without a format show them. */
export const GeneralFormatter = {
  /** `budget`: the significant digits that there is room for; with fewer than 15 an exponent comes sooner. */
  format(value: number, locale: LocaleInfo = currentLocale(), budget = maxDigits): string {
    if (!Number.isFinite(value)) return String(value)
    if (value === 0) return '0'
    const exact = splitNumber(value)
    const isNarrow = budget < maxDigits
    const number = isNarrow ? roundToPlaces(exact, Math.max(budget, 1) - exact.point) : exact
    const { digits, point } = number
    const sign = value < 0 ? '-' : ''
    if (point > (isNarrow ? Math.max(budget, 1) : longestInteger)) {
      return `${sign}${withPoint(digits[0]!, digits.slice(1), locale)}E+${twoDigits(point - 1)}`
    }
    if (point < (isNarrow ? -narrowZeros : 1 - longestFraction)) {
      return `${sign}${withPoint(digits[0]!, digits.slice(1), locale)}E-${twoDigits(1 - point)}`
    }
    const fraction = fractionDigits(number)
    if (point > 0) return sign + withPoint(integerDigits(number), fraction, locale)
    return sign + withPoint('0', trimZeros(fraction.slice(0, longestFraction)), locale)
  },
}

function withPoint(integer: string, fraction: string, locale: LocaleInfo): string {
  return fraction === '' ? integer : integer + locale.decimalSeparator + fraction
}

function twoDigits(exponent: number): string {
  return String(exponent).padStart(2, '0')
}
