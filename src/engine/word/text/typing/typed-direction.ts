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
  const isSame = direction === undefined || (direction === 'rtl') === (props.Bidi ?? false)
  return isSame ? props : turned(props, side)
}

/** Returns the paragraph properties with the opposite direction. For `side`, see `directedAs`. */
function turned(props: Readonly<CParagraphProps>, side?: Jc): Readonly<CParagraphProps> {
  const result = Object.assign(props.copy(), { Bidi: !props.Bidi || undefined })
  const otherSide = mirrored(side)
  if (otherSide !== side) result.Jc = otherSide
  return result.share()
}

/**
 * Returns the alignment of the text. Undefined in text documents, where the same alignment means the opposite side in
 * right-to-left text.
 */
export function sideOfText(paragraph: CParagraph): Jc | undefined {
  return surroundingsOf(paragraph).numbering ? undefined : (compiledProps(paragraph).ParaPr.Jc ?? Jc.Left)
}

/**
 * Gives a paragraph without letters the direction of text that is added to it. A right-to-left paragraph stays as it is,
 * because its text often begins with a foreign name.
 */
export function turnForText(paragraph: CParagraph, text: string): void {
  if (directionOfLetters(paragraph) === undefined) setDirection(paragraph, propsOfNextLine(paragraph, text))
}

/** Returns the properties of a new paragraph with this text, which follows `paragraph` and continues its formatting. */
export function propsOfNextLine(paragraph: CParagraph, text: string): Readonly<CParagraphProps> {
  return paragraph.pr.Bidi ? paragraph.pr : directedAs(paragraph.pr, text, sideOfText(paragraph))
}

/**
 * Makes an emptied paragraph left-to-right again, because a letter typed with the wrong keyboard may have turned it.
 * Below right-to-left text it stays as it is. Must not be called for a paragraph that only had figures.
 */
export function turnBackIfEmpty(paragraph: CParagraph): void {
  const { pr, previous } = paragraph
  if (!pr.Bidi || !paragraph.isEmpty()) return
  if (isParagraph(previous) && compiledProps(previous).ParaPr.Bidi) return
  setDirection(paragraph, turned(pr, sideOfText(paragraph)))
}

function setDirection(paragraph: CParagraph, { Bidi, Jc: alignment }: Readonly<CParagraphProps>): void {
  setBidi(paragraph, Bidi)
  setJc(paragraph, alignment)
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
