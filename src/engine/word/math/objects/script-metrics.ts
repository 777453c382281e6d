import type { FontRecord } from '../../../common/libfont/font-types'
import type { MathSize } from '../math-layout'
import { mathAxisShift } from '../text/math-font'
import { mathPlaceholderHeight } from '../text/math-metrics'
import { descentOf } from './arrangement'

// Positions of subscripts and superscripts. Lengths are in mm, positions are measured downwards from the baseline of
// the base.

/** Size of the base of a script, in mm. */
export interface ScriptBase extends MathSize {
  /**
   * How far the text beside the script extends above the baseline. Undefined if an object or text of another size is
   * there.
   */
  readonly textAscent: number | undefined
}

/** Returns the height of a small letter, in mm. */
export function letterHeight(font: Readonly<FontRecord>): number {
  return 0.64 * mathPlaceholderHeight(font)
}

/** Returns the baseline of a superscript, in mm below the baseline of its base. */
export function measureSuperscript(font: Readonly<FontRecord>, base: ScriptBase, script: MathSize): number {
  const { ascent, textAscent: letters } = base
  const descent = descentOf(script)
  // Distance from the top of the whole object to the top of the base, in mm.
  let raise = 0
  // Distance from the top of the whole object to the top of the script, in mm.
  let top = 0
  if (letters === undefined) {
    const axis = mathAxisShift(font.size)
    if (descent + axis > ascent) raise = script.height - (ascent - axis)
    else if (script.ascent > axis) raise = script.ascent - axis
    else top = axis - script.ascent
  } else {
    const unit = letterHeight(font)
    const shift = 0.75 * unit
    const highest = letters - (2 / 9) * unit
    const above =
      letters - shift + descent > highest ? script.height - highest : Math.max(shift + script.ascent - letters, 0)
    const below = above > 0 ? 0 : letters - shift - script.ascent
    if (above + letters > ascent) {
      raise = above - (ascent - letters)
      top = below
    } else top = ascent - above - letters + below
  }
  return top - (raise + ascent) + script.ascent
}

/** Returns the baseline of a subscript, in mm below the baseline of its base. */
export function measureSubscript(font: Readonly<FontRecord>, base: ScriptBase, script: MathSize): number {
  const axis = mathAxisShift(font.size)
  const { ascent, height, textAscent } = base
  let top: number
  if (textAscent === undefined) top = Math.max(height + axis - script.ascent, ascent - 1.5 * axis)
  else {
    const unit = letterHeight(font)
    const drop = 0.9 * axis
    top = script.ascent - drop > 0.75 * unit ? 0.25 * unit : unit + drop - script.ascent
    top += Math.max(ascent - unit, 0)
  }
  return top - ascent + script.ascent
}

/** Baselines of two scripts, in mm below the baseline of their base. */
export interface ScriptPair {
  readonly upper: number
  readonly lower: number
}

/** Returns the baselines of a superscript and a subscript on the same side of a base. */
export function measureSubSup(
  font: Readonly<FontRecord>,
  base: ScriptBase,
  { upper, lower }: { readonly upper: MathSize; readonly lower: MathSize },
): ScriptPair {
  const unit = 0.26 * mathPlaceholderHeight(font)
  let top: number
  let gap: number
  if (base.textAscent === undefined) {
    const axis = 1.4 * mathAxisShift(font.size)
    const up = Math.max(base.ascent - axis - descentOf(upper) - unit, 0)
    const down = Math.max(descentOf(base) + axis - lower.ascent + unit, 0)
    gap = Math.max(up + down, 0.7 * unit)
    top = upper.height + up + axis
  } else {
    gap = Math.max(3.034 * unit - lower.ascent - descentOf(upper), 0.5 * unit)
    top = upper.height + gap + unit
  }
  return { upper: upper.ascent - top, lower: upper.height + gap + lower.ascent - top }
}

/** Returns the gap between a base and its scripts, in mm. Small operators have a larger gap before their limits. */
export function scriptGap(font: Readonly<FontRecord>, isSmallOperator = false): number {
  return (isSmallOperator ? 0.42 : 0.14) * 0.26 * mathPlaceholderHeight(font)
}
