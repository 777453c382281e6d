import type { TrackDrawer } from '../../../graphics/track-drawer'
import type { Point } from '../../../graphics/matrix-2d'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { DrawingPointer } from '../pointer-state'

/** What the preview of a changed drawing covers, and its box after the change; in mm on the page. */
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
 * Shows what a drag makes of a drawing. It works on copies of its own: the document changes once, when the track ends. Each
 * kind has a `track` that takes what the pointer has done.
 */
export interface DrawingTrack {
  /** Missing while a new drawing is made. */
  readonly drawing: GraphicObjectBase | undefined
  /** Where it shows. */
  readonly page: number
  /** Writes the change into the drawing, if there was a movement. Called inside of the step that ends the drag. */
  end(): void
  draw(drawer: TrackDrawer): void
  getBounds(): TrackBounds
  /** Connectors go where the drawings are that they hold. Called after the other tracks have moved. */
  follow?(): void
  /** Only of tracks that make a drawing. Undefined when there is nothing to make. It stands nowhere yet. */
  createDrawing?(): GraphicObjectBase | undefined
}

/** What a press on a handle begins. The tracks of the drag stand in the controller's `pendingTracks`. */
export interface HandleDrag {
  readonly kind: 'resize' | 'rotate' | 'adjust'
  /** The one whose handle was pressed. */
  readonly drawing: GraphicObjectBase
  /**
   * Brings the tracks to the pointer; x and y are those of the page with the drawing. Answers the lines of other drawings that
   * hold them.
   */
  dragTo(pointer: DrawingPointer, x: number, y: number): HoldingLines | void
}

/** Where they are on the page, in mm. */
export interface HoldingLines {
  x?: number | undefined
  y?: number | undefined
}

// What the states of the pointer tell the tracks that they make. Points are in mm on the page of the track.

/** `new CMoveTrack(drawing)` */
export interface MoveTrack extends DrawingTrack {
  /** By how much the drawing has moved since the press, and to which page. */
  track(dx: number, dy: number, page: number): void
}

/** `new CNewShapeTrack(controller, preset, { x, y, page })` */
export interface NewShapeTrack extends DrawingTrack {
  track(pointer: Pick<DrawingPointer, 'shift'>, x: number, y: number): void
}

/** `new CPolylineTrack(controller, { x, y, page }, stroke?)`, begins with that point. `stroke` is the pen of an ink tool. */
export interface LineTrack extends DrawingTrack {
  readonly points: readonly Point[]
  addPoint(x: number, y: number): void
  replaceLastPoint(x: number, y: number): void
}

/** A cubic curve from where the one before ends. */
export interface CurveSegment {
  readonly control1: Point
  readonly control2: Point
  readonly end: Point
}

/** `new CSplineTrack(controller, { x, y, page })`, begins there. */
export interface CurveTrack extends DrawingTrack {
  readonly start: Point
  segments: readonly CurveSegment[]
}
