/*
 * Builds documents with random commands and checks that they survive being written and read again.
 * Each seed drives one `Random`, which chooses the commands and also their arguments, so a seed
 * repeats its document as long as the list of commands and the order of the random calls stay the
 * same. The written bytes are read into a second document, which must then give the same text, the
 * same bytes and the same division into pages and lines.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { addCommentMarks } from '../blocks/comment-commands'
import { describe as describeText } from '../blocks/container.test-model'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import type { Document } from '../document/document'
import { pressKey } from '../document/document-keys'
import { selectBodyRange } from '../document/document-selection'
import { settingFields } from '../document/document-settings'
import './registrations'
import { WordEditor } from './word-editor'
import { finishLayout } from '../layout/layout-slices'
import { TestViewPort } from '../layout/view-port.test-model'
import { BreakKind } from '../text/item-contract'
import { DocComment, DocCommentData } from '../text/marks/doc-comment'
import { Jc } from '../text/props/paragraph-props'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'

beforeAll(() => installTestFonts('gg'))

const text = 'Some words, which take more than a line when they stand often enough on it. '

const press = (editor: WordEditor, key: string, { ctrl = false, shift = false } = {}): boolean =>
  pressKey(editor.document, { key, ctrlKey: ctrl, shiftKey: shift, metaKey: false })

/**
 * Commands are called wherever the cursor happens to be, so they have to cope with places where
 * they don't apply, such as removing a table outside of one. A method that is picked as a value
 * loses its `this`, which is why accepting and rejecting go through `call(editor)`. Adding,
 * removing or reordering entries changes the documents of existing seeds.
 */
const commands: readonly ((editor: WordEditor, random: Random) => unknown)[] = [
  (editor, random) => editor.zyl_enterText(random.pick('x', text, `${text}\n${text}${text}`)),
  editor => press(editor, 'Enter'),
  (editor, random) => press(editor, random.pick('Backspace', 'Delete'), { ctrl: random.below(2) === 0 }),
  (editor, random) => editor.zyl_setTextProperty('bold', random.below(2) === 0),
  (editor, random) => editor.zyl_toggleAlignment(random.pick(Jc.Left, Jc.Center)),
  (editor, random) => editor.zyl_setParagraphStyle(random.pick('heading 1', 'Normal')),
  (editor, random) => editor.zyl_setList(random.pick('•', '1.', '1.1.', '')),
  (editor, random) => editor.zyl_setParagraphProperty(random.pick('keepNext', 'keepLines'), random.below(2) === 0),
  (editor, random) => editor.zyl_addTable(random.pick(1, 3), 2),
  editor => editor.zyl_removeTable(),
  editor => editor.zyl_mergeTableCells(),
  editor => editor.zyl_splitTableCell(2, 1),
  (editor, random) => editor.zyl_addBreak(random.pick(BreakKind.Page, BreakKind.Line)),
  editor => press(editor, 'Tab'),
  (editor, random) => editor.zyl_addHyperlink({ address: 'http://a.example', text: random.pick('link', undefined) }),
  (editor, random) => editor.zyl_addBookmark(random.pick('place', 'other')),
  (editor, random) => editor.zyl_AddTableOfContents(random.pick(null, 'Contents')),
  editor => editor.zyl_updateFields(),
  (editor, random) => editor.zyl_setTableFormula(random.pick('=1+2', '=SUM(ABOVE)')),
  (editor, random) => editor.zyl_addFootnote(random.pick('*', undefined)),
  editor => editor.zyl_addEndnote(),
  (editor, random) => editor.zyl_addSectionBreak(random.pick('nextPage', 'continuous')),
  (editor, random) => editor.zyl_setColumns({ num: random.pick(1, 2), space: 5.08 }),
  ({ document }, random) => enterHeaderFooter(document, 0, random.pick('header', 'footer')),
  ({ document }) => leaveToBody(document),
  (editor, random) => random.pick(editor.zyl_AcceptAllChanges, editor.zyl_RejectAllChanges).call(editor),
  (editor, random) => editor.zyl_setWatermark(random.pick({ text: 'Draft' }, undefined)),
  ({ document }) => {
    const comment = new DocComment(new DocCommentData({ Text: 'Why?' }))
    // The comment is added to the document only if its marks could be placed. Otherwise it would
    // belong to no text.
    if (addCommentMarks(document, comment.id)) document.comments.add(comment)
  },
  ({ document }, random) => settingFields.trackRevisions.set(document, random.below(2) === 0),
]

/**
 * Puts an emptied copy of the core properties into the document before writing, so that they can't
 * make the bytes of two documents differ. This changes the document that is passed in.
 */
function write(document: Document): Uint8Array {
  const { props } = document.coreProps
  document.coreProps.props = props.copy().clear().share()
  return writeDocyFile(document)
}

/** For each paragraph, the pages on which it stands and the lines that it has there. */
function pagesOf(document: Document): readonly unknown[] {
  // Pages and lines are results of the layout, so it has to be complete before they are read.
  finishLayout(document)
  return document.paragraphs.map(({ pages, lines, placement }) => [placement.page, pages.length, lines.length])
}

describe('documents made by random commands', () => {
  // The seeds are 0 to 11. The title contains the seed, so a failing document can be made again on
  // its own.
  test.each(Array.from({ length: 12 }, (_, seed) => seed))('seed %i', seed => {
    resetEngine()
    installTestFonts('gg')
    // A fixed clock keeps times that get into the document the same in each run of a seed.
    platform.now = () => 1_700_000_000_123
    const random = new Random(seed)
    const editor = new WordEditor()
    const { document } = editor
    document.viewPort = new TestViewPort()
    for (let step = 0; step < 50; step++) {
      // Moving the cursor first, and now and then selecting a range, lets the commands meet the
      // middle of text, cells and selections, and not only the end of what was typed last.
      for (let count = random.below(4); count > 0; count--) press(editor, random.pick('ArrowLeft', 'ArrowUp', 'End'))
      if (random.below(6) === 0) selectBodyRange(document, random.below(5), random.below(9))
      // The chosen command gets the same `random`, so its arguments follow from the seed too.
      random.pick(...commands)(editor, random)
    }
    const bytes = write(document)
    const reopened = editor.createDocument()
    readDocyFile(bytes, reopened)
    // Text is compared first, because its differences are the easiest to read. Cursor and
    // selection are left out, since the reopened document doesn't share them.
    expect(describeText(reopened, { withMarks: false })).toBe(describeText(document, { withMarks: false }))
    // Writing the reopened document again also reveals properties that were lost or altered in
    // reading but don't show in the text.
    expect(Buffer.from(write(reopened)).equals(bytes)).toBe(true)
    expect(pagesOf(reopened)).toEqual(pagesOf(document))
  })
})
