/** Converts the date patterns of text documents and PDF forms to the tokens of spreadsheet codes. */
import { appendLetter, appendLiteral, type DateToken, type FormatToken, TokenKind } from './format-tokens'

type Letters = ReadonlyMap<string, DateToken['kind']>

const fieldLetters: Letters = new Map([
  ['Y', TokenKind.Year],
  ['y', TokenKind.Year],
  ['M', TokenKind.MonthOrMinute],
  ['m', TokenKind.MonthOrMinute],
  ['D', TokenKind.Day],
  ['d', TokenKind.Day],
  ['H', TokenKind.Hour],
  ['h', TokenKind.Hour],
  ['S', TokenKind.Second],
  ['s', TokenKind.Second],
])

const formLetters: Letters = new Map([
  ['y', TokenKind.Year],
  ['m', TokenKind.Month],
  ['M', TokenKind.Minute],
  ['d', TokenKind.Day],
  ['h', TokenKind.Hour],
  ['H', TokenKind.Hour],
  ['s', TokenKind.Second],
])

/** Converts the pattern of a date in a text document, such as "dddd, d MMMM yyyy" or "h:mm AM/PM". */
export function convertFieldDatePattern(pattern: string): FormatToken[] {
  return convert(pattern, fieldLetters, /[Aa][Mm]\/[Pp][Mm]|a/y)
}

/**
 * Converts the pattern of a date in a PDF form, such as "mm/dd/yyyy" or "h:MM tt". A single "t" is one letter, "A" or
 * "P".
 */
export function convertFormDatePattern(pattern: string): FormatToken[] {
  return convert(pattern, formLetters, /t+/y)
}

/**
 * Converts a pattern. Text between apostrophes, and characters that are not letters of the pattern, are shown
 * unchanged.
 */
function convert(pattern: string, letters: Letters, designator: RegExp): FormatToken[] {
  const tokens: FormatToken[] = []
  let position = 0
  while (position < pattern.length) {
    designator.lastIndex = position
    const word = designator.exec(pattern)?.[0]
    if (word !== undefined) {
      tokens.push({ kind: TokenKind.Designator, value: word === 't' ? 'A/P' : 'AM/PM' })
      position += word.length
      continue
    }
    const character = pattern[position++]!
    const kind = letters.get(character)
    if (character === "'") {
      const end = pattern.indexOf("'", position)
      const length = end < 0 ? pattern.length : end
      appendLiteral(tokens, pattern.slice(position, length))
      position = length + 1
    } else if (kind === undefined) appendLiteral(tokens, character)
    else appendLetter(tokens, kind)
  }
  return tokens
}
