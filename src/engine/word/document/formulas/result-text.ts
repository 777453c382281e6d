import { findLocale } from '../../../cell/format/numbers/locales'
import { NumberFormatCache } from '../../../cell/format/numbers/number-format'

/** Number of significant digits that are shown. Any further digits are errors of binary fractions. */
const shownDigits = 14
const americanEnglish = 1033

/**
 * Returns a number as a field shows it. `format` is the numeric picture of the field, or an empty string. Infinity is
 * shown as 1, and -Infinity as -1.
 */
export function formatResult(result: number, format: string, decimalSeparator: string): string {
  const value = Math.abs(result) === Infinity ? Math.sign(result) : result
  return format === '' ? plainText(value, decimalSeparator) : pictureText(value, format, decimalSeparator)
}

function plainText(value: number, decimalSeparator: string): string {
  const [digits = '0', power] = Math.abs(value)
    .toExponential(shownDigits - 1)
    .split('e')
  const exponent = Number(power)
  const all = digits.replace('.', '')
  const whole = exponent < 0 ? '0' : all.slice(0, exponent + 1).padEnd(exponent + 1, '0')
  const rest = exponent < 0 ? '0'.repeat(-exponent - 1) + all : all.slice(exponent + 1)
  const fraction = rest.replace(/0+$/, '')
  const text = fraction === '' ? whole : whole + decimalSeparator + fraction
  return value < 0 ? `-${text}` : text
}

/** Formats a number with a picture that uses the separators of the document, such as "#.##0,00". */
function pictureText(value: number, format: string, decimalSeparator: string): string {
  const hasComma = decimalSeparator === ','
  const code = hasComma ? format.replace(/[.,]/g, sign => (sign === ',' ? '.' : ',')) : format
  const american = findLocale(americanEnglish)
  const locale = american && hasComma ? { ...american, decimalSeparator, groupSeparator: '.' } : american
  return NumberFormatCache.get(code).formatToText(value, { locale, digits: shownDigits })
}
