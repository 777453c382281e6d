import { joinsCharacterBefore } from '../run/character-classes'

/**
 * Returns the indexes at which characters begin. A letter counts as one character with its accents, as it does for the
 * cursor.
 */
function startsOf(codes: readonly number[]): readonly number[] {
  return codes.flatMap((code, i) => (i > 0 && joinsCharacterBefore(code, distance => codes[i - distance]) ? [] : [i]))
}

/** Counts and cuts the text of forms with a limited number of characters. */
export const TextFormCharCounter = {
  count(codes: readonly number[]): number {
    return startsOf(codes).length
  },

  /** Returns the first characters, at most `most`. */
  cut(codes: readonly number[], most: number): readonly number[] {
    return codes.slice(0, startsOf(codes)[most])
  },
} as const

/** Returns the length of a text as forms count it: a letter with its accents is one character. */
export function countLimitedChars(codes: readonly number[]): number {
  return TextFormCharCounter.count(codes)
}
