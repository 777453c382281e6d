/**
 * Patterns in criteria and lookups. "?" matches one character and "*" any number of them. "~" before a character
 * removes its special meaning.
 */

export const oneCharacter = Symbol('?')
export const anyCharacters = Symbol('*')
export type PatternPart = string | typeof oneCharacter | typeof anyCharacters

export function hasWildcards(pattern: string): boolean {
  return /[*?~]/.test(pattern)
}

/** Whether the whole text matches the pattern, regardless of case. */
export function wildcardMatch(text: string, pattern: string): boolean {
  return wildcardMatcher(pattern)(text)
}

/** Returns a function that tests texts against the pattern. It is faster for many texts. */
export function wildcardMatcher(pattern: string): (text: string) => boolean {
  const parts = readPattern(pattern.toLowerCase())
  return text => matches(text.toLowerCase(), parts)
}

/** Splits a pattern into ordinary characters and wildcards. The case of letters is kept. */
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

/**
 * Matches a text without recursion. Only the last "*" ever has to match more characters than at first, so the time is
 * at most proportional to text length times pattern length.
 */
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
