import type { LocaleInfo } from './locales'

/** The zeros of scripts with digits of their own, in the order of their codes. The nine other digits follow each of them. */
const zeros = Array.from('٠۰०০੦૦୦௦౦೦൦๐໐༠၀០')
const ownDigits = new RegExp(
  `[${zeros.map(zero => `${zero}-${String.fromCharCode(zero.charCodeAt(0) + 9)}`).join('')}]`,
  'g',
)

function toOrdinaryDigit(digit: string): string {
  const zero = zeros.findLast(each => each <= digit) ?? digit
  return String(digit.charCodeAt(0) - zero.charCodeAt(0))
}

/** They say in which direction a text runs. Nobody sees them, but phones put them around numbers and dates. */
const directionMarks = /[\u200e\u200f\u061c\u202a-\u202e\u2066-\u2069]/g

/**
 * A typed text with ordinary digits and signs in the place of those that keyboards of some languages write: in full width in
 * East Asia, elsewhere the digits of the language's own script.
 */
export function toOrdinaryText(text: string, { decimalSeparator, groupSeparator }: LocaleInfo): string {
  if (/^[ -~]*$/.test(text)) return text
  return text
    .replace(/[\u3000\uff01-\uff5e\uffe0-\uffe6]/g, character => character.normalize('NFKC'))
    .replace(directionMarks, '')
    .replace(ownDigits, toOrdinaryDigit)
    .replaceAll('٪', '%')
    .replaceAll('٫', decimalSeparator)
    .replaceAll('٬', groupSeparator)
}
