/*
 * Runs the commands for tables of contents, bookmarks, links, fields, captions and the heading
 * outline on small documents written as strings, where "¶" separates paragraphs, "|" is the cursor
 * and brackets are a selection. Most tests compare the paragraph texts after a command. Several
 * also take the bytes of the document beforehand and compare them after undo, so that an action
 * which restores its content incompletely is noticed. Commands for an existing table, link or
 * field work at the cursor, so the tests first move it there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { removeElements } from '../../blocks/container-content'
import { getCurrentParagraph, moveCursorLeft } from '../../blocks/container-cursor'
import { typeTextIn } from '../../blocks/container-typing'
import { removeSelectedText } from '../../blocks/enter-and-delete'
import { bytesOf, describe } from '../../blocks/container.test-model'
import { TestViewPort } from '../../layout/view-port.test-model'
import { registerFieldDocument } from '../../text/fields/field-document'
import { addHyperlink as enclose } from '../../text/containers/add-hyperlink'
import { insertAtPlace } from '../../text/containers/item-rows'
import type { CFieldCharGroup } from '../../text/fields/complex-field'
import { setInstruction } from '../../text/fields/field-parts'
import { createTextRun } from '../../text/fields/field-result'
import { changeOutlineLevel } from '../../text/numbering/outline-levels'
import { updateInterfaceState, type HyperlinkProps } from '../../text/paragraph/interface-items'
import { runsOf } from '../../text/paragraph/paragraph-content'
import { setBidi } from '../../text/paragraph/paragraph-setters'
import { setParagraphStyle } from '../../text/paragraph/paragraph-style'
import { getText } from '../../text/paragraph/paragraph-text'
import { TabLeader } from '../../text/props/tab-stops'
import { trackChanges } from '../../text/props/track-changes-state'
import type { TextPlace } from '../../text/cursor/text-walk'
import { runAction } from '../actions'
import { insertSectionBreak } from '../commands/section-break'
import type { Document } from '../document'
import { acceptRevisions, rejectRevisions } from '../../revisions/content-revisions'
import { DocumentAction } from '../document-dfh'
import { documentHistory, textDocument } from '../document.test-model'
import { moveCursorToPlace } from '../field-edits'
import { setList } from '../list-presets'
import { addBookmark, getBookmarkNames, goToBookmark, removeBookmark } from './bookmark-commands'
import { addCaption } from './captions'
import { CTableOfContentsPr } from './contents-settings'
import { moveCursorToElement } from '../../blocks/container-cursor'
import {
  addTableOfContents,
  changeTableOfContents,
  findTableOfContents,
  getTableOfContentsPr,
  removeTableOfContents,
} from './contents-tables'
import { DocumentOutline } from './document-outline'
import { modifyHyperlink, removeHyperlink } from './hyperlink-commands'
import { insertFieldAtCursor } from './insert-field'
import { hasSelection } from '../selected-texts'
import { updateFields } from './update-fields'

// The history and the switch for tracked changes are objects that all tests here share, so each
// test begins with a reset engine.
beforeEach(resetEngine)

/** Opens a document in which paragraphs with "#" are headings. */
function open(notation: string): Document {
  // The model gets the text without "#", while the loop below still splits the original notation.
  // Removing "#" doesn't change the number of "¶", so index i is the same paragraph in both.
  const document = textDocument(notation.replaceAll('#', ''))
  registerFieldDocument(document)
  notation.split('¶').forEach((text, i) => {
    // Index 0 is the highest heading level, which tables of contents call level 1.
    if (text.includes('#')) setParagraphStyle(document.paragraphs[i]!, document.styles.headingStyleId(0))
  })
  return document
}

/**
 * Tabs are kept as "\t", which shows whether an entry has a page number: "One\t1" with it, "One"
 * without it.
 */
const texts = ({ paragraphs }: Document) =>
  paragraphs.map(paragraph => getText(paragraph, { paragraphSeparator: '', tabText: '\t' }))

