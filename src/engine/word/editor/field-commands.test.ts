/*
 * Checks fields, notes, references and replacing in the word editor, mainly what happens to text
 * around a field when the field is updated. Documents are built from a short notation or by
 * typing, with "¶" between paragraphs, "|" as the cursor and square brackets around a selection.
 * Two helpers give the places just inside the two ends of a field's result, where it is easiest to
 * type on the wrong side. Page numbers depend on the layout, so several tests finish it before
 * they place the cursor or read a position.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { CDocAppProps } from '../../common/drawing/format/document-properties'
import { bytesOf, describe, textContainer } from '../blocks/container.test-model'
import { copySelected } from '../blocks/container-copy'
import { insertAtCursor } from '../blocks/fragment-insertion'
import { moveCursorToEnd, moveCursorToStart } from '../blocks/container-cursor'
import { c_oZylTableSelectionType } from '../blocks/container-table-commands'
import { selectAll } from '../blocks/container-selection'
import { PointerSelection } from '../blocks/pointer-selection'
import { getSelectedText } from '../blocks/text-queries'
import { extendSelectionOverFields } from '../document/commands/cursor-commands'
import { enterHeaderFooter } from '../document/commands/header-footer-commands'
import { CTableOfContentsPr } from '../document/fields/contents-settings'
import { addTableOfContents, addTableOfFigures, findTableOfContents } from '../document/fields/contents-tables'
import { insertCrossReference } from '../document/fields/cross-references'
import { insertComplexField, insertFieldAtCursor } from '../document/fields/insert-field'
import { moveCursorToPlace, selectBetween } from '../document/field-edits'
import { ActionFlag, request, runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { textsOf } from '../document/document-texts'
import { currentText, makeTextCurrent } from '../document/position-types'
import { finishLayout } from '../layout/layout-slices'
import { TestViewPort } from '../layout/view-port.test-model'
import { CFieldCharGroup } from '../text/fields/complex-field'
import { insertAtPlace } from '../text/containers/item-rows'
import { createFieldRuns } from '../text/fields/field-char'
import { createTextRun } from '../text/fields/field-result'
import { registerFieldDocument } from '../text/fields/field-document'
import type { TextPlace } from '../text/cursor/text-walk'
import { RefKind } from '../text/fields/ref-instruction'
import { stretchesOfResult } from '../text/fields/field-editing'
import { compiledRunProps, surroundingsOf, unscaledRunProps } from '../text/paragraph/compiled-props'
import { insertContentItems, removeContentItem, runsOf } from '../text/paragraph/paragraph-content'
import { setParagraphStyle } from '../text/paragraph/paragraph-style'
import { getText } from '../text/paragraph/paragraph-text'
import { BreakKind } from '../text/item-contract'
import { CRunProps } from '../text/props/run-props'
import { addDefaultStyle } from '../text/styles/default-styles'
import './registrations'
import { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

beforeEach(resetEngine)

const texts = ({ document }: WordEditor) =>
  document.paragraphs.map(paragraph => getText(paragraph, { paragraphSeparator: '' }))

/** Places before and after the result of a field, inside the field. */
const startOf = ({ separator }: CFieldCharGroup): TextPlace => ({ run: separator!.run!, position: 1 })
/**
 * A field character takes one position in its run: 1 is behind the separator, 0 is before the end
 * character.
 */
const endOf = ({ end }: CFieldCharGroup): TextPlace => ({ run: end!.run!, position: 0 })

/**
 * Joins the visible result from its stretches. Items without a code point count as U+FFFC, so they
 * can't go unnoticed in a comparison.
 */
const textOfField = (field: CFieldCharGroup) =>
  stretchesOfResult(field)
    .flatMap(({ run, position, count }) => run.elements.slice(position, position + count))
    .map(({ codePoint }) => String.fromCodePoint(codePoint ?? 0xfffc))
    .join('')

test('a reference keeps the formatting that a user has given it', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('a word')
  selectAll(document)
  editor.zyl_addBookmark('place')
  moveCursorToEnd(document)
  editor.zyl_enterText(': ')
  const field = insertFieldAtCursor(document, ' REF place ')!
  // Exactly the result is selected, without the characters that enclose the field.
  selectBetween(document, startOf(field), endOf(field))
  editor.zyl_setTextProperty('italic', true)
  editor.zyl_setTextProperty('bold', true)
  // The first formatting adds the switch that keeps it through updates, and the second one must
  // not add it again. Undoing both settings also restores the instruction.
  expect(field.instructionText).toBe(' REF place  \\* MERGEFORMAT ')
  const [{ run } = { run: undefined }] = stretchesOfResult(field)
  expect([texts(editor), run?.pr.Italic, run?.pr.Bold]).toEqual([['a word: a word'], true, true])
  editor.zyl_undo()
  editor.zyl_undo()
  expect(field.instructionText).toBe(' REF place ')
})

