/*
 * Drives the drawing, pen and eraser tools with a simulated pointer and checks what ends up on the
 * page. A test starts a tool on the controller of `page`, sends presses, moves and releases
 * through `hand`, and then reads the drawings, the selection, the undo history and whether the
 * controller is idle. Both variables are rebuilt before each test, so no drawings or undo steps
 * carry over. Shape and line tools are idle again after one drawing, while the pen and eraser stay
 * active until they are put away.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { c_oZylStrokeType, LineEndType } from '../../../base/constants/drawing-codes'
import { resetEngine } from '../../../base/reset-engine'
import { zyl_CStroke } from '../../format/stroke-conversion'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { shapeWith } from '../../objects/shape/shapes.test-model'
import { cancelGesture, cancelPress, endPointerInteraction } from '../controller'
import { describeSelection } from './describe-selection'
import { startDrawing } from './drawing-tools'
import { endDrawingTool, hasInk, isInk, removeAllInk, startEraser, startPen } from './ink-tools'
import type { LockAnswer } from '../owner'
import { Hand, PlainPage } from '../plain-page.test-model'
import { getTextTargetDrawing } from '../text/text-target'
import { takesFinger } from '../gestures/touch-answers'

let page: PlainPage
let hand: Hand

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  hand = new Hand(page)
})

/**
 * Rounding to tenths keeps floating-point noise from the pointer calculations out of the
 * comparisons.
 */
const boxOf = ({ x, y, extX, extY }: GraphicObjectBase): readonly number[] =>
  [x, y, extX, extY].map(length => Math.round(length * 10) / 10)

const last = (): GraphicObjectBase => page.drawings.at(-1)!

// The second case drags from the bottom right to the top left and must give the same normalized
// box: x 20, y 30, width 60 - 20 = 40, height 50 - 30 = 20. The third is a plain click, which
// gives a square of the default size with its top left corner at the pointer.
test.each([
  ['rect', [20, 30], [60, 50], [20, 30, 40, 20]],
  ['ellipse', [60, 50], [20, 30], [20, 30, 40, 20]],
  ['rect', [20, 30], [20, 30], [20, 30, 25.4, 25.4]],
] as const)('a new %s drawn from %s to %s gets the box %j', (preset, from, to, box) => {
  startDrawing(page.controller, preset)
  expect(hand.cursorAt([5, 5])).toBe('crosshair')
  hand.press(from)
  if (from[0] !== to[0]) hand.move(to)
  hand.release(to)
  expect([boxOf(last()), page.controller.selectedDrawings, page.controller.isIdle]).toEqual([box, [last()], true])
  page.undo()
  expect(page.drawings).toEqual([])
  page.redo()
  expect(page.drawings).toHaveLength(1)
})

test('a new text box can be typed into, and a line from the gallery gets its arrows', () => {
  startDrawing(page.controller, 'textRect')
  hand.click([20, 20])
  expect(getTextTargetDrawing(page.controller)).toBe(last())
  startDrawing(page.controller, 'lineWithTwoArrows')
  hand.drag([100, 100], [130, 120])
  const { headEnd, tailEnd } = last().props.spPr.ln!
  expect([last().kind, headEnd?.type, tailEnd?.type]).toEqual(['connector', LineEndType.triangle, LineEndType.triangle])
  // Screens don't offer to replace the line by a shape.
  expect(describeSelection(page.controller)?.value.ShapeProperties?.HasFixedForm).toBe(true)
})

test.each(['polyline1', 'spline'])('%s: each click adds a point, and a double click ends the line', name => {
  startDrawing(page.controller, name)
  for (const point of [
    [20, 20],
    [60, 20],
  ] as const)
    hand.click(point)
  // The move only changes the preview. The expected bottom of 60 comes from the click that
  // follows, not from the 58 here.
  hand.move([62, 58])
  hand.click([60, 60])
  hand.click([60, 60], 2)
  expect(page.controller.isIdle).toBe(true)
  const { left, bottom } = last().bounds
  expect([left, bottom].map(Math.round)).toEqual([20, 60])
  // All the clicks together make one undo step.
  expect(page.history.points).toHaveLength(1)
})

