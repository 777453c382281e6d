/*
 * Makes seeded random edits to a document with tiny pages and checks that the notes stay in valid
 * places after each one. The saved file of every recorded history state is kept in a map, and
 * undoing back to the start must reproduce those files. After redoing, the changes are replayed in
 * a second editor, whose texts must match, and the saved bytes are read into a new document, which
 * must give the same places. `open` resets the engine, so whatever the later comparisons need from
 * the first editor is gathered before it is called again.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { changeBytes } from '../../common/base/history/sent-changes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { describe } from '../blocks/container.test-model'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import type { Document } from '../document/document'
import { updateNotes } from '../document/document-notes'
import { pressKey } from '../document/document-keys'
import { textsOf } from '../document/document-texts'
import { addInlineTable } from '../document/inline-table'
import { makeTextCurrent } from '../document/position-types'
import { finishLayout } from '../layout/layout-slices'
import { CPageMargins, CPageSize, CSectionSettings } from '../sections/section-settings'
import { checkNotes } from './placed-notes.test-model'
import './registrations'
import { WordEditor } from './word-editor'

function open(): WordEditor {
  resetEngine()
  installTestFonts('gg')
  // The clock stands still, so that a time taken from it can't make two saved files differ.
  platform.now = () => 1_700_000_000_000
  const editor = new WordEditor()
  // Files can store these small page sizes exactly.
  const pgMar = new CPageMargins({ left: 5.08, right: 5.08, top: 5.08, bottom: 5.08, header: 0, footer: 0 })
  // Leaves 66.04 by 50.8 mm for text, so a few edits already move lines and notes to other pages.
  // With two columns and 5.08 mm between them, each column is 30.48 mm wide.
  editor.document.lastSection.settings = new CSectionSettings({
    pgSz: new CPageSize({ w: 76.2, h: 60.96 }),
    pgMar,
  }).share()
  // The settings were assigned directly instead of by a command, so the content is marked for
  // layout by hand.
  editor.document.markAllChanged()
  finishLayout(editor.document)
  return editor
}

const text = 'Some words, which take more than a line when they stand often enough on it. '

const press = (editor: WordEditor, key: string): boolean =>
  pressKey(editor.document, { key, ctrlKey: false, shiftKey: false, metaKey: false })

type Command = (editor: WordEditor, random: Random) => unknown

/**
 * A seed stands for a series of picks from this list. Adding, removing or reordering entries
 * changes what the seeds of the test do.
 */
const commands: readonly Command[] = [
  (editor, random) => editor.zyl_enterText(random.pick('x', text, `${text}\n${text}${text}`)),
  (editor, random) => editor.zyl_enterText(random.pick('y', text.repeat(9))),
  editor => press(editor, 'Enter'),
  (editor, random) => press(editor, random.pick('Backspace', 'Delete')),
  editor => editor.zyl_addFootnote(),
  editor => editor.zyl_addFootnote('*'),
  editor => editor.zyl_addEndnote(),
  (editor, random) => editor.zyl_addSectionBreak(random.pick('nextPage', 'continuous')),
  (editor, random) => editor.zyl_setColumns({ num: random.pick(1, 2), space: 5.08 }),
  (editor, random) => editor.zyl_setNoteSettings('endnotes', { pos: random.pick('docEnd', 'sectEnd') }, false),
  (editor, random) => editor.zyl_setNoteSettings('footnotes', { numRestart: random.pick(0, 1, 2) }, true),
]

/**
 * Does nothing while the document has no notes. Otherwise a random note becomes the current text
 * before the table is added.
 */
const addTableToNote: Command = ({ document }, random) => {
  const notes = [...document.footnotes.notes, ...document.endnotes.notes]
  if (notes.length === 0) return
  makeTextCurrent(document, random.pick(...notes))
  document.runAction(0, () => void addInlineTable(document, 1, random.pick(2, 5)))
}

/**
 * Goes back to the body first, then picks any of the document's texts in one of three cases. The
 * chosen container needs at least one element, since the index is drawn below its length.
 */
