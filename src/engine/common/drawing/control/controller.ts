import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { CShapeGroup } from '../objects/shape-group'
import { CNullState } from './states/null-state'
import type { DrawingOwner } from './owner'
import { askCursor, EventMode, type CursorInfo, type DrawingPointer, type DrawingPointerState } from './pointer-state'
import type { PointPlace } from './tracks/edited-outline'
import type { DrawingTrack } from './tracks/track'

interface SelectionRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/**
 * Selects and edits the drawings of one owner. Everything that it does stands in functions beside it, which take it first. What
 * is selected lies on up to three levels: drawings, a member of the group that was entered, and the text of one of them.
 */
export class GraphicObjectsController {
  readonly owner: DrawingOwner
  /** In the order in which they were selected. */
  selectedDrawings: GraphicObjectBase[] = []
  /** The group that was entered; its `selection` tells what is selected inside. */
  activeGroup: CShapeGroup | undefined = undefined
  /** The drawing whose text is edited; inside of a group, that stands in the group's selection. */
  activeText: GraphicObjectBase | undefined = undefined
  /** The chart, or other drawing with an `innerSelection`, whose parts are selected. */
  activeChart: GraphicObjectBase | undefined = undefined
  /** The drawing whose wrap polygon is edited. */
  activeWrapPolygon: GraphicObjectBase | undefined = undefined
  /** The shape whose points are edited. */
  activeGeometry: GraphicObjectBase | undefined = undefined
  /** The one of these points that was pressed last. */
  activePoint: PointPlace | undefined = undefined

  /** To which a new line would be tied. */
  connectionTarget: GraphicObjectBase | undefined = undefined
  /** Drawn over a slide to select what lies in it; width and height may be negative. In mm. */
  selectionRect: SelectionRect | undefined = undefined

  /** Prepared by a press. */
  pendingTracks: readonly DrawingTrack[] = []
  /** Those of the drag under way. */
  activeTracks: readonly DrawingTrack[] = []
  pointerState: DrawingPointerState = new CNullState(this)
  eventMode: EventMode = EventMode.Handle

  constructor(owner: DrawingOwner) {
    this.owner = owner
  }

  /** A gesture is over when it sets none. */
  setPointerState(state: DrawingPointerState = new CNullState(this)): void {
    this.pointerState = state
  }

  /** No gesture is under way, and no drawing tool in use. */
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

  redrawOverlay(): void {
    this.owner.view?.redrawOverlay()
  }
}

/** Answers whether a drawing took the press. Points are in mm on the page. */
export function pointerDown(
  controller: GraphicObjectsController,
  pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): boolean {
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
  const { pointerState, isIdle } = controller
  pointerState.pointerUp(pointer, x, y, page)
  return !isIdle
}

/** What a press there would do. Nothing changes. */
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

/** The web view has taken the finger away: it was as if there had been no press. Drawing tools stay in use. */
export function cancelPress(controller: GraphicObjectsController): void {
  const { restState } = controller.pointerState
  cancelGesture(controller)
  controller.setPointerState(restState)
}

/** As with Escape: what is dragged goes back, and drawing tools are put away. */
export function cancelGesture(controller: GraphicObjectsController): void {
  controller.pointerState.cancel?.()
  controller.clearPendingTracks()
  controller.clearActiveTracks()
  controller.connectionTarget = undefined
  controller.selectionRect = undefined
  controller.setPointerState()
  controller.redrawOverlay()
}

/**
 * Ends what the pointer is doing as if it was released, as when a dialog opens: what is drawn so far becomes a drawing, and what
 * is dragged stays where it is. Tools are put away.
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
