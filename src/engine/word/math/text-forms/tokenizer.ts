import { isLiteralRun } from '../text/math-run-props'
import { charactersOf, type CLinearTextPiece, type LinearCharacter } from './linear-text'
import { isFunctionName } from './tables/function-names'
import { latexSymbolTable, sampleFormulas } from './tables/latex-symbols'
import { isBracket, limitsBeside, tokenKindOf, type MathTokenKind } from './token-kinds'

/** A character, an object, or the name of a function. */
export interface MathToken extends LinearCharacter {
  readonly kind: MathTokenKind
}

interface ReadTokens {
  readonly tokens: readonly MathToken[]
  /** Number of characters that were read. */
  readonly length: number
}

/**
 * Splits text in the linear format into tokens. A name after a backslash becomes its character. Any other character
 * after a backslash loses its special meaning.
 */
export function tokenizeLinearText(pieces: readonly CLinearTextPiece[]): readonly MathToken[] {
  const characters = charactersOf(pieces)
  const found: MathToken[] = []
  for (let i = 0; i < characters.length;) {
    const { tokens, length } =
      readKept(characters[i]!) ??
      readNamed(characters, i) ??
      readWord(characters, i) ??
      readSide(characters, i) ??
      oneToken(characters[i]!)
    for (const token of tokens) found.push(token)
    i += length
  }
  return found
}

function oneToken(character: LinearCharacter, kind = tokenKindOf(character.text), length = 1): ReadTokens {
  return { tokens: [{ ...character, kind }], length }
}

/** Reads an object, or a character that is not part of a formula. */
function readKept(character: LinearCharacter): ReadTokens | undefined {
  if (character.object) return oneToken(character, 'object')
  return character.style && isLiteralRun(character.style) ? oneToken(character, 'other') : undefined
}

const isLatin = (character: LinearCharacter | undefined): boolean =>
  character !== undefined && /^[A-Za-z]$/.test(character.text)

const longestName = 24

/** Reads a name with a backslash, even if a "/" before it strikes its character out. */
function readNamed(characters: readonly LinearCharacter[], start: number): ReadTokens | undefined {
  const { text: first, style } = characters[start]!
  if (first !== '\\' && first !== '/') return undefined
  const next = characters[start + 1]
  let name = first + (next?.text ?? '')
  if (name === '/\\' || isLatin(next)) {
    for (let i = start + 2; name.length < longestName && isLatin(characters[i]); i++) name += characters[i]!.text
  }
  if (name === limitsBeside) return oneToken({ text: name, style }, 'other', name.length)
  for (const { length } = name; name.length > 1; name = name.slice(0, -1)) {
    const isWhole = name.length === length
    const symbol = latexSymbolTable().get(name)
    // A struck-out name must match as a whole: "/\infty" doesn't contain "/\in".
    if (symbol !== undefined && (isWhole || first === '\\')) {
      const tokens = Array.from(symbol, text => ({ text, style, kind: tokenKindOf(text) }))
      // The blank of "\pi /2" only ends the name.
      const isEnded = characters[start + name.length]?.text === ' '
      return { tokens, length: isEnded ? name.length + 1 : name.length }
    }
    const formula = sampleFormulas.get(name)
    if (formula) return { tokens: tokenizeLinearText([{ text: formula, style }]), length: name.length }
    if (isWhole && first === '\\' && isFunctionName(name.slice(1))) {
      return oneToken({ text: name.slice(1), style }, 'word', length)
    }
  }
  return first === '\\' && next && !next.object && !isLatin(next) ? oneToken(next, 'other', 2) : undefined
}

/** Reads consecutive Latin letters. The name of a function is one token. */
function readWord(characters: readonly LinearCharacter[], start: number): ReadTokens | undefined {
  let end = start
  while (isLatin(characters[end])) end++
  if (end === start) return undefined
  const letters = characters.slice(start, end)
  const word = letters.map(({ text }) => text).join('')
  if (isFunctionName(word)) return oneToken({ text: word, style: letters[0]?.style }, 'word', word.length)
  return { tokens: letters.map(letter => ({ ...letter, kind: 'letter' })), length: letters.length }
}

/**
 * Reads "├" or "┤", which turn the bracket after them into an opening or closing one. Other characters need a backslash
 * to be brackets. Without either, that side has no bracket.
 */
function readSide(characters: readonly LinearCharacter[], start: number): ReadTokens | undefined {
  const mark = characters[start]!
  if (mark.text !== '├' && mark.text !== '┤') return undefined
  const kind = tokenKindOf(mark.text)
  const next = characters[start + 1]
  if (next?.text === ' ') return oneToken(mark, kind, 2)
  const escaped = next?.text === '\\' ? characters[start + 2] : undefined
  if (escaped && !escaped.object && !isLatin(escaped)) return oneToken(escaped, kind, 3)
  return next && isBracket(next.text) ? oneToken(next, kind, 2) : oneToken(mark, kind)
}
