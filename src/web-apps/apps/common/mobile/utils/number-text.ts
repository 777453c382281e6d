import { currentLocale } from '../../../../../engine/cell/format/numbers/locales'

/**
 * Returns a number with the decimal separator of the user's language. With `places`, it has exactly this many decimal
 * places.
 */
export function numberText(value: number, places?: number): string {
  const text = places === undefined ? String(value) : value.toFixed(places)
  return text.replace('.', currentLocale().decimalSeparator)
}
