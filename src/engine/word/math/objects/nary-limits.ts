/*
 * Computes the positions of a large operator and its visible limits, with y growing downwards from
 * the baseline. The location picks one of two ways: limits stacked above and below the operator,
 * or set to its right like scripts. Both ways skip undefined limits and end in `arrangementOf`,
 * with the limits as slots and the operator as a sign.
 */
import type { FontRecord } from '../../../common/libfont/font-types'
import { millimetresPerInch } from '../../../common/base/constants/units'
import type { CMathOperatorGlyph } from '../glyphs/operator-glyph'
import { LimitLocation } from '../math-kinds'
import type { CMathSlot } from '../slot/math-slot'
import { arrangementOf, descentOf, type Arrangement } from './arrangement'
import { measureSubscript, measureSubSup, measureSuperscript, scriptGap } from './script-metrics'

/** Limits of a large operator. A hidden limit is undefined. */
export interface NaryLimits {
  readonly lower: CMathSlot | undefined
  readonly upper: CMathSlot | undefined
  readonly location: LimitLocation
  /** Whether the operator is as small as text. */
  readonly isSmall: boolean
}

/** Places a large operator and its limits. `top` is the top edge of the operator, in mm below the baseline. */
export function arrangeNaryLimits(
  glyph: CMathOperatorGlyph,
  top: number,
  font: Readonly<FontRecord>,
  limits: NaryLimits,
): Arrangement {
  return limits.location === LimitLocation.Beside
    ? arrangeBeside(glyph, top, font, limits)
    : arrangeUnderOver(glyph, top, font, limits)
}

/**
 * The widest of the three parts sets the width and the others are centred in it. With an operator
 * 6 wide and a lower limit 10 wide, the width is 10 and the operator starts at x = 2.
 */
function arrangeUnderOver(
  glyph: CMathOperatorGlyph,
  top: number,
  { size }: Readonly<FontRecord>,
  { lower, upper }: NaryLimits,
): Arrangement {
  const unit = (millimetresPerInch * size) / 96
  const width = Math.max(glyph.width, lower?.width ?? 0, upper?.width ?? 0)
  const centred = (item: { readonly width: number }): number => (width - item.width) / 2
  const slots = []
  if (lower) {
    // The baseline of the lower limit is 0.23 × size below the operator, unless the limit is too
    // tall for that. At size 12 that is 2.76: an ascent of 2 leaves a gap of 0.76, but an ascent
    // of 3 would give -0.24, so the least gap, 0.3175, applies.
    const wantedGap = 0.23 * size - lower.ascent
    const gap = Math.max(wantedGap, 0.1 * unit)
    slots.push({ slot: lower, x: centred(lower), y: top + glyph.height + gap + lower.ascent })
  }
  // The y of a slot is its baseline, so the descent is subtracted to keep the bottom edge clear of
  // the operator.
  if (upper) slots.push({ slot: upper, x: centred(upper), y: top - 0.25 * unit - descentOf(upper) })
  return arrangementOf(width, slots, [{ glyph, x: centred(glyph), y: top }])
}

function arrangeBeside(
  glyph: CMathOperatorGlyph,
  top: number,
  font: Readonly<FontRecord>,
  { lower, upper, isSmall }: NaryLimits,
): Arrangement {
  // The operator stands in for the base of the scripts. `top` counts downwards and an ascent
  // upwards, hence the sign.
  const base = { width: glyph.width, height: glyph.height, ascent: -top, textAscent: undefined }
  const gap = scriptGap(font, isSmall)
  const x = glyph.width + gap
  const slots = []
  if (lower && upper) {
    const pair = measureSubSup(font, base, { lower, upper })
    slots.push({ slot: lower, x, y: pair.lower }, { slot: upper, x, y: pair.upper })
  } else if (lower) slots.push({ slot: lower, x, y: measureSubscript(font, base, lower) })
  else if (upper) slots.push({ slot: upper, x, y: measureSuperscript(font, base, upper) })
  // Without limits the gap is dropped too, so the operator takes up its own width and no more.
  const width = slots.length === 0 ? glyph.width : x + Math.max(lower?.width ?? 0, upper?.width ?? 0)
  return arrangementOf(width, slots, [{ glyph, x: 0, y: top }])
}
