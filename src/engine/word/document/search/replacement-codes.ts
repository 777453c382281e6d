const signs = [
  ['^t', '\t'],
  ['^l', '\v'],
  ['^m', '\f'],
  ['^n', '\u000E'],
  ['^~', '\u2011'],
  // Scripts can also write the no-break hyphen as this control character.
  ['\u001E', '\u2011'],
] as const

/**
 * Replaces the codes in a replacement text by the characters for which they stand: `^t` is a tab, `^l` a line break,
 * `^m` a page break, `^n` a column break, and `^~` a no-break hyphen.
 */
export function readReplacementCodes(text: string): string {
  return signs.reduce((result, [code, sign]) => result.replaceAll(code, sign), text)
}
