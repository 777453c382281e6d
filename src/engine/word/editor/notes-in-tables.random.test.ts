/*
 * Lays out random documents on small pages, with footnotes in the cells of a table and in the text
 * around it. For each seed, a document is built and then three times laid out, checked with
 * `checkNotes` and extended at a random place. The places of lines and notes after these updates
 * must equal those of a layout for which everything was marked as changed. Finally the page of
 * each note is compared with the page of its reference.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import type { CBlockContainer } from '../blocks/block-container'
import { moveCursorToElement, moveCursorToEnd } from '../blocks/container-cursor'
import { typeTextIn } from '../blocks/container-typing'
import type { Document } from '../document/document'
import { textDocument } from '../document/document.test-model'
import { addNote } from '../document/fields/note-commands'
import { addInlineTable } from '../document/inline-table'
import { makeTextCurrent } from '../document/position-types'
import { finishLayout } from '../layout/layout-slices'
import { CPageMargins, CPageSize, CSectionSettings } from '../sections/section-settings'
import { cellFields, rowFields } from '../tables/row-cell-changes'
import { Table } from '../tables/table'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CellTextDirection } from '../text/props/cell-props'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { checkNotes } from './placed-notes.test-model'
import './registrations'

beforeAll(() => installTestFonts('gg'))

/** Appends random text with notes to a container. Some notes are longer than a page. */
function write(document: Document, container: CBlockContainer, random: Random): void {
  // The result is empty if the random number is 0, so paragraphs and notes without text occur as
  // well.
  const words = (most: number): string => 'some words '.repeat(random.below(most))
  // The loop includes 0, so a container gets one to three parts.
  for (let part = random.below(3); part >= 0; part--) {
    // Repeated for each part, because the cursor is in the note after one was added, and the next
    // note must be referred to from the container again.
    makeTextCurrent(document, container)
    moveCursorToEnd(container)
    typeTextIn(container, words(random.pick(3, 3, 12)) + random.pick('', '', '\n'))
    if (random.below(4) > 0) continue
    const note = addNote(document, 'footnote')
    if (note) typeTextIn(note, words(random.pick(4, 9, 60)))
  }
}

function randomDocument(random: Random): Document {
  const document = textDocument('line¶'.repeat(random.below(9)))
  // With margins of 5, the pages leave 70 by 60 or 70 by 80 for text and notes, so a few notes are
  // enough to fill one.
  document.lastSection.settings = new CSectionSettings({
    pgSz: new CPageSize({ w: 80, h: random.pick(70, 90) }),
    pgMar: new CPageMargins({ left: 5, right: 5, top: 5, bottom: 5, header: 0, footer: 0 }),
  }).share()
  moveCursorToEnd(document)
  addInlineTable(document, 1 + random.below(3), 3 + random.below(9))
  const table = document.content.find(element => element instanceof Table)!
  if (random.below(3) === 0) rowFields.TableHeader.set(table.rows[0]!, true)
  const turned = random.pick(...random.pick(...table.rows).cells)
  // In about a third of the documents one cell has turned text. Its notes are exempt from the last
  // check of the test.
  if (random.below(3) === 0) cellFields.TextDirection.set(turned, CellTextDirection.tbrl)
  for (const { cells } of table.rows) for (const { content } of cells) write(document, content, random)
  moveCursorToElement(document, document.content.at(-1)!)
  typeTextIn(document, 'line\n'.repeat(random.below(20)))
  write(document, document, random)
  // Paragraphs that are kept with the next one first take up room on one page and can then move to the next page.
  const behind = document.content.slice(table.index + 1).filter(isParagraph)
  if (random.below(2) === 0) for (const paragraph of behind) paragraphFields.KeepNext.set(paragraph, true)
  return document
}

/** Returns the places of all lines and footnotes. */
function placesIn({ paragraphs, pages, footnotes }: Document): unknown {
  // Rounding to two decimals keeps tiny differences between sums from counting as a different
  // place.
  return {
    lines: paragraphs.map(({ parts }) => parts.map(({ page, y, lastLine }) => [page, y.toFixed(2), lastLine].join())),
    notes: [...pages.keys()].map(page => footnotes.partsOn(page).map(({ note, part }) => [note.id, part].join())),
  }
}

test.each(Array.from({ length: 60 }, (_, seed) => seed))(
  'seed %i: footnotes in tables are below all text, and an updated layout equals a new one',
  seed => {
    const random = new Random(seed)
    const document = randomDocument(random)
    const table = document.content.find(element => element instanceof Table)!
    for (let step = 0; step < 3; step++) {
      finishLayout(document)
      checkNotes(document)
      // The content of the cell is listed twice, so about two of three changes are made in the
      // table and the others at the end of the body.
      const { content } = random.pick(...random.pick(...table.rows).cells)
      write(document, random.pick(content, content, document), random)
    }
    finishLayout(document)
    const places = placesIn(document)
    // Without this, the next layout could keep what is already placed, and the comparison would
    // prove nothing.
    document.markAllChanged()
    finishLayout(document)
    expect(placesIn(document)).toEqual(places)

    // A note may only begin after the page of its reference if other notes have taken all the room, or if no line can
    // move to the next page with the note.
    const { footnotes } = document
    for (const note of footnotes.notes) {
      const { paragraph } = note.getNoteReference()!.run
      const line = paragraph!.lines.findIndex(({ notes }) => notes.includes(note.owner!.reference!))
      const { page } = paragraph!.parts.find(({ firstLine, lastLine }) => firstLine <= line && line <= lastLine)!
      const isTurned = containerOf(paragraph!.parent)?.transform !== undefined
      // A note begins on the page of its first column. If the reference is on page 1 and the note
      // begins on page 2, page 1 must at least hold part of some note.
      if (note.columns[0]!.page > page && !isTurned)
        expect(footnotes.partsOn(page).length, `page ${page}`).toBeGreaterThan(0)
    }
  },
)
