import { platform } from '../../base/platform'
import { LONG_PRESS_TIME } from '../../input/pointer-state'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { CShapeGroup } from '../objects/shape/shape-group'
import { CNullState } from './states/null-state'
import type { DrawingOwner } from './owner'
import {
  askCursor,
  EventMode,
  type CursorInfo,
  type DrawingPointer,
  type DrawingPointerState,
} from './gestures/pointer-state'
import type { PointPlace } from './tracks/edited-outline'
import type { DrawingTrack } from './tracks/track'

interface SelectionRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/**
 * State for selecting and editing the drawings of one owner. The functions that work with it are in the modules next to
 * this one and take it as their first parameter. A selection has up to three levels: drawings, members of the entered
 * group, and the text of one of them.
 */
export class GraphicObjectsController {
  readonly owner: DrawingOwner
  /** Selected drawings, in the order in which they were selected. */
  selectedDrawings: GraphicObjectBase[] = []
  /** The group that was entered. Its `selection` contains the selected members. */
  activeGroup: CShapeGroup | undefined = undefined
  /**
   * A drawing, not a text: the one whose text is being edited. For a member of a group, this is in the group's
   * `selection` instead.
   */
  activeText: GraphicObjectBase | undefined = undefined
  /** The drawing with a selected part: a chart, or any other drawing with an `innerSelection`. */
  activeChart: GraphicObjectBase | undefined = undefined
  /** The drawing whose wrap polygon is edited. */
  activeWrapPolygon: GraphicObjectBase | undefined = undefined
  /** The shape whose points are edited. */
  activeGeometry: GraphicObjectBase | undefined = undefined
  /** The point of `activeGeometry` that was pressed last. */
  activePoint: PointPlace | undefined = undefined

  /** The drawing to which a new line would be attached. */
  connectionTarget: GraphicObjectBase | undefined = undefined
  /** Rectangle drawn over a slide to select the drawings in it, in mm. Width and height can be negative. */
  selectionRect: SelectionRect | undefined = undefined

  /** Tracks prepared by a press. They become active when the drag begins. */
  pendingTracks: readonly DrawingTrack[] = []
  /** Tracks of the running drag. */
  activeTracks: readonly DrawingTrack[] = []
  pointerState: DrawingPointerState = new CNullState(this)
  eventMode: EventMode = EventMode.Handle
  /** Value of `platform.elapsed()` at the last press. */
  pressTime = 0

  constructor(owner: DrawingOwner) {
    this.owner = owner
  }

  /** Sets the state that handles pointer events. Called without a state when a gesture has ended. */
  setPointerState(state: DrawingPointerState = new CNullState(this)): void {
    this.pointerState = state
  }

  /** Whether no gesture is running and no drawing tool is in use. */
  get isIdle(): boolean {
    return this.pointerState instanceof CNullState
  }

  startPendingTracks(): void {
    this.activeTracks = this.pendingTracks
    this.pendingTracks = []
  }

  clearPendingTracks(): void {
    this.pendingTracks = []
  }

  clearActiveTracks(): void {
    this.activeTracks = []
  }

  /** Ends the gesture: removes its tracks, and sets the state that handles the next pointer events. */
  endGesture(nextState?: DrawingPointerState): void {
    this.clearPendingTracks()
    this.clearActiveTracks()
    this.setPointerState(nextState)
  }

  redrawOverlay(): void {
    this.owner.view?.redrawOverlay()
  }
}

/** Handles a press at a point in mm on the page. Returns whether it was used for a drawing. */
export function pointerDown(
  controller: GraphicObjectsController,
  pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): boolean {
  controller.pressTime = platform.elapsed()
  return controller.pointerState.pointerDown(pointer, x, y, page) !== false
}

export function pointerMove(
  controller: GraphicObjectsController,
  pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): boolean {
  const { pointerState, isIdle } = controller
  pointerState.pointerMove(pointer, x, y, page)
  return !isIdle
}

export function pointerUp(
  controller: GraphicObjectsController,
  pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): boolean {
  const { pointerState, isIdle, pressTime } = controller
  // A finger on a selected drawing may be about to move it, so only its release tells whether this was a long press.
  const isHeld = pointer.isFinger && platform.elapsed() - pressTime >= LONG_PRESS_TIME
  pointerState.pointerUp(isHeld ? { ...pointer, isResting: true } : pointer, x, y, page)
  return !isIdle
}

/** Returns what a press at this point would do, or undefined for nothing. Doesn't change anything. */
export function cursorInfoAt(
  controller: GraphicObjectsController,
  pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): CursorInfo | undefined {
  const answer = askCursor(controller, pointer, x, y, page)
  return typeof answer === 'object' ? answer : undefined
}

/** Cancels a press that the web view has taken over, as if it had not happened. Drawing tools stay in use. */
export function cancelPress(controller: GraphicObjectsController): void {
  const { restState } = controller.pointerState
  cancelGesture(controller)
  controller.setPointerState(restState)
}

/** Cancels the gesture, like Escape: dragged drawings return to their place, and drawing tools are put away. */
export function cancelGesture(controller: GraphicObjectsController): void {
  controller.pointerState.cancel?.()
  controller.endGesture()
  controller.connectionTarget = undefined
  controller.selectionRect = undefined
  controller.redrawOverlay()
}

/**
 * Ends the gesture as if the pointer was released. An unfinished line becomes a drawing, and dragged drawings stay
 * where they are. Drawing tools are put away.
 */
export function endPointerInteraction(controller: GraphicObjectsController): void {
  const { pointerState, activeTracks } = controller
  if (pointerState.finish) pointerState.finish()
  else if (activeTracks.length > 0) pointerState.pointerUp(released, 0, 0, 0)
  if (!controller.isIdle) cancelGesture(controller)
}

const released: DrawingPointer = {
  isPressed: false,
  button: 'left',
  clickCount: 1,
  ctrl: false,
  shift: false,
  isFinger: false,
}
