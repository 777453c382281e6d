import type { FontRecord } from '../../../common/libfont/font-types'
import type { MathSize } from '../math-layout'
import { mathAxisShift } from '../text/math-font'
import { mathPlaceholderHeight } from '../text/math-metrics'
import { descentOf } from './arrangement'

// How far scripts are raised and lowered. Lengths are in mm, distances from the baseline of the base, y downwards.

/** What scripts stand beside. */
export interface ScriptBase extends MathSize {
  /** How high the letters are that stand beside the script; undefined where no text of the base's size does. */
  readonly textAscent: number | undefined
}

/** Answers where the baseline of the script is. */
export function measureSuperscript(font: Readonly<FontRecord>, base: ScriptBase, script: MathSize): number {
  const { ascent, textAscent: letters } = base
  const descent = descentOf(script)
  // By how much the base is raised below the top of the object, and how far below that the script begins.
  let raise = 0
  let top = 0
  if (letters === undefined) {
    const axis = mathAxisShift(font.size)
    if (descent + axis > ascent) raise = script.height - (ascent - axis)
    else if (script.ascent > axis) raise = script.ascent - axis
    else top = axis - script.ascent
  } else {
    const unit = 0.64 * mathPlaceholderHeight(font)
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

/** Answers where the baseline of the script is. */
export function measureSubscript(font: Readonly<FontRecord>, base: ScriptBase, script: MathSize): number {
  const axis = mathAxisShift(font.size)
  const { ascent, height, textAscent } = base
  let top: number
  if (textAscent === undefined) top = Math.max(height + axis - script.ascent, ascent - 1.5 * axis)
  else {
    const unit = 0.64 * mathPlaceholderHeight(font)
    const drop = 0.9 * axis
    top = script.ascent - drop > 0.75 * unit ? 0.25 * unit : unit + drop - script.ascent
    top += Math.max(ascent - unit, 0)
  }
  return top - ascent + script.ascent
}

export interface ScriptPair {
  /** Of both baselines. */
  readonly upper: number
  readonly lower: number
}

/** Scripts above each other, at the ends of a high base. */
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

/** Between a base and its scripts; small operators keep more room from their limits. */
export function scriptGap(font: Readonly<FontRecord>, isSmallOperator = false): number {
  return (isSmallOperator ? 0.42 : 0.14) * 0.26 * mathPlaceholderHeight(font)
}
