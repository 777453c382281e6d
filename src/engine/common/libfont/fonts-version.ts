let version = 0

/**
 * A number that rises whenever another family could serve a name or a character, or lines could be of another height: a
 * file arrived or was given up, or families were registered. Whoever keeps such an answer keeps this number with it, or
 * uses `keepUntilFontsChange`.
 */
export function fontsVersion(): number {
  return version
}

/** Gives the answers of `find`, which is asked once for each key, and anew when the fonts have changed. */
export function keepUntilFontsChange<Key, Answer>(find: (key: Key) => Answer): (key: Key) => Answer {
  let answers = new Map<Key, Answer>()
  let answersVersion = version
  return key => {
    if (answersVersion !== version) {
      answers = new Map()
      answersVersion = version
    }
    // The search itself can change the fonts, where a host reads files at once: then nobody gets this answer again.
    const current = answers
    if (current.has(key)) return current.get(key)!
    const answer = find(key)
    current.set(key, answer)
    return answer
  }
}

export function raiseFontsVersion(): void {
  version++
}