const undo = () => documentHistory.undo()

test('inserts a table of contents at the cursor, replaces its settings, and removes it', () => {
  const document = open('#One¶text| goes on¶#Two')
  const before = bytesOf(document)
  expect(addTableOfContents(document, { title: 'Contents' })).toBe(true)
  // The cursor is inside the second paragraph, so it is split: "text" stays above, the title and
  // the table get new paragraphs, and " goes on" comes behind them.
  expect(texts(document)).toEqual(['One', 'text', 'Contents', 'One\t1', 'Two\t1', ' goes on', 'Two'])
  expect(findTableOfContents(document)?.instructionText).toBe('TOC \\o "1-3" \\h \\z \\u')
  // The cursor goes to the paragraph behind the table, here " goes on".
  expect(document.cursor.index).toBe(5)

  const settings = getTableOfContentsPr(document) ?? new CTableOfContentsPr()
  expect(settings).toMatchObject({ outlineStart: 1, outlineEnd: 3, hyperlink: true, showPageNumbers: true })
  settings.put_ShowPageNumbers(false)
  // With `existing`, only the instruction and the entries are replaced. The title above stays, and
  // no second content control is added.
  addTableOfContents(document, { settings, existing: findTableOfContents(document) })
  expect(texts(document)).toEqual(['One', 'text', 'Contents', 'One', 'Two', ' goes on', 'Two'])
  // Title and entries are in one content control, also after the entries have changed.
  const galleries = () =>
    document.content.map(({ controls }) => controls.map(control => control.settings.docPart?.gallery)[0])
  const gallery = 'Table of Contents'
  expect(galleries()).toEqual([undefined, undefined, gallery, gallery, gallery, undefined, undefined])
  // Makes " goes on" a heading, so that the update adds a third entry. The new paragraph must join
  // the control, which then has the title and three entries.
  setParagraphStyle(document.paragraphs[5]!, document.styles.headingStyleId(0))
  updateFields(document, [findTableOfContents(document)!])
  expect(galleries()).toEqual([undefined, undefined, gallery, gallery, gallery, gallery, undefined, undefined])
  // Index 5 is now the last entry, because the table has grown by one paragraph.
  moveCursorToElement(document, document.paragraphs[5]!, 'end')
  runAction(document, DocumentAction.InsertParagraph, () => typeTextIn(document, '\nbelow'))
  // Removal only finds a table around the cursor, which is behind the table after typing.
  moveCursorToElement(document, document.paragraphs[4]!, 'start')
  expect(removeTableOfContents(document)).toBe(true)
  // An empty paragraph replaces the title and the entries. "below" was typed behind the end of the
  // field and therefore stays.
  expect(texts(document)).toEqual(['One', 'text', '', 'below', ' goes on', 'Two'])
  expect(galleries().some(Boolean)).toBe(false)
  while (documentHistory.canUndo()) undo()
  expect(bytesOf(document)).toBe(before)
})

test('removing a table of contents keeps the text and the section break in its lines, and what is above it', () => {
  const document = open('|¶#One')
  addTableOfContents(document, { title: 'Contents' })
  const { separator, end } = findTableOfContents(document)!
  const type = (place: TextPlace, text: string) => {
    moveCursorToPlace(document, place)
    runAction(document, DocumentAction.InsertText, () => typeTextIn(document, text))
  }
  // The line break gives "by Ann" its own paragraph between the title and the entry. It has no
  // title style, so removal must not take it along with the title.
  type({ run: separator!.run!, position: 1 }, 'by Ann\n')
  type({ run: end!.run!, position: 0 }, ' (draft)')
  runAction(document, DocumentAction.InsertBreak, () => insertSectionBreak(document, 'nextPage'))
  expect(texts(document)).toEqual(['Contents', 'by Ann', 'One\t1 (draft)', '', '', 'One'])
  // Taken after the typing and the section break, so that the single undo below has to reverse
  // exactly the removal.
  const before = bytesOf(document)
  moveCursorToPlace(document, { run: findTableOfContents(document)!.separator!.run!, position: 1 })
  expect(removeTableOfContents(document)).toBe(true)
  // The last line is split behind the end of the field, so " (draft)" remains as a paragraph where
  // the table was.
  expect(texts(document)).toEqual(['by Ann', ' (draft)', '', '', 'One'])
  expect(document.sections.entries.length).toBe(2)
  undo()
  expect(bytesOf(document)).toBe(before)
})

