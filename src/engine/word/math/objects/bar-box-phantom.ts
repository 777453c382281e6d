/*
 * Lays out three kinds of object that hold a single slot: a text with a rule, a box that
 * influences spacing and line breaks, and a phantom that can give up its visibility or parts of
 * its size. Their arrangements place the slot on the baseline of the object, and the size they
 * report can differ from what is drawn. The other overrides answer the surrounding layout about
 * gaps, alignment and breaks. A missing slot gives an empty arrangement.
 */
import { isTextRun } from '../../text/cursor/content-pos'
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { ruleGlyph } from '../glyphs/operator-glyph'
import type { CMathSlot } from '../slot/math-slot'
import { isObject } from '../slot/slot-layout'
import { gapUnitsOf } from '../text/element-gaps'
import type { MathDrawState } from '../text/math-drawing'
import { mathLength } from '../text/math-font'
import type { PieceCollector } from '../text/math-piece'
import { arrangementOf, descentOf, nothingArranged, type Arrangement } from './arrangement'
import { CMathObject, registerMathObject } from './math-object'
import { CMathBarProps, CMathBoxProps, CMathPhantomProps, MathSide } from './object-props'

/** A text with a line above or below it. */
export class CMathBarObj extends CMathObject {
  readonly kind = MathKind.Bar
  readonly classNumber = MathObjectDFH.Bar
  props: Readonly<CMathBarProps> = new CMathBarProps().share()

  protected arrange(): Arrangement {
    const [slot] = this.arguments
    if (!slot) return nothingArranged
    const { size } = this.glyphFont
    // Any value other than `Top`, including an unset one, puts the line below.
    const isAbove = this.props.side === MathSide.Top
    const gap = mathLength(isAbove ? 'OverbarVerticalGap' : 'UnderbarVerticalGap', size)
    const thickness = mathLength(isAbove ? 'OverbarRuleThickness' : 'UnderbarRuleThickness', size)
    const room = mathLength(isAbove ? 'OverbarExtraAscender' : 'UnderbarExtraDescender', size)
    // This is the top edge of the line. With a gap of 1 and a thickness of 0.5, it is at -5 - 1 -
    // 0.5 = -6.5 above an ascent of 5, and at 2 + 1 = 3 below a descent of 2.
    const y = isAbove ? -slot.ascent - gap - thickness : descentOf(slot) + gap
    const arranged = arrangementOf(
      slot.width,
      [{ slot, x: 0, y: 0 }],
      [{ glyph: ruleGlyph(slot.width, thickness), x: 0, y }],
    )
    // The extra room lies beyond the line. Above, it is added to both the ascent and the height,
    // which leaves the descent as it was; below, adding it to the height alone enlarges the
    // descent.
    return { ...arranged, ascent: arranged.ascent + (isAbove ? room : 0), height: arranged.height + room }
  }
}

registerMathObject(MathKind.Bar, MathObjectDFH.Bar, { create: id => new CMathBarObj(id), countSlots: () => 1 })

/** An invisible box that keeps its content together, or makes an operator of it. */
export class CMathBoxObj extends CMathObject {
  readonly kind = MathKind.Box
  readonly classNumber = MathObjectDFH.Box
  props: Readonly<CMathBoxProps> = new CMathBoxProps().share()

  override getGapUnits(): number {
    // In 18ths of an em. The content has no influence: a box that starts with an operator sign
    // still has no gap unless it is an operator itself.
    return this.props.isOperator ? 4 : 0
  }

  override get isAlignmentPoint(): boolean {
    return this.props.aln === true
  }

  override get breakableArgument(): number | undefined {
    // Without a breakable argument, the content stays together on one line.
    return this.props.noBreak ? undefined : 0
  }

  protected arrange(): Arrangement {
    const [slot] = this.arguments
    if (!slot) return nothingArranged
    // A differential gets a sixth of an em in front of it, which counts towards the width of the
    // box.
    const x = this.props.isDifferential ? this.em / 6 : 0
    return arrangementOf(x + slot.width, [{ slot, x, y: 0 }])
  }

  override addPieces(collector: PieceCollector): void {
    // The line has to start before the pieces of the box are added, or they would still belong to
    // the line before.
    if (this.props.brk !== undefined) collector.startLine(this.props.brk)
    super.addPieces(collector)
  }
}

registerMathObject(MathKind.Box, MathObjectDFH.Box, { create: id => new CMathBoxObj(id), countSlots: () => 1 })

/** A text that takes up space without being visible, or is visible without taking up space. */
export class CMathPhantomObj extends CMathObject {
  readonly kind = MathKind.Phantom
  readonly classNumber = MathObjectDFH.Phantom
  props: Readonly<CMathPhantomProps> = new CMathPhantomProps().share()

  override getGapUnits(side: 'left' | 'right'): number {
    const [slot] = this.arguments
    // A transparent phantom is spaced like its content, even if that is hidden; others have no gap
    // of their own.
    return slot && this.props.isTransparent ? edgeUnits(slot, side) : 0
  }

  protected arrange(): Arrangement {
    const [slot] = this.arguments
    if (!slot) return nothingArranged
    const { zeroAscent, zeroDescent, zeroWidth } = this.props
    // The size is set here rather than by `arrangementOf`, which would measure the slot in full.
    // With an ascent of 5 and a descent of 2, `zeroAscent` gives a height of 2, while the slot
    // keeps its place and extends beyond the object.
    const ascent = zeroAscent ? 0 : slot.ascent
    return {
      width: zeroWidth ? 0 : slot.width,
      ascent,
      height: ascent + (zeroDescent ? 0 : descentOf(slot)),
      slots: [{ slot, x: 0, y: 0 }],
    }
  }

  protected override drawSlot(state: MathDrawState, slot: CMathSlot): void {
    // Only an explicit `false` hides the content; an unset value shows it. The size is the same in
    // both cases.
    if (this.props.shows !== false) super.drawSlot(state, slot)
  }
}

/** Returns the space that the content of a slot needs on one side, in 18ths of an em. */
function edgeUnits({ content }: CMathSlot, side: 'left' | 'right'): number {
  // Empty runs have no character at their edge, so the item next to them decides.
  const items = content.filter(item => !isTextRun(item) || item.elements.length > 0)
  const item = side === 'left' ? items[0] : items.at(-1)
  if (!item) return 0
  // An object answers for itself, so a transparent phantom within another passes on the gap of its
  // own content.
  if (isObject(item)) return item.getGapUnits(side)
  if (!isTextRun(item)) return 0
  return gapUnitsOf((side === 'left' ? item.elements[0] : item.elements.at(-1))?.codePoint, side)
}

registerMathObject(MathKind.Phantom, MathObjectDFH.Phantom, {
  create: id => new CMathPhantomObj(id),
  countSlots: () => 1,
})
