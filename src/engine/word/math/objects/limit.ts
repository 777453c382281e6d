/*
 * Centres a base and its limit on a common width, with the limit above or below. The base stays at
 * height 0, so the object shares its baseline, and only the limit is moved.
 */
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { mathLength } from '../text/math-font'
import { arrangementOf, descentOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathLimitProps, LimitKind } from './object-props'

/** A base with a smaller expression below or above it, such as "lim". */
export class CMathLimitObj extends CMathObject {
  readonly kind = MathKind.Limit
  readonly classNumber = MathObjectDFH.Limit
  props: Readonly<CMathLimitProps> = new CMathLimitProps().share()

  /**
   * The base keeps the size of the surrounding text, and the limit is one step smaller.
   */
  protected override sizeOfArgument(index: number, outer: number): number {
    return index === 0 ? outer : outer - 1
  }

  protected arrange(): Arrangement {
    const [base, limit] = this.arguments
    if (!base || !limit) return nothingArranged
    // Any kind other than `Upper`, even a missing one, puts the limit below. With base descent 1,
    // gap 0.5 and limit ascent 2, its baseline is then at 3.5.
    const isAbove = this.props.kind === LimitKind.Upper
    const gap = mathLength(isAbove ? 'UpperLimitGapMin' : 'LowerLimitGapMin', this.glyphFont.size)
    const width = Math.max(base.width, limit.width)
    return arrangementOf(width, [
      { slot: base, x: (width - base.width) / 2, y: 0 },
      {
        slot: limit,
        x: (width - limit.width) / 2,
        y: isAbove ? -base.ascent - gap - descentOf(limit) : descentOf(base) + gap + limit.ascent,
      },
    ])
  }
}

registerMathObject(MathKind.Limit, MathObjectDFH.Limit, { create: id => new CMathLimitObj(id), countSlots: () => 2 })
