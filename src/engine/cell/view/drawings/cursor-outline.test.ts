/*
 * Checks how an equation in the text of a shape reacts when the cursor leaves it: its outline
 * disappears, and an empty equation is deleted in a way that undo and redo can follow. `openShape`
 * builds the shape from a notation in which `|` is the cursor and `$` encloses the equation. The
 * tests then move the cursor or delete text, and call `syncTextCursor` to let the controller react
 * to the new cursor position.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { resetEngine } from '../../../common/base/reset-engine'
import { syncTextCursor } from '../../../common/drawing/control/text/text-target'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { addTextContent } from '../../../common/drawing/objects/shape/shape-factory'
import { moveCursorRight } from '../../../word/blocks/container-cursor'
import { removeSelected } from '../../../word/blocks/enter-and-delete'
import { describeMath, mathParagraph } from '../../../word/math/math.test-model'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { TestUser } from '../book/book-view.test-model'
import './drawing-layer'
import { addShapeByPreset } from './insert-drawings'
import { drawingObjectsOf } from './sheet-drawing-objects'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** Creates a sheet with a shape whose text contains the cursor. */
function openShape(notation: string) {
  const { view, workbook } = new TestUser()
  const objects = drawingObjectsOf(view)
  const { controller } = objects
  addShapeByPreset(objects, 'rect')
  const [shape] = controller.selectedDrawings
  if (!(shape instanceof Shape)) throw new Error('There is no shape')
  // The text is set up outside the history, so the undo in the test below reverts the deletion and
  // not this preparation.
  const text = runWithoutHistory(() => {
    const content = addTextContent(shape)
    // Takes out the initial content, so that the paragraph with the equation is the only one.
    content.takeOut(0, content.content.length)
    content.putIn(0, [mathParagraph(notation, content)])
    return content
  })
  controller.activeText = shape
  shape.recalculate()
  return { view, workbook, controller, text }
}

test('the part of an equation that contains the cursor is outlined in a shape until the cursor leaves it', () => {
  const { view, controller, text } = openShape('$x{p;q|}$b')
  // Counts the pixels in the grey of the outline, after painting what is pending. Each pixel has
  // four bytes, of which the fourth, its opacity, is ignored.
  const outlinePixels = (): number => {
    syncTextCursor(controller)
    view.canvases.flush()
    const { drawings } = view.canvases.canvases
    const { data } = drawings.getContext('2d')!.getImageData(0, 0, drawings.width, drawings.height)
    let count = 0
    for (let i = 0; i < data.length; i += 4)
      if (data[i] === 0x93 && data[i + 1] === 0x93 && data[i + 2] === 0x93) count++
    return count
  }
  expect(outlinePixels()).toBeGreaterThan(10)
  moveCursorRight(text)
  expect(outlinePixels()).toBe(0)
})

test('an empty equation in a shape is removed when the cursor leaves it, and undo restores its contents', () => {
  const { controller, workbook, text } = openShape('a$x|$b')
  const shown = () => text.content.map(element => (isParagraph(element) ? describeMath(element) : '')).join('')
  syncTextCursor(controller)
  workbook.history.runAction(0, () => removeSelected(text, 'backwards'))
  syncTextCursor(controller)
  // The equation is empty now but stays as long as the cursor is in it.
  expect(shown()).toBe('a$|$b')
  moveCursorRight(text)
  syncTextCursor(controller)
  // The cursor mark is taken out, because only the text matters from here on.
  expect(shown().replace('|', '')).toBe('ab')
  workbook.history.undo()
  syncTextCursor(controller)
  // A single undo brings back both the equation and its x, so its removal on leaving is no
  // separate step for the user.
  expect(shown().replace('|', '')).toBe('a$x$b')
  workbook.history.redo()
  expect(shown().replace('|', '')).toBe('ab')
})
