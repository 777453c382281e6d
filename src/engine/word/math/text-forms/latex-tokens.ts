import { charactersOf, type CLinearTextPiece, type LinearCharacter } from './linear-text'

/** A character, a command with its backslash, or an object. */
export interface LatexToken extends LinearCharacter {
  /** Index of the matching bracket, or -1 if there is none. */
  partner: number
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
    tokens.push({ ...character, text, partner: -1 })
  }
  findPartners(tokens)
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
    const isSideOfDelimiter = ['\\left', '\\right', '\\middle'].includes(tokens[i - 1]?.text ?? '')
    if (object || isSideOfDelimiter) return
    if (opening.has(text)) {
      open.push(i)
      count(text, 1)
    }
    const wanted = closing.get(text)
    if (!wanted || !counts.get(wanted)) return
    // Square brackets may be unpaired, so "]" only matches if "[" is the last open bracket.
    if (wanted === '[' && tokens[open.at(-1)!]?.text !== '[') return
    for (let start = open.pop(); start !== undefined; start = open.pop()) {
      const opener = tokens[start]!
      count(opener.text, -1)
      if (opener.text !== wanted) continue
      opener.partner = i
      tokens[i]!.partner = start
      return
    }
  })
}
