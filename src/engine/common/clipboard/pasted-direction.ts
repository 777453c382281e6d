import { mirrored } from '../../word/text/paragraph/compile-formatting'
import { compiledProps, surroundingsOf } from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { CParagraphIndent } from '../../word/text/props/indent-spacing'
import { CParagraphProps, Jc } from '../../word/text/props/paragraph-props'
import { directionOfLetters, sideOfText } from '../../word/text/typing/typed-direction'

/**
 * Gives paragraphs that are pasted into a shape their direction. Without an alignment of their own, they are aligned
 * like the text at the cursor, or to the opposite side if they have the other direction.
 */
export class PastedDirection {
  private readonly target: CParagraph | undefined
  private readonly isTargetRightToLeft: boolean
  /** Results for left-to-right and right-to-left paragraphs, by their properties. */
  private readonly known = [false, true].map(() => new Map<Readonly<CParagraphProps>, Readonly<CParagraphProps>>())

  /** `target`: the paragraph with the cursor. */
  constructor(target: CParagraph | undefined) {
    this.target = target
    this.isTargetRightToLeft = target !== undefined && compiledProps(target).ParaPr.Bidi === true
  }

  /** Returns the properties of a pasted paragraph. Without `hasLook`, they contain only its direction and alignment. */
  of(paragraph: CParagraph, hasLook: boolean): Readonly<CParagraphProps> {
    const { pr } = paragraph
    const isRightToLeft = this.isRightToLeft(paragraph)
    const known = this.known[Number(isRightToLeft)]
    let props = known?.get(pr)
    if (!props) {
      props = this.placed(hasLook ? pr : new CParagraphProps({ Bidi: pr.Bidi }), isRightToLeft)
      known?.set(pr, props)
    }
    return props
  }

  /** Many web pages with Hebrew or Arabic text don't say its direction. Among such text, its letters decide. */
  private isRightToLeft(paragraph: CParagraph): boolean {
    const { Bidi } = paragraph.pr
    return Bidi === true || (this.isTargetRightToLeft && directionOfLetters(paragraph) === 'rtl')
  }

  private placed(props: Readonly<CParagraphProps>, isRightToLeft: boolean): Readonly<CParagraphProps> {
    const { target, isTargetRightToLeft } = this
    // Text from a shape without a direction has that of the shape.
    if (props.Bidi === undefined) return props
    const placed = Object.assign(props.copy(), { Bidi: isRightToLeft })
    const around = surroundingsOf(target)
    // A bullet from the shape's own list needs the indents of that list.
    if (!props.Bullet && around.paragraph(props).ParaPr.Bullet?.hasBullet) placed.Ind = new CParagraphIndent()
    // Right-to-left text of documents is at the right unless something else was chosen.
    const isAligned = placed.Jc !== undefined && !(isRightToLeft && placed.Jc === Jc.Right)
    if (isAligned) return placed.share()
    placed.Jc = undefined
    const side = (target && sideOfText(target)) ?? Jc.Left
    const wanted = isRightToLeft === isTargetRightToLeft ? side : mirrored(side)
    const usual = around.paragraph(placed.share()).ParaPr.Jc ?? Jc.Left
    return wanted === usual ? placed : Object.assign(placed.copy(), { Jc: wanted }).share()
  }
}
