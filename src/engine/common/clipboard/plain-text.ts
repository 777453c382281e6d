/** Conversion between document content and plain text. */
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CSelectedFragment } from '../../word/blocks/selected-fragment'
import type { BlockElement } from '../../word/text/block-element'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf } from '../../word/text/paragraph/paragraph-content'
import { getMarkerText, getText } from '../../word/text/paragraph/paragraph-text'
import type { CParagraphProps, Jc } from '../../word/text/props/paragraph-props'
import type { CRunProps } from '../../word/text/props/run-props'
import { Character, validCodePoint } from '../../word/text/run/character-classes'
import { directedAs } from '../../word/text/typing/typed-direction'
import { createTextElement } from '../../word/text/run/run-content'
import type { CRunElement } from '../../word/text/run/run-element'
import { CTextRun } from '../../word/text/run/text-run'

/**
 * Returns the content as plain text for other programs, without list markers. Each paragraph and each table row is a
 * line, and cells are separated by tabs.
 */
export function plainTextOf(content: readonly BlockElement[]): string {
  return paragraphsOf({ content })
    .map(paragraph => getText(paragraph, { tabText: '\t', lineBreakText: '\r\n', includeNumbering: false }))
    .join('')
}

/** Returns copied content as plain text, with a line break at its end only if the end of its last paragraph was copied. */
export function textOfFragment({ elements }: Pick<CSelectedFragment, 'elements'>): string {
  const text = plainTextOf(elements.map(({ element }) => element))
  return elements.at(-1)?.isSelectedWhole ? text : text.replace(/\r\n$/, '')
}

/**
 * Returns the content as plain text from which `paragraphsFromText` creates the same text. List markers are included.
 */
export function typedTextOf(content: readonly BlockElement[]): string {
  return paragraphsOf({ content })
    .map(paragraph => {
      const marker = getMarkerText(paragraph)
      const text = getText(paragraph, { tabText: '\t', lineBreakText: '\v', includeNumbering: false })
      return marker === '' ? text : `${marker}\t${text}`
    })
    .join('')
}

/** Largest number of characters in a run of pasted text. Longer text is split into several runs. */
const maxPastedRunLength = 10_000

/** Formatting for paragraphs that are created from plain text. */
export interface PlainTextLook {
  readonly paragraph?: Readonly<CParagraphProps> | undefined
  readonly run?: Readonly<CRunProps> | undefined
  /** Alignment of text in a shape, which is exchanged in right-to-left text (see `sideOfText`). */
  readonly side?: Jc | undefined
}

const lineFeed = 10
const carriageReturn = 13

/** Creates a paragraph for each line of `text`. The paragraphs aren't part of a document yet. */
export function paragraphsFromText(text: string, look: PlainTextLook = {}): readonly CParagraph[] {
  const paragraphs: CParagraph[] = []
  let runs: CTextRun[] = []
  let elements: CRunElement[] = []
  const endRun = (): void => {
    if (elements.length === 0) return
    const run = new CTextRun()
    if (look.run) run.pr = look.run
    run.fill(elements)
    runs.push(run)
    elements = []
  }
  const endParagraph = (): void => {
    endRun()
    const paragraph = new CParagraph()
    const end = endRunOf(paragraph)
    if (look.run && end) end.pr = paragraph.markPr = look.run
    paragraph.fill(runs)
    paragraph.pr = directedAs(look.paragraph ?? paragraph.pr, getText(paragraph), look.side)
    paragraphs.push(paragraph)
    runs = []
  }
  for (let i = 0; i < text.length; i++) {
    const code = text.codePointAt(i)!
    if (code > 0xffff) i++
    if (code === carriageReturn) continue
    if (code === lineFeed) {
      endParagraph()
      continue
    }
    const element = createTextElement(substitutes.get(code) ?? validCodePoint(code))
    if (element) elements.push(element)
    if (elements.length >= maxPastedRunLength) endRun()
  }
  if (elements.length > 0 || runs.length > 0) endParagraph()
  return paragraphs
}

/** Characters that are replaced in pasted text: a no-break space by a space, and a thin space by a tab. */
const substitutes: ReadonlyMap<number, number> = new Map([
  [0xa0, Character.Space],
  [0x2009, Character.Tab],
])