test("links aren't underlined while they are in a table of contents", () => {
  const editor = editorWith('one¶two¶three|')
  const { document } = editor
  const { styles } = surroundingsOf(document.paragraphs[0])
  const pr = new CRunProps({ RStyle: addDefaultStyle(styles, 'Hyperlink').id, Italic: true }).share()
  const entries = document.paragraphs.map(paragraph => [...runsOf(paragraph)][0]!)
  for (const run of entries) run.pr = pr
  const [begin, instruction, separator, end] = createFieldRuns(' TOC \\o ')
  // The field begins before the first paragraph's run and ends behind that of the second, so the
  // third link stays outside it and serves as the comparison.
  insertContentItems(document.paragraphs[0]!, 0, [begin!, instruction!, separator!])
  insertContentItems(document.paragraphs[1]!, 1, [end!])
  const looks = () => {
    finishLayout(document)
    // Two ways of computing the run properties are compared, since both have to leave out the
    // underline. The finished layout makes sure that the fields are taken into account.
    return entries.map(run => [compiledRunProps(run), unscaledRunProps(run)].map(props => props.Underline ?? false))
  }
  const [plain, underlined] = [
    [false, false],
    [true, true],
  ]
  expect(looks()).toEqual([plain, plain, underlined])
  expect(compiledRunProps(entries[0]!).Italic).toBe(true)
  // Removes the begin, instruction and separator at the start. Without a complete field, all three
  // links are underlined again.
  removeContentItem(document.paragraphs[0]!, 0, 3)
  expect(looks()).toEqual([underlined, underlined, underlined])
})

test('inserts a note after the selected text, even if the text was selected backwards', () => {
  // The cursor stands before the bracket, so the selection runs from "tw" back to "ne". The note
  // still goes behind "tw", the later end.
  const editor = editorWith('o|[ne¶tw]o')
  editor.zyl_addFootnote()
  expect(describe(editor.document, { withMarks: false })).toMatch(/^one¶tw\{\d+\}o$/)
})

test('inserts a note after the text of selected cells', () => {
  const editor = editorWith('<a;b|c>¶d')
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Table)
  editor.zyl_addFootnote()
  // The note lands at the end of the last selected cell, not behind the table.
  expect(describe(editor.document, { withMarks: false })).toBe('<a;bc{9}>¶d')
})

test('the sum of a selected table can be updated', () => {
  const editor = editorWith('<1;2;|>¶d')
  editor.zyl_setTableFormula('=SUM(ABOVE)')
  const [first] = editor.document.paragraphs
  moveCursorToPlace(editor.document, { run: [...runsOf(first!)][0]!, position: 0 })
  // Typing "5" before the "1" makes that cell 51. The sum still shows the old result, and an
  // update has to give 51 + 2 = 53.
  editor.zyl_enterText('5')
  for (const select of [
    () => editor.zyl_selectTablePart(c_oZylTableSelectionType.Table),
    () => editor.zyl_selectAll(),
  ]) {
    select()
    expect(editor.zyl_getSelectionFormat().hasField).toBe(true)
    editor.zyl_updateFields()
    expect(texts(editor)[2]).toMatch(/^53\s/)
    // Takes the update back, so that the second way of selecting starts from the outdated sum as
    // well.
    editor.zyl_undo()
  }
})

test('lines written above and below a table of contents stay when it is updated', () => {
  const editor = editorWith('|¶One')
  const { document } = editor
  setParagraphStyle(document.paragraphs[1]!, document.styles.headingStyleId(0))
  addTableOfContents(document)
  const field = findTableOfContents(document)!
  moveCursorToPlace(document, endOf(field))
  // The line break typed at the end of the table moves "Below" out of the field, where an update
  // can't replace it.
  editor.zyl_enterText('\nBelow')
  moveCursorToPlace(document, startOf(field))
  editor.zyl_enterText('\n')
  moveCursorToStart(document)
  editor.zyl_enterText('Above')
  // The place is computed anew after each edit, because typing can move the start of the field to
  // another paragraph.
  moveCursorToPlace(document, startOf(field))
  editor.zyl_enterText('Title\n')
  moveCursorToPlace(document, startOf(field))
  // The cursor is inside the field again, so the update applies to the table. The entry "One 1" is
  // the heading with its page, and the lines around it are the typed ones.
  editor.zyl_updateFields()
  expect(texts(editor)).toEqual(['Above', 'Title', 'One 1', 'Below', '', 'One'])
})

