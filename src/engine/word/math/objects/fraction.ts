/*
 * Lays out a numerator and a denominator in one of three ways: stacked with or without a bar, side
 * by side with a slash, or diagonally around a skewed bar. `prepareArguments` runs first and
 * settles the size steps, which the fonts and thus all later lengths depend on. After the slots
 * are measured, `arrange` picks the layout by the kind in the properties. Vertical positions count
 * downwards from the baseline of the fraction, so parts above it have negative values.
 */
import type { MathLayout } from '../math-layout'
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { createSign } from '../glyphs/glyph-lookup'
import { ruleGlyph } from '../glyphs/operator-glyph'
import type { CMathSlot } from '../slot/math-slot'
import { mathLength, type MathConstant } from '../text/math-font'
import { arrangementOf, descentOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathFractionProps, FractionKind } from './object-props'
import { skewedFractionBar } from './skewed-fraction-bar'

const slash = 0x2f

/** A fraction with a numerator and a denominator. */
export class CMathFraction extends CMathObject {
  readonly kind = MathKind.Fraction
  readonly classNumber = MathObjectDFH.Fraction
  props: Readonly<CMathFractionProps> = new CMathFractionProps().share()

  /**
   * A fraction whose properties give no kind has a bar.
   */
  private get fractionKind(): FractionKind {
    return this.props.kind ?? FractionKind.Bar
  }

  private get isStacked(): boolean {
    const { fractionKind } = this
    return fractionKind === FractionKind.Bar || fractionKind === FractionKind.NoBar
  }

  override getGapUnits(): number {
    return 3
  }

  /**
   * Changes the flags of the shared `layout` while the arguments are prepared, so that nested
   * fractions know where they are. `argumentSize` must be set before the call of `super`, which
   * determines the fonts of the symbols. An inline stacked fraction at step 0 gets step -1 for
   * both its symbols and its arguments.
   */
  protected override prepareArguments(argumentSize: number, layout: MathLayout): void {
    const { isInFraction, isInAnyFraction, settings } = layout
    const isInside = isInAnyFraction || isInFraction
    const isReduced = (layout.isInline && this.isStacked) || (isInside && settings.smallFractions === true)
    this.argumentSize = isReduced || isInFraction ? -1 : 0
    // A linear fraction leaves this flag as it was, so a fraction nested in it isn't made smaller
    // on its account. It still counts for the small fractions setting through `isInAnyFraction`.
    if (this.fractionKind !== FractionKind.Linear) layout.isInFraction = true
    layout.isInAnyFraction = true
    super.prepareArguments(isReduced ? argumentSize - 1 : argumentSize, layout)
    // The same `layout` goes on to whatever follows the fraction, which would otherwise be treated
    // as nested in it.
    Object.assign(layout, { isInFraction, isInAnyFraction })
  }

  protected arrange(): Arrangement {
    const [numerator, denominator] = this.arguments
    if (!numerator || !denominator) return nothingArranged
    if (this.isStacked) return this.arrangeStacked(numerator, denominator)
    return this.fractionKind === FractionKind.Linear
      ? this.arrangeLinear(numerator, denominator)
      : this.arrangeSkewed(numerator, denominator)
  }

