import { lineGlyph, type CMathOperatorGlyph } from '../glyphs/operator-glyph'
import type { MathSize } from '../math-layout'

const steepest = 3.7

/**
 * The slanted bar between a numerator and the denominator to its lower right, from the top left corner of the fraction. `fontSize`
 * is in points, lengths in mm: the height of the fraction, and the gap between both parts in which the bar stands.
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
  const wanted = (2 * height) / 3
  let length = longest
  let slope = steepest
  let top = numerator.height / 3
  if (wanted < longest) {
    length = Math.max(wanted, shortest)
    slope = wanted < shortest ? 2.22 : steepest - (1.48 * (wanted - longest)) / (low - longest)
  } else {
    const above = (numerator.height / height) * length
    top = numerator.height - Math.min(Math.max(above, unit / 2), length - unit / 2)
  }
  // The line goes through the corner between both parts.
  const corner = numerator.width + gap / 2 - 0.0028 * fontSize
  const at = (y: number) => ({ x: corner - (y - numerator.height) / slope, y })
  return lineGlyph(at(top), at(top + length), 0.0211 * fontSize)
}
