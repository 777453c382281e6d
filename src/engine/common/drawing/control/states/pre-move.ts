import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { CShapeGroup } from '../../objects/shape-group'
import type { GraphicObjectsController } from '../controller'
import { askCursor, DrawingPointerState, isDrag, type DrawingPointer, type PressPlace } from '../pointer-state'
import { clearSelection, deselectDrawing, selectDrawing } from '../selection'
import { syncTextCursor } from '../text-target'
import { startMove } from './move-objects'

export interface PressedDrawing {
  readonly drawing: GraphicObjectBase
  /** Before the press. */
  readonly wasSelected: boolean
  /** A release without a movement goes into the group. */
  readonly entersGroup?: boolean
  readonly x: number
  readonly y: number
  readonly page: number
  /** What else a release means for a drawing that was selected before. */
  release?(controller: GraphicObjectsController, drawing: GraphicObjectBase, place: PressPlace): void
}

/** A drawing is pressed, and nobody knows yet whether it will be moved. */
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

/** The press ends where it began. */
function finishPreMove(
  controller: GraphicObjectsController,
  { drawing, wasSelected, entersGroup = false, release }: PressedDrawing,
  place: PressPlace,
): void {
  const { pointer } = place
  const { ctrl, shift, button } = pointer
  controller.clearPendingTracks()
  controller.setPointerState()
  if (wasSelected && ctrl) deselectDrawing(controller, drawing)
  else if (wasSelected && !shift && button !== 'right') {
    if (!(entersGroup && drawing instanceof CShapeGroup)) release?.(controller, drawing, place)
    else enterGroup(controller, drawing, place)
  }
  syncTextCursor(controller)
  controller.owner.selectionChanged()
  controller.redrawOverlay()
}

/** The group opens, and the press goes to the member under the pointer. Between the members it stays closed. */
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
