/*
 * Checks that styles, lists and fields work in a header, a text box and a footnote as they do in
 * the body. The entries of `texts` pair a name with a function that moves the cursor from the body
 * into such a text. Typing and commands then apply to the text that `currentText` returns, so the
 * function must be called before them. Two more tests cover a page count in a note and a field
 * that spans paragraphs of a text box.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { paragraphsOf } from '../blocks/container-selection'
import { addToParagraph } from '../blocks/container-typing'
import { runAction } from '../document/actions'
import { moveCursorToElement } from '../document/commands/cursor-commands'
import { enterHeaderFooter } from '../document/commands/header-footer-commands'
import { DocumentAction } from '../document/document-dfh'
import { pressKey } from '../document/document-keys'
import { insertFieldAtCursor } from '../document/fields/insert-field'
import { getSelectedFields } from '../document/fields/update-fields'
import { moveCursorToPlace } from '../document/field-edits'
import { currentText } from '../document/position-types'
import { finishLayout } from '../layout/layout-slices'
import { compiledProps } from '../text/paragraph/compiled-props'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getMarkerText } from '../text/paragraph/paragraph-text'
import { CRunProps } from '../text/props/run-props'
import { CTextPrItem } from '../text/run/text-pr-item'
import { styleFields } from '../text/styles/style-changes'
import { WordEditor } from './word-editor'
import './registrations'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const texts = [
  ['the body', () => {}],
  ['a header', ({ document }: WordEditor) => void enterHeaderFooter(document, 0, 'header')],
  ['a text box', (editor: WordEditor) => editor.AddShapeOnCurrentPage('textRect')],
  ['a footnote', (editor: WordEditor) => editor.zyl_addFootnote()],
] as const

test.each(texts)('text in %s follows changes of its paragraph style and its character style', (_, enter) => {
  const editor = new WordEditor()
  const { document } = editor
  const { styles } = document
  editor.zyl_enterText('Text')
  enter(editor)
  editor.zyl_enterText('a')
  // The array is taken once and read again after each change of a style, so the test relies on the
  // layout updating it in place.
  const { lines } = getCurrentParagraph(currentText(document))!
  const widthWith = (styleId: string | undefined, Spacing: number) => {
    // The width is read right after the action, without a call of `finishLayout`, so the action
    // itself has to bring the line up to date.
    runAction(document, DocumentAction.FormatParagraphs, () =>
      styleFields.TextPr.set(styles.get(styleId)!, new CRunProps({ Spacing })),
    )
    return lines[0]!.ranges[0]!.width
  }
  const { Paragraph, Hyperlink } = styles.props
  // The left side runs first: the line is measured with a spacing of 5, then the style is set to 0
  // and the line is measured again.
  expect(widthWith(Paragraph, 5)).toBeGreaterThan(widthWith(Paragraph, 0))
  editor.zyl_selectAll()
  // The whole text is selected, so the item gives it the character style, and the next line can
  // test that style in the same way.
  addToParagraph(currentText(document), new CTextPrItem({ RStyle: Hyperlink! }))
  expect(widthWith(Hyperlink, 5)).toBeGreaterThan(widthWith(Hyperlink, 0))
})

test.each(texts)('a list in %s has its own numbers and is indented as a whole', (_, enter) => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('Before\n')
  editor.zyl_setList('1.')
  finishLayout(document)
  enter(editor)
  const text = containerOf(getCurrentParagraph(currentText(document))?.parent)!
  // Counted before typing. The text "a" goes into the last of these elements and "b" into a new
  // one, so the slice from `length - 1` holds just the two items.
  const { length } = text.content
  editor.zyl_enterText('a')
  editor.zyl_setList('1)')
  editor.zyl_enterText('\nb')
  finishLayout(document)
  const items = paragraphsOf(text).slice(length - 1)
  expect(items.map(item => [getMarkerText(item), item.listMarker !== undefined])).toEqual([
    ['1)', true],
    ['2)', true],
  ])
  const indents = () => items.map(item => compiledProps(item).ParaPr.Ind.Left)
  const [before] = indents()
  // ArrowUp and Home lead from "b" to the start of "a". Tab at the start of the first item has to
  // indent the whole list, not that item alone.
  for (const key of ['ArrowUp', 'Home', 'Tab']) {
    pressKey(document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
  }
  expect(new Set(indents()).size).toBe(1)
  expect(indents()[0]).toBeGreaterThan(before!)
})

test('text after a page count in a note makes room when the count grows', () => {
  const editor = new WordEditor()
  const { document } = editor
  // Small pages make the text below run over many of them, so that the page count gets more
  // digits.
  editor.zyl_setPageSetup({ width: 101.6, height: 101.6 })
  editor.zyl_enterText('Text')
  editor.zyl_addFootnote()
  const note = getCurrentParagraph(currentText(document))!
  insertFieldAtCursor(document, ' NUMPAGES ')
  const width = () => {
    finishLayout(document)
    return note.lines[0]!.ranges[0]!.width
  }
  const before = width()
  // The cursor leaves the note for the body, so the note can only get wider through its field.
  moveCursorToElement(document, 0)
  editor.zyl_enterText('Words. '.repeat(1500))
  expect(width()).toBeGreaterThan(before + 1)
})

test('finds a field that extends over several paragraphs of a text box', () => {
  const editor = new WordEditor()
  const { document } = editor
  editor.zyl_enterText('Text')
  editor.AddShapeOnCurrentPage('textRect')
  const field = insertFieldAtCursor(document, ' SEQ a ')!
  // The cursor is placed just before the end of the field, so the line break falls inside it and
  // the end moves to the next paragraph.
  moveCursorToPlace(document, { run: field.end!.run!, position: 0 })
  editor.zyl_enterText('\n')
  expect(field.end!.run!.paragraph).not.toBe(field.paragraph)
  // The cursor is now in the second paragraph, while the field begins in the first, so a search in
  // the paragraph of the cursor alone wouldn't find its start.
  expect(getSelectedFields(document)[0]).toBe(field)
})
