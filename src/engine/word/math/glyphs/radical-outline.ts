import { polygonGlyph, type CMathOperatorGlyph } from './operator-glyph'

/** Measures of a root sign, in mm. */
interface RadicalSize {
  readonly width: number
  readonly height: number
  /** Width of the part to the left of the bar. */
  readonly left: number
  /** Thickness of the bar and of the thin strokes. */
  readonly thickness: number
  /** Distance between the top of the sign and its bar. */
  readonly margin: number
}

// Proportions of the left part: horizontal positions relative to its width, and the height of the hook relative to the
// sign.
const hookEnd = 0.3
const foot = 0.58
const hookHeight = 0.42

/**
 * Returns a root sign: a short rise, a thick stroke down to the foot, and a thin one up to the bar. In a larger sign,
 * the strokes are longer but not thicker.
 */
export function radicalGlyph({ width, height, left, thickness, margin }: RadicalSize): CMathOperatorGlyph {
  const rise = Math.min(hookHeight * height, 1.1 * left)
  const top = height - rise
  const thick = 1.9 * thickness
  return polygonGlyph([
    { x: 0, y: top + 0.2 * left },
    { x: hookEnd * left, y: top },
    { x: foot * left, y: height - 2.4 * thickness },
    { x: left - 0.6 * thickness, y: margin },
    { x: width, y: margin },
    { x: width, y: margin + thickness },
    { x: left + 0.4 * thickness, y: margin + thickness },
    { x: foot * left + 0.5 * thickness, y: height },
    { x: foot * left - 0.7 * thickness, y: height },
    { x: hookEnd * left - thick / 2, y: top + 1.1 * thickness },
    { x: 0.06 * left, y: top + 0.2 * left + 0.6 * thickness },
  ])
}
