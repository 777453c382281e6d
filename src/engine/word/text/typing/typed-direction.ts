import { firstDirection } from '../../../common/libfont/bidi-queue'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import type { CParagraphProps } from '../props/paragraph-props'

/** A paragraph runs as its first letter does: phones have no key for that. Answers the given record where nothing differs. */
export function directedAs(props: Readonly<CParagraphProps>, text: string): Readonly<CParagraphProps> {
  const direction = firstDirection(Array.from(text, character => character.codePointAt(0)!))
  const isRightToLeft = direction === 'rtl'
  if (direction === undefined || isRightToLeft === (props.Bidi ?? false)) return props
  return Object.assign(props.copy(), { Bidi: isRightToLeft || undefined }).share()
}

/** Some of its letters say how it runs. */
export function hasDirection(paragraph: CParagraph): boolean {
  return firstDirection(codePointsOf(paragraph)) !== undefined
}

function* codePointsOf(paragraph: CParagraph): Iterable<number> {
  for (const { elements } of runsOf(paragraph)) {
    for (const { codePoint } of elements) if (codePoint !== undefined) yield codePoint
  }
}
