let version = 0

/**
 * Returns a number that increases whenever a different family could be used for a name or a character, or line heights
 * could change: a file was loaded or given up, or families were registered. Code that caches such a result must store
 * this number with it, or use `keepUntilFontsChange`.
 */
export function fontsVersion(): number {
  return version
}

/** Returns a function that caches the results of `find` for each key until the fonts change. */
export function keepUntilFontsChange<Key, Answer>(find: (key: Key) => Answer): (key: Key) => Answer {
  let answers = new Map<Key, Answer>()
  let answersVersion = version
  return key => {
    if (answersVersion !== version) {
      answers = new Map()
      answersVersion = version
    }
    // The search can itself change the fonts if a host reads files synchronously. Its result is then stored in the old
    // map, which is never used again.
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
