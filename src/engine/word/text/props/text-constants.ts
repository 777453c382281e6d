/** Factor for the font size of superscripts and subscripts. */
export const scriptSizeFactor = 0.65
/** Factor for the font size of small capitals. */
export const smallCapsSizeFactor = 0.8
/** Factor for the font size of small capitals in superscripts and subscripts. */
export const smallCapsScriptSizeFactor = 0.52

/** Difference in mm below which two positions or lengths count as equal. */
export const positionTolerance = 0.001

/** Whether two positions or lengths in mm are equal, apart from rounding errors. */
export const isNear = (a: number, b: number): boolean => Math.abs(a - b) < positionTolerance

/** Returns 0 for a missing or infinite value or NaN, because documents can contain anything. */
export function finite(value: number | undefined): number {
  return value !== undefined && Number.isFinite(value) ? value : 0
}

/** Versions of the layout rules that a document can ask for. */
export const CompatibilityMode = {
  /** Mode of a document that doesn't specify one. */
  Unset: 12,
  /** Last mode with the older layout rules. */
  LastOlder: 14,
  Newest: 15,
} as const

/** Distance between default tab stops, in mm. */
export const defaultTabInterval = 12.7
