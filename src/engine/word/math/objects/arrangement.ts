import type { CMathOperatorGlyph } from '../glyphs/operator-glyph'
import type { MathPoint, MathSize } from '../math-layout'
import type { CMathSlot } from '../slot/math-slot'

/** An argument with the position of the left end of its baseline. */
export interface PlacedSlot extends MathPoint {
  readonly slot: CMathSlot
}

/** A symbol with the position of its top left corner. */
export interface PlacedSign extends MathPoint {
  readonly glyph: CMathOperatorGlyph
}

/** Positions of everything in an object, in mm from the left end of its baseline, with `y` increasing downwards. */
export interface Arrangement extends MathSize {
  readonly slots: readonly PlacedSlot[]
  readonly signs?: readonly PlacedSign[]
}

/** Arrangement of a damaged object that lacks an argument. */
export const nothingArranged: Arrangement = { width: 0, height: 0, ascent: 0, slots: [] }

/** Returns an arrangement that is as high as its content. */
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

/** Returns the height below the baseline. */
export function descentOf({ height, ascent }: Pick<MathSize, 'height' | 'ascent'>): number {
  return height - ascent
}
