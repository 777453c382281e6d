import { millimetresPerPoint } from '../../../common/base/constants/units'
import { lineGlyph, type CMathOperatorGlyph } from '../glyphs/operator-glyph'
import type { MathSize } from '../math-layout'

/** Slope of high bars, as height divided by width. */
const highSlope = 3.7
/** Slope of low bars, as height divided by width. */
const lowSlope = 2.22
/** Thickness of the bar at a font size of one point, in mm. */
const thicknessPerPoint = 0.0211
/** How far the bar is to the left of the middle of the gap at a font size of one point, in mm. */
const shiftPerPoint = 0.0028

/**
 * Returns the slanted bar of a fraction whose denominator is to the lower right of the numerator. The bar is positioned
 * from the top left corner of the fraction. `fontSize` is in points. `height` (of the fraction) and `gap` (between
 * numerator and denominator) are in mm.
 */
export function skewedFractionBar(
  fontSize: number,
  height: number,
  numerator: MathSize,
  gap: number,
): CMathOperatorGlyph {
  // Seven ninths of the font size.
  const unit = (7 / 9) * fontSize * millimetresPerPoint
  const leastHeight = 2 * gap
  const greatestHeight = 2 * gap + (10 / 3) * unit
  /** Height at which a bar has `lowSlope`. From there to the greatest height, the slope grows evenly. */
  const lowHeight = (4 / 3) * unit
  const wantedHeight = (2 / 3) * height
  let barHeight = greatestHeight
  let slope = highSlope
  let top = numerator.height / 3
  if (wantedHeight < leastHeight) {
    barHeight = leastHeight
    slope = lowSlope
  } else if (wantedHeight < greatestHeight) {
    barHeight = wantedHeight
    slope = lowSlope + ((highSlope - lowSlope) * (wantedHeight - lowHeight)) / (greatestHeight - lowHeight)
  } else {
    const above = (numerator.height / height) * barHeight
    top = numerator.height - Math.min(Math.max(above, unit / 2), barHeight - unit / 2)
  }
  // The line passes through the point between the two parts.
  const corner = numerator.width + gap / 2 - shiftPerPoint * fontSize
  const at = (y: number) => ({ x: corner - (y - numerator.height) / slope, y })
  return lineGlyph(at(top), at(top + barHeight), thicknessPerPoint * fontSize)
}
