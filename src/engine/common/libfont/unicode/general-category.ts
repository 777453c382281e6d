import { generalCategories } from './tables'

/** Unicode General Categories by their two-letter names, numbered in alphabetical order. */
export const GeneralCategory = {
  Cc: 0,
  Cf: 1,
  Cn: 2,
  Co: 3,
  Cs: 4,
  Ll: 5,
  Lm: 6,
  Lo: 7,
  Lt: 8,
  Lu: 9,
  Mc: 10,
  Me: 11,
  Mn: 12,
  Nd: 13,
  Nl: 14,
  No: 15,
  Pc: 16,
  Pd: 17,
  Pe: 18,
  Pf: 19,
  Pi: 20,
  Po: 21,
  Ps: 22,
  Sc: 23,
  Sk: 24,
  Sm: 25,
  So: 26,
  Zl: 27,
  Zp: 28,
  Zs: 29,
} as const
export type GeneralCategory = (typeof GeneralCategory)[keyof typeof GeneralCategory]

/** Returns the category of a code point, or `Cn` if it is unassigned. */
export function getGeneralCategory(codePoint: number): GeneralCategory {
  return generalCategories.get(codePoint) as GeneralCategory
}

/** Whether a character is combined with the one before it, such as an accent or a vowel sign. */
export function isCombiningMark(codePoint: number): boolean {
  const category = getGeneralCategory(codePoint)
  return category >= GeneralCategory.Mc && category <= GeneralCategory.Mn
}
