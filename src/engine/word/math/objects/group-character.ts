import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { createSign, signOr } from '../glyphs/glyph-lookup'
import { arrangementOf, descentOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathGroupCharProps, MathSide } from './object-props'

const lowerBrace = 0x23df

/** Distance between a symbol and the text that it belongs to, as a part of the font size. */
export const signDistance = 0.05

/** A symbol along a text, above or below it, such as a brace or an arrow. */
export class CMathGroupChar extends CMathObject {
  readonly kind = MathKind.GroupCharacter
  readonly classNumber = MathObjectDFH.GroupCharacter
  props: Readonly<CMathGroupCharProps> = new CMathGroupCharProps().share()

  protected arrange(): Arrangement {
    const [slot] = this.arguments
    if (!slot) return nothingArranged
    const { side = MathSide.Bottom, base = MathSide.Top } = this.props
    const isAbove = side === MathSide.Top
    const glyph = createSign(signOr(this.props.sign, lowerBrace), {
      fontSize: this.glyphFont.size,
      direction: 'lying',
      length: slot.width,
    })
    const distance = signDistance * this.em
    const width = Math.max(slot.width, glyph.width)
    const top = isAbove ? -slot.ascent - distance - glyph.height : descentOf(slot) + distance
    // Distance of the object's baseline below the baseline of the text. It can be at the symbol, or below everything.
    let baseline = 0
    if (isAbove && base === MathSide.Top) baseline = top + glyph.height / 2 + this.axis
    else if (!isAbove && base === MathSide.Bottom) baseline = top + glyph.height
    return arrangementOf(
      width,
      [{ slot, x: (width - slot.width) / 2, y: -baseline }],
      [{ glyph, x: (width - glyph.width) / 2, y: top - baseline }],
    )
  }
}

registerMathObject(MathKind.GroupCharacter, MathObjectDFH.GroupCharacter, {
  create: id => new CMathGroupChar(id),
  countSlots: () => 1,
})
