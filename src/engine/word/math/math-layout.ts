import type { CMathSettings } from './math-settings'

/**
 * State that an equation passes to its parts during layout. An object that sets a flag for its parts resets it
 * afterwards.
 */
export interface MathLayout {
  /** Whether the equation is in a line of text, and not on lines of its own. */
  readonly isInline: boolean
  /** Whether everything has to be measured again, because fonts, formatting or settings have changed. */
  readonly measuresAll: boolean
  readonly settings: Readonly<CMathSettings>
  /** Whether the part is in a fraction that isn't written on one line. */
  isInFraction: boolean
  isInAnyFraction: boolean
}

/** A point in an equation, in mm from the left end of a piece and from the baseline downwards. */
export interface MathPoint {
  x: number
  y: number
}

/** The size of a part of an equation, in mm. */
export interface MathSize {
  readonly width: number
  readonly height: number
  /** The part of the height above the baseline. */
  readonly ascent: number
}

/** Returns the combined size step of nested arguments, from -2 for the smallest to 2 for the largest. */
export function combinedArgumentSize(argumentSize: number, outer: number): number {
  return Math.max(smallestArgument, Math.min(argumentSize + outer, largestArgument))
}

export const smallestArgument = -2
export const largestArgument = 2
