import { readCjkNumber } from './cjk-numerals'
import { maxDigits } from './decimal-digits'
import { buildCurrencyFormatCode, buildNumberFormatCode, type FormatChoice } from './format-codes'
import { currencySigns, currentLocale, isGroupSeparator, type LocaleInfo, roubleSign } from './locales'
import { NumberFormatKind } from './number-format'
import { readTypedDate, type TypedDateOptions, type TypedValue } from './typed-dates'

/** Reads the texts that users type: numbers, amounts of money, percentages, fractions, dates and times. */

/** Number of times that a character or a currency symbol occurs around a number. */
export interface AffixCount {
  before: number
  after: number
  all: number
}

interface GroupedNumber {
  readonly number: number
  readonly grouped: boolean
}

export const TypedNumberParser = {
  /**
   * Returns the value of a text, and a number format for cells that have none yet. Returns undefined if the text is not
   * a number, a date or a time, and stays a text.
   */
  parse(text: string, locale: LocaleInfo = currentLocale()): TypedValue | undefined {
    const trimmed = toOrdinaryText(text, locale).trim()
    const readNumber = () => readTypedNumber(trimmed, locale)
    const readDate = () => readTypedDate(trimmed, { locale })
    // If the same character separates groups and dates, "12.2019" is a month.
    const isDateFirst = locale.groupSeparator === locale.dateSeparator && trimmed.includes(locale.groupSeparator)
    return isDateFirst ? (readDate() ?? readNumber()) : (readNumber() ?? readDate())
  },

  /** Reads only dates and times. */
  parseDate(text: string, options: Partial<TypedDateOptions> = {}): TypedValue | undefined {
    const { locale = currentLocale() } = options
    return readTypedDate(toOrdinaryText(text, locale).trim(), { ...options, locale })
  },

  /**
   * Adds the characters before or after a number to `census`. Currency symbols are counted first, then each remaining
   * character.
   */
  countAffixCharacters(text: string, currencySymbol: string, isBefore: boolean, census: Map<string, AffixCount>): void {
    let rest = text
    for (const symbol of [roubleSign, currencySymbol]) {
      if (symbol === '' || !rest.includes(symbol)) continue
      const parts = rest.split(symbol)
      countAffix(census, symbol, isBefore, parts.length - 1)
      rest = parts.join('')
    }
    for (const character of rest) countAffix(census, character, isBefore, 1)
  },

  /**
   * Reads a number that can have group separators. Returns undefined if a group is too short or the text is not a
   * number. Groups can be too long, and everything after the last separator counts as one group, including decimal
   * places.
   */
  stripGroupSeparators(text: string, locale: LocaleInfo): GroupedNumber | undefined {
    const { groupSeparator, groupSizes } = locale
    const groups = groupSeparator === '' ? [text] : text.split(groupSeparator)
    const isLongEnough = (group: string, index: number): boolean => {
      const fromRight = groups.length - 1 - index
      return index === 0 || group.length >= (groupSizes[fromRight] ?? groupSizes.at(-1) ?? 0)
    }
    if (!groups.every(isLongEnough)) return undefined
    const grouped = groups.length > 1 && /^\d+$/.test(groups[0]!) && Number(groups[0]) > 0
    const number = readLocaleNumber(grouped ? groups.join('') : text, locale)
    return number === undefined ? undefined : { number, grouped }
  },

  readCjkNumber,
}

function countAffix(census: Map<string, AffixCount>, key: string, isBefore: boolean, count: number): void {
  let entry = census.get(key)
  if (!entry) census.set(key, (entry = { before: 0, after: 0, all: 0 }))
  entry[isBefore ? 'before' : 'after'] += count
  entry.all += count
}

/** Reads a number without group separators. Returns undefined if it is not a finite number. */
function readLocaleNumber(text: string, { decimalSeparator }: LocaleInfo): number | undefined {
  if (decimalSeparator !== '.' && text.includes('.')) return undefined
  const plain = decimalSeparator === '.' ? text : text.replace(decimalSeparator, '.')
  if (!/^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i.test(plain)) return undefined
  const number = Number(plain)
  return Number.isFinite(number) ? number : undefined
}

/** Largest number of characters on each side of a number. Only a currency symbol, signs and spaces can be there. */
const longestAffix = 16

