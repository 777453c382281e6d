import type { Point } from '../../common/graphics/matrix-2d'
import { isBlankCode } from './character-kinds'
import type { LetterShape } from './letter-shape'
import type { PointRect } from './rendering-module'

/**
 * The characters of a page, in the order of the WebAssembly module. Coordinates are in points of the unrotated page,
 * with y downwards.
 */
export interface PageCharacters {
  readonly count: number
  codeAt(index: number): number
  /** Whether a character is the hyphen of a word that continues on the next line. */
  isHyphenAt(index: number): boolean
  /** Returns the box of a character. The returned object is only valid until the next call. */
  boxAt(index: number): PointRect
  /** Returns the origin of a character, which is on the baseline. */
  originAt(index: number): Point
  shapeAt(index: number): LetterShape
}

/**
 * Whether a character has no size, like the blanks that the WebAssembly module adds, and soft hyphens where a word isn't
 * broken. The position and direction of added blanks are unreliable.
 */
export function hasNoSize(characters: PageCharacters, index: number): boolean {
  const { left, top, right, bottom } = characters.boxAt(index)
  return left === right && top === bottom
}

/** Largest distance between a letter and its repetition, as a share of the letter's larger side. */
const nearestLetter = 0.1
/** Largest distance between a letter and its repetition, as a share of the letter's smaller side. */
const nearestNarrowLetter = 0.5

/** Whether two equal characters are one letter that is drawn twice, to look bold. */
export function isRepeated(characters: PageCharacters, first: number, second: number): boolean {
  if (isBlankCode(characters.codeAt(first))) return false
  const { left, top, right, bottom } = characters.boxAt(first)
  const sides = [right - left, bottom - top] as const
  const reach = Math.min(Math.max(...sides) * nearestLetter, Math.min(...sides) * nearestNarrowLetter)
  // The letters of a ligature can have the same origin, but then their boxes are side by side, or they have the same box
  // and belong to the same text object.
  const other = characters.boxAt(second)
  const distance = Math.hypot(other.left - left, other.top - top)
  if (distance === 0 && characters.shapeAt(first).object === characters.shapeAt(second).object) return false
  return distance <= reach
}