test.each([
  ['1.', '1.\tOne\t1'],
  ['Chapter', 'Chapter 1 One\t1'],
])('shows the markers of headings in a list %s in the table of contents', (preset, entry) => {
  // The cursor is at the end of the only paragraph, so the table is added below the heading,
  // followed by an empty paragraph.
  const document = open('#One|')
  setList(document, preset)
  addTableOfContents(document)
  expect(texts(document)).toContain(entry)
})

test('a table of contents has the direction of most headings', () => {
  const document = open('|¶#שלום¶#Two¶#חלק')
  // The headings are taken before the table is added, because its entries shift the indexes of all
  // paragraphs behind the cursor.
  const [, first, second, third] = document.paragraphs
  setBidi(first!, true)
  addTableOfContents(document)
  const directions = () => document.paragraphs.slice(0, 3).map(({ pr }) => pr.Bidi)
  // One of three headings runs from right to left, so the entries keep the default direction. With
  // the third heading it is two of three, and all entries change, even the one for "Two", whose
  // heading stays as it is.
  expect(directions()).toEqual([undefined, undefined, undefined])
  setBidi(third!, true)
  updateFields(document, [findTableOfContents(document)!])
  expect([directions(), second!.pr.Bidi]).toEqual([[true, true, true], undefined])
})

test('keeps the tab leader when a table of contents is updated', () => {
  const document = open('|¶#One¶#Two')
  const settings = new CTableOfContentsPr()
  // Paragraphs without tabs of their own add nothing to the list, so it has one leader for each of
  // the two entries.
  const leaders = () =>
    document.paragraphs.flatMap(({ pr }) => pr.Tabs?.map(({ Leader = TabLeader.None }) => Leader) ?? [])
  addTableOfContents(document, { settings })
  expect(leaders()).toEqual([TabLeader.Dot, TabLeader.Dot])
  settings.put_TabLeader(TabLeader.Hyphen)
  addTableOfContents(document, { settings, existing: findTableOfContents(document) })
  // This update is given no settings. The hyphens survive because the leader is stored in the tabs
  // of the table's first paragraph, where the settings are also read from.
  updateFields(document, [findTableOfContents(document)!])
  expect(leaders()).toEqual([TabLeader.Hyphen, TabLeader.Hyphen])
  expect(getTableOfContentsPr(document)?.tabLeader).toBe(TabLeader.Hyphen)
})

test('a table of contents says if no heading matches its new settings', () => {
  const document = open('|¶#One¶#Two')
  addTableOfContents(document)
  const before = texts(document)
  const settings = getTableOfContentsPr(document)!
  // Both headings have level 1, so the range from 2 to 3 matches none of them.
  settings.put_OutlineRange(2, 3)
  // Adding the table left the cursor behind it, where `changeTableOfContents` would find no table
  // and return false.
  moveCursorToElement(document, findTableOfContents(document)!.paragraph!, 'end')
  expect(changeTableOfContents(document, settings)).toBe(true)
  expect(texts(document)[0]).toBe('No table of contents entries found.')
  undo()
  expect(texts(document)).toEqual(before)
})