function readTypedNumber(text: string, locale: LocaleInfo): TypedValue | undefined {
  const [start, end] = numberBounds(text, locale.decimalSeparator)
  if (start === end || start > longestAffix || text.length - end > longestAffix) return undefined
  const affixes = readAffixes(text.slice(0, start), text.slice(end), locale.currencySymbol)
  if (!affixes) return undefined
  const body = text
    .slice(start, end)
    .replace(/[\s'’]/g, character => (isGroupSeparator(character, locale) ? locale.groupSeparator : character))

  const isBare = !affixes.isPercent && affixes.currency === undefined
  const fraction = isBare ? readFraction(body) : undefined
  if (fraction) return { ...fraction, value: affixes.sign * fraction.value }
  const parsedNumber = TypedNumberParser.stripGroupSeparators(cutDigits(body), locale)
  if (!parsedNumber) return undefined
  const magnitude = affixes.isPercent ? Number((parsedNumber.number / 100).toPrecision(maxDigits)) : parsedNumber.number
  // A cell can't contain a negative zero.
  return { value: affixes.sign * magnitude || 0, ...formatFor(body, parsedNumber.grouped, affixes, locale) }
}

/** Replaces digits that a cell can't store with zeros, so that the cell shows what the file will contain. */
function cutDigits(number: string): string {
  const [mantissa = '', exponent = ''] = number.split(/(?=e)/i)
  let count = 0
  return (
    mantissa.replace(/\d/g, digit => ((count > 0 || digit !== '0') && ++count > maxDigits ? '0' : digit)) + exponent
  )
}

/** Returns the range from the first digit to the last one, with a decimal separator directly before or after it. */
function numberBounds(text: string, decimalSeparator: string): [start: number, end: number] {
  let start = 0
  while (start < text.length && !isDigit(text, start)) start++
  if (start === text.length) return [0, 0]
  let end = text.length
  while (!isDigit(text, end - 1)) end--
  if (text[start - 1] === decimalSeparator) start--
  if (text[end] === decimalSeparator) end++
  return [start, end]
}

function isDigit(text: string, index: number): boolean {
  const code = text.charCodeAt(index)
  return code >= 48 && code <= 57
}

interface Affixes {
  readonly sign: 1 | -1
  readonly isPercent: boolean
  readonly currency: string | undefined
}

const noAffixes: Affixes = { sign: 1, isPercent: false, currency: undefined }

/** Reads the signs and symbols around a number. Returns undefined if there is anything else, or anything twice. */
function readAffixes(before: string, after: string, currencySymbol: string): Affixes | undefined {
  if (before === '' && after === '') return noAffixes
  const census = new Map<string, AffixCount>()
  TypedNumberParser.countAffixCharacters(before, currencySymbol, true, census)
  TypedNumberParser.countAffixCharacters(after, currencySymbol, false, census)
  const signs: string[] = []
  const currencies: string[] = []
  for (const [key, count] of census) {
    if (key.trim() === '') continue
    if (count.all > 1) return undefined
    if (key === currencySymbol || currencySigns.includes(key)) currencies.push(key)
    else if (key === ')' ? count.after === 1 : '+-−('.includes(key) && count.before === 1) signs.push(key)
    else if (key !== '%') return undefined
  }
  const isPercent = census.has('%')
  const sign = signs.join('')
  if (currencies.length + Number(isPercent) > 1 || !['', '+', '-', '−', '()'].includes(sign)) return undefined
  return { sign: sign === '' || sign === '+' ? 1 : -1, isPercent, currency: currencies[0] }
}

/** Reads an integer with a fraction, such as "0 1/2". */
function readFraction(text: string): TypedValue | undefined {
  const [, integer, numerator, denominator] = /^(\d+)\s+(\d+)\/(\d+)$/.exec(text) ?? []
  if (denominator === undefined || Number(denominator) === 0) return undefined
  const placeholders = '?'.repeat(Math.min(denominator.length, 3))
  const value = Number(integer) + Number(numerator) / Number(denominator)
  return { value, code: `# ${placeholders}/${placeholders}`, kind: NumberFormatKind.Fraction }
}

function formatFor(
  body: string,
  isGrouped: boolean,
  { isPercent, currency }: Affixes,
  locale: LocaleInfo,
): Pick<TypedValue, 'code' | 'kind'> {
  const hasDecimals = /\d/.test(body.split(locale.decimalSeparator)[1] ?? '')
  const decimalPlaces = hasDecimals ? 2 : 0
  if (currency !== undefined) {
    const currencyText = currency === locale.currencySymbol ? undefined : currency
    return { code: buildCurrencyFormatCode(locale, decimalPlaces, { currencyText }), kind: NumberFormatKind.Currency }
  }
  const choose = (choice: FormatChoice) => ({ code: buildNumberFormatCode(choice), kind: choice.kind })
  if (isPercent) return choose({ kind: NumberFormatKind.Percent, decimalPlaces })
  if (/e/i.test(body)) return choose({ kind: NumberFormatKind.Scientific })
  return choose({ kind: isGrouped ? NumberFormatKind.Number : NumberFormatKind.General, decimalPlaces, isGrouped })
}

/** Zeros of the scripts that have their own digits, by character code. The nine other digits follow each of them. */
const zeros = Array.from('٠۰०০੦૦୦௦౦೦൦๐໐༠၀០')
const ownDigits = new RegExp(
  `[${zeros.map(zero => `${zero}-${String.fromCharCode(zero.charCodeAt(0) + 9)}`).join('')}]`,
  'g',
)

function toOrdinaryDigit(digit: string): string {
  const zero = zeros.findLast(each => each <= digit) ?? digit
  return String(digit.charCodeAt(0) - zero.charCodeAt(0))
}

/** Invisible marks for the direction of a text. Phones add them to numbers and dates. */
const directionMarks = /[\u200e\u200f\u061c\u202a-\u202e\u2066-\u2069]/g

/**
 * Returns the text with ordinary digits and signs. East Asian keyboards write them in full width, and those of some
 * other languages in the digits of their own script.
 */
export function toOrdinaryText(text: string, { decimalSeparator, groupSeparator } = currentLocale()): string {
  if (/^[ -~]*$/.test(text)) return text
  return text
    .replace(/[\u3000\uff01-\uff5e\uffe0-\uffe6]/g, character => character.normalize('NFKC'))
    .replace(directionMarks, '')
    .replace(ownDigits, toOrdinaryDigit)
    .replaceAll('٪', '%')
    .replaceAll('٫', decimalSeparator)
    .replaceAll('٬', groupSeparator)
}
