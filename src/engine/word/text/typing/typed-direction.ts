import { firstDirection } from '../../../common/libfont/bidi-queue'
import type { TextDirection } from '../../../common/libfont/font-types'
import { isParagraph } from '../layout/paragraph-spacing'
import { mirrored } from '../paragraph/compile-formatting'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { setBidi, setJc } from '../paragraph/paragraph-setters'
import { Jc, type CParagraphProps } from '../props/paragraph-props'

/**
 * Returns the paragraph properties with the direction of the text's first letter, because phones have no key for the
 * direction. Returns the given record if nothing changes. `side` is the alignment of the text if it doesn't depend on
 * the direction (see `sideOfText`). If the direction changes, left and right alignment are then exchanged.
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

/**
 * Returns the alignment of the text. Undefined in text documents, where the same alignment means the opposite side in
 * right-to-left text.
 */
export function sideOfText(paragraph: CParagraph): Jc | undefined {
  return surroundingsOf(paragraph).numbering ? undefined : (compiledProps(paragraph).ParaPr.Jc ?? Jc.Left)
}

/**
 * Gives a paragraph the direction of text that is added to it. A paragraph with letters keeps its direction, and so does
 * the next item of a document's right-to-left list, which often begins with a foreign name.
 */
export function turnForText(paragraph: CParagraph, text: string): void {
  const { previous, pr } = paragraph
  const list = turnedListOf(paragraph)
  const isNextItem = list !== undefined && isParagraph(previous) && turnedListOf(previous) === list
  if (isNextItem || directionOfLetters(paragraph) !== undefined) return
  const { Bidi, Jc: alignment } = directedAs(pr, text, sideOfText(paragraph))
  setBidi(paragraph, Bidi)
  setJc(paragraph, alignment)
}

/** Returns the properties of a new paragraph with this text, which follows `paragraph` and continues its formatting. */
export function propsOfNextLine(paragraph: CParagraph, text: string): Readonly<CParagraphProps> {
  const isNextItem = turnedListOf(paragraph) !== undefined
  return isNextItem ? paragraph.pr : directedAs(paragraph.pr, text, sideOfText(paragraph))
}

/** Returns the id of the right-to-left list that the paragraph belongs to. Text in shapes has markers, but no list. */
function turnedListOf({ pr, numPr }: CParagraph): string | undefined {
  return pr.Bidi && !numPr?.isNone ? numPr?.NumId : undefined
}

/** Returns the direction of the first letter, or undefined if there is none. */
export function directionOfLetters(paragraph: CParagraph): TextDirection | undefined {
  return firstDirection(codePointsOf(paragraph))
}

function* codePointsOf(paragraph: CParagraph): Iterable<number> {
  for (const { elements } of runsOf(paragraph)) {
    for (const { codePoint } of elements) if (codePoint !== undefined) yield codePoint
  }
}
