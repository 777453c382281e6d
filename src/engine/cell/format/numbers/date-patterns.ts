/** The two ways in which other parts of a document write how a date is shown, read into the tokens of spreadsheet codes. */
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

/** Dates in text documents: "dddd, d MMMM yyyy", "h:mm AM/PM". */
export function convertFieldDatePattern(pattern: string): FormatToken[] {
  return convert(pattern, fieldLetters, /[Aa][Mm]\/[Pp][Mm]|a/y)
}

/** Dates in the forms of PDF documents: "mm/dd/yyyy", "h:MM tt"; a single "t" is one letter. */
export function convertFormDatePattern(pattern: string): FormatToken[] {
  return convert(pattern, formLetters, /t+/y)
}

/** What stands between apostrophes, and every character that is no letter of the pattern, is shown as it is. */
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
