import { joinsCharacterBefore } from '../run/character-classes'

/** Where each character begins as the cursor steps over them: a letter with its accents is one. */
function startsOf(codes: readonly number[]): readonly number[] {
  return codes.flatMap((code, i) => (i > 0 && joinsCharacterBefore(code, distance => codes[i - distance]) ? [] : [i]))
}

/** Counts what is typed into a form that takes so many characters. */
export const TextFormCharCounter = {
  count(codes: readonly number[]): number {
    return startsOf(codes).length
  },

  /** The first characters, so many at most. */
  cut(codes: readonly number[], most: number): readonly number[] {
    return codes.slice(0, startsOf(codes)[most])
  },
} as const

/** The length of a text as forms count it. */
export function countLimitedChars(codes: readonly number[]): number {
  return TextFormCharCounter.count(codes)
}
