/*
 * Builds a finished word-processing document in memory. The text is typed first, with notes and
 * section breaks in between, because the breaks are what create the three sections. Only then does
 * the code pick up those sections in order and give them their settings, and the first one its
 * headers and footers. Everything is written through one document whose cursor moves along with
 * the typing, so the calls in the body must stay in reading order.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { moveCursorToEnd } from '../../../engine/word/blocks/container-cursor'
import { typeTextIn } from '../../../engine/word/blocks/container-typing'
import { insertSectionBreak } from '../../../engine/word/document/commands/section-break'
import { Document } from '../../../engine/word/document/document'
import { DocumentSettings } from '../../../engine/word/document/document-settings'
import { addNote, type NoteKind } from '../../../engine/word/document/fields/note-commands'
import { makeTextCurrent } from '../../../engine/word/document/position-types'
import { CHeaderFooterPart } from '../../../engine/word/sections/header-footer-part'
import type { CSectionProps } from '../../../engine/word/sections/section-props'
import {
  BorderPages,
  CLineNumbering,
  CPageBorders,
  CSectionColumns,
  CSectionSettings,
} from '../../../engine/word/sections/section-settings'
import { createFieldRuns } from '../../../engine/word/text/fields/field-char'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { isParagraph } from '../../../engine/word/text/layout/paragraph-spacing'
import type { ParagraphItem } from '../../../engine/word/text/item-contract'
import { CParagraphProps, Jc } from '../../../engine/word/text/props/paragraph-props'
import { BorderValue, CBorder } from '../../../engine/word/text/props/shading-border-measure'

const sentences = [
  'In spring the boats came back into the water, one after the other, and the crane had no rest.',
  'The old quay got new planks, which are said to last for thirty years.',
  'Forty children learned to sail, and one of them found a bottle with a letter.',
  'In autumn the storm took two masts and nobody’s good mood.',
]

/**
 * Runs through the sentences in a circle, so any count works. story(3, 20) starts with the storm,
 * goes on with the boats and makes five full rounds.
 */
const story = (first: number, count: number): string =>
  Array.from({ length: count }, (_, i) => sentences[(first + i) % sentences.length]).join(' ')

const frame = new CBorder({ Value: BorderValue.Single, Size: 0.7, Space: 8 })

/**
 * Creates a yearbook with sections in one and two columns, three kinds of headers, notes, line numbers and a framed
 * first page.
 */
export function createYearbook(): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  objectRegistry.whileLoading(() => runWithoutHistory(() => write(document)))
  return document
}

function write(document: Document): void {
  // Replaces the settings as a whole instead of merging them. What a section should keep has to be
  // passed again, as the type of the second section is below.
  const set = (section: CSectionProps, settings: ConstructorParameters<typeof CSectionSettings>[0]): void => {
    section.settings = new CSectionSettings(settings).share()
  }
  const text = (content: string): void => typeTextIn(document, content)
  // addNote may return nothing, and then the content is dropped. Either way the body becomes the
  // current text again before the next piece is typed.
  const note = (kind: NoteKind, content: string, mark?: string): void => {
    const added = addNote(document, kind, mark)
    if (added) typeTextIn(added, content)
    makeTextCurrent(document, document)
  }
  // The even header and footer set at the end count only with this switch on. The first footer
  // depends in the same way on titlePg of its section.
  document.settings = new DocumentSettings({ evenAndOddHeaders: true }).share()
  text(`The Year at the Harbour\n${story(0, 6)}`)
  note('footnote', 'The harbour master counted them twice.')
  text(`\n${story(1, 9)}\n${story(2, 30)}`)
  // Ten rounds of the four sentences in one footnote, so the layout also gets a note far longer
  // than a line.
  note('footnote', story(0, 40))
  text(`\n${story(3, 20)}`)
  insertSectionBreak(document, 'continuous')
  text(`Stories\n${story(2, 24)}`)
  note('endnote', 'Told by Joan Reed.')
  text(`\n${story(0, 16)}`)
  note('footnote', 'With thanks to the yard.', '*')
  text(`\n${story(1, 12)}`)
  insertSectionBreak(document, 'nextPage')
  text(`Minutes\n${story(0, 40)}`)
  moveCursorToEnd(document)

  // Two breaks make three sections, listed in document order. The non-null assertions below rest
  // on that, so adding or removing a break above means revisiting these lines.
  const [first, second, third] = document.sections.entries.map(({ section }) => section)
  const borders = { left: frame, top: frame, right: frame, bottom: frame, pages: BorderPages.First, isFromPage: true }
  set(first!, { titlePg: true, pgBorders: new CPageBorders(borders) })
  set(second!, { type: 'continuous', cols: new CSectionColumns({ num: 2, sep: true, space: 10 }) })
  // Only every fifth line shows its number: 5, 10, 15 and so on.
  set(third!, { lnNumType: new CLineNumbering({ countBy: 5 }) })
  // The text goes into the paragraph a new part starts with; if the part began with something
  // else, the items would be left out. The parameter Jc hides the imported one in here, which lets
  // it be passed on by its short name.
  const part = (kind: 'header' | 'footer', Jc: Jc, ...items: readonly ParagraphItem[]): CHeaderFooterPart => {
    const newPart = new CHeaderFooterPart(document.headersFooters, kind)
    const [paragraph] = newPart.content.content
    if (isParagraph(paragraph)) {
      paragraph.pr = new CParagraphProps({ PStyle: document.styles.findIdByName(kind), Jc }).share()
      paragraph.fill(items)
    }
    return newPart
  }
  // A function and not a constant, so that each of the three footers gets runs of its own. The
  // fields start with the result 1, which reads as "Page 1 of 1" until they are computed.
  const pageOf = (): readonly ParagraphItem[] => [
    createTextRun('Page '),
    ...createFieldRuns('PAGE', { result: '1' }),
    createTextRun(' of '),
    ...createFieldRuns('NUMPAGES', { result: '1' }),
  ]
  // Only the first section gets parts. In word-processing documents a section without its own
  // takes over those of the section before it.
  first!.headerReference.default = part('header', Jc.Right, createTextRun('The Year at the Harbour'))
  first!.headerReference.even = part('header', Jc.Left, createTextRun('Harbour Boats'))
  for (const slot of ['first', 'default', 'even'] as const) {
    first!.footerReference[slot] = part('footer', Jc.Center, ...pageOf())
  }
}
