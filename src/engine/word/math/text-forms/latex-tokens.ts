import { signOfToken } from './latex-commands'
import { charactersOf, type CLinearTextPiece, type LinearCharacter } from './linear-text'

/** A character, a command with its backslash, or an object. */
export interface LatexToken extends LinearCharacter {
  /** Index of the other end of a group, a delimiter, an environment or an option. -1 if there is none. */
  partner: number
  /** Index of the bracket that closes this one, or -1 if there is none. */
  closer: number
}

const isLatin = /^[A-Za-z]$/

export function tokenizeLatex(pieces: readonly CLinearTextPiece[]): readonly LatexToken[] {
  const characters = charactersOf(pieces)
  const tokens: LatexToken[] = []
  for (let i = 0; i < characters.length; i++) {
    const character = characters[i]!
    let { text } = character
    if (text === '\\' && i + 1 < characters.length && !characters[i + 1]!.object) {
      text += characters[++i]!.text
      if (isLatin.test(text.slice(1))) while (isLatin.test(characters[i + 1]?.text ?? '')) text += characters[++i]!.text
    }
    tokens.push({ ...character, text, partner: -1, closer: -1 })
  }
  findPartners(tokens)
  findClosers(tokens)
  return tokens
}

const closing: ReadonlyMap<string, string> = new Map([
  ['}', '{'],
  ['\\right', '\\left'],
  ['\\end', '\\begin'],
  [']', '['],
])
const opening: ReadonlySet<string> = new Set(closing.values())

function findPartners(tokens: readonly LatexToken[]): void {
  const open: number[] = []
  const counts = new Map<string, number>()
  const count = (text: string, change: number): void => void counts.set(text, (counts.get(text) ?? 0) + change)
  tokens.forEach(({ text, object }, i) => {
    if (object || isSideOfDelimiter(tokens, i)) return
    if (opening.has(text)) {
      open.push(i)
      count(text, 1)
    }
    const openingBracket = closing.get(text)
    if (!openingBracket || !counts.get(openingBracket)) return
    // Square brackets may be unpaired, so "]" only matches if "[" is the last open bracket.
    if (openingBracket === '[' && tokens[open.at(-1)!]?.text !== '[') return
    for (let start = open.pop(); start !== undefined; start = open.pop()) {
      const opener = tokens[start]!
      count(opener.text, -1)
      if (opener.text !== openingBracket) continue
      opener.partner = i
      tokens[i]!.partner = start
      return
    }
  })
}

/** The opening bracket for each closing one. */
const openerOf: ReadonlyMap<string, string> = new Map([
  [')', '('],
  [']', '['],
  ['}', '{'],
  ['⟩', '⟨'],
  ['⌉', '⌈'],
  ['⌋', '⌊'],
])

const openBrackets = () => new Map(Array.from(openerOf.values(), (sign): [string, number[]] => [sign, []]))

/** Finds the brackets that close others. They have to be in the same group. */
function findClosers(tokens: readonly LatexToken[]): void {
  /** Indexes of the open brackets in each group around a token, by their character. */
  const groups = [openBrackets()]
  tokens.forEach(({ text, object, partner }, i) => {
    if (object || isSideOfDelimiter(tokens, i)) return
    if (partner >= 0 && text !== '[' && text !== ']') {
      if (partner > i) groups.push(openBrackets())
      else groups.pop()
      return
    }
    const sign = signOfToken(text)
    const open = groups.at(-1)
    open?.get(sign)?.push(i)
    const start = open?.get(openerOf.get(sign) ?? '')?.pop()
    if (start !== undefined) tokens[start]!.closer = i
  })
}

/** Whether the token is the bracket after "\left", "\right" or "\middle". */
function isSideOfDelimiter(tokens: readonly LatexToken[], index: number): boolean {
  return ['\\left', '\\right', '\\middle'].includes(tokens[index - 1]?.text ?? '')
}
