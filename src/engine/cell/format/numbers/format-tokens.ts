/** What the code of a number format is made of. */

/** Shows each value as it is. */
export const generalCode = 'General'

export const TokenKind = {
  /** Shown as it stands; `value` is the text. */
  Literal: 1,
  Bracket: 2,
  /** A digit: "0" is always shown, "#" when there is one, "?" leaves the room of one. */
  Placeholder: 3,
  /** `value` is the character as it was written, here and in a comma. */
  DecimalPoint: 4,
  /** Among the placeholders it groups digits; directly after the last one it divides by 1,000. */
  Comma: 5,
  Percent: 6,
  /** "E+" shows the sign of every exponent, "E-" only a minus. */
  Exponent: 7,
  Fraction: 8,
  General: 9,
  /** "@": the cell's text. */
  CellText: 10,
  /** Takes up the width of its character. */
  Skip: 11,
  Year: 12,
  Month: 13,
  Hour: 14,
  Minute: 15,
  Day: 16,
  Second: 17,
  /** `value` is the number of digits after the decimal separator. */
  SecondFraction: 18,
  /** The two texts with a slash between them; "AM/PM" stands for those of the locale. */
  Designator: 19,
  /** Until the section is checked. */
  MonthOrMinute: 20,
  /** The weekday in its East Asian form. */
  Weekday: 21,
  Era: 22,
  YearOfEra: 23,
  BuddhistYear: 24,
  /** `value` 2 switches the whole section to the Hijri calendar. */
  Calendar: 25,
  /** The locale's separator of day, month and year. */
  DateSeparator: 26,
  /** Repeats its character until the cell is full. */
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

/** A part of a date or time; `value` is the number of its letters. */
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
  /** Counts on beyond 24 hours or 60 minutes or seconds. */
  readonly isElapsed?: true
}

export interface BracketToken {
  readonly kind: Kinds['Bracket']
  readonly value: string
  /** What a "[$" bracket has in front of its minus sign, when there is something. */
  readonly currency?: string
  /** The hexadecimal locale id behind it. */
  readonly localeText?: string
}

export interface FractionToken {
  readonly kind: Kinds['Fraction']
  /** Placeholders. */
  readonly numerator: string
  /** Placeholders, or the digits of a fixed denominator. */
  readonly denominator: string
  readonly fixedDenominator?: number
  /** What stands between the two, perhaps with blanks around it. */
  readonly slash: string
}

export type FormatToken = TextToken | MarkToken | DateToken | BracketToken | FractionToken

/** Letters that follow each other are one token: "yyyy" is a year with value 4. */
export function appendLetter(tokens: FormatToken[], kind: DateToken['kind']): void {
  const last = tokens.at(-1)
  if (last?.kind === kind && !last.isElapsed) tokens[tokens.length - 1] = { kind, value: last.value + 1 }
  else tokens.push({ kind, value: 1 })
}

/** An empty text is kept as well: it can be all that a section shows. */
export function appendLiteral(tokens: FormatToken[], text: string): void {
  const last = tokens.at(-1)
  if (last?.kind === TokenKind.Literal) tokens[tokens.length - 1] = { kind: last.kind, value: last.value + text }
  else tokens.push({ kind: TokenKind.Literal, value: text })
}
