/** Patterns of criteria and lookups: "?" stands for one character, "*" for any number, "~" in front makes it ordinary. */

export const oneCharacter = Symbol('?')
export const anyCharacters = Symbol('*')
export type PatternPart = string | typeof oneCharacter | typeof anyCharacters

export function hasWildcards(pattern: string): boolean {
  return /[*?~]/.test(pattern)
}

/** Letter case does not matter. */
export function wildcardMatch(text: string, pattern: string): boolean {
  return wildcardMatcher(pattern)(text)
}

/** For a pattern that many texts are matched with. */
export function wildcardMatcher(pattern: string): (text: string) => boolean {
  const parts = readPattern(pattern.toLowerCase())
  return text => matches(text.toLowerCase(), parts)
}

/** The pattern's letters stay as they are. */
export function readPattern(pattern: string): readonly PatternPart[] {
  const parts: PatternPart[] = []
  for (let i = 0; i < pattern.length; i++) {
    const character = pattern[i]!
    if (character === '?') parts.push(oneCharacter)
    else if (character === '*') parts.push(anyCharacters)
    else parts.push(character === '~' && i + 1 < pattern.length ? pattern[++i]! : character)
  }
  return parts
}

/** Only the last "*" ever has to take more characters than at first: the time grows with text times pattern at most. */
function matches(text: string, parts: readonly PatternPart[]): boolean {
  let at = 0
  let part = 0
  let star = -1
  let starEnd = 0
  while (at < text.length) {
    if (parts[part] === anyCharacters) {
      star = part++
      starEnd = at
    } else if (parts[part] === oneCharacter || parts[part] === text[at]) {
      part++
      at++
    } else if (star >= 0) {
      part = star + 1
      at = ++starEnd
    } else return false
  }
  while (parts[part] === anyCharacters) part++
  return part === parts.length
}
