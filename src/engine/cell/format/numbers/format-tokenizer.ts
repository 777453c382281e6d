import {
  appendLetter,
  appendLiteral,
  type BracketToken,
  type DateToken,
  type FormatToken,
  TokenKind,
} from './format-tokens'
import { findLocaleByTag, isGroupSeparator, type LocaleInfo, neutralLocale, roubleSign } from './locales'

interface TokenizerOptions {
  /** Placeholder that becomes a space if its digit is missing: "?" in spreadsheets, "#" in text documents. */
  readonly blankDigit: '?' | '#'
  /** Locale whose separators the code contains. Used for codes that users have typed. */
  readonly separators?: LocaleInfo | undefined
}

const letterKinds = new Map<string, DateToken['kind']>([
  ['y', TokenKind.Year],
  ['m', TokenKind.MonthOrMinute],
  ['d', TokenKind.Day],
  ['h', TokenKind.Hour],
  ['s', TokenKind.Second],
  ['g', TokenKind.Era],
  ['e', TokenKind.YearOfEra],
  ['b', TokenKind.BuddhistYear],
])

/** Texts for the two halves of the day, separated by a slash. */
const designators = /am\/pm|a\/p|上午\/下午|午前\/午後|오전\/오후/iy

const words: readonly (readonly [pattern: RegExp, read: (text: string) => FormatToken])[] = [
  [designators, text => ({ kind: TokenKind.Designator, value: text.toUpperCase() })],
  [/general/iy, () => ({ kind: TokenKind.General })],
  [/aaa+/iy, text => ({ kind: TokenKind.Weekday, value: text.length })],
  [/b[12]/iy, text => ({ kind: TokenKind.Calendar, value: Number(text[1]) })],
]

/**
 * Splits one section of a number format's code into tokens. Returns undefined if a quote or a bracket is not closed.
 */
