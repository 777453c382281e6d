/** What a place of a mask takes; any other character of it stands for itself. */
const places: ReadonlyMap<string, RegExp> = new Map([
  ['A', /^\p{L}$/u],
  ['9', /^\p{Nd}$/u],
  ['O', /^[\p{L}\p{Nd}]$/u],
  ['X', /^[^]$/u],
])

/** How a text has to be written that is typed into a form, such as "99/99/9999": A letter, 9 digit, O both, X anything. */
export class TextFormMask {
  /** The mask that a format stands for. Formats also have other forms, with words in them, which nobody checks here. */
  static ofFormat(format = ''): TextFormMask | undefined {
    const isMask = /[AOX9]/.test(format) && !/[^AOX\P{L}]/u.test(format)
    return isMask ? new TextFormMask(format) : undefined
  }

  private readonly signs: readonly string[]

  constructor(mask: string) {
    this.signs = Array.from(mask)
  }

  /** What has been typed so far can become such a text. */
  accepts(text: string): boolean {
    const typed = Array.from(text)
    return typed.length <= this.signs.length && typed.every((character, i) => this.isAt(i, character))
  }

  isComplete(text: string): boolean {
    return Array.from(text).length === this.signs.length && this.accepts(text)
  }

  /**
   * Fills in the signs that stand for themselves, so that nobody has to type them. Undefined when the text can't be brought into
   * the form.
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
      } else if (places.has(sign)) return undefined
      else corrected += sign
    }
    return next === typed.length ? corrected : undefined
  }

  /**
   * What of a typed text can stand between two others, with the signs before its characters that stand for themselves. Characters that
   * don't fit are left out.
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
    return places.get(sign)?.test(character) ?? sign === character
  }
}
