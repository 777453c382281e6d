/** Sections written back as codes. */
import { type DateToken, type FormatToken, generalCode, TokenKind } from './format-tokens'
import { GeneralFormatter } from './general-format'
import { isGroupSeparator, type LocaleInfo, neutralLocale } from './locales'
import type { NumberFormatSection } from './number-format-section'

const maxDecimalPlaces = 30

/**
 * A date token stores how often its letter is repeated: Year with the value 4 prints "yyyy".
 * Month, Minute and MonthOrMinute share the "m", so the printed letter doesn't tell them apart.
 */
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

/** The section in the syntax of spreadsheets; with a locale, with its separators. */
export function printSection(section: NumberFormatSection, separators: LocaleInfo = neutralLocale): string {
  // Whether the section is a date matters for literals alone: the points in "dd.mm.yyyy" need no
  // quotes, while a literal point in a number does.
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
      return `${token.numerator}/${token.denominator}`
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
      // Each kind without a case above must have an entry in `letters`, or this fails when such a
      // token is printed. An elapsed Hour with the value 2 becomes "[hh]".
      const text = letters.get(token.kind)!.repeat(token.value)
      return token.isElapsed ? `[${text}]` : text
    }
  }
}

/** Characters that stand for themselves without quotes; a point and a comma do so in dates alone. */
function printLiteral(text: string, isDate: boolean, separators: LocaleInfo): string {
  const isPlain = (character: string): boolean =>
    /[ !$&'()+:<=>^{}~€£¥-]/.test(character) || (isDate && /[.,]/.test(character))
  const isSeparator = (character: string): boolean =>
    character === separators.decimalSeparator || isGroupSeparator(character, separators)
  // In a number, a plain character that is also a separator must be quoted, or it would be read
  // back as part of the number's layout. Where a space groups digits, a literal space is therefore
  // printed in quotes; in a date it stays bare.
  if (Array.from(text).every(character => isPlain(character) && (isDate || !isSeparator(character)))) return text
  // Quoted text cannot contain a quote, so a text with one gets a backslash before every character
  // instead.
  return text.includes('"') ? Array.from(text, character => `\\${character}`).join('') : `"${text}"`
}

/** The section's code with more or fewer decimal places; undefined when that changes nothing. */
export function rewriteDecimals(section: NumberFormatSection, change: number, shown: number): string | undefined {
  const { number } = section
  if (!number || number.fraction) return undefined
  // "General" has no places to count, so it is first replaced by the layout of the number on
  // display: for 1.25 that is "0.00", and one more place then gives "0.000".
  const tokens = section.tokens.flatMap(token => (token.kind === TokenKind.General ? layOutGeneral(shown) : [token]))
  const exponent = tokens.findIndex(token => token.kind === TokenKind.Exponent)
  // Placeholders after the exponent are the exponent's own digits. In "0.00E+00" the last place is
  // the second zero after the point.
  const lastPlace = tokens.findLastIndex(
    ({ kind }, index) => kind === TokenKind.Placeholder && (exponent < 0 || index < exponent),
  )
  const point = tokens.findIndex(token => token.kind === TokenKind.DecimalPoint)
  const isDecimal = (token: FormatToken, index: number): boolean =>
    token.kind === TokenKind.Placeholder && point >= 0 && index > point && index <= lastPlace
  const decimalPlaces = tokens.filter(isDecimal).length
  // At the limits the change has no effect: "0" with one place less stays at 0 places, and the
  // next line returns undefined.
  const wanted = Math.min(Math.max(decimalPlaces + change, 0), maxDecimalPlaces)
  if (lastPlace < 0 || wanted === decimalPlaces) return undefined

  let rest = wanted
  const kept = tokens.map((token, index) => {
    if (index === point && wanted === 0) return []
    // `rest` counts down at decimal places alone, because the left side is tested first. For
    // "0.000" with one place less it starts at 2, so two zeros stay and the third goes.
    return isDecimal(token, index) && rest-- <= 0 ? [] : [token]
  })
  // New places go right behind the last placeholder, ahead of any signs that follow: "0%" with one
  // more place becomes "0.0%". When places are removed, the count is negative and `zeros` adds
  // nothing.
  kept[lastPlace]!.push(...(point < 0 ? [decimalPoint] : []), ...zeros(wanted - decimalPlaces))
  return printTokens(kept.flat(), false, neutralLocale)
}

const decimalPoint: FormatToken = { kind: TokenKind.DecimalPoint, value: '.' }

function zeros(count: number): FormatToken[] {
  return Array.from({ length: Math.max(count, 0) }, () => ({ kind: TokenKind.Placeholder, value: '0' }))
}

/** The places that a number without a layout takes. */
function layOutGeneral(value: number): FormatToken[] {
  // The whole digits are not counted, as one "0" stands for any number of them. A value printed as
  // 12.5 gives "0.0", and one printed as 1.5E+20 gives "0.0E+00".
  const [, decimals = '', exponent] = /^-?\d+(?:\.(\d+))?(E)?/.exec(GeneralFormatter.format(value, neutralLocale)) ?? []
  return [
    ...zeros(1),
    ...(decimals === '' ? [] : [decimalPoint, ...zeros(decimals.length)]),
    ...(exponent === undefined ? [] : [{ kind: TokenKind.Exponent, value: 'E+' }, ...zeros(2)]),
  ]
}
