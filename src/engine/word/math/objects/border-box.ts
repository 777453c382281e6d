/*
 * Draws a frame around a slot, and optionally lines through it. Every line is described in
 * coordinates that start at the top left corner of the box, and is then moved as a whole to
 * coordinates that start at the baseline. The size depends on the slot and the line thickness
 * only, not on which lines are shown.
 */
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { lineGlyph } from '../glyphs/operator-glyph'
import type { MathPoint } from '../math-layout'
import { mathLength } from '../text/math-font'
import { arrangementOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathBorderBoxProps } from './object-props'

/** A box around a text, which can also have lines across it. */
export class CMathBorderBoxObj extends CMathObject {
  readonly kind = MathKind.BorderBox
  readonly classNumber = MathObjectDFH.BorderBox
  props: Readonly<CMathBorderBoxProps> = new CMathBorderBoxProps().share()

  protected arrange(): Arrangement {
    const [slot] = this.arguments
    if (!slot) return nothingArranged
    const { size } = this.glyphFont
    const thickness = mathLength('OverbarRuleThickness', size)
    // From the outer edge of the box to the content, so it includes the border. With a gap of 1
    // and a thickness of 0.5, a slot of 10 by 6 gives a box of 13 by 9.
    const distance = mathLength('OverbarVerticalGap', size) + thickness
    const [width, height] = [slot.width + 2 * distance, slot.height + 2 * distance]
    // Centre lines of the four borders.
    const [left, top, right, bottom] = [thickness / 2, thickness / 2, width - thickness / 2, height - thickness / 2]
    const corner = (x: number, y: number): MathPoint => ({ x, y })
    const { props } = this
    // Borders are shown unless they are hidden, and strikes only if they are set. The borders run
    // the full width or height, so they meet at the corners, while the diagonals join the centre
    // lines.
    const lines: readonly (readonly [isShown: boolean, from: MathPoint, to: MathPoint])[] = [
      [!props.hidesTop, corner(0, top), corner(width, top)],
      [!props.hidesBottom, corner(0, bottom), corner(width, bottom)],
      [!props.hidesLeft, corner(left, 0), corner(left, height)],
      [!props.hidesRight, corner(right, 0), corner(right, height)],
      [props.strikesAcross === true, corner(0, height / 2), corner(width, height / 2)],
      [props.strikesDown === true, corner(width / 2, 0), corner(width / 2, height)],
      [props.strikesRising === true, corner(left, bottom), corner(right, top)],
      [props.strikesFalling === true, corner(left, top), corner(right, bottom)],
    ]
    // The top of the box is this far above the baseline, so `-ascent` below moves all lines from
    // box to baseline coordinates.
    const ascent = slot.ascent + distance
    // `ascent` and `height` come after the spread to replace the measured values. Otherwise a box
    // with hidden borders would shrink towards its slot.
    return {
      ...arrangementOf(
        width,
        [{ slot, x: distance, y: 0 }],
        lines
          .filter(([isShown]) => isShown)
          .map(([, from, to]) => ({ glyph: lineGlyph(from, to, thickness), x: 0, y: -ascent })),
      ),
      ascent,
      height,
    }
  }
}

registerMathObject(MathKind.BorderBox, MathObjectDFH.BorderBox, {
  create: id => new CMathBorderBoxObj(id),
  countSlots: () => 1,
})
