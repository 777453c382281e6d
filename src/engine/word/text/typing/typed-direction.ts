import { firstDirection } from '../../../common/libfont/bidi-queue'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { setBidi } from '../paragraph/paragraph-setters'
import type { CParagraphProps } from '../props/paragraph-props'

/** A paragraph runs as its first letter does: phones have no key for that. Answers the given record where nothing differs. */
export function directedAs(props: Readonly<CParagraphProps>, text: string): Readonly<CParagraphProps> {
  const direction = firstDirection(Array.from(text, character => character.codePointAt(0)!))
  const isRightToLeft = direction === 'rtl'
  if (direction === undefined || isRightToLeft === (props.Bidi ?? false)) return props
  return Object.assign(props.copy(), { Bidi: isRightToLeft || undefined }).share()
}

/** The same for a paragraph that gets the text. Where it has letters already, it stays as it is. */
export function turnForText(paragraph: CParagraph, text: string): void {
  if (firstDirection(codePointsOf(paragraph)) !== undefined) return
  const props = directedAs(paragraph.pr, text)
  if (props !== paragraph.pr) setBidi(paragraph, props.Bidi)
}

function* codePointsOf(paragraph: CParagraph): Iterable<number> {
  for (const { elements } of runsOf(paragraph)) {
    for (const { codePoint } of elements) if (codePoint !== undefined) yield codePoint
  }
}
