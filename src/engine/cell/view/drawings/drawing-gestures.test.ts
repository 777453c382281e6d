/*
 * Checks that a press with Ctrl or Shift extends the selection of drawings instead of replacing
 * it. Two shapes are inserted and moved apart, then pressed at their centres one after the other
 * through `pressDrawings`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { moveSelectionBy } from '../../../common/drawing/control/gestures/committed-moves'
import { pointerState } from '../../../common/input/pointer-state'
import { TestUser } from '../book/book-view.test-model'
import { pressDrawings } from './drawing-gestures'
import { addShapeByPreset } from './insert-drawings'
import { drawingAreas } from './sheet-drawing-area'
import { drawingObjectsOf } from './sheet-drawing-objects'

beforeEach(resetEngine)
// `pointerState` is shared by all tests, so a key left down would affect the next one.
afterEach(() => Object.assign(pointerState, { ctrl: false, shift: false }))

test.each(['ctrl', 'shift'] as const)('a press with %s adds another shape to the selection', key => {
  const { view } = new TestUser()
  const objects = drawingObjectsOf(view)
  for (const preset of ['rect', 'ellipse']) addShapeByPreset(objects, preset)
  const [first, second] = objects.getDrawings()
  // The new shape is selected.
  moveSelectionBy(objects.controller, second!.extX + 10, 0)
  objects.layOutAll()
  const [area] = drawingAreas(view.activeSheetView)
  // Converts the centre to canvas pixels, which `pressDrawings` expects, and ends the press
  // without a move.
  const press = (drawing = first!): void => {
    const { x, y, extX, extY } = drawing
    pressDrawings(view, area!.toCanvas({ x: x + extX / 2, y: y + extY / 2 }), false)?.end()
  }
  // Without a key, this replaces the selected second shape by the first.
  press()
  pointerState[key] = true
  press(second)
  expect(objects.controller.selectedDrawings).toEqual([first, second])
})