test('moves a bookmark when its name is used again, and jumps to it', () => {
  const document = open('one [two]¶three')
  addBookmark(document, 'place')
  const viewPort = new TestViewPort()
  document.viewPort = viewPort
  const scrollTo = vi.spyOn(viewPort, 'scrollTo')
  // Names are found regardless of case.
  goToBookmark(document, 'PLACE')
  // The text is at the upper edge of the view, where the user continues to read.
  expect(scrollTo).toHaveBeenLastCalledWith(expect.objectContaining({ page: 0 }), 10)
  expect(describe(document)).toBe('one |two¶three')
  // The cursor of the paragraph and the index in the document are set separately. Both are needed
  // to stand at the start of "three".
  document.paragraphs[1]!.moveCursorToStart()
  document.removeSelection()
  document.cursor.index = 1
  addBookmark(document, 'place')
  expect(getBookmarkNames(document)).toEqual(['place'])
  goToBookmark(document, 'place')
  expect(describe(document)).toBe('one two¶|three')
  removeBookmark(document, 'place')
  expect([getBookmarkNames(document), goToBookmark(document, 'place')]).toEqual([[], false])
})

/**
 * Returns the link that is reported to the interface for the cursor. It throws if there is none,
 * which the test below uses to check that a link is gone.
 */
const linkAt = (document: Document): HyperlinkProps => {
  let found: HyperlinkProps | undefined
  const paragraph = getCurrentParagraph(document)
  if (paragraph) updateInterfaceState(paragraph, { onHyperlink: props => (found = props) })
  if (!found) throw new Error('No link stands at the cursor')
  return found
}

test.each<[string, (document: Document) => void]>([
  [
    'a container',
    document => {
      enclose(getCurrentParagraph(document)!, { address: 'https://a.example' })
      moveCursorLeft(document)
    },
  ],
  [
    'a field',
    document => {
      // The field takes the place of the selected word. Its result is then inserted directly
      // behind the separator, and the cursor is put there, inside the link.
      removeSelectedText(document)
      insertFieldAtCursor(document, ' HYPERLINK "https://a.example" \\t "_blank" ')
      const { separator } = document.fields.fields[0] as CFieldCharGroup
      insertAtPlace({ run: separator!.run!, position: 1 }, [createTextRun('here')])
      moveCursorToPlace(document, { run: separator!.run!, position: 1 })
    },
  ],
])('changes and removes a link that is stored as %s', (_name, add) => {
  const document = open('go [here] now')
  const before = bytesOf(document)
  runAction(document, DocumentAction.Links, () => add(document))
  expect(linkAt(document)).toMatchObject({ text: 'here', address: 'https://a.example' })

  // Address and anchor replace each other: the one that isn't passed is cleared. The quotes in the
  // tooltip must also survive in the instruction of a field.
  modifyHyperlink(document, { link: linkAt(document).link, anchor: 'place', tooltip: 'a "tip"' })
  expect(linkAt(document)).toMatchObject({ text: 'here', address: undefined, anchor: 'place', tooltip: 'a "tip"' })
  modifyHyperlink(document, { link: linkAt(document).link, address: 'mailto:a@b.example', text: 'there' })
  expect(linkAt(document)).toMatchObject({ text: 'there', address: 'mailto:a@b.example', anchor: undefined })
  removeHyperlink(document, linkAt(document).link)
  expect(texts(document)).toEqual(['go there now'])
  expect(() => linkAt(document)).toThrow()
  // Four actions are undone: adding the link, changing it twice and removing it.
  for (let step = 0; step < 4; step++) undo()
  expect(bytesOf(document)).toBe(before)

  runAction(document, DocumentAction.Links, () => add(document))
  for (const [review, text] of [
    [acceptRevisions, 'go there now'] as const,
    [rejectRevisions, 'go here now'] as const,
  ]) {
    // Only the change of the text is tracked. Accepting or rejecting it runs with tracking off.
    trackChanges.isOn = true
    modifyHyperlink(document, { link: linkAt(document).link, text: 'there' })
    trackChanges.isOn = false
    expect(linkAt(document).text).toBe('there')
    runAction(document, DocumentAction.Links, () => review(document, { isWhole: true }))
    expect(texts(document)).toEqual([text])
    // The first undo reverses the review and the second the changed text, so the next round starts
    // with "here" again.
    undo()
    undo()
  }
})

