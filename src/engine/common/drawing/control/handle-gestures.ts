import type { Point } from '../../graphics/matrix-2d'
import { CConnectorShape } from '../objects/connector-shape'
import { canRotate, getLock } from '../objects/drawing-locks'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { hitDistances } from '../geometry/hit-distances'
import { CShapeGroup } from '../objects/shape-group'
import { hitAdjustHandle, rotationAngleAt, type ShapeHandleHit } from '../objects/shape-hit-tests'
import { findConnectionSite } from './connection-sites'
import { isTied, sitesOfEnds } from './tied-ends'
import type { GraphicObjectsController } from './controller'
import { findFrameHandle, isSmall, type FrameHandle, type FrameHandleHit } from './frame-handles'
import {
  getCardDirection,
  getResizeCursor,
  rotationHandleIndex,
  type CardDirection,
  type HandleIndex,
} from './handle-directions'
import { EventMode, type DrawingPointer, type PointerAnswer } from './pointer-state'
import { getNearDrawings, getSelectedDrawings, isObjectProtected } from './selection'
import { endInnerSelection, startHandleDrag } from './states/handle-drag'
import { findSnapLines, type SnapLines } from './states/snap-lines'
import { CPolarAdjustmentTrack, CXYAdjustmentTrack } from './tracks/adjust'
import { CConnectorTrack, connectorTracks, type PlaceSource } from './tracks/connector'
import { CGroupResizeTrack } from './tracks/group-resize'
import { CResizeTrack, resizeOnSheet, resizeTo } from './tracks/resize'
import { CRotateTrack, rotateTo } from './tracks/rotate'
import type { DrawingTrack, HandleDrag, HoldingLines } from './tracks/track'

// In layout pixels

/** A finger reaches less far for adjustment handles than for the frame: many stand near the middle, by which drawings are moved. */
const adjustmentReach = 14
/** So near to an adjustment handle of a small drawing one has to be: the rest of it can be moved. */
const preciseReach = 6
/** An adjustment handle that stands on one of the frame goes first. */
const sameSpot = 2

/**
 * The null state asks this first: adjustment handles of the only selected drawing, then the frame handles of the selected ones,
 * in an entered group those of its members. False beside all of them. In cursor mode it answers the cursor; otherwise it puts
 * the tracks into `pendingTracks` and calls `startHandleDrag`.
 */
export function pressOnHandle(
  controller: GraphicObjectsController,
  _pointer: DrawingPointer,
  x: number,
  y: number,
  page: number,
): PointerAnswer {
  // Whoever edits the points of a shape sees no other handles.
  if (controller.activeGeometry || isObjectProtected(controller) || controller.owner.isRestricted) return false
  const drawings = getSelectedDrawings(controller).filter(({ selectionPage }) => selectionPage === page)
  let nearest: FrameHandleHit | undefined
  for (const drawing of drawings) {
    const hit = findFrameHandle(drawing, x, y)
    if (hit && hit.distance <= (nearest?.distance ?? Infinity)) nearest = hit
  }
  const [only, ...others] = drawings
  if (only && others.length === 0 && getLock(only, 'noAdjustHandles') !== true) {
    // A finger covers several handles, and means the one in its middle.
    const reach = Math.min(hitDistances.outline, (isSmall(only) ? preciseReach : adjustmentReach) * hitDistances.pixel)
    const farthest = (nearest?.distance ?? Infinity) + sameSpot * hitDistances.pixel
    const hit = nearestAdjustHandle(only, x, y, Math.min(reach, farthest))
    if (hit) return startAdjustmentGesture(controller, hit, only, { x, y })
  }
  return nearest ? startHandleGesture(controller, nearest.handle, nearest.drawing, { x, y }) : false
}

/** `hitAdjustHandle` answers the first handle within a distance: the nearest one is that of the shortest distance. */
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

