const blanks: ReadonlySet<number> = new Set([9, 32, 160])

export const isBlankCode = (code: number): boolean => blanks.has(code)

/** First and last codes of punctuation, bullets, arrows, mathematical signs and characters of symbol fonts. */
const symbols = [
  [0x00, 0x2f],
  [0x3a, 0x40],
  [0x2000, 0x2bff],
  [0xe000, 0xf8ff],
] as const

/**
 * Whether a character is no part of a word. Its font can be a symbol font, whose height differs from that of the text.
 */
export const isSymbolCode = (code: number): boolean => symbols.some(([first, last]) => code >= first && code <= last)
