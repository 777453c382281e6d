/** Converts the sections of number formats back to format codes. */
import { type DateToken, type FormatToken, generalCode, TokenKind } from './format-tokens'
import { tokenizeCode } from './format-tokenizer'
import { GeneralFormatter } from './general-format'
import { isGroupSeparator, type LocaleInfo, neutralLocale } from './locales'
import type { NumberFormatSection } from './number-format-section'

const maxDecimalPlaces = 30

const letters = new Map<DateToken['kind'], string>([
  [TokenKind.Year, 'y'],
  [TokenKind.Month, 'm'],
  [TokenKind.MonthOrMinute, 'm'],
  [TokenKind.Minute, 'm'],
  [TokenKind.Day, 'd'],
  [TokenKind.Hour, 'h'],
  [TokenKind.Second, 's'],
  [TokenKind.Weekday, 'a'],
  [TokenKind.Era, 'g'],
  [TokenKind.YearOfEra, 'e'],
  [TokenKind.BuddhistYear, 'b'],
])

/** Returns the code of a section in the syntax of spreadsheets, with the separators of a locale. */
export function printSection(section: NumberFormatSection, separators: LocaleInfo = neutralLocale): string {
  return printTokens(section.tokens, section.date !== undefined, separators)
}

function printTokens(tokens: readonly FormatToken[], isDate: boolean, separators: LocaleInfo): string {
  return tokens.map(token => printToken(token, isDate, separators)).join('')
}

function printToken(token: FormatToken, isDate: boolean, separators: LocaleInfo): string {
  switch (token.kind) {
    case TokenKind.Literal:
      return printLiteral(token.value, isDate, separators)
    case TokenKind.Bracket:
      return `[${token.value}]`
    case TokenKind.DecimalPoint:
      return separators.decimalSeparator
    case TokenKind.Comma:
      return separators.groupSeparator
    case TokenKind.Percent:
      return '%'
    case TokenKind.Fraction:
      return token.numerator + token.slash + token.denominator
    case TokenKind.General:
      return generalCode
    case TokenKind.CellText:
      return '@'
    case TokenKind.Skip:
      return `_${token.value}`
    case TokenKind.Repeat:
      return `*${token.value}`
    case TokenKind.DateSeparator:
      return '/'
    case TokenKind.Calendar:
      return `B${token.value}`
    case TokenKind.SecondFraction:
      return separators.decimalSeparator + '0'.repeat(token.value)
    case TokenKind.Placeholder:
    case TokenKind.Exponent:
    case TokenKind.Designator:
      return token.value
    default: {
      const text = letters.get(token.kind)!.repeat(token.value)
      return token.isElapsed ? `[${text}]` : text
    }
  }
}

/**
 * Returns the code of a fixed text, with quotes or backslashes if necessary. Points and commas need them only outside
 * of dates.
 */
function printLiteral(text: string, isDate: boolean, separators: LocaleInfo): string {
  const isPlain = (character: string): boolean =>
    /[ !$&'()+:<=>^{}~€£¥-]/.test(character) || (isDate && /[.,]/.test(character))
  const isSeparator = (character: string): boolean =>
    character === separators.decimalSeparator || isGroupSeparator(character, separators)
  const isTextPlain = Array.from(text).every(character => isPlain(character) && (isDate || !isSeparator(character)))
  if (isTextPlain && text !== '') return text
  return text.includes('"') ? Array.from(text, character => `\\${character}`).join('') : `"${text}"`
}

/**
 * Returns the section's code with `change` more decimal places, or fewer if `change` is negative. Returns undefined if
 * the number of places can't change, for example in fractions. `shown` is the number in the cell. It determines how
 * many places "General" has.
 */
export function rewriteDecimals(section: NumberFormatSection, change: number, shown: number): string | undefined {
  const { number } = section
  if (!number || number.fraction) return undefined
  const tokens = section.tokens.flatMap(token => (token.kind === TokenKind.General ? layOutGeneral(shown) : [token]))
  const changed = changeDecimals(tokens, change)
  return changed && printTokens(changed, false, neutralLocale)
}

const decimalPoint: FormatToken = { kind: TokenKind.DecimalPoint, value: '.' }
const zeroPlace: FormatToken = { kind: TokenKind.Placeholder, value: '0' }

function changeDecimals(tokens: readonly FormatToken[], change: number): FormatToken[] | undefined {
  const kinds = tokens.map(({ kind }) => kind)
  const exponent = kinds.indexOf(TokenKind.Exponent)
  const point = kinds.indexOf(TokenKind.DecimalPoint)
  const placeholders = [...kinds.keys()].filter(
    index => kinds[index] === TokenKind.Placeholder && (exponent < 0 || index < exponent),
  )
  const isDash = isDashForZero(tokens)
  const decimals = placeholders.filter(index => isDash || (point >= 0 && index > point))
  // A code without places before the point, such as ".0", must keep a decimal place.
  const fewest = isDash || decimals.length < placeholders.length ? 0 : 1
  const decimalCount = Math.min(Math.max(decimals.length + change, fewest), maxDecimalPlaces)
  if (placeholders.length === 0 || decimalCount === decimals.length) return undefined

  const removed = new Set([...decimals.slice(decimalCount), ...(decimalCount === 0 ? [point] : [])])
  const last = decimals.at(-1)
  const added = Array.from(
    { length: Math.max(decimalCount - decimals.length, 0) },
    () => tokens[last ?? -1] ?? zeroPlace,
  )
  if (added.length > 0 && point < 0 && !isDash) added.unshift(decimalPoint)
  const end = last ?? Math.max(point, ...placeholders)
  return tokens.flatMap((token, index) => (removed.has(index) ? [] : index === end ? [token, ...added] : [token]))
}

/**
 * Whether the section shows a dash for zero, with spaces instead of the decimals: "-"??. This is usual in columns of
 * amounts.
 */
function isDashForZero(tokens: readonly FormatToken[]): boolean {
  const shown = tokens.filter(({ kind }) => kind === TokenKind.Literal || kind === TokenKind.Placeholder)
  const dash = shown.findIndex(token => token.kind === TokenKind.Literal && token.value.endsWith('-'))
  const blanks = shown.filter(token => token.kind === TokenKind.Placeholder)
  return dash >= 0 && shown[dash + 1] === blanks[0] && blanks.every(token => 'value' in token && token.value === '?')
}

/** Returns the placeholders with which "General" shows a number. */
function layOutGeneral(value: number): FormatToken[] {
  const text = GeneralFormatter.formatExactly(value, neutralLocale)
  const [, decimals = '', exponent = ''] = /^-?\d+(\.\d+)?(E)?/.exec(text) ?? []
  const code = `0${decimals.replace(/\d/g, '0')}${exponent && 'E+00'}`
  return tokenizeCode(code, { blankDigit: '?' }) ?? []
}
