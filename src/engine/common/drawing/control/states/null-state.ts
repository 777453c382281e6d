/*
 * Turns a press into the gesture that fits what lies under the pointer. Points, an edited object
 * and handles are tried before the drawings themselves. In handle mode, an answer that names a
 * drawing leads to `addToSelection`, which changes the selection and hands over to
 * `CPreMoveState`, where a click is told from a drag. In cursor mode such an answer is returned as
 * it is.
 */
import { objectRegistry } from '../../../base/object-registry'
import { GraphicObjectBase } from '../../objects/graphic-object-base'
import { outermostOf } from '../commands/command-protocol'
import type { GraphicObjectsController } from '../controller'
import { pressOnHandle } from '../gestures/handle-gestures'
import { handleHitList } from '../gestures/hit-dispatch'
import { pressPoints } from '../gestures/point-editing'
import {
  DrawingPointerState,
  EventMode,
  type DrawingPointer,
  type PointerAnswer,
  type PressPlace,
} from '../gestures/pointer-state'
import {
  clearInnerSelection,
  getSelectedDrawings,
  leaveDrawings,
  selectDrawing,
  selectMember,
} from '../selection/selection'
import { syncTextCursor } from '../text/text-target'
import { CPreMoveState } from './pre-move'

/** State while no gesture is running. A press begins one. */
export class CNullState extends DrawingPointerState {
  override pointerDown(pointer: DrawingPointer, x: number, y: number, page: number): PointerAnswer {
    const { controller } = this
    const place = { pointer, x, y, page }
    const onHandle =
      pressPoints(controller, place) || controller.owner.pressEdited?.(place) || pressOnHandle(controller, place)
    if (onHandle) return onHandle
    const answer = this.pressDrawings(place)
    // A press that hits nothing leaves the drawings, but not in cursor mode, where the press
    // merely asks what is below the pointer.
    if (!answer && controller.eventMode === EventMode.Handle) leaveDrawings(controller)
    return answer
  }

  override pressBelowHandles(place: PressPlace): PointerAnswer {
    return this.pressDrawings({ ...place, ignoresFrames: true })
  }

  private pressDrawings(place: PressPlace): PointerAnswer {
    const { controller } = this
    const { owner } = controller
    const answer = handleHitList(controller, owner.getDrawingsNear?.(place) ?? owner.getDrawings(place.page), place)
    const addsToSelection = typeof answer === 'object' && controller.eventMode === EventMode.Handle
    return addsToSelection ? addToSelection(controller, answer.objectId, place) : answer
  }
}

/** Handles a press with Ctrl or Shift on another drawing, or on one of several selected ones. */
function addToSelection(controller: GraphicObjectsController, id: string, place: PressPlace): boolean {
  const drawing = objectRegistry.get(id)
  if (!(drawing instanceof GraphicObjectBase)) return false
  // Must be read before the selection changes. Otherwise a drawing just added with Ctrl would
  // count as selected before, and the release in `CPreMoveState` would deselect it again.
  const wasSelected = getSelectedDrawings(controller).includes(drawing)
  const { activeGroup } = controller
  // Members of the entered group are selected within it. A press on the group itself or on a
  // drawing outside it clears the inner selection first.
  if (activeGroup && drawing !== activeGroup && outermostOf(drawing) === activeGroup) {
    selectMember(controller, activeGroup, drawing, place.page)
  } else {
    clearInnerSelection(controller)
    selectDrawing(controller, drawing, place.page)
  }
  syncTextCursor(controller)
  controller.setPointerState(new CPreMoveState(controller, { drawing, wasSelected, ...place }))
  controller.redrawOverlay()
  return true
}