test('text that goes on after a field stays when the field is updated', () => {
  const editor = editorWith('page |')
  const { document } = editor
  const field = insertFieldAtCursor(document, ' SEQ a ')!
  finishLayout(document)
  moveCursorToPlace(document, endOf(field))
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_enterText(' and')
  // The second piece goes on from the cursor without a new move, so it has to land outside the
  // field next to the first.
  editor.zyl_enterText(' more')
  moveCursorToPlace(document, startOf(field))
  // The "7" is typed into the result itself. Unlike the text behind the field, it has to vanish
  // with the update, which leaves "page 1 and more".
  editor.zyl_enterText('7')
  editor.zyl_updateFields()
  expect(texts(editor)).toEqual(['page 1 and more'])
  const bold = [...runsOf(document.paragraphs[0]!)].filter(({ pr }) => pr.Bold).map(({ elements }) => elements.length)
  // One bold run of 9 characters: both typed pieces share a run, and the number isn't part of it.
  expect(bold).toEqual([' and more'.length])
})

test('a break, a note or pasted text after a field stays when the field is updated', () => {
  // Three ways of inserting that differ from plain typing. Each starts at the end inside the field
  // and has to put its content behind the field.
  for (const insert of [
    (editor: WordEditor) => editor.zyl_addBreak(BreakKind.Page),
    (editor: WordEditor) => editor.zyl_addFootnote(),
    ({ document }: WordEditor) =>
      runAction(document, DocumentAction.Paste, () => insertAtCursor(copySelected(textContainer('[ and]|')), document)),
  ]) {
    const editor = editorWith('|¶next')
    const { document } = editor
    const field = insertFieldAtCursor(document, ' SEQ a ')!
    finishLayout(document)
    moveCursorToPlace(document, endOf(field))
    insert(editor)
    // Taken after the insertion, so the comparison shows only what the update changes, which must
    // be nothing.
    const before = describe(document, { withMarks: false })
    moveCursorToPlace(document, startOf(field))
    editor.zyl_updateFields()
    expect(describe(document, { withMarks: false })).toBe(before)
  }
})

test('what is typed directly behind a page number is visible', () => {
  installTestFonts('gg')
  const editor = editorWith('|')
  const { document } = editor
  insertFieldAtCursor(document, ' PAGE ')
  finishLayout(document)
  // The press is far to the right of the short line, which puts the cursor behind the field at its
  // end.
  new PointerSelection(document).press(150, document.paragraphs[0]!.parts[0]!.y + 1, 0)
  editor.zyl_enterText('st')
  expect(texts(editor)).toEqual(['1st'])
})

test('a double tap on the first word of a field selects only the word', () => {
  installTestFonts('gg')
  const editor = editorWith('|')
  const { document } = editor
  const field = insertFieldAtCursor(document, ' SEQ a ')!
  // The result now reads "Number 1", so its first word is also the start of the field.
  insertAtPlace(startOf(field), [createTextRun('Number ')])
  finishLayout(document)
  const { x, y } = document.paragraphs[0]!.parts[0]!
  const selected = [1, 8].map(distance => {
    new PointerSelection(document).press(x + distance, y + 1, 0, { presses: 2 })
    // This extension is meant for selections that cross the edge of a field. A word at the very
    // start of the result must not grow into the whole field.
    extendSelectionOverFields(document)
    return getSelectedText(document)
  })
  expect(selected).toEqual(['Number', 'Number'])
})

test('Enter at the end of a field begins a line outside, but stays in the text field of a form', () => {
  // In the ordinary field, Enter leaves its end in the first paragraph and "City" comes outside.
  // In the form field the break belongs to the result, so the end of the field moves to the second
  // paragraph.
  for (const [instruction, isInside] of [
    [' SEQ a ', false],
    [' FORMTEXT ', true],
  ] as const) {
    const editor = editorWith('|')
    const { document } = editor
    insertFieldAtCursor(document, instruction)
    const field = document.fields.fields[0] as CFieldCharGroup
    if (isInside) insertAtPlace(startOf(field), [createTextRun('Street')])
    finishLayout(document)
    moveCursorToPlace(document, endOf(field))
    editor.zyl_enterText('\nCity')
    expect(endOf(field).run.paragraph).toBe(document.paragraphs[isInside ? 1 : 0])
  }
})