/** A handle that changes the form of the drawing is pressed at a point of the page. */
function startAdjustmentGesture(
  controller: GraphicObjectsController,
  hit: ShapeHandleHit,
  drawing: GraphicObjectBase,
  pressed: Point,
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
 * A handle of the frame is pressed at a point of the page. The other selected drawings are turned or resized along. A drawing
 * that may not be changed takes the press all the same.
 */
function startHandleGesture(
  controller: GraphicObjectsController,
  handle: FrameHandle,
  drawing: GraphicObjectBase,
  pressed: Point,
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

/** From where the finger is to the handle that it drags. */
function gripOf(handle: Point, pressed: Point): Point {
  return { x: handle.x - pressed.x, y: handle.y - pressed.y }
}

function startRotation(controller: GraphicObjectsController, drawing: GraphicObjectBase, pressed: Point): void {
  const tracks = dragged(controller)
    .filter(canRotate)
    .map(held => new CRotateTrack(held))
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
  pressed: Point,
  grip: Point,
): void {
  const direction = getCardDirection(drawing, index)
  const tracks = dragged(controller)
    .filter(held => getLock(held, 'noResize') !== true)
    .map(held =>
      held instanceof CShapeGroup ? new CGroupResizeTrack(held, direction) : new CResizeTrack(held, direction),
    )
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
      const held: HoldingLines = {}
      if (!shift && keepsToLines(drawing)) {
        lines ??= findSnapLines(controller, drawing.selectionPage)
        if (!upDown.has(direction)) held.x = lines.snap('x', point.x).line
        if (!leftRight.has(direction)) held.y = lines.snap('y', point.y).line
      }
      const wanted = { x: held.x ?? point.x, y: held.y ?? point.y, shift }
      if (owner.size) resizeTo(tracks, leader, wanted)
      else resizeOnSheet(tracks, leader, wanted, owner.rightEdge)
      return held
    },
  })
}

/** Handles that are dragged along one axis only, by where they look. */
const [upDown, leftRight] = [new Set<CardDirection>([1, 5]), new Set<CardDirection>([3, 7])]

/** Sides that lie askew, and corners that keep the proportions, would not come to lie on a line. */
function keepsToLines(drawing: GraphicObjectBase): boolean {
  const { a, b } = drawing.transform
  return Math.min(Math.abs(a), Math.abs(b)) < 1e-6 && getLock(drawing, 'noChangeAspect') !== true
}

/** An end of a line goes where the pointer is. A site within reach holds it. */
function startEndDrag(
  controller: GraphicObjectsController,
  drawing: CConnectorShape,
  index: HandleIndex,
  pressed: Point,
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

/** What is selected, but for lines that are held by others: they follow those. */
function dragged(controller: GraphicObjectsController): readonly GraphicObjectBase[] {
  return getSelectedDrawings(controller).filter(drawing => drawing.kind !== 'connector' || !isTied(drawing))
}

function start(
  controller: GraphicObjectsController,
  { x, y }: Point,
  tracks: readonly DrawingTrack[],
  drag: HandleDrag,
): void {
  controller.pendingTracks = tracks
  addConnectorTracks(controller)
  // Where the drawing has parts, the press can still be a tap on one of them.
  if (!drag.drawing.innerSelection) endInnerSelection(controller)
  controller.redrawOverlay()
  startHandleDrag(controller, drag, x, y)
}

/** Called when `pendingTracks` hold all that moves, is resized or turned: connectors tied to them get tracks of their own. */
export function addConnectorTracks(controller: GraphicObjectsController): void {
  const { pendingTracks } = controller
  const sources = pendingTracks.filter(isPlaceSource)
  if (sources.length === 0) return
  controller.pendingTracks = [...pendingTracks, ...connectorTracks(getNearDrawings(controller), sources)]
}

const isPlaceSource = (track: DrawingTrack): track is DrawingTrack & PlaceSource => 'placeOf' in track
