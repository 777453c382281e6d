/** What font sizes are multiplied by: for superscripts and subscripts, small capitals, and both at once. */
export const scriptSizeFactor = 0.65
export const smallCapsSizeFactor = 0.8
export const smallCapsScriptSizeFactor = 0.52

/** Positions and lengths in mm that differ by less are the same. */
export const positionTolerance = 0.001

/** Whether places, or lengths, are the same but for rounding. */
export const isNear = (a: number, b: number): boolean => Math.abs(a - b) < positionTolerance

/** The rules of layout that a document asks for. */
export const CompatibilityMode = {
  /** What a document means that says nothing. */
  Unset: 12,
  /** The last one with the older rules. */
  LastOlder: 14,
  Newest: 15,
} as const

/** Between default tab stops, in mm. */
export const defaultTabInterval = 12.7
