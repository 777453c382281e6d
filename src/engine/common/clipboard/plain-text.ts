/** Text of documents as other programs write it, and back. */
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { BlockElement } from '../../word/text/block-element'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { endRunOf } from '../../word/text/paragraph/paragraph-content'
import { getMarkerText, getText } from '../../word/text/paragraph/paragraph-text'
import type { CParagraphProps } from '../../word/text/props/paragraph-props'
import type { CRunProps } from '../../word/text/props/run-props'
import { Character, validCodePoint } from '../../word/text/run/character-classes'
import { directedAs } from '../../word/text/typing/typed-direction'
import { createTextElement } from '../../word/text/run/run-content'
import type { CRunElement } from '../../word/text/run/run-element'
import { CTextRun } from '../../word/text/run/text-run'

/** A line for each paragraph and each row of a table, with tabs between its cells. Without the markers of lists. */
export function plainTextOf(content: readonly BlockElement[]): string {
  return paragraphsOf({ content })
    .map(paragraph => getText(paragraph, { tabText: '\t', lineBreakText: '\r\n', includeNumbering: false }))
    .join('')
}

/** What `paragraphsFromText` makes the same text of. The markers of lists are typed. */
export function typedTextOf(content: readonly BlockElement[]): string {
  return paragraphsOf({ content })
    .map(paragraph => {
      const marker = getMarkerText(paragraph)
      const text = getText(paragraph, { tabText: '\t', lineBreakText: '\v', includeNumbering: false })
      return marker === '' ? text : `${marker}\t${text}`
    })
    .join('')
}

/** Longer texts stand in several runs. */
const maxPastedRunLength = 10_000

export interface PlainTextLook {
  readonly paragraph?: Readonly<CParagraphProps> | undefined
  readonly run?: Readonly<CRunProps> | undefined
}

const lineFeed = 10
const carriageReturn = 13

/** A paragraph for each line. They stand nowhere yet. */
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
    paragraph.pr = directedAs(look.paragraph ?? paragraph.pr, getText(paragraph))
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
    const element = createTextElement(standIns.get(code) ?? validCodePoint(code))
    if (element) elements.push(element)
    if (elements.length >= maxPastedRunLength) endRun()
  }
  if (elements.length > 0 || runs.length > 0) endParagraph()
  return paragraphs
}

/** Spaces of other widths are those of the text. */
const standIns: ReadonlyMap<number, number> = new Map([
  [0xa0, Character.Space],
  [0x2009, Character.Tab],
])
