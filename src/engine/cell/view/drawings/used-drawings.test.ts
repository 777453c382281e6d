/*
 * Tests drawings that react to a press themselves instead of being selected, using a slider whose
 * value follows the pointer. A press goes from pressDrawings to the slider's press method, which
 * either declines it, so that the drawing is selected or moved as usual, or hands the controller a
 * SlidingState that receives the moves until the pointer is released or the press is cancelled.
 * The sliders and the user are made anew for each test, while the global pointer state is set and
 * put back by the tests themselves.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import {
  DrawingPointerState,
  EventMode,
  type DrawingPointer,
  type PointerAnswer,
  type PressPlace,
} from '../../../common/drawing/control/gestures/pointer-state'
import { groupSelection } from '../../../common/drawing/control/commands/group-commands'
import { leaveDrawings, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { createShape } from '../../../common/drawing/objects/shape/shape-factory'
import { PointerButton, pointerState } from '../../../common/input/pointer-state'
import { TestUser } from '../book/book-view.test-model'
import { fingerTrackAt, pressDrawings } from './drawing-gestures'
import { drawingAreas } from './sheet-drawing-area'
import { drawingObjectsOf } from './sheet-drawing-objects'

/** Test drawing whose value is the position of the last touch, in mm from its left edge. */
class Slider extends Shape {
  value = 0

  constructor(x: number) {
    super()
    // The properties come from an ordinary rectangle, which gives the slider its geometry while it
    // keeps its own class and press method.
    this.props = createShape('rect', { x, y: 10, width: 40, height: 10 }).props
  }

  override get isSolid(): boolean {
    return true
  }

  /**
   * Returns undefined to leave the press to the usual handling, which selects or drags the
   * drawing. A selected slider declines too, so that it can be moved.
   */
  override press(controller: GraphicObjectsController, place: PressPlace): PointerAnswer | undefined {
    const { pointer } = place
    if (this.selected || pointer.isResting || pointer.ctrl || pointer.button === 'right') return undefined
    // In cursor mode the controller only asks what a press would do, so the answer must come
    // before anything is deselected or started.
    if (controller.eventMode === EventMode.Cursor) return { objectId: this.id, cursor: 'pointer', takesFinger: true }
    leaveDrawings(controller)
    controller.setPointerState(new SlidingState(controller, this, place))
    return true
  }
}

class SlidingState extends DrawingPointerState {
  private readonly before: number
  private readonly slider: Slider

  constructor(controller: GraphicObjectsController, slider: Slider, { x, y }: PressPlace) {
    super(controller)
    this.slider = slider
    // The old value must be saved before the first move, which already changes it. That move makes
    // a tap without any movement set the value.
    this.before = slider.value
    this.pointerMove({}, x, y)
  }

  override pointerMove(_pointer: Partial<DrawingPointer>, x: number, y: number): void {
    // The inverse transform turns the point into the slider's own coordinates, so the value is
    // right inside a group too. A slider at 10 mm that is touched at 15 mm gets the value 5.
    this.slider.value = Math.round(this.slider.invertTransform?.mapX(x, y) ?? 0)
  }

  override pointerUp(): void {
    this.controller.setPointerState()
  }

  override cancel(): void {
    this.slider.value = this.before
  }
}

let user: TestUser
let first: Slider
let second: Slider

beforeEach(() => {
  resetEngine()
  user = new TestUser()
  first = new Slider(10)
  second = new Slider(60)
  // The sliders cover 10 to 50 mm and 60 to 100 mm, so a point on one never hits the other. The
  // layout comes last because pointOn reads their transforms.
  const objects = drawingObjectsOf(user.view)
  for (const slider of [first, second]) objects.insertDrawing(slider)
  objects.layOutAll()
})

const controllerOf = () => drawingObjectsOf(user.view).controller

/** Returns the point of the canvas that is `distance` mm from the left edge of a slider. */
function pointOn({ transform }: Slider, distance: number) {
  const [area] = drawingAreas(user.view.activeSheetView)
  // The sliders are 10 mm high, so 5 is the middle of their height.
  return area!.toCanvas({ x: transform.mapX(distance, 5), y: transform.mapY(distance, 5) })
}

/**
 * Presses, moves halfway and then to the end, and releases. With equal distances it is a tap,
 * although both moves are still sent.
 */
function drag(slider: Slider, from: number, to: number, { isResting = false } = {}): void {
  Object.assign(pointerState, { isPressed: true })
  const press = pressDrawings(user.view, pointOn(slider, from), true, isResting)
  press?.move(pointOn(slider, (from + to) / 2))
  press?.move(pointOn(slider, to))
  Object.assign(pointerState, { isPressed: false })
  press?.end()
}

describe.each(['alone', 'in a group'])('a drawing that can be operated by touch, %s', grouping => {
  beforeEach(() => {
    if (grouping === 'alone') return
    for (const slider of [first, second]) selectDrawing(controllerOf(), slider, 0)
    groupSelection(controllerOf())
    // Grouping follows a selection, which has to be left again: the tests expect that nothing is
    // selected at first.
    leaveDrawings(controllerOf())
  })

  test('handles taps and drags without being selected', () => {
    expect(fingerTrackAt(user.view, pointOn(first, 10))).toBe('use')
    drag(first, 5, 5)
    expect([first.value, controllerOf().selectedDrawings]).toEqual([5, []])
    drag(first, 5, 30)
    expect(first.value).toBe(30)
  })

  test('restores its value if the press is cancelled', () => {
    // The press alone sets the value to 10, so a final value of 0 shows that cancelling brings
    // back the old one.
    pressDrawings(user.view, pointOn(first, 10), true)?.cancel()
    expect([first.value, controllerOf().isIdle]).toEqual([0, true])
  })
})

// In each case the slider declines the press, so it is selected and its value stays 0.
test.each<[string, () => void]>([
  ['a long press', () => drag(first, 20, 20, { isResting: true })],
  [
    'the right button',
    () => {
      pointerState.button = PointerButton.Right
      pressDrawings(user.view, pointOn(first, 20), false)?.end()
      // The pointer state is global, so the button must be put back before the drags that follow.
      pointerState.button = PointerButton.Left
    },
  ],
  [
    'Ctrl',
    () => {
      pointerState.ctrl = true
      pressDrawings(user.view, pointOn(first, 20), false)?.end()
      pointerState.ctrl = false
    },
  ],
])('%s selects a drawing, which a finger then drags until another one is operated', (_name, select) => {
  select()
  expect([controllerOf().selectedDrawings, first.value]).toEqual([[first], 0])
  expect(fingerTrackAt(user.view, pointOn(first, 20))).toBe('drag')
  drag(first, 20, 30)
  // The selected slider moves by 30 - 20 = 10 mm, from 10 to 20, and its value doesn't change.
  expect([first.value, Math.round(first.x)]).toEqual([0, 20])
  // The second slider isn't selected, so it takes the press and clears the selection of the first
  // one.
  drag(second, 5, 5)
  expect([second.value, controllerOf().selectedDrawings]).toEqual([5, []])
})
