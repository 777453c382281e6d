import type { CMathOperatorGlyph } from '../glyphs/operator-glyph'
import type { MathPoint, MathSize } from '../math-layout'
import type { CMathSlot } from '../slot/math-slot'

/** An argument with the left end of its baseline at the point. */
export interface PlacedSlot extends MathPoint {
  readonly slot: CMathSlot
}

/** A sign with its top left corner at the point. */
export interface PlacedSign extends MathPoint {
  readonly glyph: CMathOperatorGlyph
}

/** Where everything in an object stands, in mm to the right of the left end of its baseline, and below it. */
export interface Arrangement extends MathSize {
  readonly slots: readonly PlacedSlot[]
  readonly signs?: readonly PlacedSign[]
}

/** Of a damaged object that lacks an argument. */
export const nothingArranged: Arrangement = { width: 0, height: 0, ascent: 0, slots: [] }

/** As high as what stands in it. */
export function arrangementOf(
  width: number,
  slots: readonly PlacedSlot[],
  signs: readonly PlacedSign[] = [],
): Arrangement {
  const tops = [...slots.map(({ slot, y }) => y - slot.ascent), ...signs.map(({ y }) => y)]
  const bottoms = [...slots.map(({ slot, y }) => y + descentOf(slot)), ...signs.map(({ glyph, y }) => y + glyph.height)]
  const ascent = -Math.min(...tops)
  return { width, ascent, height: ascent + Math.max(...bottoms), slots, signs }
}

/** The ink below the baseline. */
export function descentOf({ height, ascent }: Pick<MathSize, 'height' | 'ascent'>): number {
  return height - ascent
}
