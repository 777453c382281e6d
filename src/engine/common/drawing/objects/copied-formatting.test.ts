/*
 * Checks how copied formatting lands on shapes whose two paragraphs start with font size 12. One
 * shape is formatted as a whole, the other through a selection while its text counts as being
 * edited. Both shapes share one sheet, so the order of the steps matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { setSelectedRange } from '../../../word/blocks/container-selection'
import { runsOf } from '../../../word/text/paragraph/paragraph-content'
import { CParagraphProps, Jc } from '../../../word/text/props/paragraph-props'
import { resetEngine } from '../../base/reset-engine'
import { rgbColor } from '../format/colors'
import { solidFill } from '../format/fills'
import { applyParagraphProps } from './copied-formatting'
import { shapeFields } from './drawing-props'
import type { Shape } from './shape/shape'
import { shapeWith, TestSheet } from './shape/shapes.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Returns for each paragraph whether it is bold, its font size and its alignment. */
const formatsOf = (shape: Shape) =>
  shape.getParagraphs().map(paragraph => {
    const [run] = runsOf(paragraph)
    return [run?.pr.Bold, run?.pr.FontSize, paragraph.pr.Jc]
  })

test('copied formatting replaces that of a shape and its whole text, or only of the selection while it is edited', () => {
  const sheet = new TestSheet()
  const source = shapeWith('', {}, sheet)
  shapeFields.fill.set(source, solidFill(rgbColor(255, 0, 0)))
  const copied = { drawing: source, TextPr: { Bold: true }, ParaPr: new CParagraphProps({ Jc: Jc.Right }) }
  // The size in `bold` is undefined because the text's own 12 is cleared before the copied
  // properties are applied.
  const [bold, own] = [
    [true, undefined, Jc.Right],
    [undefined, 12, undefined],
  ]
  const [shape, edited] = [shapeWith('one\ntwo', {}, sheet), shapeWith('one\ntwo', {}, sheet)]
  applyParagraphProps(shape, copied)
  // The very same fill object is expected, not an equal one.
  expect(shape.props.spPr.fill).toBe(source.props.spPr.fill)
  expect(formatsOf(shape)).toEqual([bold, bold])

  // This must follow the whole-shape case, which relies on the sheet not yet reporting a text
  // target.
  Object.assign(sheet, { isTextTarget: () => true })
  const text = edited.textContent!
  // Index 1 is the second paragraph, so "one" must keep its size 12.
  text.content[1]!.selectAll(1)
  setSelectedRange(text, 1, 1)
  applyParagraphProps(edited, copied)
  expect(formatsOf(edited)).toEqual([own, bold])
  // Without text formatting, the text only loses its own.
  applyParagraphProps(edited, {})
  expect(formatsOf(edited)).toEqual([own, [undefined, undefined, undefined]])
})
