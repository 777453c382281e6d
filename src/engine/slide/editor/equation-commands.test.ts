/*
 * Checks how equations behave on slides: where a new one is placed, how it is typed, converted and
 * undone, and whether pasted formulas stay formulas. The tests run the editor's public commands on
 * small presentations and read the result back from the drawings.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { readHtml } from '../../common/clipboard/html/read-html'
import { clearSelection } from '../../common/drawing/control/selection/selection'
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { getText, textOfItem } from '../../word/text/paragraph/paragraph-text'
import { areApart, boxOf } from '../model/drawing-boxes'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('an equation is inserted in a new text box, where it can be typed and converted', async () => {
  const editor = await editorWithSlides(['Title', 'text'])
  const { presentation } = editor
  // Later counts are relative to this one, as the slide already has drawings of its own.
  const count = presentation.slides[0]!.drawings.length
  // Looks up the text being edited on every call, because inserting an equation can move editing
  // to a new box.
  const text = () => {
    const target = editor.drawings && getTextTargetContent(editor.drawings)
    const paragraph = target && getCurrentParagraph(target)
    return paragraph && getText(paragraph).trimEnd()
  }
  await editor.zyl_addEquation('')
  expect(presentation.slides[0]!.drawings).toHaveLength(count + 1)
  const { top, bottom } = presentation.slides[0]!.drawings.at(-1)!.bounds
  expect((top + bottom) / 2).toBeCloseTo(presentation.size.height / 2)
  // Types one character at a time, as a user would, without replacing anything around the caret.
  for (const letter of 'a/b+c') editor.input.replaceAroundCaret(0, 0, letter, 0)
  expect([text(), editor.zyl_getEquation()?.isText]).toEqual(['a/b+c', false])
  // Text is being edited now, so the equation joins it and no further box appears.
  await editor.zyl_addEquation('√()')
  expect(presentation.slides[0]!.drawings).toHaveLength(count + 1)
  editor.zyl_convertEquations(true)
  expect([text(), editor.zyl_getEquation()?.isText]).toEqual(['a/b+c √()', true])
  // The first undo takes back the conversion and the second the added root, which leaves "a/b+c".
  editor.zyl_undo()
  editor.zyl_undo()
  expect(text()).toBe('a/b+c')
})

test('new equations do not cover each other', async () => {
  const editor = await editorWithSlides([''])
  const [slide] = editor.presentation.slides
  const count = slide!.drawings.length
  for (const equation of ['a/b', 'a/b', '√()']) {
    // Without this, the second equation would go into the text of the first box instead of getting
    // its own.
    clearSelection(editor.drawings!)
    await editor.zyl_addEquation(equation)
  }
  // Leaves out the drawings that were there before, so only the three new boxes are compared.
  const boxes = slide!.drawings.slice(count).map(boxOf)
  expect([boxes.length, areApart(boxes)]).toEqual([3, true])
})

test('pasted formulas stay formulas on slides', async () => {
  const editor = await editorWithSlides(['Title', 'text'])
  const [slide] = editor.presentation.slides
  // Collects the text of formulas from all drawings, wherever the paste has put them.
  const formulas = () => {
    const paragraphs = slide!.drawings.flatMap(drawing => drawing.getParagraphs?.() ?? [])
    return paragraphs.flatMap(({ content }) => content.filter(item => item.hasOwnText)).map(item => textOfItem(item))
  }
  const markup = '<math><mfrac><mi>x</mi><mn>2</mn></mfrac></math>'
  // The same markup is pasted first as plain text and then inside HTML; both must give the
  // fraction x/2.
  await editor.pasteData(ClipboardDataType.Text, markup)
  expect(formulas()).toEqual(['x/2'])
  await editor.pasteData(ClipboardDataType.HtmlElement, readHtml(`<p>a ${markup}</p>`)!)
  expect(formulas()).toEqual(['x/2', 'x/2'])
})