test('fields in a document that has just been opened know the pages that are laid out later', () => {
  const source = new WordEditor()
  // The stored count of 7 pages is deliberately unlike the real one, which shows later whether the
  // number comes from the properties or from the layout.
  source.document.appProps = new CDocAppProps({ Pages: 7 }).share()
  source.zyl_enterText('line\n'.repeat(200))
  source.zyl_addBookmark('Last')
  insertComplexField(source.document.paragraphs[0]!, 'PAGEREF Last')
  const last = source.document.pages.length

  const editor = new WordEditor()
  const { document } = editor
  // Frames are never run, so the layout stops after the first pages and doesn't continue by
  // itself.
  platform.requestFrame = () => 0
  document.viewPort = new TestViewPort()
  readDocyFile(writeDocyFile(source.document), document)
  registerFieldDocument(document)
  request(document, ActionFlag.All)
  // Only 2 pages are laid out, and the document reports the 7 pages of its properties meanwhile.
  expect([document.pages.length, document.getPageCount()]).toEqual([2, 7])
  // Shift+End selects the first line, where the field is. The update then needs the page of a
  // bookmark at the very end, so the whole document has to be laid out, and the page count becomes
  // the real one.
  pressKey(document, { key: 'End', shiftKey: true, ctrlKey: false, metaKey: false })
  editor.zyl_updateFields()
  expect([texts(editor)[0], document.getPageCount()]).toEqual([`line${last}`, last])
})

test('references to a note show its number, its page or its position', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('one two')
  editor.zyl_addFootnote()
  const [note] = document.footnotes.notes
  // Adding the note has moved the cursor into it. The references belong behind the note's mark in
  // the body, so the body is made current again.
  makeTextCurrent(document, document)
  moveCursorToEnd(document)
  const { FormattedNoteNumber, NoteNumber, PageNumber, AboveBelow } = RefKind
  const all = { isHyperlink: true, withAboveBelow: true }
  for (const kind of [FormattedNoteNumber, NoteNumber, PageNumber, AboveBelow]) {
    expect(insertCrossReference(document, note!, { kind, ...(kind === NoteNumber ? {} : all) })).toBe(true)
  }
  const fields = document.fields.fields.filter(field => field instanceof CFieldCharGroup)
  // The references follow the note, so those with a position say "above", and only the plain
  // number shows "1". All four use the same bookmark, which is made once.
  expect(fields.map(field => [field.instructionText, textOfField(field)])).toEqual([
    [' NOTEREF _Ref1 \\f  \\h \\p', 'above'],
    [' NOTEREF _Ref1', '1'],
    [' PAGEREF _Ref1 \\h \\p', 'above'],
    [' NOTEREF _Ref1 \\p  \\h', 'above'],
  ])
  // From a header, a note is neither above nor below.
  enterHeaderFooter(document, 0, 'header')
  expect(insertCrossReference(document, note!, { kind: AboveBelow })).toBe(false)
  expect(insertCrossReference(document, note!, { kind: NoteNumber })).toBe(true)
})

test('a table of figures lists the captions', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('Figure ')
  // The caption gets its number from a field named like the label, and the table finds its entries
  // by that label.
  insertFieldAtCursor(document, ' SEQ Figure ')
  editor.zyl_enterText(': a boat\nafter')
  const settings = new CTableOfContentsPr()
  settings.captionLabel = 'Figure'
  expect(addTableOfFigures(document, settings)).toBe(true)
  // The new entry repeats the caption with its page number behind it, and an empty paragraph
  // follows.
  expect(texts(editor)).toEqual(['Figure 1: a boat', 'after', 'Figure 1: a boat 1', ''])
})

test('a field at the end of a paragraph shows its computed result', () => {
  const { document } = new WordEditor()
  const paragraph = document.paragraphs[0]!
  const field = insertComplexField(paragraph, ' =2*3 ', { wantsResult: true })
  expect([textOfField(field), paragraph.content.length]).toEqual(['6', 6])
})

test('rejecting a new page number leaves nothing behind', () => {
  const editor = editorWith('Page |¶two')
  settingFields.trackRevisions.set(editor.document, true)
  editor.zyl_addPageNumberAtCursor()
  editor.zyl_RejectAllChanges()
  // The whole field has to go, including its begin, separator and end, and the space typed before
  // it stays.
  expect(describe(editor.document, { withMarks: false })).toBe('Page ¶two')
})

test('replacing all includes headers and notes and keeps the cursor position', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('a cat')
  editor.zyl_addFootnote()
  // The cursor is in the new note, so this word belongs to the note and not to the body.
  editor.zyl_enterText('cat')
  enterHeaderFooter(document, 0, 'header')
  editor.zyl_enterText('cat')
  // Going back to the body matters for the last check: replacing passes through the header and the
  // note, but the body has to be the current text afterwards.
  makeTextCurrent(document, document)
  const before = bytesOf(document)
  // One match in each of the body, the header and the note makes 3.
  expect(editor.zyl_replaceText({ text: 'cat' }, 'dog', true)).toBe(3)
  const all = () => textsOf(document).map(text => describe(text, { withMarks: false }))
  expect([all(), currentText(document) === document]).toEqual([['a dog{9}', 'dog', '{10} dog'], true])
  editor.zyl_undo()
  // A single undo takes back all three replacements, and the written bytes equal those from
  // before.
  expect([bytesOf(document) === before, all()]).toEqual([true, ['a cat{9}', 'cat', '{10} cat']])
})