test('an unfinished line is completed by endPointerInteraction(), and removed by endDrawingTool()', () => {
  startDrawing(page.controller, 'polyline1')
  hand.click([20, 20])
  hand.click([60, 40])
  endPointerInteraction(page.controller)
  expect([page.drawings.length, page.controller.isIdle]).toEqual([1, true])
  startDrawing(page.controller, 'polyline1')
  hand.click([20, 20])
  hand.click([60, 40])
  endDrawingTool(page.controller)
  // Still the one line from the first half, so the second line left nothing behind.
  expect(page.drawings).toHaveLength(1)
})

test('pen and eraser stay in use after undo, and work even if locks are granted late', () => {
  const pen = Object.assign(new zyl_CStroke(), { type: c_oZylStrokeType.STROKE_COLOR, width: 1 })
  const answers: LockAnswer[] = []
  // `splice(0)` empties the queue before the first answer runs, so a request made during an answer
  // waits for the next call.
  const answerAll = (): void => answers.splice(0).forEach(answer => answer(true, false))
  page.requestLock = (_drawings, then) => answers.push(then) > 0
  startPen(page.controller, pen)
  hand.drag([20, 20], [80, 20])
  // The second stroke begins while the first still waits for its lock, and that answer then
  // arrives in the middle of the second. Neither stroke may be lost or cut short.
  hand.press([20, 60])
  hand.move([50, 60])
  answerAll()
  hand.move([80, 60])
  hand.release([80, 60])
  answerAll()
  expect(page.drawings.map(boxOf)).toEqual([
    [20, 20, 60, 0],
    [20, 60, 60, 0],
  ])

  startEraser(page.controller)
  hand.press([30, 20])
  hand.move([30, 60])
  // Undo in the middle of the eraser's gesture takes back a stroke that the eraser has already
  // touched. The other one must stay visible until its lock is granted after the release.
  page.undo()
  hand.release([30, 60])
  const [rest] = page.drawings
  expect([page.drawings.length, rest?.props.nonVisual.cNvPr.hidden ?? false]).toEqual([1, false])
  answerAll()
  expect([page.drawings, page.controller.isIdle]).toEqual([[], false])
})

test('a new line shows where it would be attached until its tool is put away', () => {
  page.fill([shapeWith('', { box: [10, 10, 40, 30] }, page)])
  startDrawing(page.controller, 'line')
  // This hand hovers without a pressed button, and the point lies on the left edge of the shape.
  new Hand(page, { isPressed: false }).move([10, 20])
  expect(page.controller.connectionTarget).toBe(last())
  cancelGesture(page.controller)
  expect(page.controller.connectionTarget).toBeUndefined()
})

test('ink is drawn stroke by stroke, erased where the eraser crosses it, and removed all at once', () => {
  const pen = new zyl_CStroke()
  Object.assign(pen, { type: c_oZylStrokeType.STROKE_COLOR, width: 1 })
  const shape = shapeWith('', { box: [10, 10, 100, 100] }, page)
  page.fill([shape])
  startPen(page.controller, pen)
  expect(takesFinger(page.controller, { x: 150, y: 150, page: 0 })).toBe('drag')
  // If the web view takes over the touch, nothing is drawn and the pen stays in use.
  hand.press([20, 100])
  hand.move([50, 100])
  cancelPress(page.controller)
  for (const y of [120, 130, 140]) hand.drag([20, y], [80, y])
  hand.click([150, 150])
  expect(page.drawings.map(isInk)).toEqual([false, true, true, true, true])
  // Three drags and one click, which leaves a dot, make four steps. The cancelled press adds none.
  expect(page.history.points).toHaveLength(4)

  // The eraser also erases ink that it crosses between two events.
  startEraser(page.controller)
  hand.press([50, 115])
  // A single move from y 115 to 134 crosses the strokes at 120 and 130 but not the one at 140, so
  // 5 - 2 = 3 drawings remain.
  hand.move([50, 134])
  hand.release([50, 134])
  expect(page.drawings).toHaveLength(3)
  endDrawingTool(page.controller)
  page.undo()
  // One undo brings back both erased strokes, and neither may stay hidden.
  expect([page.drawings.length, page.drawings.every(({ props }) => !props.nonVisual.cNvPr.hidden)]).toEqual([5, true])
  removeAllInk(page.controller)
  expect([page.drawings, hasInk(page.controller)]).toEqual([[shape], false])
})
