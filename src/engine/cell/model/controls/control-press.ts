/*
 * Turns a press on a form control into a gesture of its widget and keeps it as the controller's
 * pointer state until the release. A press is left to selection, declined, answered with a cursor
 * or carried out, and only the last of these changes the pointer state. Later points are mapped
 * into the control's own coordinates before they reach the gesture. Its `start` runs at most once,
 * before `move` and `end`: at once for a mouse, but for a finger only when it drags or is lifted.
 */
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import {
  DrawingPointerState,
  EventMode,
  isDrag,
  type DrawingPointer,
  type PointerAnswer,
  type PressPlace,
} from '../../../common/drawing/control/gestures/pointer-state'
import { leaveDrawings } from '../../../common/drawing/control/selection/selection'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { CFormControlShape } from './control-shape'
import { ControlUse } from './control-use'
import { type ControlGesture, isInBox } from './control-widget'

/**
 * Handles a press on a form control. Returns undefined if the press selects drawings instead: the control is already
 * selected, a finger rests on it, Ctrl or the right button is pressed, or the sheet can't be edited. Returns false if
 * the control doesn't react to the press.
 */
export function pressControl(
  controller: GraphicObjectsController,
  control: CFormControlShape,
  place: PressPlace,
): PointerAnswer | undefined {
  const { pointer, x, y } = place
  const selects = pointer.isResting || pointer.ctrl || pointer.button === 'right'
  if (control.selected || selects || !controller.owner.canEdit) return undefined
  const { widget } = control
  const point = pointOn(control, x, y)
  // Points on the edges count as inside. Without an inverse transform there is no point, so the
  // control doesn't react.
  if (!widget.press || !point || !isInBox({ x: 0, y: 0, width: control.extX, height: control.extY }, point))
    return false
  // Must stay above the calls below, which have effects: in this mode only the answer is wanted.
  if (controller.eventMode === EventMode.Cursor) {
    return { objectId: control.id, cursor: 'pointer', takesFinger: widget.takesFinger === true }
  }
  leaveDrawings(controller)
  // If the widget returns undefined, an empty gesture takes its place, so the press still counts
  // as handled.
  const gesture = widget.press(point, new ControlUse(controller, control, pointer.isFinger)) ?? {}
  controller.setPointerState(new ControlPressState(controller, control, gesture, place))
  return true
}

function pointOn({ invertTransform }: CFormControlShape, x: number, y: number): Point | undefined {
  return invertTransform && { x: invertTransform.mapX(x, y), y: invertTransform.mapY(x, y) }
}

/** Use of a control from the press until the pointer is released. */
class ControlPressState extends DrawingPointerState {
  private readonly control: CFormControlShape
  private readonly gesture: ControlGesture
  private readonly pressed: PressPlace
  private hasStarted = false

  constructor(
    controller: GraphicObjectsController,
    control: CFormControlShape,
    gesture: ControlGesture,
    pressed: PressPlace,
  ) {
    super(controller)
    this.control = control
    this.gesture = gesture
    this.pressed = pressed
    if (!pressed.pointer.isFinger) this.start()
  }

  private start(): void {
    if (this.hasStarted) return
    this.hasStarted = true
    this.gesture.start?.()
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number): void {
    // A move without a pressed button ends the use as a release does.
    if (!pointer.isPressed) return this.pointerUp(pointer, x, y)
    if (!this.hasStarted && !isDrag(pointer, x, y, this.pressed)) return
    this.start()
    const point = pointOn(this.control, x, y)
    if (point) this.gesture.move?.(point)
  }

  override pointerUp(_pointer: DrawingPointer, x: number, y: number): void {
    // Reset first, so that a pointer state set by `end` wouldn't be replaced afterwards.
    this.controller.setPointerState()
    // A finger that was lifted without dragging starts only here, so a tap runs `start` and then
    // `end`.
    this.start()
    const point = pointOn(this.control, x, y)
    if (point) this.gesture.end?.(point)
    this.control.redraw()
  }

  override cancel(): void {
    // A finger that hasn't dragged has started nothing that could be cancelled.
    if (this.hasStarted) this.gesture.cancel?.()
    this.control.redraw()
  }
}
