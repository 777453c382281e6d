import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { arrangementOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathSubSupProps, SubSupKind } from './object-props'
import { measureSubSup, scriptGap } from './script-metrics'
import { scriptBase } from './scripts'

/** A base with a lower and an upper script, after it or before it. */
export class CMathSubSup extends CMathObject {
  readonly kind = MathKind.SubSup
  readonly classNumber = MathObjectDFH.SubSup
  props: Readonly<CMathSubSupProps> = new CMathSubSupProps().share()

  override get breakableArgument(): number {
    return 0
  }

  protected override sizeOfArgument(index: number, outer: number): number {
    return index === 0 ? outer : outer - 1
  }

  protected arrange(): Arrangement {
    const [base, lower, upper] = this.arguments
    if (!base || !lower || !upper) return nothingArranged
    const isBefore = this.props.kind === SubSupKind.Pre
    const { glyphFont: font } = this
    const pair = measureSubSup(font, scriptBase(base, font, isBefore ? 'start' : 'end'), {
      upper,
      lower,
    })
    const gap = scriptGap(font)
    const pairWidth = Math.max(lower.width, upper.width)
    const baseX = isBefore ? pairWidth + gap : 0
    const scriptX = ({ width }: { readonly width: number }): number => (isBefore ? pairWidth - width : base.width + gap)
    return arrangementOf(pairWidth + gap + base.width, [
      { slot: base, x: baseX, y: 0 },
      { slot: lower, x: scriptX(lower), y: pair.lower },
      { slot: upper, x: scriptX(upper), y: pair.upper },
    ])
  }
}

registerMathObject(MathKind.SubSup, MathObjectDFH.SubSup, { create: id => new CMathSubSup(id), countSlots: () => 3 })
