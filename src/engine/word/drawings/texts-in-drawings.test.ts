/*
 * Runs a whole WordEditor to check that text inside drawings is treated like body text by fields,
 * comments, revisions, search, layout and undo. The tests share a pattern: moveCursorToElement
 * picks the body paragraph, AddShapeOnCurrentPage adds a box and puts the cursor into it, and
 * typing then fills the box until the cursor is moved or the drawings are left. Boxes are grouped
 * by leaving the text, selecting all drawings and calling zyl_groupDrawings. Checks that depend on
 * pages call finishLayout first, and shownOnPages collects the letters that are really drawn.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { TextAutofit } from '../../common/base/constants/drawing-codes'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CImgProperty } from '../../common/drawing/control/commands/interface-records'
import { CTextAutofit, CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { setBodyProps } from '../../common/drawing/shape-text/text-autofit'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { selectAll } from '../../common/drawing/control/selection/selection'
import { addCommentMarks } from '../blocks/comment-commands'
import { getCurrentParagraph, refreshCursorPosition } from '../blocks/container-cursor'
import { removeSelectedText } from '../blocks/enter-and-delete'
import { runAction } from '../document/actions'
import { enterHeaderFooter } from '../document/commands/header-footer-commands'
import { DocumentAction } from '../document/document-dfh'
import { moveCursorToElement } from '../document/commands/cursor-commands'
import { addBookmark, getBookmarkNames, goToBookmark } from '../document/fields/bookmark-commands'
import { CTableOfContentsPr } from '../document/fields/contents-settings'
import { addTableOfFigures } from '../document/fields/contents-tables'
import { insertFieldAtCursor } from '../document/fields/insert-field'
import { currentText } from '../document/position-types'
import { updateSelectionState } from '../document/selection-display'
import { acceptAllRevisions } from '../document/revision-commands'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import { finishLayout } from '../layout/layout-slices'
import { TestViewPort } from '../layout/view-port.test-model'
import { drawDocumentPage } from '../layout/page-drawing'
import { updateField } from '../text/fields/field-editing'
import { calcFieldResult } from '../text/fields/field-results'
import { DocComment } from '../text/marks/doc-comment'
import { BreakKind } from '../text/item-contract'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getText } from '../text/paragraph/paragraph-text'
import { ReviewType } from '../text/props/review-info'
import { trackChanges } from '../text/props/track-changes-state'
import { allDrawings, graphicOf } from './drawing-holders'
import { selectOnly } from './drawing-selection'
import { drawingsOf } from './drawings-manager'

// Some state lives in modules rather than in the editor, such as trackChanges.isOn, which one test
// switches on and leaves on. A new WordEditor alone would therefore not isolate the tests from
// each other.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('captions in text boxes are numbered, referenced and listed like all others', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One\nTwo')
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('Figure ')
  const inBox = insertFieldAtCursor(document, ' SEQ Figure ')!
  // The cursor is in the box, so this selects only the text of the box. The bookmark then covers
  // "Figure " and the number field, which is why REF gives both below.
  editor.zyl_selectAll()
  addBookmark(document, 'box')
  // Back to the first body paragraph, behind "One". The box hangs on the second paragraph, so the
  // caption typed here comes before the one in the box.
  moveCursorToElement(document, 0)
  editor.zyl_enterText('Figure ')
  const first = insertFieldAtCursor(document, ' SEQ Figure ')
  // The caption in the box is now the second one in the document, so its number has to be
  // calculated again before REF copies it.
  updateField(inBox)
  // The three fields ask for the bookmarked text, its position relative to the field, and its
  // page. They are inserted one after another, so their results also become part of the first
  // paragraph.
  const results = [' REF box ', ' REF box \\p ', ' PAGEREF box '].map(instruction => {
    const field = insertFieldAtCursor(document, instruction)
    return field && calcFieldResult(field)
  })
  // "below" is expected because the field is in the first paragraph and the box belongs to the
  // second.
  expect([first && calcFieldResult(first), ...results]).toEqual(['1', 'Figure 2', 'below', '1'])
  expect(getBookmarkNames(document)).toEqual(['box'])
  // This moves the cursor to the start of the bookmark inside the box, so "My " lands in front of
  // "Figure 2" and not in the body.
  goToBookmark(document, 'box')
  editor.zyl_enterText('My ')
  expect(
    allDrawings(document)[0]!
      .getParagraphs()
      .map(paragraph => getText(paragraph).trim()),
  ).toEqual(['My Figure 2'])

  // The cursor must leave the box first, so that the table is inserted into the body.
  moveCursorToElement(document, 1)
  addTableOfFigures(document, Object.assign(new CTableOfContentsPr(), { captionLabel: 'Figure' }))
  const entries = document.paragraphs.map(paragraph => getText(paragraph, { tabText: '>', paragraphSeparator: '' }))
  // Tabs are shown as ">", and only the entries of the table contain one, between title and page
  // number. The first title is the whole paragraph: "One", "Figure 1", and the results "Figure 2",
  // "below" and "1" of the three fields.
  expect(entries.filter(text => text.includes('>'))).toEqual(['OneFigure 1Figure 2below1>1', 'My Figure 2>1'])
})

test('accepting all tracked changes accepts those in text boxes too', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('Old')
  editor.AddShapeOnCurrentPage('textRect')
  // Tracking starts after the box exists, so that the typed text is the tracked change under test.
  trackChanges.isOn = true
  editor.zyl_enterText('New')
  const [box] = allDrawings(document)
  // Reads the runs anew on each call, because accepting changes their review type. Equal types
  // collapse in the set, so a set with just Common proves that no run is left with another type.
  const states = () =>
    new Set(box!.getParagraphs().flatMap(paragraph => [...runsOf(paragraph)].map(run => run.reviewType)))
  expect(states()).toContain(ReviewType.Added)
  acceptAllRevisions(document)
  expect(states()).toEqual(new Set([ReviewType.Common]))
})

// A box can disappear in two ways: directly, as a selected drawing, or along with the paragraph
// that holds it. The comment inside has to go in both cases.
test.each([
  ['the box', (editor: WordEditor) => editor.zyl_removeSelectedDrawings()],
  [
    'all text',
    (editor: WordEditor) => {
      // Moves the cursor into the body, so that selecting all takes the three paragraphs, and with
      // the second one its box.
      moveCursorToElement(editor.document, 0)
      editor.zyl_selectAll()
      removeSelectedText(editor.document)
    },
  ],
])('removes a comment in a text box together with %s', (_, remove) => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One\nTwo\nThree')
  moveCursorToElement(document, 1)
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('Words')
  editor.zyl_selectAll()
  const comment = new DocComment()
  document.comments.add(comment)
  addCommentMarks(currentText(document), comment.id)
  // Selects the box as an object instead of its text, because zyl_removeSelectedDrawings works on
  // selected drawings.
  selectOnly(drawingsOf(document)!, graphicOf(allDrawings(document)[0]!)!)
  const isThere = () => document.comments.getComment(comment.id) !== null
  // Without this check, the test would also pass if the comment had never been added.
  expect(isThere()).toBe(true)
  remove(editor)
  expect([isThere(), allDrawings(document).length]).toEqual([false, 0])
})

test('draws the line with an inline text box exactly once', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One')
  editor.AddShapeOnCurrentPage('textRect')
  editor.zyl_enterText('Words')
  editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { IsInline: true }))
  finishLayout(document)
  // Drawing the box both with the line and as a separate drawing would give "WordsWordsOne" or
  // similar.
  expect(shownOnPages(editor)).toEqual(['WordsOne'])
})

test.each([false, true])('the cursor in a text box moves with it to the next page (grouped: %s)', isInGroup => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One\nTwo')
  // "inside" is typed last in both cases. The cursor goes back to the second paragraph in each
  // round, because it would otherwise still be in the box of the round before.
  for (const text of isInGroup ? ['other', 'inside'] : ['inside']) {
    moveCursorToElement(document, 1)
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText(text)
  }
  const manager = drawingsOf(document)!
  if (isInGroup) {
    // The cursor is still in the text of the last box. It has to leave that text before the boxes
    // themselves can be selected as objects.
    manager.document.drawings?.leave()
    selectAll(manager)
    expect(manager.selectedDrawings).toHaveLength(2)
    editor.zyl_groupDrawings()
  }
  // The break goes into the first paragraph, which pushes the second one and its box to the next
  // page.
  moveCursorToElement(document, 0)
  editor.zyl_addBreak(BreakKind.Page)
  finishLayout(document)
  const box = allDrawings(document)
    .flatMap(drawing => drawing.getParagraphs())
    .find(paragraph => getText(paragraph).includes('inside'))!
  const text = containerOf(box.parent)!
  // Pages count from 0, so 1 is the second page. The text and its cursor are checked separately,
  // because one could move without the other.
  expect([text.pageOfColumn(0), refreshCursorPosition(text)?.page]).toEqual([1, 1])
  // After undo, the box is laid out on the first page again, with its cursor.
  editor.zyl_undo()
  finishLayout(document)
  expect(refreshCursorPosition(text)?.page).toBe(0)
})

test('drawings on different pages are not grouped', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One')
  editor.zyl_addBreak(BreakKind.Page)
  editor.zyl_enterText('Two')
  for (const index of [0, 1]) {
    moveCursorToElement(document, index)
    editor.AddShapeOnCurrentPage('textRect')
    // Leaving the box and finishing the layout in each round makes sure that each box is placed on
    // its own page before both are selected.
    document.drawings?.leave()
    finishLayout(document)
  }
  selectAll(drawingsOf(document)!)
  editor.zyl_groupDrawings()
  // A group would leave a single holder, as in the search test below.
  expect(allDrawings(document)).toHaveLength(2)
})

test('drawings of a header stay selected on the same page when they are grouped', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('One')
  // The break creates a second page, so the header and its drawings are shown twice. They are
  // edited on page 0, and the selection has to stay there.
  editor.zyl_addBreak(BreakKind.Page)
  enterHeaderFooter(document, 0, 'header')
  for (const preset of ['rect', 'ellipse']) {
    editor.AddShapeOnCurrentPage(preset)
    document.drawings?.leave()
    finishLayout(document)
  }
  const manager = drawingsOf(document)!
  selectAll(manager)
  editor.zyl_groupDrawings()
  expect(manager.selectedDrawings.map(({ kind, selectionPage }) => [kind, selectionPage])).toEqual([['group', 0]])
})

test('searches all texts of a group in both directions', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('found\nTwo\nfound')
  for (const text of ['found 1', 'found 2', 'found 3']) {
    moveCursorToElement(document, 1)
    editor.AddShapeOnCurrentPage('textRect')
    editor.zyl_enterText(text)
  }
  document.drawings?.leave()
  selectAll(drawingsOf(document)!)
  editor.zyl_groupDrawings()
  expect(allDrawings(document)).toHaveLength(1)
  moveCursorToElement(document, 0)
  // Searches five times and notes the paragraph in which the cursor ends up each time.
  const visited = (forward: boolean) =>
    Array.from('12345', () => {
      editor.zyl_findText({ text: 'found' }, forward)
      return getText(getCurrentParagraph(currentText(document))!).trim()
    })
  const forwards = visited(true)
  // There are five matches but only four different texts, because the first and the last body
  // paragraph are both just "found".
  expect(new Set(forwards).size).toBe(4)
  // The backward search starts at the fifth match, so it meets the fourth, third, second and
  // first, which is the reverse of the first four forward steps.
  expect(visited(false).slice(0, 4)).toEqual(forwards.slice(0, 4).toReversed())
})

/** Returns the text that is drawn on each page. */
function shownOnPages({ document }: WordEditor): readonly string[] {
  return document.pages.map((_, page) => {
    let text = ''
    const renderer = silentRenderer({
      // The letters of a glyph arrive as code points. A glyph without letters adds nothing,
      // because String.fromCodePoint without arguments gives an empty string.
      fillGlyph: (_glyph: number, _x: number, _y: number, letters: readonly number[] = []) =>
        void (text += String.fromCodePoint(...letters)),
    })
    drawDocumentPage(document, page, renderer)
    return text
  })
}