test('updates the field around the cursor', () => {
  const document = open('|')
  const field = insertFieldAtCursor(document, ' SEQ a \\r 5 ')
  expect(texts(document)).toEqual(['5'])
  // A new instruction leaves the shown result at 5 until the field is updated.
  setInstruction(field!, ' SEQ a \\r 7 ')
  moveCursorToPlace(document, { run: field!.separator!.run!, position: 1 })
  // The elements are evaluated from left to right, so the texts are read after the update.
  expect([updateFields(document), ...texts(document)]).toEqual([true, '7'])
})

test('a selected word in a table of contents stands for the whole table', () => {
  const document = open('|¶#One¶#Two¶#Three')
  addTableOfContents(document)
  const [first] = document.paragraphs
  // Finds the first run with characters, since other runs may hold only parts of the field.
  // Positions 0 to 3 then select "One".
  const run = [...runsOf(first!)].find(({ elements }) => elements.some(({ codePoint }) => codePoint !== undefined))!
  document.selectRange({ run, position: 0 }, { run, position: 3 })
  // Index 5 is the heading "Two" behind three entries, an empty paragraph and "One". Without its
  // style it must disappear from the table, although only the first entry is selected.
  setParagraphStyle(document.paragraphs[5]!, null)
  const before = bytesOf(document)
  expect(updateFields(document)).toBe(true)
  expect(texts(document)).toEqual(['One\t1', 'Three\t1', '', 'One', 'Two', 'Three'])
  expect(hasSelection(document)).toBe(false)
  const after = bytesOf(document)
  undo()
  expect(bytesOf(document)).toBe(before)
  documentHistory.redo()
  expect(bytesOf(document)).toBe(after)
})

test('keeps a list of headings up to date, and changes their levels', () => {
  const document = open('#One¶text|¶#Two')
  const outline = new DocumentOutline(document)
  const stop = outline.follow()
  const shown = () => outline.outline.map(({ text, level }) => `${level} ${text}`)
  const [first] = outline.outline
  expect(shown()).toEqual(['0 One', '0 Two'])
  setParagraphStyle(document.paragraphs[1]!, document.styles.headingStyleId(1))
  expect(shown()).toEqual(['0 One', '1 text', '0 Two'])
  // Headings below the changed one move with it: "text" goes from 1 to 2, while "Two" is on the
  // same level as "One" and stays.
  changeOutlineLevel(outline, 0, 'lower')
  expect(shown()).toEqual(['1 One', '2 text', '0 Two'])
  removeElements(document, 1)
  // The heading kept from the start still gives its text, because that is read from the paragraph
  // on each access.
  expect([shown(), outline.outline[1]!.text, first!.text]).toEqual([['1 One', '0 Two'], 'Two', 'One'])
  stop()
  // Without following, the headings are collected anew on each access, so this removal is seen
  // too.
  removeElements(document, 0)
  expect(shown()).toEqual(['0 Two'])
})

test('hundreds of captions are numbered quickly, also in a long text', () => {
  const document = open(`${`${'a long line '.repeat(25)}¶`.repeat(1500)}|`)
  // There are 1501 paragraphs with the empty last one, so indexes 0, 5 and so on to 1500 give 301
  // elements.
  const elements = document.content.filter((_, i) => i % 5 === 0)
  const caption = { label: 'Figure', isLabelShown: true, format: 'ARABIC', text: '', isBefore: true }
  // Captions are added from top to bottom, so each new one is the last and has no later numbers to
  // update. The elements find their current index themselves, although every caption shifts those
  // behind it.
  for (const element of elements) addCaption(document, [element], caption)
  expect(texts(document).findLast(text => text.startsWith('Figure'))).toBe('Figure 301')
}, 15_000)
