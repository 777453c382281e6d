import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape/shape-group'
import type { GraphicObjectsController } from '../controller'
import { askCursor, DrawingPointerState, isDrag, type DrawingPointer, type PressPlace } from '../gestures/pointer-state'
import { clearSelection, deselectDrawing, selectDrawing } from '../selection/selection'
import { syncTextCursor } from '../text/text-target'
import { startMove } from './move-objects'

export interface PressedDrawing {
  readonly drawing: GraphicObjectBase
  /** Whether the drawing was selected before the press. */
  readonly wasSelected: boolean
  /** Whether a release without a movement enters the group. */
  readonly entersGroup?: boolean
  readonly x: number
  readonly y: number
  readonly page: number
  /** Called when the pointer is released without a movement, if the drawing was selected before the press. */
  release?(controller: GraphicObjectsController, drawing: GraphicObjectBase, place: PressPlace): void
}

/** State after a press on a drawing, until it turns out whether the drawing is dragged. */
export class CPreMoveState extends DrawingPointerState {
  private readonly pressed: PressedDrawing

  constructor(controller: GraphicObjectsController, pressed: PressedDrawing) {
    super(controller)
    this.pressed = pressed
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, pressed } = this
    if (!pointer.isPressed) return this.pointerUp(pointer, x, y, page)
    if (pointer.button === 'left' && isDrag(pointer, x, y, pressed))
      startMove(controller, pressed, { pointer, x, y, page })
  }

  override pointerUp(pointer: DrawingPointer, x: number, y: number, page: number): void {
    finishPreMove(this.controller, this.pressed, { pointer, x, y, page })
  }
}

/** Handles a release without a movement. */
function finishPreMove(
  controller: GraphicObjectsController,
  { drawing, wasSelected, entersGroup = false, release }: PressedDrawing,
  place: PressPlace,
): void {
  const { pointer } = place
  const { ctrl, shift, button, isResting } = pointer
  // A right click or a long press opens a menu for the selected drawings, however many there are.
  const isForMenu = button === 'right' || isResting === true
  controller.clearPendingTracks()
  controller.setPointerState()
  if (wasSelected && ctrl) deselectDrawing(controller, drawing)
  else if (wasSelected && !shift && !isForMenu) {
    if (!(entersGroup && drawing instanceof CShapeGroup)) release?.(controller, drawing, place)
    else enterGroup(controller, drawing, place)
  }
  syncTextCursor(controller)
  controller.owner.selectionChanged()
  controller.redrawOverlay()
}

/** Enters a group and selects the member under the pointer. If no member is there, the group isn't entered. */
function enterGroup(
  controller: GraphicObjectsController,
  group: CShapeGroup,
  { pointer, x, y, page }: PressPlace,
): void {
  clearSelection(controller)
  selectDrawing(controller, group, page)
  controller.activeGroup = group
  const answer = askCursor(controller, pointer, x, y, page)
  if (typeof answer === 'object' && answer.objectId !== group.id && !answer.isHandle) {
    controller.pointerState.pointerDown(pointer, x, y, page)
    controller.pointerState.pointerUp(pointer, x, y, page)
  } else controller.activeGroup = undefined
}