test.each(['in the line', 'in a group', 'in groups inside of each other'])(
  'shows the right page numbers in the text boxes of a header: %s',
  kind => {
    const editor = new WordEditor()
    const { document } = editor
    editor.zyl_addBreak(BreakKind.Page)
    editor.zyl_enterText('\n')
    finishLayout(document)
    runAction(document, DocumentAction.HeaderFooter, () => enterHeaderFooter(document, 0, 'header'))
    const addBox = (text: string) => {
      editor.AddShapeOnCurrentPage('textRect')
      editor.zyl_enterText(text)
    }
    addBox('Page ')
    // The header has one text for both pages, so this single field must show a different number on
    // each of them.
    insertFieldAtCursor(document, ' PAGE ')
    const group = () => {
      selectAll(drawingsOf(document)!)
      editor.zyl_groupDrawings()
    }
    if (kind === 'in the line') {
      editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), { IsInline: true }))
    } else {
      // A second box is needed to form a group. Its dot is removed from the drawn text before the
      // comparison.
      addBox('.')
      group()
    }
    if (kind === 'in groups inside of each other') {
      // This box is grouped with the existing group, which puts the page number two levels deep.
      addBox('.')
      group()
    }
    finishLayout(document)
    // Drawing the second page leaves the shared header text set to that page. The second round
    // proves that it is brought back to the first one. The space after "Page" leaves no letter in
    // the result.
    for (const _ of [1, 2]) {
      expect(shownOnPages(editor).map(text => text.replaceAll('.', ''))).toEqual(['Page1', 'Page2'])
    }
    if (kind !== 'in the line') return
    // The caret stays on the page that is being edited, whichever page was drawn last.
    const viewPort = new TestViewPort()
    document.viewPort = viewPort
    updateSelectionState(document)
    expect(viewPort.caret?.page).toBe(0)
  },
)

