import type { Point } from '../../../graphics/matrix-2d'
import { CConnectorShape } from '../../objects/shape/connector-shape'
import { canRotate, getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { hitDistances } from '../../geometry/hit-distances'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { CTableFrame } from '../../objects/table-frame'
import { hitAdjustHandle, rotationAngleAt, type ShapeHandleHit } from '../../objects/shape/shape-hit-tests'
import { findConnectionSite } from '../connectors/connection-sites'
import { isAttached, sitesOfEnds } from '../connectors/attached-ends'
import type { GraphicObjectsController } from '../controller'
import { findFrameHandle, isSmall, type FrameHandle, type FrameHandleHit } from './frame-handles'
import {
  getCardDirection,
  getResizeCursor,
  rotationHandleIndex,
  type CardDirection,
  type HandleIndex,
} from './handle-directions'
import { EventMode, type PointerAnswer, type PressPlace } from './pointer-state'
import { getNearDrawings, getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { endInnerSelection, startHandleDrag } from '../states/handle-drag'
import { findSnapLines, type SnapLines } from '../states/snap-lines'
import { CPolarAdjustmentTrack, CXYAdjustmentTrack } from '../tracks/adjust'
import { CConnectorTrack, connectorTracks, type PlaceSource } from '../tracks/connector'
import { CGroupResizeTrack } from '../tracks/group-resize'
import { CResizeTrack, resizeOnSheet, resizeTo } from '../tracks/resize'
import { CTableResizeTrack } from '../tracks/table-resize'
import { CRotateTrack, rotateTo } from '../tracks/rotate'
import type { DrawingTrack, HandleDrag, HoldingLines } from '../tracks/track'

// The lengths below are in layout pixels.

/**
 * Distance at which a finger hits an adjustment handle. Shorter than for frame handles, because many adjustment handles
 * are near the middle of the drawing, where presses move it.
 */
const adjustmentReach = 14
/**
 * Distance at which a press hits an adjustment handle of a small drawing. It is short, so that the rest of the drawing
 * can be used to move it.
 */
const preciseReach = 6
/** How much farther away than a frame handle an adjustment handle can be and still be preferred. */
const sameSpot = 2

/**
 * Handles a press on a handle of the selected drawings. Adjustment handles are considered only if one drawing is
 * selected. Returns false if no handle is hit. In cursor mode it returns the cursor, otherwise it starts a drag.
 */
export function pressOnHandle(controller: GraphicObjectsController, place: PressPlace): PointerAnswer {
  const { x, y, page } = place
  // While the points of a shape are edited, no other handles are shown.
  if (controller.activeGeometry || isObjectProtected(controller) || controller.owner.isRestricted) return false
  const drawings = getSelectedDrawings(controller).filter(({ selectionPage }) => selectionPage === page)
  let nearest: FrameHandleHit | undefined
  for (const drawing of drawings) {
    const hit = findFrameHandle(drawing, x, y)
    if (hit && hit.distance <= (nearest?.distance ?? Infinity)) nearest = hit
  }
  const [only, ...others] = drawings
  if (only && others.length === 0 && getLock(only, 'noAdjustHandles') !== true) {
    // A finger can cover several handles. The one nearest to its middle is used.
    const reach = Math.min(hitDistances.outline, (isSmall(only) ? preciseReach : adjustmentReach) * hitDistances.pixel)
    const farthest = (nearest?.distance ?? Infinity) + sameSpot * hitDistances.pixel
    const hit = nearestAdjustHandle(only, x, y, Math.min(reach, farthest))
    if (hit) return startAdjustmentGesture(controller, hit, only, place)
  }
  return nearest ? startHandleGesture(controller, nearest.handle, nearest.drawing, place) : false
}

/**
 * Returns the nearest adjustment handle, or undefined if none is within `reach`. hitAdjustHandle() returns any handle
 * within a distance, so the shortest distance with a result is searched.
 */
function nearestAdjustHandle(
  drawing: GraphicObjectBase,
  x: number,
  y: number,
  reach: number,
): ShapeHandleHit | undefined {
  let found = hitAdjustHandle(drawing, x, y, reach)
  let [tooShort, longEnough] = [0, reach]
  while (found && longEnough - tooShort > hitDistances.pixel / 2) {
    const middle = (tooShort + longEnough) / 2
    const nearer = hitAdjustHandle(drawing, x, y, middle)
    if (nearer) longEnough = middle
    else tooShort = middle
    found = nearer ?? found
  }
  return found
}

/** Starts dragging an adjustment handle, which changes the outline of the drawing or the warp of its text. */
function startAdjustmentGesture(
  controller: GraphicObjectsController,
  hit: ShapeHandleHit,
  drawing: GraphicObjectBase,
  pressed: PressPlace,
): PointerAnswer {
  if (controller.eventMode === EventMode.Cursor) return { objectId: drawing.id, cursor: 'crosshair', isHandle: true }
  const track = hit.polar ? new CPolarAdjustmentTrack(drawing, hit) : new CXYAdjustmentTrack(drawing, hit)
  const grip = gripOf(track.handlePoint, pressed)
  start(controller, pressed, [track], {
    kind: 'adjust',
    drawing,
    dragTo: (_pointer, x, y) => track.track(x + grip.x, y + grip.y),
  })
  return true
}

/**
 * Starts dragging a frame handle. The other selected drawings are resized or rotated too. The press also counts as
 * handled if the drawing is locked.
 */
function startHandleGesture(
  controller: GraphicObjectsController,
  handle: FrameHandle,
  drawing: GraphicObjectBase,
  pressed: PressPlace,
): PointerAnswer {
  const { index } = handle
  if (controller.eventMode === EventMode.Cursor) {
    const cursor = index === rotationHandleIndex ? 'crosshair' : getResizeCursor(getCardDirection(drawing, index))
    return { objectId: drawing.id, cursor, isHandle: true }
  }
  controller.clearPendingTracks()
  const { transform } = drawing
  const grip = gripOf({ x: transform.mapX(handle.x, handle.y), y: transform.mapY(handle.x, handle.y) }, pressed)
  if (index === rotationHandleIndex) {
    if (canRotate(drawing)) startRotation(controller, drawing, pressed)
  } else if (getLock(drawing, 'noResize') !== true) {
    if (drawing instanceof CConnectorShape) startEndDrag(controller, drawing, index, pressed, grip)
    else startResize(controller, drawing, index, pressed, grip)
  }
  return true
}

/** Returns the offset from the pressed point to the handle. */
function gripOf(handle: Point, pressed: Point): Point {
  return { x: handle.x - pressed.x, y: handle.y - pressed.y }
}

function startRotation(controller: GraphicObjectsController, drawing: GraphicObjectBase, pressed: PressPlace): void {
  const tracks = dragged(controller)
    .filter(canRotate)
    .map(drawing => new CRotateTrack(drawing))
  const pressedAt = rotationAngleAt(drawing, pressed.x, pressed.y)
  start(controller, pressed, tracks, {
    kind: 'rotate',
    drawing,
    dragTo: ({ shift }, x, y) => rotateTo(tracks, drawing, pressedAt, { x, y, shift }),
  })
}

function startResize(
  controller: GraphicObjectsController,
  drawing: GraphicObjectBase,
  index: HandleIndex,
  pressed: PressPlace,
  grip: Point,
): void {
  const direction = getCardDirection(drawing, index)
  const tracks = dragged(controller)
    .filter(drawing => getLock(drawing, 'noResize') !== true)
    .map(drawing => resizeTrackOf(drawing, direction))
  const leader = tracks.find(track => track.drawing === drawing)
  if (!leader) return
  const { owner } = controller
  let lines: SnapLines | undefined
  start(controller, pressed, tracks, {
    kind: 'resize',
    drawing,
    dragTo({ shift }, pointerX, pointerY) {
      const handle = { x: pointerX + grip.x, y: pointerY + grip.y }
      const point = owner.snapToGrid?.(handle) ?? handle
      const snapped: HoldingLines = {}
      if (!shift && keepsToLines(drawing)) {
        lines ??= findSnapLines(controller, drawing.selectionPage)
        if (!upDown.has(direction)) snapped.x = lines.snap('x', point.x).line
        if (!leftRight.has(direction)) snapped.y = lines.snap('y', point.y).line
      }
      const target = { x: snapped.x ?? point.x, y: snapped.y ?? point.y, shift }
      if (owner.size) resizeTo(tracks, leader, target)
      else resizeOnSheet(tracks, leader, target, owner.rightEdge)
      return snapped
    },
  })
}

function resizeTrackOf(drawing: GraphicObjectBase, direction: CardDirection): CResizeTrack {
  if (drawing instanceof CShapeGroup) return new CGroupResizeTrack(drawing, direction)
  if (drawing instanceof CTableFrame) return new CTableResizeTrack(drawing, direction)
  return new CResizeTrack(drawing, direction)
}

/** Directions of the handles that can be dragged only vertically. */
const upDown = new Set<CardDirection>([1, 5])
/** Directions of the handles that can be dragged only horizontally. */
const leftRight = new Set<CardDirection>([3, 7])

/**
 * Whether the sides of a drawing can snap to lines. Impossible if they are oblique, or if the drawing keeps its
 * proportions.
 */
function keepsToLines(drawing: GraphicObjectBase): boolean {
  const { a, b } = drawing.transform
  return Math.min(Math.abs(a), Math.abs(b)) < 1e-6 && getLock(drawing, 'noChangeAspect') !== true
}

/** Starts dragging one end of a connector. The end snaps to a connection site within reach. */
function startEndDrag(
  controller: GraphicObjectsController,
  drawing: CConnectorShape,
  index: HandleIndex,
  pressed: PressPlace,
  grip: Point,
): void {
  const [first, last] = sitesOfEnds(drawing, new Set(getNearDrawings(controller)))
  const track = new CConnectorTrack(drawing, [{ site: first }, { site: last }])
  const end = index === 0 ? 0 : 1
  start(controller, pressed, [track], {
    kind: 'resize',
    drawing,
    dragTo(_pointer, x, y) {
      const point = { x: x + grip.x, y: y + grip.y }
      const drawings = controller.owner.getDrawings(drawing.selectionPage)
      track.dragEnd(end, point, findConnectionSite(drawings, point.x, point.y))
    },
  })
}

/** Returns the selected drawings, except connectors that are attached to others, because they follow those. */
function dragged(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  return getSelectedDrawings(controller).filter(drawing => drawing.kind !== 'connector' || !isAttached(drawing))
}

function start(
  controller: GraphicObjectsController,
  pressed: PressPlace,
  tracks: readonly DrawingTrack[],
  drag: HandleDrag,
): void {
  controller.pendingTracks = tracks
  addConnectorTracks(controller)
  // The press of a finger can still become a tap on the edited text or on a selected part.
  if (!pressed.pointer.isFinger && !drag.drawing.innerSelection) endInnerSelection(controller)
  controller.redrawOverlay()
  startHandleDrag(controller, drag, pressed)
}

/** Adds tracks for connectors that are attached to moving drawings. Must be called when `pendingTracks` is complete. */
export function addConnectorTracks(controller: GraphicObjectsController): void {
  const { pendingTracks } = controller
  const sources = pendingTracks.filter(isPlaceSource)
  if (sources.length === 0) return
  controller.pendingTracks = [...pendingTracks, ...connectorTracks(getNearDrawings(controller), sources)]
}

const isPlaceSource = (track: DrawingTrack): track is DrawingTrack & PlaceSource => 'placeOf' in track
