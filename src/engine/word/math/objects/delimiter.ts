/*
 * Sets arguments side by side on one baseline, between an opening and a closing sign and with
 * separators in between. The highest ascent and the deepest descent of the arguments first give
 * one length for all signs. Then a position moves from left to right, and each sign or slot that
 * is placed advances it by its width. The final position is the width of the object.
 */
import { createSign, signOr } from '../glyphs/glyph-lookup'
import { emptyGlyph, type CMathOperatorGlyph } from '../glyphs/operator-glyph'
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { mathPlaceholderHeight } from '../text/math-metrics'
import {
  arrangementOf,
  descentOf,
  nothingArranged,
  type Arrangement,
  type PlacedSign,
  type PlacedSlot,
} from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathFenceProps, DelimiterShape, noSign } from './object-props'

const defaults = { begin: 0x28, end: 0x29, separator: 0x7c } as const

/** Brackets around one or more arguments, with a separator between every two of them. */
export class CMathFence extends CMathObject {
  readonly kind = MathKind.Delimiter
  readonly classNumber = MathObjectDFH.Delimiter
  props: Readonly<CMathFenceProps> = new CMathFenceProps().share()

  override get breakableArgument(): number | undefined {
    // Lines can break inside the brackets only if there is one argument; with separators, the
    // object stays whole.
    return this.content.length === 1 ? 0 : undefined
  }

  protected arrange(): Arrangement {
    const slots = this.arguments
    if (slots.length === 0) return nothingArranged
    const content = {
      ascent: Math.max(...slots.map(({ ascent }) => ascent)),
      descent: Math.max(...slots.map(descentOf)),
    }
    const length = this.lengthOfSigns(content)
    const signOf = (side: keyof typeof defaults): CMathOperatorGlyph => {
      const { [side]: sign } = this.props
      // `noSign` means that this side is deliberately empty, so it has to be handled before the
      // default sign comes into play.
      if (sign === noSign) return emptyGlyph
      return createSign(signOr(sign, defaults[side]), { fontSize: this.glyphFont.size, direction: 'upright', length })
    }
    const signs: PlacedSign[] = []
    const placed: PlacedSlot[] = []
    let x = 0
    const addSign = (glyph: CMathOperatorGlyph): void => {
      // Stretched signs are centred on the content if they match it, else on the axis. For an
      // ascent of 6 and a descent of 2, the middle of the content is at -2, and a matching sign 8
      // mm high reaches from -6 to 2. Signs that aren't stretched stand on the baseline like text.
      const middle = this.isMatched ? (content.descent - content.ascent) / 2 : -this.axis
      signs.push({ glyph, x, y: glyph.isStretched ? middle - glyph.height / 2 : -glyph.ascent })
      x += glyph.width
    }
    addSign(signOf('begin'))
    // One glyph serves for all separators, as they have the same sign and length.
    const between = slots.length > 1 ? signOf('separator') : emptyGlyph
    slots.forEach((slot, i) => {
      if (i > 0) addSign(between)
      placed.push({ slot, x, y: 0 })
      x += slot.width
    })
    addSign(signOf('end'))
    return arrangementOf(x, placed, signs)
  }

  private get isMatched(): boolean {
    return this.props.shape === DelimiterShape.Match
  }

  /** Returns the length of the symbols in mm, or 0 if they keep their size from the font. */
  private lengthOfSigns({ ascent, descent }: { readonly ascent: number; readonly descent: number }): number {
    if (this.props.grows === false) return 0
    const placeholder = mathPlaceholderHeight(this.glyphFont)
    // Content about as high as a placeholder counts as small, and needs no symmetry around the
    // axis.
    const isSmall = ascent < 1.01 * placeholder && descent < 0.4 * placeholder
    const { axis } = this
    const height = ascent + descent
    // A sign centred on the axis must reach the farther end of the content, so its length is twice
    // that distance. With an ascent of 6, a descent of 2 and an axis at 1.5, the distances are 4.5
    // and 3.5, which gives 9 instead of 8.
    return isSmall || this.isMatched ? height : Math.max(2 * Math.max(ascent - axis, descent + axis), height)
  }
}

registerMathObject(MathKind.Delimiter, MathObjectDFH.Delimiter, {
  create: id => new CMathFence(id),
  // At least one slot, also if the count is 0 or not set.
  countSlots: ({ props }) => Math.max((props instanceof CMathFenceProps ? props.slotCount : undefined) ?? 1, 1),
})
