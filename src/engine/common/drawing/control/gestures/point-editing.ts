/** Editing the points of a shape's outline. */
import type { Point } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { hitDistances } from '../../geometry/hit-distances'
import { presetGeometry } from '../../geometry/preset-geometries'
import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from '../commands/drawing-actions'
import { addConnectorTracks } from './handle-gestures'
import { EventMode, type PointerAnswer, type PressPlace } from './pointer-state'
import { clearInnerSelection, getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { commitTracks } from '../states/commit-tracks'
import { startHandleDrag } from '../states/handle-drag'
import { CEditPointsTrack, drawOutlinePoints } from '../tracks/edit-points'
import {
  curvePointAt,
  findOnOutline,
  insertPoint,
  moveHandle,
  movePoint,
  outlineOf,
  pointsOf,
  removePoint,
  type EditedOutline,
  type PointPlace,
} from '../tracks/edited-outline'

/**
 * Starts editing the points of the only selected shape, until something else is pressed. Returns whether this is
 * possible.
 */
export function editPoints(controller: GraphicObjectsController): boolean {
  const [drawing, ...others] = getSelectedDrawings(controller)
  if (!drawing || others.length > 0 || drawing.kind !== 'shape' || getLock(drawing, 'noEditPoints') === true)
    return false
  if (isObjectProtected(controller)) return false
  if (!controller.activeGroup) clearInnerSelection(controller)
  controller.activeGeometry = drawing
  controller.redrawOverlay()
  controller.owner.selectionChanged()
  return true
}

function editedOutline(drawing: GraphicObjectBase): EditedOutline {
  return outlineOf(drawing.getGeometry() ?? presetGeometry('rect'), drawing.extX, drawing.extY)
}

/**
 * The part of an edited outline that a press hits: a point, a handle of the current point, or a place for a new point.
 */
interface PointGrip {
  readonly place: PointPlace
  /** Whether the point doesn't exist yet. It is added when the drag begins. */
  readonly isNew?: boolean
  /** Position in the drawing's coordinates. */
  readonly from: Point
  /** Returns the outline after dragging this part to a point. */
  moved(outline: EditedOutline, to: Point): EditedOutline
}

function findGrip(
  outline: EditedOutline,
  current: PointPlace | undefined,
  point: Point,
  keepsPoints = false,
): PointGrip | undefined {
  const reach = hitDistances.outline
  let nearest = reach
  let found: PointGrip | undefined
  /** Accepts a candidate if it is nearer than the previous ones. Of equally near ones, the first is kept. */
  const offer = (from: Point | undefined, gripAt: (from: Point) => PointGrip): void => {
    const distance = from ? Math.hypot(from.x - point.x, from.y - point.y) : Infinity
    if (!from || distance >= nearest) return
    nearest = distance
    found = gripAt(from)
  }
  for (const place of placesOf(outline)) {
    offer(curvePointAt(outline, place), from => {
      return { place, from, moved: (before, to) => movePoint(before, place, to) }
    })
  }
  if (current && !keepsPoints) {
    const curvePoint = curvePointAt(outline, current)
    for (const side of ['before', 'after'] as const) {
      offer(curvePoint?.[side], from => {
        return { place: current, from, moved: (before, to) => moveHandle(before, current, side, to) }
      })
    }
  }
  if (found || keepsPoints) return found
  const onCurve = findOnOutline(outline, point, reach)
  if (!onCurve) return undefined
  const place = { ...onCurve, index: onCurve.index + 1 }
  return { place, isNew: true, from: point, moved: (before, to) => movePoint(insertPoint(before, onCurve), place, to) }
}

function placesOf(outline: EditedOutline): readonly PointPlace[] {
  return outline.flatMap(({ lines }, path) =>
    lines.flatMap((outlineLine, line) => pointsOf(outlineLine).map((_, index) => ({ path, line, index }))),
  )
}

/** Handles a press on the outline whose points are edited. Returns false if the press is beside it. */
export function pressPoints(controller: GraphicObjectsController, place: PressPlace): PointerAnswer {
  const { x, y, page } = place
  const { activeGeometry: drawing, activePoint, owner } = controller
  const inverse = drawing?.invertTransform
  if (!drawing || !inverse || drawing.selectionPage !== page || isObjectProtected(controller)) return false
  const pressed = { x: inverse.mapX(x, y), y: inverse.mapY(x, y) }
  const grip = findGrip(editedOutline(drawing), activePoint, pressed, owner.keepsPoints)
  if (!grip) return false
  if (controller.eventMode === EventMode.Cursor) return { objectId: drawing.id, cursor: 'crosshair', isHandle: true }
  const { place: point, from, isNew } = grip
  const track = new CEditPointsTrack(drawing)
  const before = track.outline
  controller.activePoint = isNew ? undefined : point
  controller.pendingTracks = [track]
  addConnectorTracks(controller)
  startHandleDrag(
    controller,
    {
      kind: 'adjust',
      drawing,
      dragTo(_pointer, toX, toY) {
        const to = { x: inverse.mapX(toX, toY), y: inverse.mapY(toX, toY) }
        track.change(grip.moved(before, { x: from.x + to.x - pressed.x, y: from.y + to.y - pressed.y }))
        controller.activePoint = point
      },
    },
    place,
  )
  controller.redrawOverlay()
  return true
}

/**
 * Removes the current point, as one undo step. A line with only two segments keeps its points. Returns false if no
 * points are being edited. Without a current point it returns true, so that the shape isn't deleted instead.
 */
export function removeActivePoint(controller: GraphicObjectsController): boolean {
  const { activeGeometry: drawing, activePoint } = controller
  if (!drawing) return false
  if (!activePoint) return true
  const track = new CEditPointsTrack(drawing)
  const outline = removePoint(track.outline, activePoint)
  controller.activePoint = undefined
  if (outline === track.outline) return true
  track.change(outline)
  controller.pendingTracks = [track]
  addConnectorTracks(controller)
  controller.startPendingTracks()
  for (const active of controller.activeTracks) active.follow?.()
  commitTracks(controller, 'resize', DrawingAction.Adjust)
  return true
}

/** Draws the outline whose points are edited. */
export function drawEditedPoints(
  { activeGeometry: drawing, activePoint, activeTracks, owner }: GraphicObjectsController,
  drawer: TrackDrawer,
  page: number,
): void {
  if (drawing?.selectionPage !== page) return
  const track = activeTracks.find(active => active instanceof CEditPointsTrack)
  // The current point is drawn with its handles, which bend the lines beside it.
  const current = owner.keepsPoints ? undefined : activePoint
  drawOutlinePoints(drawer, track?.outline ?? editedOutline(drawing), { transform: drawing.transform, page, current })
}
