/*
 * Checks selections that run through several footnotes of one document. `open` builds three notes
 * and leaves the cursor inside the second; the tests then press keys or drag a finger and compare
 * the text of the notes. In that text a bar is the cursor and square brackets enclose the
 * selection. A note keeps a cursor of its own while another note is current, so bars also show up
 * in notes where nobody is typing. Points for the finger come from the layout, so the document is
 * laid out before they are computed.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { resetEngine } from '../../common/base/reset-engine'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { paragraphsOf } from '../blocks/container-selection'
import { describe } from '../blocks/container.test-model'
import './registrations'
import { WordEditor } from './word-editor'
import { finishLayout } from '../layout/layout-slices'
import { DocPosType } from '../text/block-element'
import { correctContent } from '../text/paragraph/content-correction'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getText } from '../text/paragraph/paragraph-text'
import { trackChanges } from '../text/props/track-changes-state'
import { pressKey } from '../document/document-keys'
import { CDocProtectProps, setProtection } from '../document/document-protection'
import { CRangeMark, CRangePermission, EditorGroup } from '../document/range-marks'
import { currentText, makeTextCurrent } from '../document/position-types'
import { getDocumentSelectionBounds } from '../document/selected-texts'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Opens a document with three notes. The cursor is after the second letter of the second note. */
function open() {
  const editor = new WordEditor()
  const { document } = editor
  for (const text of ['one', 'two', 'six']) {
    editor.zyl_enterText('x')
    editor.zyl_addFootnote()
    editor.zyl_enterText(text)
    // Typing the note left the cursor in the note. Without this line the next `x` and its footnote
    // would not go into the body text.
    document.cursor.type = DocPosType.Content
  }
  finishLayout(document)
  makeTextCurrent(document, document.footnotes.notes[1]!)
  // Typing left the cursor of the note behind `two`, so one step to the left gives `tw|o`.
  // Starting inside a word lets the tests see a note that is partly selected.
  press(editor, 'ArrowLeft')
  return editor
}

const press = ({ document }: WordEditor, key: string, modifiers = '') =>
  pressKey(document, {
    key,
    ctrlKey: modifiers.includes('Ctrl'),
    shiftKey: modifiers.includes('Shift'),
    metaKey: false,
  })

/** Returns the texts of the notes without their numbers. */
const notes = ({ document }: WordEditor): readonly string[] =>
  document.footnotes.notes.map(note => describe(note).replace('{10} ', ''))

/**
 * Returns a point of the page in the first line of a note. `offset` is its distance from the left edge of the note, in
 * mm.
 */
function placeOf({ document }: WordEditor, note: number, offset: number) {
  // The columns read below come from the layout of the notes, so that is settled first. The 2 mm
  // added to `y` bring the point from the top edge of the column into its first line.
  document.footnotes.settle()
  const { x, y, page } = document.footnotes.notes[note]!.columns[0]!
  return { x: x + offset, y: y + 2, page }
}

test('keys extend the selection from note to note, and Ctrl+Home moves the cursor out of the notes', () => {
  const editor = open()
  const { document } = editor
  expect(notes(editor)).toEqual(['one|', 'tw|o', 'six|'])
  press(editor, 'End', 'Ctrl+Shift')
  expect(notes(editor)).toEqual(['one|', 'tw[o]|', '[six]|'])
  // The fixed end of the selection stays between `w` and `o`. Moving the other end from the last
  // note to the first therefore drops `o` and `six` and selects `one` and `tw` instead.
  press(editor, 'Home', 'Ctrl+Shift')
  expect(notes(editor)).toEqual(['|[one]', '|[tw]o', 'six|'])
  // An arrow key without Shift collapses the selection to its end on that side. Here that is the
  // fixed end in the second note, which becomes the current text.
  press(editor, 'ArrowRight')
  expect(notes(editor)).toEqual(['one|', 'tw|o', 'six|'])
  expect(currentText(document)).toBe(document.footnotes.notes[1])
  press(editor, 'a', 'Ctrl')
  // A note number is inserted only into a single note with the cursor, but several notes are selected here.
  editor.zyl_addFootnote()
  expect(notes(editor)).toEqual(['[one]|', '[two]|', '[six]|'])
  press(editor, 'Home', 'Ctrl')
  expect([notes(editor), describe(document)]).toEqual([['one|', 'tw|o', 'six|'], '|x{9}x{9}x{9}'])
})

