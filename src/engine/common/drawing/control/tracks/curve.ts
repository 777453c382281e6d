/*
 * Holds the start point and segments of a curve while it is drawn, previews them, and finally
 * builds a shape from them. The track itself is what the preview and the path functions receive,
 * so all of them work from the same points.
 */
import type { Point } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import type { PagePoint } from '../../../page/view-port'
import { hitDistances } from '../../geometry/hit-distances'
import type { Shape } from '../../objects/shape/shape'
import { createShape } from '../../objects/shape/shape-factory'
import type { GraphicObjectsController } from '../controller'
import { applyFreePath, boundsOfPath, FreePathPreview, isClosedWithin, noBox } from './free-path'
import { drawPreviews, type Preview } from './preview'
import { createSample, newShapeContext } from './shape-sample'
import type { CurveSegment, CurveTrack, TrackBounds } from './track'

/** Draws a new curve through the points that the user presses. */
export class CSplineTrack implements CurveTrack {
  readonly drawing = undefined
  readonly start: Point
  /**
   * Replaced from outside as the curve grows; nothing in this class adds to it.
   */
  segments: readonly CurveSegment[] = []
  readonly page: number
  private readonly controller: GraphicObjectsController
  private readonly preview: Preview

  constructor(controller: GraphicObjectsController, { x, y, page }: PagePoint) {
    this.controller = controller
    this.start = { x, y }
    this.page = page
    this.preview = new FreePathPreview(this, createSample(controller, 'rect', noBox).pen)
  }

  /**
   * Nothing is written here, because the result is handed over by createDrawing().
   */
  end(): void {}

  /** Returns the new shape, or undefined if the curve has no length. */
  createDrawing(): Shape | undefined {
    const { start, segments, controller } = this
    // Also true without segments. A curve that leaves the start and returns to it still counts,
    // since one end differs.
    if (segments.every(({ end }) => end.x === start.x && end.y === start.y)) return undefined
    const shape = createShape('rect', noBox, newShapeContext(controller))
    // The shape begins as an empty rectangle and gets its real outline here, closed if the curve's
    // ends are near enough.
    applyFreePath(shape, this, isClosedWithin(this, hitDistances.outline))
    return shape
  }

  draw(drawer: TrackDrawer): void {
    drawPreviews(drawer, this.page, [this.preview])
  }

  getBounds(): TrackBounds {
    return boundsOfPath(this.preview)
  }
}
