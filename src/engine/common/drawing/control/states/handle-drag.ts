/*
 * Turns a press on a handle into a tap or a drag. The press installs a waiting state, and the
 * first movement that counts as a drag activates the pending tracks and hands over to a second
 * state, which feeds positions to the `HandleDrag` and commits on release. A release before that
 * drops the pending tracks. Both states work through the controller's track lists and its current
 * pointer state, so the order of these updates matters.
 */
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from '../commands/drawing-actions'
import { DrawingPointerState, isDrag, type DrawingPointer, type PressPlace } from '../gestures/pointer-state'
import { clearInnerGroupSelection, clearInnerSelection } from '../selection/selection'
import { syncTextCursor } from '../text/text-target'
import type { HandleDrag } from '../tracks/track'
import { commitTracks } from './commit-tracks'

/**
 * Prepares dragging a handle that was pressed. `pendingTracks` must be set before; they become active with the first
 * movement.
 */
export function startHandleDrag(controller: GraphicObjectsController, drag: HandleDrag, pressed: PressPlace): void {
  controller.setPointerState(new CPreTransformState(controller, drag, pressed))
}

/** Clears selections inside drawings, or inside members of the entered group. */
export function endInnerSelection(controller: GraphicObjectsController): void {
  const { activeGroup } = controller
  if (activeGroup) clearInnerGroupSelection(activeGroup)
  else clearInnerSelection(controller)
}

class CPreTransformState extends DrawingPointerState {
  private readonly drag: HandleDrag
  private readonly pressed: PressPlace

  constructor(controller: GraphicObjectsController, drag: HandleDrag, pressed: PressPlace) {
    super(controller)
    this.drag = drag
    this.pressed = pressed
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, drag, pressed } = this
    if (!pointer.isPressed) return this.pointerUp(pointer, x, y, page)
    if (controller.pendingTracks.length === 0 || !isDrag(pointer, x, y, pressed)) return
    if (!controller.activeGeometry) {
      endInnerSelection(controller)
      syncTextCursor(controller)
    }
    // The tracks must be active before the next state runs, because it loops over `activeTracks`.
    // It gets this same event, so the movement that started the drag isn't lost.
    controller.startPendingTracks()
    controller.setPointerState(new CTransformCommitState(controller, drag))
    controller.pointerState.pointerMove(pointer, x, y, page)
  }

  override pointerUp(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, pressed } = this
    controller.clearPendingTracks()
    controller.setPointerState()
    if (pressed.pointer.isFinger && !controller.activeGeometry) {
      // A finger covers more than the handle, so a tap is meant for the drawing below it.
      const released = { ...pressed, pointer: { ...pressed.pointer, isResting: pointer.isResting === true } }
      const tap = controller.owner.view?.tapBelowHandle?.(released) ?? released
      // `pointerState` is read again for the release, so a state that the replayed press installs
      // receives it.
      if (controller.pointerState.pressBelowHandles?.(tap)) controller.pointerState.pointerUp(pointer, x, y, page)
    }
    controller.redrawOverlay()
  }
}

/** State while a handle is dragged. The release applies the displayed position, size or shape to the drawings. */
class CTransformCommitState extends DrawingPointerState {
  private readonly drag: HandleDrag

  constructor(controller: GraphicObjectsController, drag: HandleDrag) {
    super(controller)
    this.drag = drag
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, drag } = this
    // A move without a pressed button counts as the release. Its position is ignored, so the last
    // dragged one is committed.
    if (!pointer.isPressed) return this.pointerUp()
    const { view } = controller.owner
    const { selectionPage: ownPage } = drag.drawing
    // Dragging uses the coordinates of the drawing's own page. With the drawing on page 2 and the
    // pointer on page 3, the point is converted to page 2.
    const point = view && page !== ownPage ? view.toPage({ x, y, page }, ownPage) : { x, y }
    const lines = drag.dragTo(pointer, point.x, point.y)
    for (const track of controller.activeTracks) track.follow?.()
    controller.redrawOverlay()
    // Compared with `undefined` because a snap line at 0 is valid.
    if (lines?.x !== undefined || lines?.y !== undefined) view?.showSnapLines?.(ownPage, lines.x, lines.y)
  }

  override pointerUp(): void {
    const { kind } = this.drag
    // An adjustment is committed like a resize, including the fitting of shapes, and differs only
    // in the description of its undo step.
    if (kind === 'adjust') commitTracks(this.controller, 'resize', DrawingAction.Adjust)
    else commitTracks(this.controller, kind === 'rotate' ? 'turn' : 'resize')
  }
}
