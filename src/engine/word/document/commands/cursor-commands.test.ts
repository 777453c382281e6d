/*
 * Checks how cursor commands extend selections, limit their targets and keep the view in place,
 * using small documents built from text. In that text `|` sets the cursor and `¶` separates
 * paragraphs. The engine is reset before each test, so that none depends on what an earlier one
 * left behind. Tests that ask for pages install fonts and finish the layout first, because page
 * numbers and positions come from it.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../../common/base/reset-engine'
import { refreshCursorPosition } from '../../blocks/container-cursor'
import { addNewParagraph } from '../../blocks/enter-and-delete'
import { getSelectedText } from '../../blocks/text-queries'
import { finishLayout } from '../../layout/layout-slices'
import { TestViewPort } from '../../layout/view-port.test-model'
import type { PageRect } from '../../text/block-element'
import { registerFieldDocument } from '../../text/fields/field-document'
import { getText } from '../../text/paragraph/paragraph-text'
import { runAction } from '../actions'
import { DocumentAction } from '../document-dfh'
import { textDocument } from '../document.test-model'
import { getEndPos } from '../../text/cursor/paragraph-selection'
import { placeAt } from '../../text/cursor/text-walk'
import { isSelectedBackwards, selectBetween } from '../field-edits'
import { insertFieldAtCursor } from '../fields/insert-field'
import { loadDocumentState, saveDocumentState } from '../held-selection'
import { updateFields } from '../fields/update-fields'
import { extendSelectionOverFields, moveCursorToElement, moveCursorToPage } from './cursor-commands'

beforeEach(resetEngine)

test('extends a selection that ends inside a field to the whole field', () => {
  const document = textDocument('one | two')
  registerFieldDocument(document)
  const field = insertFieldAtCursor(document, '= 12 * 1000')!
  updateFields(document)
  const paragraph = document.paragraphs[0]!
  const { run: resultRun } = field.separator!
  // Just behind the separator, so the selection ends inside the field, before the first character
  // of its result.
  const result = { run: resultRun!, position: resultRun!.elements.indexOf(field.separator!) + 1 }
  const end = field.end!.run!
  // Position 1 skips the "o" of "one", which is why the selected text has to start with "ne ".
  const start = { run: paragraph.content[0] as typeof end, position: 1 }
  selectBetween(document, start, result)
  extendSelectionOverFields(document)
  const whole = getSelectedText(document) ?? ''
  expect(whole.startsWith('ne ')).toBe(true)
  // "ne " alone has 3 characters, so a longer text shows that the result of the field was added.
  expect(whole.length).toBeGreaterThan(3)
  // Selecting up to just behind the end mark by hand must give the same text as the extension did.
  selectBetween(document, start, { run: end, position: end.elements.indexOf(field.end!) + 1 })
  expect([getSelectedText(document), isSelectedBackwards(document)]).toEqual([whole, false])
  selectBetween(document, start, result, { isBackwards: true })
  extendSelectionOverFields(document)
  expect([getSelectedText(document), isSelectedBackwards(document)]).toEqual([whole, true])
  // Text after the result can be selected without the field.
  const { run: last } = placeAt(paragraph, getEndPos(paragraph))!
  selectBetween(
    document,
    { run: end, position: end.elements.indexOf(field.end!) },
    { run: last, position: last.elements.length },
  )
  extendSelectionOverFields(document)
  expect(getSelectedText(document)?.trim()).toBe('two')
})

test('moves the cursor to a page or an element, and at most to the end of the text', () => {
  installTestFonts('gg')
  const document = textDocument(`|${Array.from({ length: 150 }, (_, i) => `line ${i}`).join('¶')}`)
  finishLayout(document)
  // Page indexes start at 0. Page 99 doesn't exist, so the cursor goes to the last page and its
  // index is returned.
  expect([1, 99].map(page => moveCursorToPage(document, page))).toEqual([1, document.pages.length - 1])
  moveCursorToPage(document, 1)
  const element = document.content[document.cursor.index]!
  expect(element.placement.page).toBe(1)
  moveCursorToElement(document, 1000)
  expect(getText(document.paragraphs[document.cursor.index]!).trim()).toBe('line 149')
})

test('keeps the text at the cursor in place on the screen when text is inserted before it', () => {
  installTestFonts('gg')
  const lines = Array.from({ length: 150 }, (_, i) => `line ${i}`)
  const document = textDocument(`${lines.slice(0, 100).join('¶')}|¶${lines.slice(100).join('¶')}`)
  const scrolls: unknown[] = []
  const scrollTo = ({ page }: PageRect, distance?: number): void => void scrolls.push([page, distance])
  document.viewPort = Object.assign(new TestViewPort(), { scrollTo })
  finishLayout(document)
  const cursor = () => refreshCursorPosition(document)!
  const { page, y } = cursor()
  const state = saveDocumentState(document, { keepsView: true })
  runAction(document, DocumentAction.InsertText, () => {
    moveCursorToElement(document, 0)
    for (let i = 0; i < 60; i++) addNewParagraph(document)
  })
  // Drops the scrolling caused by the insertion, so that only the call made by restoring the state
  // is compared.
  scrolls.length = 0
  loadDocumentState(document, state)
  state.release()
  expect(cursor().page).toBeGreaterThan(page)
  // `y` was read before the insertion, so the distance has to match the old place on the screen,
  // while the page is the new one. A `y` of 120 would give 12.
  expect(scrolls).toEqual([[cursor().page, expect.closeTo(y * 0.1, 6)]])
})
