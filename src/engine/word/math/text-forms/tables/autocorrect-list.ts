import { latexSymbolTable, sampleFormulas } from './latex-symbols'

/** Characters that replace a sequence of several typed ones. */
const typedSigns: ReadonlyMap<string, string> = new Map([
  ['!!', '‼'],
  ['...', '…'],
  ['::', '∷'],
  [':=', '≔'],
  ['~=', '≅'],
  ['-+', '∓'],
  ['+-', '±'],
  ['<<', '≪'],
  ['<=', '≤'],
  ['->', '→'],
  ['>=', '≥'],
  ['>>', '≫'],
  ['/<', '≮'],
  ['/=', '≠'],
  ['/>', '≯'],
])

/** Length of the longest sequence in the list. */
export const longestTypedSign = 3

/** Returns the character for a typed sequence, or undefined if there is none. */
export function findTypedSign(typed: string): string | undefined {
  return typedSigns.get(typed)
}

/**
 * Returns the character or the formula for a name with its backslash. A "/" before the backslash strikes the character
 * out.
 */
export function findControlWord(word: string): string | undefined {
  return sampleFormulas.get(word) ?? latexSymbolTable().get(word)
}
