import type { RGBA } from '../../../common/drawing/format/rgba'
import { getReviewColour } from '../../text/drawing/text-colors'
import { setBrush, setPen, type TextLines } from '../../text/drawing/text-lines'
import { ReviewType } from '../../text/props/review-info'
import type { MathDrawState } from '../text/math-drawing'
import type { CMathObject } from './math-object'

/**
 * Sets pen and brush to the colour of the symbols that the object draws itself. In a tracked change it is the colour of
 * the author.
 */
export function applyTextColor({ renderer, runs }: MathDrawState, object: CMathObject): void {
  const color = signColor(runs, object)
  setPen(renderer, color)
  setBrush(renderer, color)
}

function signColor(runs: MathDrawState['runs'], { compiledProps, reviewInfo }: CMathObject): Readonly<RGBA> {
  return reviewInfo ? getReviewColour(reviewInfo) : runs.colorsOf(compiledProps).text
}

/** Strikes out an object if its formatting says so, or if it was removed while changes were tracked. */
export function drawStrikeout({ runs, x, y }: MathDrawState, object: CMathObject, lines: TextLines): void {
  const { compiledProps, reviewInfo, glyphFont } = object
  const { Strikeout, DStrikeout } = compiledProps
  const isRemoved = reviewInfo?.Type === ReviewType.Removed
  if (!isRemoved && !Strikeout && !DStrikeout) return
  const base = y + object.y + object.ascent
  const look = {
    props: { Strikeout, DStrikeout: DStrikeout && !isRemoved, FontSize: glyphFont.size },
    colors: { ...runs.colorsOf(compiledProps), text: signColor(runs, object) },
    reviewType: isRemoved ? ReviewType.Removed : ReviewType.Common,
  }
  lines.add(look, undefined, { left: x + object.x, width: object.width, lineBase: base, base })
}
