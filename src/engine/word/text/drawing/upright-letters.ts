import { millimetresPerPoint } from '../../../common/base/constants/units'
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { isEastAsianCodePoint } from '../../../common/libfont/fallback-runs'

/** Matches signs that lie on their side in vertical text, such as parentheses, and letters of half the usual width. */
const lyingSign = /[\p{Ps}\p{Pe}\p{Pd}\p{Pc}ー：；＝｜～\uff61-\uffdc]/u
/** Matches numbers in circles, geometric shapes, emojis and similar symbols. */
const uprightSymbol = /[℃\u2460-\u24ff\u25a0-\u2793\u2b1b-\u2b59\u{1f000}-\u{1faff}]/u
/** Signs that are at the lower left of their square, and at its upper right in vertical text. */
const cornerSigns = '、。，．'

// Fractions of the font size
const middleHeight = 0.38
const cornerDistance = 0.6

/** Whether a letter is upright in vertical text of East Asia, in which other letters lie on their side. */
export function isUprightLetter(codePoint: number): boolean {
  const letter = String.fromCodePoint(codePoint)
  return (isEastAsianCodePoint(codePoint) || uprightSymbol.test(letter)) && !lyingSign.test(letter)
}

interface UprightLetter {
  readonly codePoint: number
  /** Start of the letter along the line, in mm. */
  readonly x: number
  /** Position of the baseline, in mm. */
  readonly base: number
  /** Width along the line, in mm. */
  readonly width: number
  /** Font size in points. */
  readonly fontSize: number
}

/** Rotates what `draw` draws against the direction of vertical text. `toPage` is the renderer's current transform. */
export function drawUpright(
  renderer: RendererBase,
  toPage: Readonly<Matrix2D>,
  { codePoint, x, base, width, fontSize }: UprightLetter,
  draw: () => void,
): void {
  const size = fontSize * millimetresPerPoint
  const [middleX, middleY] = [x + width / 2, base - middleHeight * size]
  const shift = cornerSigns.includes(String.fromCodePoint(codePoint)) ? cornerDistance * size : 0
  const upright = new Matrix2D().translate(shift - middleX, -shift - middleY).rotate(-Math.PI / 2)
  renderer.setTransformMatrix(upright.translate(middleX, middleY).multiply(toPage))
  draw()
  renderer.setTransformMatrix(toPage)
}
