import { firstDirection } from '../../../common/libfont/bidi-queue'
import { mirrored } from '../paragraph/compile-formatting'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { setBidi, setJc } from '../paragraph/paragraph-setters'
import { Jc, type CParagraphProps } from '../props/paragraph-props'

/**
 * A paragraph runs as its first letter does: phones have no key for that. Answers the given record where nothing differs.
 * `side` is where the text begins so far, if the record names that side itself: the text goes to the other one.
 */
export function directedAs(props: Readonly<CParagraphProps>, text: string, side?: Jc): Readonly<CParagraphProps> {
  const direction = firstDirection(Array.from(text, character => character.codePointAt(0)!))
  const isRightToLeft = direction === 'rtl'
  if (direction === undefined || isRightToLeft === (props.Bidi ?? false)) return props
  const turned = Object.assign(props.copy(), { Bidi: isRightToLeft || undefined })
  const otherSide = mirrored(side)
  if (otherSide !== side) turned.Jc = otherSide
  return turned.share()
}

/** Undefined in documents: there, the same alignment means the other side in text that runs the other way. */
export function sideOfText(paragraph: CParagraph): Jc | undefined {
  return surroundingsOf(paragraph).numbering ? undefined : (compiledProps(paragraph).ParaPr.Jc ?? Jc.Left)
}

/** The same for a paragraph that gets the text. Where it has letters already, it stays as it is. */
export function turnForText(paragraph: CParagraph, text: string): void {
  if (firstDirection(codePointsOf(paragraph)) !== undefined) return
  const { Bidi, Jc: alignment } = directedAs(paragraph.pr, text, sideOfText(paragraph))
  setBidi(paragraph, Bidi)
  setJc(paragraph, alignment)
}

function* codePointsOf(paragraph: CParagraph): Iterable<number> {
  for (const { elements } of runsOf(paragraph)) {
    for (const { codePoint } of elements) if (codePoint !== undefined) yield codePoint
  }
}
