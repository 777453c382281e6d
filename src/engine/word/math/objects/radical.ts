import { millimetresPerPoint } from '../../../common/base/constants/units'
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import type { MathSize } from '../math-layout'
import { radicalGlyph } from '../glyphs/radical-outline'
import type { CMathSlot } from '../slot/math-slot'
import { mathLength } from '../text/math-font'
import { measureGlyph } from '../text/math-metrics'
import { arrangementOf, descentOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathRootProps, RadicalKind } from './object-props'

const five = 0x35
const italicG = 0x1d454

/**
 * Heights of the larger radical signs, as multiples of the height of a digit. If none of them is high enough, the sign
 * is stretched.
 */
const steps = [2.8, 4.08, 5.7, 7.15] as const

interface RadicalSign extends MathSize {
  /** Width of the part of the sign on the left of the bar, in mm. */
  readonly left: number
  readonly gapToBase: number
  readonly gapAbove: number
  readonly margin: number
}

/** A root, with or without its degree. */
export class CMathRoot extends CMathObject {
  readonly kind = MathKind.Radical
  readonly classNumber = MathObjectDFH.Radical
  props: Readonly<CMathRootProps> = new CMathRootProps().share()

  override get mainArgument(): CMathSlot | undefined {
    return this.arguments[1]
  }

  override isArgumentHidden(slot: CMathSlot): boolean {
    return this.props.kind !== RadicalKind.WithDegree && slot === this.content[0]
  }

  protected override sizeOfArgument(index: number, outer: number): number {
    return index === 0 ? outer - 2 : outer
  }

  protected arrange(): Arrangement {
    const [degree, base] = this.arguments
    if (!degree || !base) return nothingArranged
    const { size } = this.glyphFont
    const sign = this.measureRadicalSign(base)
    const { width, height, margin, gapAbove } = sign
    const above = margin + Math.max(gapAbove, leastGap * size * millimetresPerPoint)
    const extra = (height - margin - base.height) / 2
    const hasDegree = !this.isArgumentHidden(degree)
    // Left edge of the sign, in mm. The degree is on its left.
    const left = hasDegree ? 0.011 * size + Math.max(degree.width - 0.13 * size, 0) : 0
    // Top edge of the sign, in mm below the baseline.
    const top = -(above + Math.max(extra, 0) + base.ascent)
    const glyph = radicalGlyph({
      width,
      height: Math.max(height, descentOf(base) - top),
      left: sign.left,
      thickness: mathLength('RadicalRuleThickness', size),
      margin,
    })
    const slots = [{ slot: base, x: left + width - base.width, y: 0 }]
    if (hasDegree) {
      slots.unshift({ slot: degree, x: 0.011 * size, y: top + height - 0.65 * height - descentOf(degree) })
    }
    return arrangementOf(left + width, slots, [{ glyph, x: left, y: top }])
  }

  private measureRadicalSign(base: MathSize): RadicalSign {
    const { isInline, glyphFont } = this
    const digit = measureGlyph(five, glyphFont).height
    const isDeep = descentOf(base) > 0.9 * descentOf(measureGlyph(italicG, glyphFont))
    const gapAbove = (isInline ? 0.015 : 0.0991) * digit
    const margin = isInline ? 0 : 0.1215 * digit
    const [first, second] = [1.07 * digit, (isInline ? 1.45 : 1.6235) * digit]
    const needed = base.height + gapAbove
    const isFirst = needed < first && !isDeep
    const larger = steps.find(step => needed < step * digit)
    const height = isFirst ? first : needed < second ? second : larger === undefined ? needed : larger * digit
    const unit = 0.27438 * glyphFont.size
    const isLong = needed > 7.03 * unit
    const left = (isLong ? 0.67 : isFirst ? 0.75 : needed < second ? 0.82 : 0.868) * unit
    const gapToBase = (isLong ? 0.2 : 0.127) * unit
    const size = { width: left + gapToBase + base.width, height: height + margin, ascent: height + margin }
    return { ...size, left, gapToBase, gapAbove, margin }
  }
}

/** Least distance between the upper edge of the bar and the base, as a part of the font size: 2 pt in text of 11 pt. */
const leastGap = 2 / 11

registerMathObject(MathKind.Radical, MathObjectDFH.Radical, { create: id => new CMathRoot(id), countSlots: () => 2 })
