import { firstDirection } from '../../../common/libfont/bidi-queue'
import type { TextDirection } from '../../../common/libfont/font-types'
import type { BlockElement } from '../block-element'
import { isParagraph } from '../layout/paragraph-spacing'
import { mirrored } from '../paragraph/compile-formatting'
import { compiledProps, surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { containerOf } from '../paragraph/paragraph-commands'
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
 * Gives a paragraph without letters the direction of text that is added to it. Directly below right-to-left text, and
 * among the cells of a right-to-left table, a foreign name turns nothing.
 */
export function turnForText(paragraph: CParagraph, text: string): void {
  const { pr, previous } = paragraph
  if (directionOfLetters(paragraph) !== undefined) return
  const directed = directedAs(pr, text, sideOfText(paragraph))
  if (directed === pr) return
  if (pr.Bidi && (previous ? isRightToLeftText(previous) : isInRightToLeftTable(paragraph))) return
  setBidi(paragraph, directed.Bidi)
  setJc(paragraph, directed.Jc)
}

/**
 * Returns the properties of a new paragraph with this text, which has the formatting of `paragraph` and follows `above`.
 */
export function propsOfNewLine(paragraph: CParagraph, text: string, above: CParagraph): Readonly<CParagraphProps> {
  const { pr } = paragraph
  return pr.Bidi && isRightToLeftText(above) ? pr : directedAs(pr, text, sideOfText(paragraph))
}

function isRightToLeftText(element: BlockElement): boolean {
  return isParagraph(element) && !element.isEmpty() && compiledProps(element).ParaPr.Bidi === true
}

/** Whether the paragraph is in a table in which another cell begins with right-to-left text. */
function isInRightToLeftTable({ parent }: CParagraph): boolean {
  const cell = containerOf(parent)
  const table = cell?.outerContainer?.content.find(element => element.getContainers().includes(cell))
  const firstElements = table?.getContainers().map(({ content }) => content[0]) ?? []
  return firstElements.some(first => isParagraph(first) && directionOfLetters(first) === 'rtl')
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