  private arrangeStacked(numerator: CMathSlot, denominator: CMathSlot): Arrangement {
    const { axis, isInline } = this
    const length = (inText: MathConstant, displayed: MathConstant): number =>
      mathLength(isInline ? inText : displayed, this.glyphFont.size)
    const width = Math.max(numerator.width, denominator.width)
    // Distances of the two baselines above and below the baseline of the fraction.
    let up: number
    let down: number
    const hasBar = this.fractionKind === FractionKind.Bar
    const thickness = length('FractionRuleThickness', 'FractionRuleThickness')
    if (hasBar) {
      const above = length('FractionNumeratorGapMin', 'FractionNumDisplayStyleGapMin')
      const below = length('FractionDenominatorGapMin', 'FractionDenomDisplayStyleGapMin')
      // The usual shift applies unless the numerator would come too close to the bar. With axis 2,
      // thickness 0.2, gap 0.5 and descent 1, at least 2 + 0.1 + 0.5 + 1 = 3.6 is needed.
      up = Math.max(
        length('FractionNumeratorShiftUp', 'FractionNumeratorDisplayStyleShiftUp'),
        axis + thickness / 2 + above + descentOf(numerator),
      )
      // The axis is subtracted here because the bar lies above the baseline, which leaves more
      // room for the denominator.
      down = Math.max(
        length('FractionDenominatorShiftDown', 'FractionDenominatorDisplayStyleShiftDown'),
        thickness / 2 - axis + below + denominator.ascent,
      )
    } else {
      up = length('StackTopShiftUp', 'StackTopDisplayStyleShiftUp')
      down = length('StackBottomShiftDown', 'StackBottomDisplayStyleShiftDown')
      // Free space between the two slots, negative if they overlap. With shifts of 3 and 3,
      // descent 1 and ascent 4 it is 1. If the minimum is 2, each slot moves outwards by 0.5.
      const gap = up - descentOf(numerator) + down - denominator.ascent
      const missing = Math.max(length('StackGapMin', 'StackDisplayStyleGapMin') - gap, 0)
      up += missing / 2
      down += missing / 2
    }
    return arrangementOf(
      width,
      [
        { slot: numerator, x: (width - numerator.width) / 2, y: -up },
        { slot: denominator, x: (width - denominator.width) / 2, y: down },
      ],
      hasBar ? [{ glyph: ruleGlyph(width, thickness), x: 0, y: -axis - thickness / 2 }] : [],
    )
  }

  private arrangeLinear(numerator: CMathSlot, denominator: CMathSlot): Arrangement {
    const contentAscent = Math.max(numerator.ascent, denominator.ascent)
    const contentDescent = Math.max(descentOf(numerator), descentOf(denominator))
    const length = Math.max(numerator.height, denominator.height)
    const glyph = createSign(slash, { fontSize: this.glyphFont.size, direction: 'upright', length })
    // A stretched slash is centred on the extent of both slots. With ascent 6, descent 2 and a
    // glyph height of 10, its top is at 7 and its bottom at 3, so it projects by 1 at either end.
    // An unstretched slash stays on the baseline.
    const top = glyph.isStretched ? (contentAscent - contentDescent + glyph.height) / 2 : glyph.ascent
    return arrangementOf(
      numerator.width + glyph.width + denominator.width,
      [
        { slot: numerator, x: 0, y: 0 },
        { slot: denominator, x: numerator.width + glyph.width, y: 0 },
      ],
      [{ glyph, x: numerator.width, y: -top }],
    )
  }

  private arrangeSkewed(numerator: CMathSlot, denominator: CMathSlot): Arrangement {
    const gap = mathLength('SkewedFractionHorizontalGap', this.glyphFont.size)
    const height = numerator.height + denominator.height
    // Puts the middle of the total height on the axis. With slots 4 and 6 high and an axis of 2,
    // the ascent is 7, and the middle is 5 below the top, thus 2 above the baseline. The
    // denominator begins where the height of the numerator ends.
    const ascent = height / 2 + this.axis
    return {
      width: numerator.width + gap + denominator.width,
      ascent,
      height,
      slots: [
        { slot: numerator, x: 0, y: numerator.ascent - ascent },
        { slot: denominator, x: numerator.width + gap, y: numerator.height + denominator.ascent - ascent },
      ],
      signs: [{ glyph: skewedFractionBar(this.glyphFont.size, height, numerator, gap), x: 0, y: -ascent }],
    }
  }
}

registerMathObject(MathKind.Fraction, MathObjectDFH.Fraction, {
  create: id => new CMathFraction(id),
  countSlots: () => 2,
})
