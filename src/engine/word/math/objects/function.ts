/*
 * Sets the name of a function and its argument side by side on one baseline, with a small gap
 * unless the argument opens with a delimiter.
 */
import { isTextRun } from '../../text/cursor/content-pos'
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { isObject } from '../slot/slot-layout'
import type { CMathSlot } from '../slot/math-slot'
import { arrangementOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathFunctionProps } from './object-props'

/** The name of a function with its argument. */
export class CMathFunctionObj extends CMathObject {
  readonly kind = MathKind.Function
  readonly classNumber = MathObjectDFH.Function
  props: Readonly<CMathFunctionProps> = new CMathFunctionProps().share()

  /**
   * Long equations can break inside the argument, while the name stays in front of it as an
   * unbroken part.
   */
  override get breakableArgument(): number {
    return 1
  }

  /**
   * Text inserted with the object goes into the argument rather than the name, which is the first
   * slot.
   */
  override get mainArgument(): CMathSlot | undefined {
    return this.arguments[1]
  }

  override getGapUnits(): number {
    return 3
  }

  protected arrange(): Arrangement {
    const [name, argument] = this.arguments
    if (!name || !argument) return nothingArranged
    const gap = beginsWithDelimiter(argument) ? 0 : this.em / 6
    return arrangementOf(name.width + gap + argument.width, [
      { slot: name, x: 0, y: 0 },
      { slot: argument, x: name.width + gap, y: 0 },
    ])
  }
}

/**
 * Empty runs at the start are skipped, since they would otherwise hide a delimiter that follows
 * them.
 */
function beginsWithDelimiter({ content }: CMathSlot): boolean {
  const first = content.find(item => !isTextRun(item) || item.elements.length > 0)
  return first !== undefined && isObject(first) && first.kind === MathKind.Delimiter
}

registerMathObject(MathKind.Function, MathObjectDFH.Function, {
  create: id => new CMathFunctionObj(id),
  countSlots: () => 2,
})
