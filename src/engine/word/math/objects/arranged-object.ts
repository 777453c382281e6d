import { millimetresPerPoint } from '../../../common/base/constants/units'
import type { CMathOperatorGlyph } from '../glyphs/operator-glyph'
import type { MathLayout, MathPoint, MathSize } from '../math-layout'
import type { CMathSlot } from '../slot/math-slot'
import type { MathDrawState } from '../text/math-drawing'
import { argumentSizeFactor, mathAxisShift } from '../text/math-font'
import type { MathPiece, ObjectExtra } from '../text/math-piece'
import { CMathObject } from './math-object'
import { applyTextColor } from './object-colours'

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

/**
 * An object that says at once where its arguments and its signs stand. Lines can part it in its breakable argument: what stands to
 * the left of that comes before it, all else behind.
 */
export abstract class CArrangedObject extends CMathObject {
  private arrangement = nothingArranged
  /** The equation stands in a line of text. */
  isInline = true

  /** The arguments are measured. */
  protected abstract arrange(): Arrangement

  /** The font size of the object's signs, in mm. */
  protected get em(): number {
    return this.glyphFont.size * millimetresPerPoint
  }

  /** How high the axis lies above the baseline: that of the text around, so that bars stand in one line with minus signs. */
  protected get axis(): number {
    return mathAxisShift(this.glyphFont.size / argumentSizeFactor(this.argumentSize))
  }

  protected override prepareArguments(argumentSize: number, layout: MathLayout): void {
    this.isInline = layout.isInline
    super.prepareArguments(argumentSize, layout)
  }

  /** `arrange` takes the place of a grid. */
  protected fillContent(): void {}

  protected override measureCells(): void {
    for (const slot of this.arguments) slot.measure()
  }

  protected override recalculateSize(): void {
    const { width, height, ascent } = (this.arrangement = this.arrange())
    Object.assign(this, { innerWidth: width, height, ascent })
    const broken = this.brokenSlot
    this.startExtra = broken?.x ?? 0
    this.endExtra = broken ? width - broken.x - broken.slot.width : 0
  }

  private get brokenSlot(): PlacedSlot | undefined {
    const slot = this.canBreak ? this.arguments[this.breakableArgument] : undefined
    return this.arrangement.slots.find(placed => placed.slot === slot)
  }

  protected override placeCells(piece: MathPiece): void {
    const [left, baseline] = [this.x + this.leftGap, this.y + this.ascent]
    for (const { slot, x, y } of this.arrangement.slots) slot.setPosition({ x: left + x, y: baseline + y }, piece)
  }

  protected override placeExtra(side: 'start' | 'end', point: Readonly<MathPoint>, piece: MathPiece): ObjectExtra {
    const broken = this.brokenSlot
    if (!broken) return { slots: [], draw() {} }
    const isThere = ({ x }: MathPoint): boolean => (side === 'start' ? x < broken.x : x > broken.x)
    const left = point.x + (side === 'start' ? this.leftGap : -broken.x - broken.slot.width)
    const { slots, signs = [] } = this.arrangement
    const placed = slots.filter(item => item !== broken && isThere(item))
    for (const { slot, x, y } of placed) slot.setPosition({ x: left + x, y: point.y + y }, piece)
    const drawn = signs.filter(isThere)
    return {
      slots: placed.map(({ slot }) => slot),
      draw: state => this.drawParts(state, { x: left, y: point.y }, placed, drawn),
    }
  }

  override drawElements(state: MathDrawState): void {
    const { slots, signs = [] } = this.arrangement
    this.drawParts(state, { x: this.x + this.leftGap, y: this.y + this.ascent }, slots, signs)
  }

  /** `base` is the left end of the baseline. */
  protected drawParts(
    state: MathDrawState,
    base: MathPoint,
    slots: readonly PlacedSlot[],
    signs: readonly PlacedSign[],
  ): void {
    for (const { slot } of slots) this.drawSlot(state, slot)
    if (signs.length === 0) return
    applyTextColor(state, this)
    for (const { glyph, x, y } of signs) glyph.draw(state.renderer, state.x + base.x + x, state.y + base.y + y)
  }

  protected drawSlot(state: MathDrawState, slot: CMathSlot): void {
    state.drawCell(slot, this)
  }
}

/** The ink below the baseline. */
export function descentOf({ height, ascent }: Pick<MathSize, 'height' | 'ascent'>): number {
  return height - ascent
}