export function tokenizeCode(
  code: string,
  { blankDigit, separators = neutralLocale }: TokenizerOptions,
): FormatToken[] | undefined {
  const tokens: FormatToken[] = []
  let position = 0

  /** Returns the text that the sticky pattern matches at the current position, and skips it. */
  const readText = (pattern: RegExp): string | undefined => {
    pattern.lastIndex = position
    const text = pattern.exec(code)?.[0]
    if (text !== undefined) position += text.length
    return text
  }

  const readWord = (): FormatToken | undefined => {
    for (const [pattern, read] of words) {
      const text = readText(pattern)
      if (text !== undefined) return read(text)
    }
    return undefined
  }

  while (position < code.length) {
    const word = readWord()
    if (word) {
      tokens.push(word)
      continue
    }
    const exponent = isBehindDigits(tokens) ? readText(/e[+-]/iy) : undefined
    if (exponent !== undefined) {
      tokens.push({ kind: TokenKind.Exponent, value: exponent.toUpperCase() })
      continue
    }
    const isNumerator = tokens.at(-1)?.kind === TokenKind.Placeholder
    const fraction = isNumerator ? readText(/\/(\d*[1-9]\d*|[0?#]+)| *\/ *[0?#]+/y) : undefined
    if (fraction !== undefined) {
      appendFraction(tokens, fraction)
      continue
    }
    if (code.startsWith(roubleSign, position)) {
      appendLiteral(tokens, roubleSign)
      position += roubleSign.length
      continue
    }

    const character = code[position++]!
    if (character === separators.decimalSeparator || isGroupSeparator(character, separators)) {
      const kind = character === separators.decimalSeparator ? TokenKind.DecimalPoint : TokenKind.Comma
      tokens.push({ kind, value: character })
      continue
    }
    switch (character) {
      case '"':
      case '[': {
        const end = code.indexOf(character === '"' ? '"' : ']', position)
        if (end < 0) return undefined
        const content = code.slice(position, end)
        if (character === '"') appendLiteral(tokens, content)
        else tokens.push(readBracket(content))
        position = end + 1
        break
      }
      case '\\': {
        const value = characterAt(code, position)
        appendLiteral(tokens, value || character)
        position += value.length
        break
      }
      case '_':
      case '*': {
        const value = characterAt(code, position)
        if (value === '') break
        tokens.push({ kind: character === '_' ? TokenKind.Skip : TokenKind.Repeat, value })
        position += value.length
        break
      }
      case blankDigit:
        tokens.push({ kind: TokenKind.Placeholder, value: '?' })
        break
      case '0':
      case '#':
        tokens.push({ kind: TokenKind.Placeholder, value: character })
        break
      case '%':
        tokens.push({ kind: TokenKind.Percent })
        break
      case '@':
        tokens.push({ kind: TokenKind.CellText })
        break
      case '/':
        tokens.push({ kind: TokenKind.DateSeparator })
        break
      default: {
        const kind = letterKinds.get(character.toLowerCase())
        if (kind === undefined) appendLiteral(tokens, character)
        else appendLetter(tokens, kind)
      }
    }
  }
  return tokens
}

/** Returns the character at a position. Characters outside the first Unicode plane consist of two units. */
function characterAt(code: string, position: number): string {
  const codePoint = code.codePointAt(position)
  return codePoint === undefined ? '' : String.fromCodePoint(codePoint)
}

/** Whether the tokens end with digits. Only there "E+" is an exponent. */
function isBehindDigits(tokens: readonly FormatToken[]): boolean {
  const last = tokens.findLast(({ kind }) => kind !== TokenKind.DecimalPoint && kind !== TokenKind.Comma)
  return last?.kind === TokenKind.Placeholder
}

/** Adds a fraction. The placeholders before the slash are its numerator. */
function appendFraction(tokens: FormatToken[], slashAndDenominator: string): void {
  const [slash = ''] = / *\/ */.exec(slashAndDenominator) ?? []
  const denominator = slashAndDenominator.slice(slash.length)
  let numerator = ''
  for (let last = tokens.at(-1); last?.kind === TokenKind.Placeholder; last = tokens.at(-1)) {
    numerator = last.value + numerator
    tokens.pop()
  }
  const fixed = Number(denominator)
  const fixedDenominator = fixed > 0 && { fixedDenominator: fixed }
  tokens.push({ kind: TokenKind.Fraction, numerator, denominator, slash, ...fixedDenominator })
}

const elapsedKinds = new Map<string, DateToken['kind']>([
  ['h', TokenKind.Hour],
  ['m', TokenKind.Minute],
  ['s', TokenKind.Second],
])

function readBracket(content: string): FormatToken {
  if (/^(h+|m+|s+)$/i.test(content)) {
    return { kind: elapsedKinds.get(content[0]!.toLowerCase())!, value: content.length, isElapsed: true }
  }
  const bracket: BracketToken = { kind: TokenKind.Bracket, value: content }
  if (!content.startsWith('$')) return bracket
  const minus = content.indexOf('-')
  const currency = content.slice(1, minus < 0 ? undefined : minus)
  const localeText = minus < 0 ? undefined : readLocaleText(content.slice(minus + 1))
  return { ...bracket, ...(currency !== '' && { currency }), ...(localeText !== undefined && { localeText }) }
}

/** Locale ids for the user's own date and time, by their names in newer files. */
const systemFormats = new Map([
  ['x-sysdate', 'F800'],
  ['x-systime', 'F400'],
])

/**
 * Returns a hexadecimal locale id. Newer files contain a language tag instead, sometimes with a digit set after a
 * comma.
 */
function readLocaleText(text: string): string | undefined {
  if (/^[\da-f]{1,8}$/i.test(text)) return text
  const tag = text.split(',', 1)[0]!
  return systemFormats.get(tag.toLowerCase()) ?? findLocaleByTag(tag)?.lcid.toString(16)
}
