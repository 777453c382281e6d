import type { FontRecord } from '../../../common/libfont/font-types'
import { isTextRun } from '../../text/cursor/content-pos'
import { measureMathRun } from '../../text/run/math-run'
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import type { CMathSlot } from '../slot/math-slot'
import { mathTextStyle } from '../text/math-metrics'
import { arrangementOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathScriptsProps, ScriptKind } from './object-props'
import { letterHeight, measureSubscript, measureSuperscript, scriptGap, type ScriptBase } from './script-metrics'

/** A base with a subscript or a superscript. */
export class CMathScripts extends CMathObject {
  readonly kind = MathKind.Script
  readonly classNumber = MathObjectDFH.Script
  props: Readonly<CMathScriptsProps> = new CMathScriptsProps().share()

  override get breakableArgument(): number {
    return 0
  }

  protected override sizeOfArgument(index: number, outer: number): number {
    return index === 0 ? outer : outer - 1
  }

  protected arrange(): Arrangement {
    const [base, script] = this.arguments
    if (!base || !script) return nothingArranged
    const { glyphFont: font } = this
    const measure = this.props.kind === ScriptKind.Super ? measureSuperscript : measureSubscript
    const gap = scriptGap(font)
    return arrangementOf(base.width + gap + script.width, [
      { slot: base, x: 0, y: 0 },
      { slot: script, x: base.width + gap, y: measure(font, scriptBase(base, font, 'end'), script) },
    ])
  }
}

/**
 * Measures the base of one or two scripts. `font` is that of the object. `side` is the side of the base on which the
 * scripts are. A base without visible characters counts as high as a letter, so that its scripts have their usual
 * position.
 */
export function scriptBase(slot: CMathSlot, font: Readonly<FontRecord>, side: 'start' | 'end'): ScriptBase {
  const { width, compiledArgumentSize } = slot
  const { height, ascent } = slot.height > 0 ? slot : { height: letterHeight(font), ascent: letterHeight(font) }
  const items = slot.content.filter(item => !isTextRun(item) || item.elements.length > 0)
  const next = side === 'start' ? items[0] : items.at(-1)
  let textAscent: number | undefined
  if (!next) textAscent = ascent
  else if (isTextRun(next)) {
    const isOfSize = Math.abs(mathTextStyle(next, compiledArgumentSize).fontSize - font.size) < 0.01
    if (isOfSize) textAscent = slot.height > 0 ? measureMathRun(next).ascent : ascent
  }
  return { width, height, ascent, textAscent }
}

registerMathObject(MathKind.Script, MathObjectDFH.Script, { create: id => new CMathScripts(id), countSlots: () => 2 })
