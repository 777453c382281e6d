/*
 * Exercises shapes whose text box is part of a word document, from layout through to conversion
 * for a sheet. A bare container with a stub owner plays the document, and a helper puts a shape
 * into it as an inline drawing, then gives that shape text. Since the shape's text box is itself a
 * container, the same helper can nest shapes. Layout results such as `shownText` and `extY` exist
 * only after `recalculate`, so the tests call it before they look at them.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { CBlockContainer } from '../../../../word/blocks/block-container'
import { recalculateContainer } from '../../../../word/blocks/container-layout'
import type { ContainerOwner } from '../../../../word/blocks/container-owner'
import { CParagraphDrawing } from '../../../../word/text/floating/paragraph-drawing'
import { documentSurroundings } from '../../../../word/text/paragraph/container.test-model'
import { compiledMarkProps } from '../../../../word/text/paragraph/compiled-props'
import { CTextRun } from '../../../../word/text/run/text-run'
import { resetEngine } from '../../../base/reset-engine'
import { fitToText } from '../../shape-text/text-autofit'
import { fillFromWordShape } from '../../shape-text/text-conversion'
import { drawingFields } from '../drawing-props'
import { Shape } from './shape'
import { addTextContent, createShape } from './shape-factory'
import { setShapeText, TestSheet } from './shapes.test-model'

// The engine is reset before the test fonts are installed, so each test starts from the same state
// and measures text with the same fonts.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Replaces the content of `text` with a text box that is anchored inline like a character. */
function addTextBox(text: CBlockContainer, words: string, preset = 'textRect'): Shape {
  // `text` must have surroundings, because the shape takes its theme from them.
  const { theme } = text.surroundings!
  const shape = createShape(preset, { x: 0, y: 0, width: 60, height: 12 }, { theme, isWordShape: true })
  drawingFields.deleted.put(shape, false)
  const drawing = new CParagraphDrawing()
  drawing.graphic = shape
  const run = new CTextRun()
  run.fill([drawing])
  // The old content is taken out before the new paragraph goes in, so that paragraph ends up as
  // the only one. The shape gets its text content after this, when it already has its place in the
  // document.
  const paragraph = text.createParagraph()
  paragraph.fill([run])
  text.takeOut(0, text.content.length)
  text.putIn(0, [paragraph])
  addTextContent(shape)
  setShapeText(shape, words, null)
  return shape
}

function openDocument(): CBlockContainer {
  const surroundings = documentSurroundings()
  const owner: ContainerOwner = { id: 'document', containerKind: 'comment', surroundings, onContentChanged() {} }
  return new CBlockContainer(owner)
}

test("a shape in a text document uses the document's styles and grows with its text", () => {
  const text = openDocument()
  const shape = addTextBox(text, 'Some words that need more than one line in their box, or even more than two.')
  recalculateContainer(text)
  shape.recalculate()
  const [paragraph] = shape.getParagraphs()
  expect(compiledMarkProps(paragraph!).FontSize).toBe(compiledMarkProps(text.createParagraph()).FontSize)
  expect(shape.outerContainer).toBe(text)
  // `getFrame` gives the stored size, here a height of 12, while `extY` is the height after
  // layout. They differ until `fitToText` writes the grown height back to the frame.
  const { extY: storedHeight = 0 } = shape.getFrame()
  expect([shape.extY > storedHeight, shape.shownText!.measured.fits]).toEqual([true, true])
  fitToText(shape)
  expect(shape.getFrame().extY).toBeCloseTo(shape.extY)
})

test('text in a shape moved to a sheet keeps the font and size it had in the document', () => {
  const shape = addTextBox(openDocument(), 'Words')
  const copy = fillFromWordShape(shape, new Shape())
  drawingFields.parent.set(copy, new TestSheet())
  copy.recalculate()
  const [before, after] = [shape, copy].map(shape => compiledMarkProps(shape.getParagraphs()[0]!))
  expect([after!.FontSize, after!.RFonts.Latin]).toEqual([before!.FontSize, before!.RFonts.Latin])
})

test('text in nested shapes is shown down to the sixteenth level', () => {
  let text = openDocument()
  const shapes = Array.from({ length: 18 }, () => {
    const shape = addTextBox(text, 'a', 'rect')
    // The next shape goes into the text box of this one, which makes a chain 18 levels deep.
    text = shape.textBox!
    return shape
  })
  const shown = shapes.map(shape => {
    shape.recalculate()
    return shape.shownText !== undefined
  })
  // Indexes start at 0, so 15 is the sixteenth shape; the two innermost ones, 16 and 17, have no
  // shown text. The next check rules out gaps among the first sixteen.
  expect(shown.lastIndexOf(true)).toBe(15)
  expect(shown.slice(0, 16).every(Boolean)).toBe(true)
})
