import { Matrix2D, type Point } from '../../../graphics/matrix-2d'
import { toRelativePoints, type CTextWrapPolygon } from '../../format/text-wrap-polygon'
import type { GraphicObjectBase } from '../graphic-object-base'

/** Base class of drags that edit a wrap polygon. Positions are in mm on the page. */
abstract class WrapPolygonTrack {
  readonly drawing: GraphicObjectBase
  readonly polygon: CTextWrapPolygon
  readonly index: number
  readonly page: number
  readonly transform = new Matrix2D()
  /** Current position of the edited point. */
  point: Point
  /** Point before the edited one. */
  readonly previous: Point
  /** Point after the edited one. */
  readonly next: Point

  constructor(drawing: GraphicObjectBase, polygon: CTextWrapPolygon, index: number, before: number, after: number) {
    const points = polygon.calculatedPoints
    const at = (position: number): Point => points.at(position % points.length) ?? { x: 0, y: 0 }
    this.drawing = drawing
    this.polygon = polygon
    this.index = index
    this.page = drawing.selectionPage
    this.point = at(index)
    this.previous = at(before)
    this.next = at(after)
  }

  track(x: number, y: number): void {
    this.point = { x, y }
  }

  /** Returns all points of the polygon after the change. */
  abstract getPoints(): readonly Point[]

  /** Writes the changed polygon to the drawing. The caller holds the lock and has opened an action. */
  commit(): void {
    const { drawing, polygon } = this
    const points = drawing.invertTransform && toRelativePoints(drawing, drawing.invertTransform, this.getPoints())
    if (!points) return
    polygon.setEdited(true)
    polygon.setRelativePoints(points)
  }
}

/** Moves a point of a wrap polygon. */
export class TrackPointWrapPointWrapPolygon extends WrapPolygonTrack {
  constructor(drawing: GraphicObjectBase, polygon: CTextWrapPolygon, index: number) {
    super(drawing, polygon, index, index - 1, index + 1)
  }

  getPoints(): readonly Point[] {
    return this.polygon.calculatedPoints.with(this.index, this.point)
  }
}

/** Inserts a point after the one at `index`. */
export class TrackNewPointWrapPolygon extends WrapPolygonTrack {
  constructor(drawing: GraphicObjectBase, polygon: CTextWrapPolygon, index: number) {
    super(drawing, polygon, index, index, index + 1)
  }

  getPoints(): readonly Point[] {
    return this.polygon.calculatedPoints.toSpliced(this.index + 1, 0, this.point)
  }
}
