import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import { toRelativePoints, type CTextWrapPolygon } from '../format/text-wrap-polygon'
import type { GraphicObjectBase } from './graphic-object-base'

/** What both edits of a wrap polygon know. Places are in mm on the page. */
abstract class WrapPolygonTrack {
  readonly drawing: GraphicObjectBase
  readonly polygon: CTextWrapPolygon
  readonly index: number
  readonly page: number
  readonly transform = new Matrix2D()
  /** Where the edited point is now. */
  point: Point
  /** Its neighbours. */
  readonly previous: Point
  readonly next: Point

  constructor(drawing: GraphicObjectBase, polygon: CTextWrapPolygon, index: number, before: number, after: number) {
    const points = polygon.calculatedPoints
    const at = (place: number): Point => points.at(place % points.length) ?? { x: 0, y: 0 }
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

  /** All points of the polygon as it becomes. */
  abstract getPoints(): readonly Point[]

  /** Writes the polygon. Whoever calls has the lock and an open action. */
  commit(): void {
    const { drawing, polygon } = this
    const points = drawing.invertTransform && toRelativePoints(drawing, drawing.invertTransform, this.getPoints())
    if (!points) return
    polygon.setEdited(true)
    polygon.setRelativePoints(points)
  }
}

/** A point is moved. */
export class TrackPointWrapPointWrapPolygon extends WrapPolygonTrack {
  constructor(drawing: GraphicObjectBase, polygon: CTextWrapPolygon, index: number) {
    super(drawing, polygon, index, index - 1, index + 1)
  }

  getPoints(): readonly Point[] {
    return this.polygon.calculatedPoints.with(this.index, this.point)
  }
}

/** A point comes in behind the one at `index`. */
export class TrackNewPointWrapPolygon extends WrapPolygonTrack {
  constructor(drawing: GraphicObjectBase, polygon: CTextWrapPolygon, index: number) {
    super(drawing, polygon, index, index, index + 1)
  }

  getPoints(): readonly Point[] {
    return this.polygon.calculatedPoints.toSpliced(this.index + 1, 0, this.point)
  }
}
