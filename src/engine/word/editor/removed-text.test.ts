/*
 * Checks that text removed with tracked changes already counts as gone for everything that reads
 * the document: fields, outline, document name, plain text and Markdown. Each test builds its
 * document first, then turns tracking on and removes parts, so that only the removals are tracked.
 * Two of the tests compare the readings before and after all changes are accepted, while the third
 * looks at a single heading reference.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { CMarkdownHtmlExporter } from '../api/markdown-html-exporter'
import { resetEngine } from '../../common/base/reset-engine'
import { applyingToAll } from '../blocks/container-selection'
import { moveCursorToElement } from '../blocks/container-cursor'
import { pressKey } from '../document/document-keys'
import { insertComplexField } from '../document/fields/insert-field'
import { recomputeFields } from '../document/fields/update-fields'
import { CFieldCharGroup } from '../text/fields/complex-field'
import { shownTextOf } from '../text/fields/field-editing'
import { isFieldRemoved } from '../text/fields/field-removal'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { setParagraphStyle } from '../text/paragraph/paragraph-style'
import { documentToText } from './text-file'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

// Resetting first keeps one test's state from reaching the next.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

function remove(editor: WordEditor, text: string): void {
  // Finding the text also selects it. Without this check a missing text would let the next line
  // remove whatever was selected before.
  expect(editor.zyl_findText({ text, matchCase: true, wholeWords: false })).toBeGreaterThan(0)
  editor.zyl_removeSelected()
}

/** Removes a paragraph together with its mark. */
function removeParagraph(editor: WordEditor, paragraph: CParagraph): void {
  const [start] = runsOf(paragraph)
  // The selection ends at the start of the next paragraph, which is what includes the mark. The
  // paragraph must therefore not be the last one.
  const [end] = runsOf(editor.document.paragraphs[paragraph.index + 1]!)
  editor.document.selectRange({ run: start!, position: 0 }, { run: end!, position: 0 })
  editor.zyl_removeSelected()
}

/** Updates all fields, and returns what the editor reads from the text. */
function readText(editor: WordEditor) {
  const { document } = editor
  // Fields keep their old results until they are recomputed, so this has to come before any
  // reading.
  recomputeFields(document, document.fields.fields)
  // Fields in removed text are still listed until the removal is accepted. Leaving them out makes
  // both lists comparable.
  const fields = document.fields.fields.filter(field => !isFieldRemoved(field))
  return {
    fields: fields.map(field => (field instanceof CFieldCharGroup ? shownTextOf(field) : undefined)),
    headings: editor.zyl_getOutline().map(({ text }) => text),
    name: editor.zyl_getDocumentHead(12),
    file: documentToText(document),
    markdown: applyingToAll(document, text => new CMarkdownHtmlExporter().toMarkdown(text)),
  }
}

