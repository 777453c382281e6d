import { latexSymbolTable, sampleFormulas } from './latex-symbols'

/** Signs that are typed as several characters. */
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

/** The longest of them. */
export const longestTypedSign = 3

/** The sign that the characters stand for as soon as they are typed. */
export function findTypedSign(typed: string): string | undefined {
  return typedSigns.get(typed)
}

/** What a name means that stands behind a backslash: a sign, or a whole formula. A "/" before it strikes the sign out. */
export function findControlWord(word: string): string | undefined {
  return sampleFormulas.get(word) ?? latexSymbolTable().get(word)
}
