import { lineGlyph, type CMathOperatorGlyph } from '../glyphs/operator-glyph'
import type { MathSize } from '../math-layout'

const steepest = 3.7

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
  const unit = (fontSize * 889) / 3240
  const shortest = 2 * gap
  const low = (4 * unit) / 3
  const longest = (2 * (3 * gap + 5 * unit)) / 3
  const wantedLength = (2 * height) / 3
  let length = longest
  let slope = steepest
  let top = numerator.height / 3
  if (wantedLength < longest) {
    length = Math.max(wantedLength, shortest)
    slope = wantedLength < shortest ? 2.22 : steepest - (1.48 * (wantedLength - longest)) / (low - longest)
  } else {
    const above = (numerator.height / height) * length
    top = numerator.height - Math.min(Math.max(above, unit / 2), length - unit / 2)
  }
  // The line passes through the point between the two parts.
  const corner = numerator.width + gap / 2 - 0.0028 * fontSize
  const at = (y: number) => ({ x: corner - (y - numerator.height) / slope, y })
  return lineGlyph(at(top), at(top + length), 0.0211 * fontSize)
}
