/*
 * Runs random sequences of user actions on a small page and checks that the undo history stays
 * consistent with the drawings. Each seed gives its own sequence of 60 actions, among them drags,
 * clicks, typing, keys, tools and property changes. After each action the controller must be idle,
 * and at the end the drawings are compared as bytes after undoing and redoing everything.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { Random } from '../../../../../../test/random'
import { c_oZylFill, c_oZylStrokeType } from '../../../base/constants/drawing-codes'
import { ActionDescription } from '../../../base/history/zyl-dfh'
import { resetEngine } from '../../../base/reset-engine'
import { zyl_CColor } from '../../format/interface-colors'
import { zyl_CStroke } from '../../format/stroke-conversion'
import { createShape } from '../../objects/shape/shape-factory'
import { bytesOf, shapeWith } from '../../objects/shape/shapes.test-model'
import { applyDrawingProps } from '../commands/apply-properties'
import { alignSelection, distributeSelection } from '../commands/arranging'
import { cancelGesture } from '../controller'
import { pressDrawingKey } from './drawing-keys'
import { startDrawing } from '../commands/drawing-tools'
import { groupSelection, ungroupSelection } from '../commands/group-commands'
import { endDrawingTool, startEraser, startPen } from '../commands/ink-tools'
import { zyl_CFillSolid, zyl_CImgProperty, zyl_CShapeFill, zyl_CShapeProperty } from '../commands/interface-records'
import { Hand, PlainPage } from '../plain-page.test-model'
import { editPoints } from './point-editing'
import { selectAll } from '../selection/selection'
import { typeText } from '../text/text-commands'

const pen = Object.assign(new zyl_CStroke(), {
  type: c_oZylStrokeType.STROKE_COLOR,
  color: new zyl_CColor(1, 2, 3),
  width: 1,
})

/**
 * The page mixes a shape with text, an empty star, a flat text box and a bent connector, so that
 * random actions meet different kinds of drawings.
 */
function openPage(): PlainPage {
  resetEngine()
  installTestFonts('gg')
  const page = new PlainPage()
  const line = createShape('bentConnector3', { x: 80, y: 20, width: 20, height: 40 }, page.colorContext)
  page.fill([
    shapeWith('One two three', { box: [10, 10, 60, 30] }, page),
    shapeWith('', { box: [100, 40, 40, 40], preset: 'star5' }, page),
    shapeWith('Box', { box: [20, 100, 50, 12], preset: 'textRect' }, page),
    line,
  ])
  return page
}

function arrange({ controller }: PlainPage, random: Random): void {
  // Otherwise the command works on whatever earlier actions left selected, which may be nothing.
  if (random.pick(true, false)) selectAll(controller)
  // The pick returns one of the functions, and the call at the end runs only that one.
  random.pick(
    () => groupSelection(controller),
    () => ungroupSelection(controller),
    () => alignSelection(controller, 'middle'),
    () => distributeSelection(controller, 'x'),
    () => editPoints(controller),
  )()
}

/** Performs one random user action. */
function act(page: PlainPage, random: Random): void {
  const { controller } = page
  // Points fall into an area of 160 by 140 mm. All four drawings start inside it, with empty space
  // between them, so that both hits and misses occur.
  const point = (): readonly [number, number] => [random.below(160), random.below(140)]
  const keys = { ctrl: random.below(8) === 0, shift: random.below(8) === 0, isFinger: random.pick(true, false) }
  const hand = new Hand(page, keys)
  // Of the 13 kinds, 0 to 3 drag and 4 and 5 click, so plain gestures make up 6 of 13. Kind 12
  // falls through to arranging.
  const kind = random.below(13)
  if (kind < 4) hand.drag(point(), point())
  else if (kind < 6) hand.click(point(), random.pick(1, 1, 2))
  else if (kind === 6) typeText(controller, random.pick('a', 'some words ', 'x\ny'), ActionDescription.Unnamed)
  else if (kind === 7) {
    const key = random.pick('ArrowLeft', 'ArrowDown', 'Enter', 'Backspace', 'Delete', 'Escape', 'Tab', 'b')
    // Ctrl is held for "b" only, which makes it the command for bold instead of an unused letter.
    pressDrawingKey(controller, { key, ctrlKey: key === 'b', shiftKey: false, metaKey: false })
  } else if (kind === 8) {
    startDrawing(controller, random.pick('rect', 'textRect', 'line', 'bentConnector3', 'polyline2'))
    hand.drag(point(), point())
    // A drag need not finish each tool, and the test expects an idle controller after every
    // action.
    cancelGesture(controller)
  } else if (kind === 9) {
    const solid = Object.assign(new zyl_CFillSolid(), { color: new zyl_CColor(random.below(256), 0, 0) })
    const fill = Object.assign(new zyl_CShapeFill(), { type: c_oZylFill.FILL_TYPE_SOLID, fill: solid })
    const shape = { fill, Rotation: random.pick(undefined, 1), Width: random.pick(undefined, 25) }
    const form = { type: random.pick(undefined, 'triangle'), Position: random.pick(undefined, { x: 30, y: 40 }) }
    applyDrawingProps(controller, Object.assign(new zyl_CShapeProperty(), shape, form))
  } else if (kind === 10) {
    applyDrawingProps(controller, Object.assign(new zyl_CImgProperty(), { Order: random.pick('front', 'backward') }))
  } else if (kind === 11) {
    if (random.pick(true, false)) startPen(controller, pen)
    else startEraser(controller)
    hand.drag(point(), point())
    endDrawingTool(controller)
  } else arrange(page, random)
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])('random gestures and commands can be undone and redone, seed %i', seed => {
  const random = new Random(seed)
  const page = openPage()
  const { history } = page
  const start = bytesOf(page.drawings)
  for (let step = 0; step < 60; step++) {
    const before = history.points.length
    act(page, random)
    // One action may add a single undo step at most. Zero is allowed too, as a click on empty
    // space changes nothing.
    expect(history.points.length - before).toBeLessThanOrEqual(1)
    expect(page.controller.isIdle).toBe(true)
    // A division by a zero size, for example, would leave NaN or Infinity here.
    for (const { x, y, extX, extY, rot } of page.drawings)
      expect([x, y, extX, extY, rot].every(Number.isFinite)).toBe(true)
  }
  const end = bytesOf(page.drawings)
  // Goes back past all actions, not just the last, so an incomplete undo anywhere shows up as a
  // difference from the start.
  while (history.canUndo()) page.undo()
  expect(bytesOf(page.drawings)).toBe(start)
  while (history.canRedo()) page.redo()
  expect(bytesOf(page.drawings)).toBe(end)
})
