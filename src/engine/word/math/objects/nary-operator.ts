/*
 * Lays out an operator such as a sum or integral with its lower limit, upper limit and operand,
 * which are slots 0, 1 and 2 in that order. `prepareArguments` first decides the size of the
 * operator and the place of the limits, and `arrange` later reads both decisions from fields.
 * `arrange` chooses a glyph, leaves the limits to `arrangeNaryLimits` and puts the operand after
 * the result.
 */
import type { MathLayout } from '../math-layout'
import { LimitLocation, MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { createLargeOperator, createSign, signOr } from '../glyphs/glyph-lookup'
import type { CMathSlot } from '../slot/math-slot'
import { arrangementOf, descentOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { arrangeNaryLimits } from './nary-limits'
import { CMathNaryProps } from './object-props'

/**
 * The code points from here to `lastIntegral` are the single, double, triple and contour
 * integrals, which have their own document setting for limits.
 */
const integral = 0x222b
const lastIntegral = 0x2230

/** A sum, an integral or a similar operator, with its two limits and its operand. */
export class CMathLargeOperator extends CMathObject {
  readonly kind = MathKind.NaryOperator
  readonly classNumber = MathObjectDFH.NaryOperator
  props: Readonly<CMathNaryProps> = new CMathNaryProps().share()

  override get breakableArgument(): number {
    return 2
  }
  /** Whether operator and limits are small, because they are in a line of text or in a fraction. */
  private isSmall = true
  private limits: LimitLocation = LimitLocation.Beside

  private get sign(): number {
    return signOr(this.props.sign, integral)
  }

  override get mainArgument(): CMathSlot | undefined {
    return this.arguments[2]
  }

  override getGapUnits(): number {
    return 3
  }

  /**
   * An unset property counts as visible. A slot that isn't in this object has index -1 and so is
   * not hidden.
   */
  override isArgumentHidden(slot: CMathSlot): boolean {
    const { hidesLower, hidesUpper } = this.props
    const index = this.content.indexOf(slot)
    return (index === 0 && hidesLower === true) || (index === 1 && hidesUpper === true)
  }

  protected override prepareArguments(argumentSize: number, layout: MathLayout): void {
    const { sign } = this
    const { integralLimits, naryLimits } = layout.settings
    const usual = sign >= integral && sign <= lastIntegral ? integralLimits : naryLimits
    this.isSmall = layout.isInline || layout.isInFraction
    // A small operator ignores both the object's own property and the document. Otherwise the
    // property wins, then the document setting for this sort of sign, then limits above and below.
    this.limits = this.isSmall ? LimitLocation.Beside : (this.props.limits ?? usual ?? LimitLocation.UnderOver)
    super.prepareArguments(argumentSize, layout)
  }

  /**
   * Limits are one step smaller than the surroundings, while the operand keeps their size.
   */
  protected override sizeOfArgument(index: number, outer: number): number {
    return index === 2 ? outer : outer - 1
  }

  protected arrange(): Arrangement {
    const [lower, upper, base] = this.arguments
    if (!lower || !upper || !base) return nothingArranged
    const { axis, glyphFont, isSmall } = this
    const { sign } = this
    // Long enough to cover the whole operand when the operator is centred on the axis.
    const length = this.props.grows ? 2 * Math.max(base.ascent - axis, descentOf(base) + axis) : 0
    const glyph = isSmall
      ? createSign(sign, { fontSize: glyphFont.size, direction: 'upright', length })
      : createLargeOperator(sign, glyphFont.size, length)
    // The middle of the glyph is on the axis. With axis 1, operand ascent 5 and descent 2, the
    // length is 2 × max(4, 3) = 8. A glyph of just that height has its top at -1 - 4 = -5 and its
    // bottom at 3, so it covers the operand.
    const operator = arrangeNaryLimits(glyph, -axis - glyph.height / 2, glyphFont, {
      lower: this.isArgumentHidden(lower) ? undefined : lower,
      upper: this.isArgumentHidden(upper) ? undefined : upper,
      location: this.limits,
      isSmall,
    })
    // The operand follows after a sixth of an em and shares the baseline of the whole object.
    const x = operator.width + this.em / 6
    return arrangementOf(x + base.width, [...operator.slots, { slot: base, x, y: 0 }], operator.signs)
  }
}

registerMathObject(MathKind.NaryOperator, MathObjectDFH.NaryOperator, {
  create: id => new CMathLargeOperator(id),
  // Hidden limits keep their slots, so the index of the operand is the same for every operator.
  countSlots: () => 3,
})
