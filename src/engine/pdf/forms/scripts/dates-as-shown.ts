/** Reads dates that are written exactly as their pattern shows them, such as "31122024" for "ddmmyyyy". */
import { platform } from '../../../common/base/platform'
import { type FormatToken, TokenKind } from '../../../cell/format/numbers/format-tokens'
import type { LocaleInfo } from '../../../cell/format/numbers/locales'
import { DateSystem, serialOfDay } from '../../../cell/format/numbers/serial-date'
import { partOfDay, yearOfTwoDigits } from '../../../cell/format/numbers/typed-dates'

/** Largest number of tokens in a pattern. Longer ones could be slow to match. */
const mostTokens = 20
/**
 * Upper limit for the repetition count in the regular expression, however long the run of letters
 * is.
 */
const mostDigits = 9

/** Returns a function that reads a date in days since 1970. It returns undefined if the text is written differently. */
export function shownDateReader(
  tokens: readonly FormatToken[],
  locale: LocaleInfo,
): (text: string) => number | undefined {
  // Keeps one entry per token, because dayOf pairs tokens and texts by their index.
  const parts = tokens.map(token => partPattern(token, locale))
  // A single unreadable part makes the whole pattern unreadable. parseFormDate then relies on its
  // parser for typed dates.
  if (tokens.length > mostTokens || parts.includes(undefined)) return () => undefined
  // Each token becomes exactly one group. No part may therefore contain a capturing group of its
  // own, or the texts would shift against the tokens.
  const shape = new RegExp(`^${parts.map(part => `(${part})`).join('')}$`, 'iu')
  return text => {
    // Without a match there are no texts, and the result is undefined.
    const [, ...texts] = shape.exec(text) ?? []
    return texts.length > 0 ? dayOf(tokens, texts, locale) : undefined
  }
}

/**
 * One letter accepts one or two digits, and more letters exactly that many: "d" reads "5" and
 * "05", but "dd" only "05".
 */
const digits = (letters: number): string => (letters === 1 ? '\\d{1,2}' : `\\d{${Math.min(letters, mostDigits)}}`)
/**
 * Escapes just the characters that may be escaped with the flag "u". An escaped hyphen, for
 * example, would be a syntax error there.
 */
const literal = (text: string): string => text.replaceAll(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`)

/** Returns the regular expression for a part of a date, or undefined if such parts can't be read. */
function partPattern(token: FormatToken, locale: LocaleInfo): string | undefined {
  switch (token.kind) {
    case TokenKind.Literal:
      return literal(token.value)
    case TokenKind.Designator:
      return '[ap]m?'
    case TokenKind.Year:
      // "yy" stands for two digits, and any longer year for four.
      return digits(token.value > 2 ? 4 : 2)
    case TokenKind.Month:
      return token.value > 2 ? monthNames(token.value, locale).map(literal).join('|') : digits(token.value)
    case TokenKind.Day:
      // Any word is accepted as the name of a weekday, and dayOf ignores it. parseFormDate notices
      // a wrong one when it formats the date again and compares the texts.
      return token.value > 2 ? String.raw`\p{L}+` : digits(token.value)
    case TokenKind.Hour:
    case TokenKind.Minute:
    case TokenKind.Second:
      return digits(token.value)
    default:
      return undefined
  }
}

const monthNames = (letters: number, { monthNames: long, shortMonthNames: short }: LocaleInfo): readonly string[] =>
  letters === 3 ? short : long

function dayOf(tokens: readonly FormatToken[], texts: readonly string[], locale: LocaleInfo): number | undefined {
  const numbers = new Map<TokenKind, number>()
  let half: 'am' | 'pm' | undefined
  for (const [index, token] of tokens.entries()) {
    // Lower case, because the expression also matches names and "AM" or "PM" in other cases.
    const text = texts[index]!.toLowerCase()
    if (token.kind === TokenKind.Designator) half = text.startsWith('p') ? 'pm' : 'am'
    else if (token.kind === TokenKind.Month && token.value > 2)
      numbers.set(token.kind, monthNames(token.value, locale).findIndex(name => name.toLowerCase() === text) + 1)
    else if (/^\d+$/.test(text) && token.kind !== TokenKind.Literal) numbers.set(token.kind, Number(text))
    // Replaces the number stored just before, so that "24" doesn't remain the year 24.
    if (token.kind === TokenKind.Year && text.length === 2) numbers.set(token.kind, yearOfTwoDigits(Number(text)))
  }
  const [year, month, day] = [TokenKind.Year, TokenKind.Month, TokenKind.Day].map(kind => numbers.get(kind))
  const [hour = 0, minute = 0, second = 0] = [TokenKind.Hour, TokenKind.Minute, TokenKind.Second].map(kind =>
    numbers.get(kind),
  )
  const time = partOfDay(hour, minute, second, half)
  // A pattern with only a time has no date, and its result is just the part of the day.
  const hasDate = (year ?? month ?? day) !== undefined
  const thisYear = new Date(platform.now()).getFullYear()
  // Missing parts are filled in: "03/24" for "mm/yy" is the first of March, and "3/5" for "m/d" is
  // in the current year.
  const date = hasDate ? serialOfDay(year ?? thisYear, month ?? 1, day ?? 1, DateSystem.From1970) : 0
  return date === undefined || time === undefined ? undefined : date + time
}
