/*
 * Measures layout and typing in a document of one page and in one of about a thousand, so that
 * costs which grow with the document become visible. Each document is built without history, laid
 * out in full once, and then edited in its body, a footnote and a header, with the changes laid
 * out after each letter. The cases share one document and its current text, so their order
 * matters: each must first make the text current in which it types.
 */
import { installTestFonts } from '../test/fonts'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { moveCursorToElement } from '../src/engine/word/blocks/container-cursor'
import { typeTextIn } from '../src/engine/word/blocks/container-typing'
import { enterHeaderFooter, leaveToBody } from '../src/engine/word/document/commands/header-footer-commands'
import { Document } from '../src/engine/word/document/document'
import { updateNotes } from '../src/engine/word/document/document-notes'
import { addNote } from '../src/engine/word/document/fields/note-commands'
import { currentText, makeTextCurrent } from '../src/engine/word/document/position-types'
import { finishLayout } from '../src/engine/word/layout/layout-slices'
import { layOutChanges } from '../src/engine/word/layout/relayout'
import { CSectionProps } from '../src/engine/word/sections/section-props'
import { createNote } from '../src/engine/word/sections/notes/note-copies'
import { createTextRun } from '../src/engine/word/text/fields/field-result'
import { isParagraph } from '../src/engine/word/text/layout/paragraph-spacing'
import { CFootnoteReference } from '../src/engine/word/text/run/note-references'
import { noRunProps } from '../src/engine/word/text/run/recorded-run-props'
import { CTextRun } from '../src/engine/word/text/run/text-run'
import { medianTime, time } from './support/measure'

installTestFonts('gg')

const sentence = 'The harbour was quiet in the morning, and the boats lay side by side. '
/**
 * Sets how many paragraphs stand for a page: 1,000 pages become 14,000 paragraphs. The real number
 * of pages follows from layout.
 */
const paragraphsOnPage = 14

function print(what: string, value: number): void {
  console.log(what.padEnd(60), `${value.toFixed(2).padStart(8)} ms`)
}

function createDocument(pages: number, sections: number, notes: number): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const count = pages * paragraphsOnPage
      const paragraphs = Array.from({ length: count }, (_, i) => {
        const paragraph = document.createParagraph()
        const items = [createTextRun(sentence.repeat(5), noRunProps)]
        // Spreads the notes evenly: a paragraph gets one where the rounded-down share of notes
        // steps up. With 5,000 notes in 14,000 paragraphs the first is at index 2, since 10,000 /
        // 14,000 gives 0 and 15,000 / 14,000 gives 1. With one note in 14 paragraphs it is the
        // last paragraph.
        if (Math.floor((i * notes) / count) !== Math.floor(((i + 1) * notes) / count)) {
          const note = createNote(document)
          const [first] = note.content
          if (isParagraph(first)) first.fill([createTextRun(sentence, noRunProps)])
          const reference = new CTextRun()
          reference.fill([new CFootnoteReference(note)])
          items.push(reference)
        }
        paragraph.fill(items)
        // A section ends at every 140th index when 14,000 paragraphs make 100 sections. That gives
        // 99 ends, from 140 to 13,860, and the text after the last one is the hundredth section.
        // With a single section no paragraph gets one.
        if (i > 0 && i % Math.ceil(count / sections) === 0) paragraph.sectPr = new CSectionProps(document)
        return paragraph
      })
      // Removes what a new document starts with, so that it holds just the paragraphs made here.
      document.takeOut(0, document.content.length)
      document.putIn(0, paragraphs)
    }),
  )
  // Set after the document is built, so that the undo steps begin with the edits measured below.
  useHistory(new History(document))
  return document
}

for (const [pages, sections, notes] of [
  [1, 1, 1],
  [1000, 100, 5000],
] as const) {
  const document = createDocument(pages, sections, notes)
  const name = `${pages} pages, ${sections} sections, ${notes} notes:`
  print(
    `${name} layout`,
    time(() => {
      updateNotes(document)
      finishLayout(document)
    }),
  )
  // Index 5 exists in both documents, as the smaller one has 14 paragraphs.
  moveCursorToElement(document, document.content[5]!, 'start')
  const letter = (): void => {
    typeTextIn(document, 'x')
    layOutChanges(document)
  }
  // One letter is typed ahead of the timing, so that work needed just once after the full layout
  // does not count.
  letter()
  print(`${name} a typed letter`, medianTime(letter, 40))
  print(
    `${name} the number of a page`,
    medianTime(() => document.getPageNumberInfo(pages - 1), 40),
  )
  const [note] = document.footnotes.notes
  if (note) makeTextCurrent(document, note)
  // Looks up the current text at each call, so the same function types in the note here and in the
  // header further down.
  const inNote = (): void => {
    typeTextIn(currentText(document), 'x')
    layOutChanges(document)
  }
  print(`${name} a letter in a note`, medianTime(inNote, 40))
  // Returns from the note to the body before the header is entered.
  makeTextCurrent(document, document)
  enterHeaderFooter(document, 0, 'header')
  print(`${name} a letter in a header`, medianTime(inNote, 40))
  leaveToBody(document)
  // Timed once, because each repetition would add another note. It goes in front of the existing
  // ones, so the numbers of up to 5,000 notes after it have to move on by one.
  print(
    `${name} a new first note, without layout`,
    time(() => {
      moveCursorToElement(document, document.content[0]!, 'start')
      addNote(document, 'footnote')
      // Makes the body current again, whatever text the new note has left as the current one.
      makeTextCurrent(document, document)
      updateNotes(document)
    }),
  )
}