test('dragging a finger selects from note to note, in both directions', () => {
  const editor = open()
  const { pointer } = editor
  const moveTo = (note: number, offset: number): readonly string[] => {
    pointer.move(placeOf(editor, note, offset))
    return notes(editor)
  }
  pointer.down(placeOf(editor, 0, 0))
  // 100 mm is far to the right of three letters, so the finger counts as being behind the text and
  // the whole note is selected.
  expect(moveTo(2, 100)).toEqual(['[one]|', '[two]|', '[six]|'])
  // Going back to the first note must clear the notes passed before. The second one shows its
  // earlier cursor `tw|o` again.
  expect(moveTo(0, 100)).toEqual(['[one]|', 'tw|o', 'six|'])
  expect(moveTo(1, 100)).toEqual(['[one]|', '[two]|', 'six|'])
  pointer.up()
  expect(getDocumentSelectionBounds(editor.document)).toMatchObject({ direction: 1 })
  // The start handle is dragged past the end handle.
  pointer.grabHandle('start')
  // The end of the selection, behind `two`, stays fixed while the start handle moves behind `six`.
  // The selection now lies between these points, so `one` is free and nothing of `two` is
  // selected.
  expect(moveTo(2, 100)).toEqual(['one|', 'two|', '[six]|'])
  pointer.up()
  pointer.down(placeOf(editor, 0, 0))
  pointer.up()
  expect(notes(editor)).toEqual(['|one', 'two|', 'six|'])
})

test('dragging a finger selects in a note while the whole body text is selected', () => {
  const editor = open()
  const { document, pointer } = editor
  // `open` leaves the cursor in a note. The body text must be current here, or the line breaks and
  // Ctrl+A would go to that note.
  makeTextCurrent(document, document)
  press(editor, 'End', 'Ctrl')
  editor.zyl_enterText('\n'.repeat(100))
  finishLayout(document)
  press(editor, 'a', 'Ctrl')
  pointer.down(placeOf(editor, 0, 0))
  pointer.move(placeOf(editor, 0, 100))
  pointer.up()
  // Selecting in the note must also end the selection of the body text, or two selections would
  // exist at once.
  expect([notes(editor)[0], document.selection.isUsed]).toEqual(['[one]|', false])
})

test('text in several selected notes is formatted, removed and replaced in one undo step', () => {
  const editor = open()
  const selected = ['one|', 'tw[o]|', '[six]|']
  press(editor, 'End', 'Ctrl+Shift')
  editor.zyl_setTextProperty('bold', true)
  // `some` is enough because a note can be partly bold: in the second note the formatting applies
  // to `o` but not to `tw`.
  const isBold = editor.document.footnotes.notes.map(note =>
    paragraphsOf(note).some(paragraph => [...runsOf(paragraph)].some(({ pr }) => pr.Bold)),
  )
  expect(isBold).toEqual([false, true, true])
  press(editor, 'Delete')
  expect(notes(editor)).toEqual(['one|', 'tw|', '|'])
  editor.zyl_undo()
  expect(notes(editor)).toEqual(selected)
  editor.zyl_enterText('in')
  // Typed text goes to the start of the selection, so `tw` and `in` give `twin`. The third note
  // loses its text but stays as an empty note.
  expect(notes(editor)).toEqual(['one|', 'twin|', '|'])
  editor.zyl_undo()
  editor.zyl_undo()
  expect(notes(editor)).toEqual(selected)
})

// The selection covers the end of note 1 and the whole of note 2. If just note 2 is editable,
// nothing is removed, not even there; if both are, `two` shrinks to `tw` and `six` disappears.
test.each([
  [[2], ['one', 'two', 'six']],
  [
    [1, 2],
    ['one', 'tw', ''],
  ],
])(
  'in a protected document, text in several notes is removed only if all of them are editable (indexes of editable notes: %j)',
  (openNotes, remaining) => {
    const editor = open()
    const { document } = editor
    runWithoutHistory(() => {
      for (const index of openNotes) {
        const [paragraph] = paragraphsOf(document.footnotes.notes[index]!)
        const id = String(index)
        paragraph!.fill([new CRangeMark(id, false)])
        paragraph!.putIn(0, [new CRangeMark(id, true, new CRangePermission({ group: EditorGroup.Everyone }))])
        correctContent(paragraph!)
      }
    })
    // The paragraphs have received new content, so the cursor is placed afresh: End and ArrowLeft
    // lead to `tw|o`, and the last key selects from there to the end of the notes.
    makeTextCurrent(document, document.footnotes.notes[1]!)
    press(editor, 'End')
    press(editor, 'ArrowLeft')
    press(editor, 'End', 'Ctrl+Shift')
    setProtection(
      document,
      new CDocProtectProps({ editType: c_oZylEDocProtect.ReadOnly, isEnforced: true }).share(),
      '',
    )
    press(editor, 'Delete')
    expect(document.footnotes.notes.map(note => getText(paragraphsOf(note)[0]!).trim())).toEqual(remaining)
  },
)

test('the line above the notes is not drawn as a tracked change', () => {
  const editor = new WordEditor()
  const { document } = editor
  trackChanges.isOn = true
  editor.zyl_addFootnote()
  finishLayout(document)
  const drawn: number[] = []
  const renderer = silentRenderer({ drawHorizontalLine: (_: number, y: number) => drawn.push(y) })
  document.footnotes.drawPage(0, renderer)
  const top = document.footnotes.notes[0]!.columns[0]!.y
  // Lines at or below the top of the note belong to its text and are not counted. Drawn as a
  // tracked change, the separator would bring a further line above the note.
  expect(drawn.filter(y => y < top)).toHaveLength(1)
})