test('what is read from a text is the same before and after removed parts are accepted', () => {
  const editor = editorWith('Old plan¶Gone¶Figure ¶Figure ¶Fields ¶|')
  const { document } = editor
  const [plan, gone, first, second, fields] = document.paragraphs
  // One column with four rows. Each Tab below moves one cell down, so the formula lands in the
  // fourth.
  editor.zyl_addTable(1, 4)
  for (const text of ['100', '20', '3']) {
    editor.zyl_enterText(text)
    pressKey(document, { key: 'Tab', ctrlKey: false, shiftKey: false, metaKey: false })
  }
  editor.zyl_setTableFormula('=SUM(ABOVE)+COUNT(ABOVE)')
  for (const heading of [plan!, gone!]) setParagraphStyle(heading, document.styles.findIdByName('heading 1'))
  // Selects the heading's text, so that the bookmark covers it and `REF Plan` has something to
  // show.
  editor.zyl_findText({ text: 'Old plan', matchCase: true, wholeWords: false })
  editor.zyl_addBookmark('Plan')
  for (const figure of [first!, second!]) insertComplexField(figure, 'SEQ Figure')
  for (const instruction of ['REF Plan', 'STYLEREF 1', 'TOC \\o 1-3 \\n']) insertComplexField(fields!, instruction)
  editor.zyl_SetTrackRevisions(true)
  remove(editor, 'Old ')
  removeParagraph(editor, gone!)
  // Takes the first `SEQ` field along, so the remaining figure must be numbered 1 instead of 2.
  removeParagraph(editor, first!)
  // Turns 100 into 1. With the row of 20 removed below, the formula sees 1 and 3: a sum of 4 plus
  // a count of 2 gives 6.
  remove(editor, '00')
  editor.zyl_findText({ text: '20', matchCase: true, wholeWords: false })
  editor.zyl_removeTableRows()
  const before = readText(editor)
  // The name is cut at 12 characters, which is why it ends right before the figure's number.
  expect(before).toEqual({
    fields: ['1', 'plan', 'plan', 'plan', '6'],
    headings: ['plan'],
    name: 'plan Figure ',
    markdown: '# plan\n\nFigure 1\n\nFields planplanplan\n\n| 1 |\n| --- |\n| 3 |\n| 6 |',
    file: ['plan', 'Figure 1', 'Fields planplanplan', '1', '3', '6', '', ''].join('\r\n'),
  })
  editor.zyl_AcceptAllChanges()
  expect(readText(editor)).toEqual(before)
})

test('a reference to a heading shows its joined text, but never its own result', () => {
  const editor = editorWith('One¶Two¶|')
  const { document } = editor
  const [one, two, last] = document.paragraphs
  for (const heading of [one!, two!]) setParagraphStyle(heading, document.styles.findIdByName('heading 1'))
  const reference = insertComplexField(last!, 'STYLEREF 1')
  editor.zyl_SetTrackRevisions(true)
  // Delete at the end of a paragraph removes only its mark, which joins it with the next one.
  const joinNext = (paragraph: CParagraph): void => {
    moveCursorToElement(document, paragraph, 'end')
    pressKey(document, { key: 'Delete', ctrlKey: false, shiftKey: false, metaKey: false })
  }
  // Computes twice, because the second run meets the result of the first in the text and must not
  // pick it up.
  const results = () =>
    [1, 2].map(() => {
      recomputeFields(document, [reference])
      return shownTextOf(reference)
    })
  joinNext(one!)
  expect(results()).toEqual(['OneTwo', 'OneTwo'])
  // Now the reference itself stands in the joined paragraph, and no heading is left for it to
  // show.
  joinNext(two!)
  const missing = 'Error! No text of specified style in document.'
  expect(results()).toEqual([missing, missing])
})

test('headings that are joined by removing the end of one are a single entry before and after this is accepted', () => {
  const editor = editorWith('First part¶Second part¶Third¶|')
  const { document } = editor
  const [first, second, third, contents] = document.paragraphs
  for (const heading of [first!, second!, third!]) {
    setParagraphStyle(heading, document.styles.findIdByName('heading 1'))
  }
  insertComplexField(contents!, 'TOC \\o 1-3 \\n')
  editor.zyl_SetTrackRevisions(true)
  const [start, end] = [first!, second!].map(paragraph => [...runsOf(paragraph)][0]!)
  // Removes "part", the mark and "Second ", so "First " and the second "part" form one heading.
  document.selectRange({ run: start!, position: 'First '.length }, { run: end!, position: 'Second '.length })
  editor.zyl_removeSelected()
  const read = () => {
    const { headings, fields, file } = readText(editor)
    // Only the first two lines matter here, as the contents follow after them.
    return [headings, fields, file.split('\r\n').slice(0, 2)]
  }
  const texts = ['First part', 'Third']
  expect(read()).toEqual([texts, [texts.join('')], texts])
  editor.zyl_AcceptAllChanges()
  expect(read()).toEqual([texts, [texts.join('')], texts])
})
