import { codePointsOf } from '../../common/base/code-points'
import { GeneralCategory, getGeneralCategory } from '../../common/libfont/unicode/general-category'
import { RunElementKind } from './item-contract'
import { Character } from './run/character-classes'
import type { CRunElement } from './run/run-element'

export interface MatchOptions {
  readonly matchCase?: boolean
  readonly wholeWords?: boolean
}

/**
 * A text to search for. Spaces and no-break spaces match each other, and so do straight and curly quotes, and hyphens
 * and short dashes. A tab matches tabs, and a line feed matches line, page and column breaks.
 */
export class TextMatcher {
  readonly wholeWords: boolean
  private readonly pattern: readonly number[]
  private readonly matchCase: boolean
  /**
   * For each matched length, the length of the longest shorter beginning of the pattern that also ends there. This
   * makes the search linear.
   */
  private readonly fallbacks: readonly number[]

  constructor(text: string, { matchCase = false, wholeWords = false }: MatchOptions = {}) {
    this.matchCase = matchCase
    this.wholeWords = wholeWords
    this.pattern = codePointsOf(text).map(codePoint => this.normalise(codePoint))
    this.fallbacks = prefixFunction(this.pattern)
  }

  get length(): number {
    return this.pattern.length
  }

  /** Returns how many characters of the pattern still match if the one after `matched` characters doesn't. */
  fallback(matched: number): number {
    return this.fallbacks[matched - 1] ?? 0
  }

  matches(element: CRunElement, index: number): boolean {
    return this.matchesCode(characterOf(element), index)
  }

  /** Whether a character that is in no run matches the pattern at `index`. */
  matchesCode(codePoint: number, index: number): boolean {
    return this.pattern[index] === this.normalise(codePoint)
  }

  private normalise(codePoint: number): number {
    const plain = plainSigns.get(codePoint)
    if (plain !== undefined) return plain
    if (this.matchCase || codePoint < 0x41) return codePoint
    return lowerCaseOf(codePoint)
  }
}

/** Signs that match each other. Keyboards have the first one of each group, and others replace it while somebody types. */
export const alikeSigns = [' \u00a0\u202f', "'‘’‚‛", '"“”„‟', '-\u2010\u2011–'] as const

const plainSigns: ReadonlyMap<number, number> = new Map(
  alikeSigns.flatMap(signs => Array.from(signs, sign => [sign.charCodeAt(0), signs.charCodeAt(0)] as const)),
)

function characterOf({ kind, codePoint }: CRunElement): number {
  if (kind === RunElementKind.Tab) return Character.Tab
  if (kind === RunElementKind.Break) return Character.LineFeed
  return codePoint ?? -1
}

function lowerCaseOf(codePoint: number): number {
  if (codePoint < 0x80) return codePoint <= 0x5a ? codePoint + 0x20 : codePoint
  return String.fromCodePoint(codePoint).toLowerCase().codePointAt(0) ?? codePoint
}

function prefixFunction(pattern: readonly number[]): number[] {
  const lengths = [0]
  for (let i = 1, length = 0; i < pattern.length; i++) {
    while (length > 0 && pattern[i] !== pattern[length]) length = lengths[length - 1]!
    if (pattern[i] === pattern[length]) length++
    lengths.push(length)
  }
  return lengths
}

/** Whether the character is a hyphen or a short dash. */
export const isHyphen = (codePoint: number): boolean => plainSigns.get(codePoint) === 0x2d

/** Whether the character is a letter or digit. Words consist of these characters. */
export function isWordCharacter(codePoint: number | undefined): boolean {
  if (codePoint === undefined) return false
  const category = getGeneralCategory(codePoint)
  return (category >= GeneralCategory.Ll && category <= GeneralCategory.Lu) || category === GeneralCategory.Nd
}
