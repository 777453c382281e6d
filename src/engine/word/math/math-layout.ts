import type { CMathSettings } from './math-settings'

/**
 * What an equation hands down while it is laid out. An object that sets a flag for its parts puts it back behind them.
 */
export interface MathLayout {
  /** The equation stands in a line of text; otherwise it has lines for itself. */
  readonly isInline: boolean
  /** Fonts, formatting or settings have changed: what was measured holds no more. */
  readonly measuresAll: boolean
  readonly settings: Readonly<CMathSettings>
  /** In a fraction that is not written in one line. */
  isInFraction: boolean
  isInAnyFraction: boolean
}

/** A point in an equation, in mm: to the right of the left end of a piece, and below the baseline. */
export interface MathPoint {
  x: number
  y: number
}

/** In mm. */
export interface MathSize {
  readonly width: number
  readonly height: number
  /** The part of the height above the baseline. */
  readonly ascent: number
}

/** The steps by which arguments are smaller or larger, from -2 to 2. */
export function combinedArgumentSize(own: number, outer: number): number {
  return Math.max(smallestArgument, Math.min(own + outer, largestArgument))
}

export const smallestArgument = -2
export const largestArgument = 2
