import { getWarpGeometry } from '../../common/drawing/shape-text/text-warp'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { runObjectsCommand } from '../../common/drawing/control/commands/command-protocol'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import {
  DrawingPointerState,
  EventMode,
  type DrawingPointer,
  type PointerAnswer,
  type PressPlace,
} from '../../common/drawing/control/gestures/pointer-state'
import type { CTextWrapPolygon } from '../../common/drawing/format/text-wrap-polygon'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { hitDistances } from '../../common/drawing/geometry/hit-distances'
import {
  TrackNewPointWrapPolygon,
  TrackPointWrapPointWrapPolygon,
} from '../../common/drawing/objects/wrap/wrap-polygon-tracks'
import type { Point } from '../../common/graphics/matrix-2d'
import type { TrackDrawer } from '../../common/graphics/track-drawer'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { DocumentAction } from '../document/document-dfh'
import { holderOf } from './drawing-holders'

type WrapTrack = TrackPointWrapPointWrapPolygon | TrackNewPointWrapPolygon

/**
 * Moves a point of a wrap polygon with the pointer. The polygon is saved as one undo step when the pointer is released.
 */
abstract class WrapPointState extends DrawingPointerState {
  readonly track: WrapTrack
  private hasMoved = false

  constructor(controller: GraphicObjectsController, track: WrapTrack) {
    super(controller)
    this.track = track
  }

  override pointerMove({ isPressed }: DrawingPointer, x: number, y: number): void {
    if (!isPressed) return this.pointerUp()
    this.hasMoved = true
    this.track.track(x, y)
    this.controller.redrawOverlay()
  }

  override pointerUp(): void {
    const { controller, track, hasMoved } = this
    const { drawing } = track
    controller.setPointerState()
    if (hasMoved) {
      runObjectsCommand(controller, () => track.commit(), [drawing], { description: DocumentAction.Drawings })
      controller.activeWrapPolygon = drawing
    }
    controller.redrawOverlay()
  }
}

class CWrapPointMoveState extends WrapPointState {}
class CWrapPointAddState extends WrapPointState {}

/** Returns the polygon whose points have handles, recalculated for the current position of the drawing. */
function editedPolygon(drawing: GraphicObjectBase | undefined): CTextWrapPolygon | undefined {
  const polygon = holderOf(drawing)?.wrapPolygon
  if (drawing) polygon?.calculate(drawing)
  return polygon
}

/** Returns the distance between a point and a line segment. */
function distanceTo({ x, y }: Point, from: Point, to: Point): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y]
  const length = dx * dx + dy * dy
  const part = length > 0 ? Math.max(0, Math.min(((x - from.x) * dx + (y - from.y) * dy) / length, 1)) : 0
  return Math.hypot(x - from.x - part * dx, y - from.y - part * dy)
}

/** Handles a press on the edited wrap polygon. A press on a point moves it, and a press on an edge adds a point. */
export function pressPolygon(controller: GraphicObjectsController, { x, y, page }: PressPlace): PointerAnswer {
  const drawing = controller.activeWrapPolygon
  const polygon = editedPolygon(drawing)
  if (!drawing || !polygon || drawing.page !== page) return false
  const points = polygon.calculatedPoints
  const reach = hitDistances.outline
  const onPoint = points.findIndex(point => Math.hypot(point.x - x, point.y - y) <= reach)
  const onLine = points.findIndex((from, i) => distanceTo({ x, y }, from, points[i + 1] ?? points[0]!) <= reach)
  if (onPoint < 0 && onLine < 0) return false
  if (controller.eventMode === EventMode.Cursor) return { objectId: drawing.id, cursor: 'crosshair', isHandle: true }
  controller.setPointerState(
    onPoint >= 0
      ? new CWrapPointMoveState(controller, new TrackPointWrapPointWrapPolygon(drawing, polygon, onPoint))
      : new CWrapPointAddState(controller, new TrackNewPointWrapPolygon(drawing, polygon, onLine)),
  )
  return true
}

/** Draws the edited wrap polygon and its points. A dragged point is drawn at its new place. */
export function drawWrapPolygon(controller: GraphicObjectsController, drawer: TrackDrawer, page: number): void {
  const { activeWrapPolygon: drawing, pointerState } = controller
  const polygon = editedPolygon(drawing)
  if (!polygon || drawing?.page !== page) return
  const points = pointerState instanceof WrapPointState ? pointerState.track.getPoints() : polygon.calculatedPoints
  drawer.drawPointPolygon(points, new Matrix2D())
}

/**
 * Whether the text of a drawing is warped. A press on such text must hit the letters and not the lines of the unwarped
 * text.
 */
export function isTextArtHitTarget(drawing: GraphicObjectBase): boolean {
  return drawing instanceof Shape && getWarpGeometry(getBodyProps(drawing).prstTxWarp) !== undefined
}