function moveAnywhere({ document }: WordEditor, random: Random): void {
  document.removeSelection()
  leaveToBody(document)
  const container = random.below(3) === 0 ? random.pick(...textsOf(document)) : document
  makeTextCurrent(document, container)
  container.cursor.index = random.below(container.content.length)
  const element = container.content[container.cursor.index]!
  if (random.below(2) === 0) element.moveCursorToEnd()
  else element.moveCursorToStart()
}

/** Returns the document's file with cleared core properties, so that it counts as the first revision. */
function write(document: Document): Buffer {
  // This changes the document itself: its core properties stay cleared after saving.
  document.coreProps.props = document.coreProps.props.copy().clear().share()
  return Buffer.from(writeDocyFile(document))
}

/** Returns the places of lines, notes and headers. */
function placesIn(document: Document): readonly unknown[] {
  finishLayout(document)
  const { footnotes, endnotes, pages, headersFooters } = document
  const notes = [footnotes, endnotes].flatMap(manager =>
    [...pages.keys()].flatMap(page =>
      manager.partsOn(page).map(({ note, part }) => {
        // Notes are identified by index, because objects of two documents can't be compared. Part
        // 0 of the fourth note on page 1 at y 12.34 gives "1,3,0,123".
        return [page, manager.notes.indexOf(note), part, Math.round(note.columns[part]!.y * 10)].join()
      }),
    ),
  )
  const lines = document.paragraphs.map(({ parts }) =>
    parts.map(({ page, column, lastLine }) => [page, column, lastLine]),
  )
  return [notes, lines, [...pages.keys()].map(page => headersFooters.getBodyLimits(page)?.top.toFixed(3))]
}

// With the later seeds, notes and headers once kept their old places after a change.
test.each([
  ...[0, 1, 2, 3, 4, 5, 1010, 1142, 3080, 5021].map(seed => ({ seed, used: commands })),
  // With the last two seeds, tables in notes were once cut off.
  ...[0, 1, 2, 162, 752].map(seed => ({ seed, used: [...commands, addTableToNote] })),
])(
  'seed $seed with $used.length kinds of commands: notes are in the right places after changes, undo, redo and reopening',
  ({ seed, used }) => {
    const random = new Random(seed)
    const editor = open()
    const { document, history } = editor
    // Latin-1 maps each byte to one character, so equal strings mean equal files.
    const saved = () => write(document).toString('latin1')
    const states = new Map([[history.currentState, saved()]])
    for (let step = 0; step < 50; step++) {
      moveAnywhere(editor, random)
      if (random.below(12) === 0) {
        enterHeaderFooter(document, random.below(document.pages.length), random.pick('header', 'footer'))
        // Recorded here too, because undo may stop at this state, and a state without an entry
        // fails the comparison.
        states.set(history.currentState, saved())
      }
      random.pick(...used)(editor, random)
      states.set(history.currentState, saved())
      finishLayout(document)
      checkNotes(document)
    }
    const bytes = write(document)
    const places = placesIn(document)
    const written = textsOf(document).map(container => describe(container, { withMarks: false }))
    while (history.canUndo()) {
      editor.zyl_undo()
      expect(saved() === states.get(history.currentState)).toBe(true)
    }
    // Returns to the final state, which `written` describes, before the changes are collected for
    // the other editor.
    while (history.canRedo()) editor.zyl_redo()
    finishLayout(document)
    checkNotes(document)
    const sent = changeBytes(history)
    // Starts from the same document as the first editor, which the changes need as their base.
    const other = open()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(textsOf(other.document).map(container => describe(container, { withMarks: false }))).toEqual(written)

    // A reopened document is laid out from the start, and everything must be in the same place there.
    const reopened = open().createDocument()
    // The page size now comes from the file, as this document doesn't get the settings that `open`
    // assigns.
    readDocyFile(bytes, reopened)
    expect(write(reopened).equals(bytes)).toBe(true)
    updateNotes(reopened)
    expect(placesIn(reopened)).toEqual(places)
  },
)
