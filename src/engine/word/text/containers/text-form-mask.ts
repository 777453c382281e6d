/** Placeholders in a mask, with the characters that they accept. All other characters of a mask are fixed. */
const placeholders: ReadonlyMap<string, RegExp> = new Map([
  ['A', /^\p{L}$/u],
  ['9', /^\p{Nd}$/u],
  ['O', /^[\p{L}\p{Nd}]$/u],
  ['X', /^[^]$/u],
])

/**
 * A pattern for text that is typed into a form, such as "99/99/9999". "A" accepts a letter, "9" a digit, "O" either of
 * them, and "X" any character.
 */
export class TextFormMask {
  /**
   * Returns the mask for a format. Undefined if the format has no placeholders or contains other letters. Typing isn't
   * restricted then.
   */
  static ofFormat(format = ''): TextFormMask | undefined {
    const isMask = /[AOX9]/.test(format) && !/[^AOX\P{L}]/u.test(format)
    return isMask ? new TextFormMask(format) : undefined
  }

  private readonly signs: readonly string[]

  constructor(mask: string) {
    this.signs = Array.from(mask)
  }

  /** Whether the text typed so far fits the mask. */
  accepts(text: string): boolean {
    const typed = Array.from(text)
    return typed.length <= this.signs.length && typed.every((character, i) => this.isAt(i, character))
  }

  isComplete(text: string): boolean {
    return Array.from(text).length === this.signs.length && this.accepts(text)
  }

  /**
   * Returns the text with the fixed characters that were left out before or between the typed ones, so that nobody has
   * to type them. Undefined if the text can't be made to fit the mask.
   */
  correct(text: string): string | undefined {
    const typed = Array.from(text)
    let corrected = ''
    let next = 0
    for (const [index, sign] of this.signs.entries()) {
      if (next === typed.length) break
      const character = typed[next]!
      if (this.isAt(index, character)) {
        corrected += character
        next++
      } else if (placeholders.has(sign)) return undefined
      else corrected += sign
    }
    return next === typed.length ? corrected : undefined
  }

  /**
   * Returns the part of a typed text that can be inserted between `before` and `after`, with the necessary fixed
   * characters. Characters that don't fit are left out.
   */
  fit(typed: string, before = '', after = ''): string {
    let text = before
    for (const character of typed) {
      const next = this.correct(text + character)
      if (next?.startsWith(text) && this.accepts(next + after)) text = next
    }
    return text.slice(before.length)
  }

  private isAt(index: number, character: string): boolean {
    const sign = this.signs[index]
    if (sign === undefined) return false
    return placeholders.get(sign)?.test(character) ?? sign === character
  }
}