test('all boxes that grow with their text do so when a text is replaced in each of them', () => {
  const editor = new WordEditor()
  const { document } = editor
  finishLayout(document)
  for (let count = 0; count < 2; count++) {
    editor.AddShapeOnCurrentPage('rect')
    editor.zyl_enterText('item')
    document.drawings?.leave()
  }
  const boxes = allDrawings(document).map(holder => graphicOf(holder) as Shape)
  const textFit = new CTextAutofit({ type: TextAutofit.spAutoFit })
  runAction(document, DocumentAction.Drawings, () => {
    for (const box of boxes) setBodyProps(box, new CTextBodyProps({ textFit }))
  })
  // Rounding keeps tiny differences in the calculated sizes from failing the comparison after
  // undo.
  const heights = () => boxes.map(({ extY }) => Math.round(extY))
  const before = heights()
  // The new text has 1,900 characters, enough to wrap in each box. The result of 2 is the number
  // of replacements, one per box.
  expect(editor.zyl_replaceText({ text: 'item' }, 'a much longer text '.repeat(100), true)).toBe(2)
  expect(heights().map((height, i) => height > before[i]!)).toEqual([true, true])
  // A single undo restores both boxes, so the replacements and the growth they cause must belong
  // to one step.
  editor.zyl_undo()
  expect(heights()).toEqual(before)
})
