import type { TrackDrawer } from '../../../graphics/track-drawer'
import type { Point } from '../../../graphics/matrix-2d'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { DrawingPointer } from '../gestures/pointer-state'

/**
 * Area covered by the preview of a changed drawing (`min…`, `max…`), and position and size of its new frame (`pos…`,
 * `ext…`). In mm on the page.
 */
export interface TrackBounds {
  readonly minX: number
  readonly maxX: number
  readonly minY: number
  readonly maxY: number
  readonly posX: number
  readonly posY: number
  readonly extX: number
  readonly extY: number
}

/**
 * Preview of a drag on a drawing. It works on its own copies and writes to the document only once, in `end()`. Most
 * kinds also have a method `track()`, which is called with each pointer movement.
 */
export interface DrawingTrack {
  /** Dragged drawing, or undefined while a new one is created. */
  readonly drawing: GraphicObjectBase | undefined
  /** Index of the page on which the preview is shown. */
  readonly page: number
  /** Writes the change to the drawing if anything has moved. Called inside the undo step that ends the drag. */
  end(): void
  draw(drawer: TrackDrawer): void
  getBounds(): TrackBounds
  /** Reroutes a connector to the drawings it is tied to. Called after the other tracks have moved. */
  follow?(): void
  /**
   * Returns the new drawing, or undefined if there is nothing to create. Only exists on tracks that create a drawing.
   * The caller adds the drawing to the document.
   */
  createDrawing?(): GraphicObjectBase | undefined
}

/** Drag that begins with a press on a handle. Its tracks are in the controller's `pendingTracks`. */
export interface HandleDrag {
  readonly kind: 'resize' | 'rotate' | 'adjust'
  /** Drawing whose handle was pressed. */
  readonly drawing: GraphicObjectBase
  /**
   * Moves the tracks to the pointer; `x` and `y` are its position on the page of the drawing. Returns the lines of
   * other drawings to which the tracks have snapped.
   */
  dragTo(pointer: DrawingPointer, x: number, y: number): HoldingLines | void
}

/** Positions of the lines to which a drag has snapped, in mm on the page. */
export interface HoldingLines {
  x?: number | undefined
  y?: number | undefined
}

// Tracks that the states of the pointer create and control. Points are in mm on the page of the track.

/** Track created by `new CMoveTrack(drawing)`. */
export interface MoveTrack extends DrawingTrack {
  /** Sets the distance in mm by which the drawing has moved since the press, and the page it has moved to. */
  track(dx: number, dy: number, page: number): void
}

/** Track created by `new CNewShapeTrack(controller, preset, { x, y, page })`. */
export interface NewShapeTrack extends DrawingTrack {
  track(pointer: Pick<DrawingPointer, 'shift'>, x: number, y: number): void
}

/**
 * Track created by `new CPolylineTrack(controller, { x, y, page }, stroke?)`, which begins with that point. `stroke` is
 * the pen of an ink tool.
 */
export interface LineTrack extends DrawingTrack {
  readonly points: readonly Point[]
  addPoint(x: number, y: number): void
  replaceLastPoint(x: number, y: number): void
}

/** Cubic curve that begins where the previous segment ends. */
export interface CurveSegment {
  readonly control1: Point
  readonly control2: Point
  readonly end: Point
}

/** Track created by `new CSplineTrack(controller, { x, y, page })`, which begins at that point. */
export interface CurveTrack extends DrawingTrack {
  readonly start: Point
  segments: readonly CurveSegment[]
}
