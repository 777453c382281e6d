/*
 * Checks the size of shapes made from a text run, and how the selection in a text box reacts to
 * its touch handle. The first test makes shapes inside an action of the workbook's history and
 * lays them out before measuring, without putting them on the sheet. The second one goes through
 * the controller: it inserts a text box, types, selects everything and then takes the end of the
 * selection.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { startTextEditOfSelection } from '../../../common/drawing/control/text/text-editing'
import { typeText } from '../../../common/drawing/control/text/text-commands'
import { getTextTargetContent } from '../../../common/drawing/control/text/text-target'
import { dragTextEnd } from '../../../common/page/text-ends'
import { selectAll } from '../../../word/blocks/container-selection'
import { getSelectedText } from '../../../word/blocks/text-queries'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { createTextRun } from '../../../word/text/fields/field-result'
import { TestUser } from '../book/book-view.test-model'
import { addShapeByPreset } from './insert-drawings'
import { drawingObjectsOf } from './sheet-drawing-objects'
import { makeTextShape } from './text-shapes'

beforeEach(resetEngine)

test('a text shape has the size of its text, which is at most 150 mm wide', () => {
  const { view, workbook } = new TestUser()
  const objects = drawingObjectsOf(view)
  const make = (text: string) => {
    const run = createTextRun(text)
    const shape = workbook.history.runAction(0, () => makeTextShape(objects, run))
    shape.recalculate()
    const [paragraph] = shape.textContent!.content
    // The paragraph must hold a copy, not the run itself, next to the content that it already had.
    expect(isParagraph(paragraph) && paragraph.content[0] !== run && paragraph.content.length > 1).toBe(true)
    return { shape, lines: isParagraph(paragraph) ? paragraph.lines.length : 0 }
  }
  const [short, longer, long] = ['one', 'one two three', 'one two three '.repeat(30)].map(make)
  expect([short!.lines, longer!.lines, long!.lines > 1]).toEqual([1, 1, true])
  expect(longer!.shape.extX).toBeGreaterThan(short!.shape.extX)
  expect(longer!.shape.extY).toBeCloseTo(short!.shape.extY)
  // The text is limited to 150 mm, and the insets on the left and right add 2.54 mm each, which
  // makes 155.08 mm.
  expect(long!.shape.extX).toBeCloseTo(150 + 2 * 2.54)
  expect([long!.shape.x, long!.shape.y]).toEqual([0, 0])
  // Insets count once in a height, however many lines there are. Doubling the height of one line
  // counts them twice, so 3 mm are taken off before the comparison.
  expect(long!.shape.extY).toBeGreaterThan(2 * short!.shape.extY - 3)
  expect(objects.getDrawings()).toEqual([])
})

test('a tap on the touch handle of selected text keeps the selection', () => {
  const { view } = new TestUser()
  const objects = drawingObjectsOf(view)
  const { controller } = objects
  addShapeByPreset(objects, 'textRect')
  startTextEditOfSelection(controller)
  typeText(controller, 'some words', 0)
  const text = getTextTargetContent(controller)!
  selectAll(text)
  view.canvases.flush()
  const move = dragTextEnd(controller, 'end')!
  // Taking the handle without a move must leave the selection as it was. The pattern has no end
  // anchor, so the selected text may continue after the words.
  expect(getSelectedText(text)).toMatch(/^some words/)
  const { cellsLeft, cellsTop } = view.activeSheetView
  // A point just inside the top left corner of the cells brings the dragged end back to the start,
  // which leaves nothing selected.
  move({ x: cellsLeft + 1, y: cellsTop + 1 })
  expect(getSelectedText(text)).toBe('')
})
