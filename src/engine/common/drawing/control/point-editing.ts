/** The outline of a shape is changed point by point. */
import type { Point } from '../../graphics/matrix-2d'
import type { TrackDrawer } from '../../graphics/track-drawer'
import { hitDistances } from '../geometry/hit-distances'
import { presetGeometry } from '../geometry/preset-geometries'
import { getLock } from '../objects/drawing-locks'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { GraphicObjectsController } from './controller'
import { DrawingAction } from './drawing-actions'
import { addConnectorTracks } from './handle-gestures'
import { EventMode, type PointerAnswer, type PressPlace } from './pointer-state'
import { clearInnerSelection, getSelectedDrawings, isObjectProtected } from './selection'
import { commitTracks } from './states/commit-tracks'
import { startHandleDrag } from './states/handle-drag'
import { CEditPointsTrack, drawOutlinePoints } from './tracks/edit-points'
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
} from './tracks/edited-outline'

/** The only selected shape shows its points, until something else is pressed. Answers whether it does. */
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

/** What a press on an edited outline means: a point, one of the handles of the current one, or a new point. */
interface PointGrip {
  readonly place: PointPlace
  /** The point comes when it is dragged. */
  readonly isNew?: boolean
  /** Where it is, in the drawing's coordinates. */
  readonly from: Point
  /** The outline when it is dragged to a point. */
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
  /** What comes first counts where two are as near. */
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
    const held = curvePointAt(outline, current)
    for (const side of ['before', 'after'] as const) {
      offer(held?.[side], from => {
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
    lines.flatMap((held, line) => pointsOf(held).map((_, index) => ({ path, line, index }))),
  )
}

/** False beside the outline. */
export function pressPoints(controller: GraphicObjectsController, { x, y, page }: PressPlace): PointerAnswer {
  const { activeGeometry: drawing, activePoint, owner } = controller
  const inverse = drawing?.invertTransform
  if (!drawing || !inverse || drawing.selectionPage !== page || isObjectProtected(controller)) return false
  const pressed = { x: inverse.mapX(x, y), y: inverse.mapY(x, y) }
  const grip = findGrip(editedOutline(drawing), activePoint, pressed, owner.keepsPoints)
  if (!grip) return false
  if (controller.eventMode === EventMode.Cursor) return { objectId: drawing.id, cursor: 'crosshair', isHandle: true }
  const { place, from, isNew } = grip
  const track = new CEditPointsTrack(drawing)
  const before = track.outline
  controller.activePoint = isNew ? undefined : place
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
        controller.activePoint = place
      },
    },
    x,
    y,
  )
  controller.redrawOverlay()
  return true
}

/**
 * The current point goes, as one step; a line of two parts keeps its points. False unless points are edited: without a current one,
 * the shape still stays.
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

/** The outline whose points are edited, on its page. */
export function drawEditedPoints(
  { activeGeometry: drawing, activePoint, activeTracks, owner }: GraphicObjectsController,
  drawer: TrackDrawer,
  page: number,
): void {
  if (drawing?.selectionPage !== page) return
  const track = activeTracks.find(active => active instanceof CEditPointsTrack)
  // It shows by what its lines can be bent.
  const current = owner.keepsPoints ? undefined : activePoint
  drawOutlinePoints(drawer, track?.outline ?? editedOutline(drawing), { transform: drawing.transform, page, current })
}
