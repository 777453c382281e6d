/** Tokens of number format codes. */

/** Code of the format that shows each value as it is. */
export const generalCode = 'General'

export const TokenKind = {
  /** Text that is shown unchanged. */
  Literal: 1,
  Bracket: 2,
  /** Digit. "0" is always shown, "#" only if the number has the digit, and "?" becomes a space if it doesn't. */
  Placeholder: 3,
  /** `value` is the character as it was written. */
  DecimalPoint: 4,
  /**
   * Between placeholders it groups digits. Directly after the last one it divides by 1,000. `value` is the character as
   * it was written.
   */
  Comma: 5,
  Percent: 6,
  /** "E+" shows the sign of every exponent, "E-" only a minus sign. */
  Exponent: 7,
  Fraction: 8,
  General: 9,
  /** Text of the cell: "@". */
  CellText: 10,
  /** Empty space as wide as the character in `value`. */
  Skip: 11,
  Year: 12,
  Month: 13,
  Hour: 14,
  Minute: 15,
  Day: 16,
  Second: 17,
  /** `value` is the number of digits after the decimal separator. */
  SecondFraction: 18,
  /** Two texts for the halves of the day, separated by a slash. "AM/PM" means those of the locale. */
  Designator: 19,
  /** Letter "m" before the section is checked. It then becomes a month or a minute. */
  MonthOrMinute: 20,
  /** Weekday in its East Asian form. */
  Weekday: 21,
  Era: 22,
  YearOfEra: 23,
  BuddhistYear: 24,
  /** Calendar code. `value` 2 switches the whole section to the Hijri calendar. */
  Calendar: 25,
  /** Separator of day, month and year in the locale. */
  DateSeparator: 26,
  /** Character that is repeated until the cell is full. */
  Repeat: 27,
} as const
export type TokenKind = (typeof TokenKind)[keyof typeof TokenKind]

type Kinds = typeof TokenKind

interface TextToken {
  readonly kind: Kinds[
    | 'Literal'
    | 'Placeholder'
    | 'DecimalPoint'
    | 'Comma'
    | 'Exponent'
    | 'Skip'
    | 'Designator'
    | 'Repeat']
  readonly value: string
}

interface MarkToken {
  readonly kind: Kinds['Percent' | 'General' | 'CellText' | 'DateSeparator']
}

/** Part of a date or time. `value` is the number of its letters, unless `TokenKind` describes another meaning. */
export interface DateToken {
  readonly kind: Kinds[
    | 'Year'
    | 'Month'
    | 'Hour'
    | 'Minute'
    | 'Day'
    | 'Second'
    | 'SecondFraction'
    | 'MonthOrMinute'
    | 'Weekday'
    | 'Era'
    | 'YearOfEra'
    | 'BuddhistYear'
    | 'Calendar']
  readonly value: number
  /** Whether the value can exceed 24 hours, 60 minutes or 60 seconds. */
  readonly isElapsed?: true
}

export interface BracketToken {
  readonly kind: Kinds['Bracket']
  readonly value: string
  /** Text between "[$" and the minus sign. Missing if it is empty. */
  readonly currency?: string
  /** Hexadecimal locale id after the minus sign. */
  readonly localeText?: string
}

export interface FractionToken {
  readonly kind: Kinds['Fraction']
  /** Placeholders, such as "??". */
  readonly numerator: string
  /** Placeholders, or the digits of a fixed denominator. */
  readonly denominator: string
  readonly fixedDenominator?: number
  /** Slash with the spaces around it. */
  readonly slash: string
}

export type FormatToken = TextToken | MarkToken | DateToken | BracketToken | FractionToken

/** Adds a letter of a date. Equal letters in succession become one token: "yyyy" is a year with the value 4. */
export function appendLetter(tokens: FormatToken[], kind: DateToken['kind']): void {
  const last = tokens.at(-1)
  if (last?.kind === kind && !last.isElapsed) tokens[tokens.length - 1] = { kind, value: last.value + 1 }
  else tokens.push({ kind, value: 1 })
}

/** Adds a text. An empty text also creates a token, because a section can consist of it alone. */
export function appendLiteral(tokens: FormatToken[], text: string): void {
  const last = tokens.at(-1)
  if (last?.kind === TokenKind.Literal) tokens[tokens.length - 1] = { kind: last.kind, value: last.value + text }
  else tokens.push({ kind: TokenKind.Literal, value: text })
}
