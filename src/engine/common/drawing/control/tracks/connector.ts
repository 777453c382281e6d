import { Matrix2D, type Point } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { CConnectionProps } from '../../format/non-visual-properties'
import { CTransform2D } from '../../format/transform'
import type { CConnectorShape } from '../../objects/shape/connector-shape'
import { nonVisualFields, shapeFields } from '../../objects/drawing-props'
import type { DrawingFrame } from '../../objects/drawing-transform'
import { GeometryBuilder, type Geometry } from '../../geometry/geometry'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { presetGeometry } from '../../geometry/preset-geometries'
import { outermostOf } from '../commands/command-protocol'
import { getSiteInfo, type ConnectionSite, type DrawingPlace } from '../connectors/connection-sites'
import { connectorsIn, isAttached, sitesOfEnds, tieEnd, tiesWith, type EndIndex } from '../connectors/attached-ends'
import {
  bentRoute,
  directionOf,
  oppositeDirection,
  straightFrame,
  type BentConnector,
  type RouteEnd,
} from '../connectors/connector-route'
import { isSameLength, writeFrame } from '../commands/written-frame'
import { copyFrame, outerTransform, setFrameTransform } from './box-track'
import { boundsOfPreviews, drawPreviews, previewOf, type TrackPreview } from './preview'
import type { DrawingTrack, TrackBounds } from './track'

/** Source of the new places of a drawing, and of the drawings inside it, while they change. */
export interface PlaceSource {
  readonly drawing: GraphicObjectBase
  /** Returns the place of `drawing`, which is this drawing or one inside it. */
  placeOf(drawing: GraphicObjectBase): DrawingPlace
}

/** Connection site that holds an end of a connector. */
interface ConnectorTie {
  readonly site?: ConnectionSite | undefined
  /** Source of the new place of the site's drawing, if that drawing is about to change. */
  readonly source?: PlaceSource | undefined
}

/** End of a connector. Without a site, the end stays at the point (x, y) on the page. */
type ConnectorEnd = Point & ConnectorTie

/** Ends of a connector in the coordinates of its group, or of the page if it is in none. */
type RouteEnds = readonly [start: RouteEnd, end: RouteEnd]

/** Reroutes a connector while one of its ends, or a drawing it is tied to, is moved. */
export class CConnectorTrack implements DrawingTrack {
  readonly drawing: CConnectorShape
  private readonly ends: [ConnectorEnd, ConnectorEnd]
  private readonly dragged = new Set<EndIndex>()
  private readonly before: DrawingFrame
  private readonly endsBefore: RouteEnds
  private readonly outer: Readonly<Matrix2D>
  private readonly inward: Readonly<Matrix2D>
  private readonly preview: TrackPreview
  private frame: DrawingFrame
  private geometry: Readonly<Geometry>
  private isMoved = false

  constructor(drawing: CConnectorShape, ties: readonly [start: ConnectorTie, end: ConnectorTie]) {
    const { transform, extX, extY } = drawing
    this.drawing = drawing
    this.before = this.frame = copyFrame(drawing)
    this.outer = outerTransform(drawing)
    this.inward = this.outer.inverse() ?? new Matrix2D()
    this.geometry = drawing.getGeometry() ?? presetGeometry('line')
    this.preview = previewOf(drawing)
    this.ends = [
      { x: transform.mapX(0, 0), y: transform.mapY(0, 0), ...ties[0] },
      { x: transform.mapX(extX, extY), y: transform.mapY(extX, extY), ...ties[1] },
    ]
    this.endsBefore = this.findEnds()
  }

  get page(): number {
    return this.drawing.page
  }

  /** Drags an end to a point on the page. If a site is given, the end is tied to it. */
  dragEnd(index: EndIndex, { x, y }: Point, site: ConnectionSite | undefined): void {
    this.ends[index] = { x, y, site }
    this.dragged.add(index)
    this.follow()
  }

  follow(): void {
    const ends = this.findEnds()
    const { before, endsBefore, drawing } = this
    const [dx, dy] = [ends[0].x - endsBefore[0].x, ends[0].y - endsBefore[0].y]
    this.isMoved = true
    if (ends.every((end, i) => isShifted(endsBefore[i] ?? end, end, dx, dy))) {
      // Both ends have moved by the same distance, so the route keeps its shape.
      this.frame = { ...before, x: before.x + dx, y: before.y + dy }
      this.geometry = drawing.getGeometry() ?? this.geometry
    } else this.findRoute(ends)
    const { frame, preview, geometry, outer } = this
    setFrameTransform(preview.transform, frame).multiply(outer)
    preview.change(frame.extX, frame.extY, geometry)
  }

  private findRoute([start, end]: RouteEnds): void {
    const { preset = '' } = this.geometry
    const kind = bentKinds.find(name => preset.startsWith(name))
    if (!kind) {
      this.frame = straightFrame(start, end)
      return
    }
    const route = bentRoute(kind, start, end)
    const builder = new GeometryBuilder(presetGeometry(route.preset))
    route.adjustments.forEach((value, i) => builder.setAdjValue(`adj${i + 1}`, String(value)))
    this.frame = route.frame
    this.geometry = builder.build()
  }

  private findEnds(): RouteEnds {
    const [start, end] = this.ends
    const [from, to] = [this.findEnd(start), this.findEnd(end)]
    // An end without a direction faces the other end.
    const facing = directionOf(to.x - from.x, to.y - from.y)
    const { dir = to.dir === undefined ? facing : oppositeDirection(to.dir) } = from
    return [
      { ...from, dir },
      { ...to, dir: to.dir ?? oppositeDirection(dir) },
    ]
  }

  private findEnd({ x, y, site, source }: ConnectorEnd): Point & Partial<RouteEnd> {
    const { inward } = this
    const info = site && getSiteInfo(site, source?.placeOf(site.drawing) ?? site.drawing, inward)
    return info ?? { x: inward.mapX(x, y), y: inward.mapY(x, y) }
  }

  end(): void {
    if (!this.isMoved) return
    // A shape may have grown to fit its text when its own track ended.
    this.follow()
    const { drawing, frame, geometry, dragged, ends } = this
    writeFrame(drawing, frame)
    if (drawing.getGeometry()?.isEqual(geometry) !== true) shapeFields.geometry.set(drawing, geometry)
    for (const index of dragged) tieEnd(drawing, index, ends[index].site)
  }

  /** Gives a new connector, which isn't in the document yet, the previewed route and ties. */
  copyInto(connector: CConnectorShape): void {
    const { frame, geometry, ends } = this
    const { x: offX, y: offY, extX, extY, rot, flipH, flipV } = frame
    shapeFields.xfrm.put(connector, new CTransform2D({ offX, offY, extX, extY, rot, flipH, flipV }))
    shapeFields.geometry.put(connector, geometry)
    const [start, end] = ends
    const ties = tiesWith(tiesWith(new CConnectionProps(), 0, start.site), 1, end.site)
    nonVisualFields.cNvCxnSpPr.put(connector, ties)
  }

  draw(drawer: TrackDrawer): void {
    drawPreviews(drawer, this.page, [this.preview])
  }

  getBounds(): TrackBounds {
    return boundsOfPreviews([this.preview], this.frame, this.preview.transform)
  }
}

const bentKinds: readonly BentConnector[] = ['bentConnector', 'curvedConnector']

/** Whether an end has moved by (dx, dy) and is otherwise unchanged. */
function isShifted(before: RouteEnd, now: RouteEnd, dx: number, dy: number): boolean {
  const isMoved = (from: number, to: number, distance: number): boolean => isSameLength(from + distance, to)
  const { bounds: old, dir } = before
  const { bounds = old } = now
  return (
    dir === now.dir &&
    isMoved(before.x, now.x, dx) &&
    isMoved(before.y, now.y, dy) &&
    (!old ||
      !bounds ||
      (isMoved(old.left, bounds.left, dx) &&
        isMoved(old.top, bounds.top, dy) &&
        isMoved(old.right, bounds.right, dx) &&
        isMoved(old.bottom, bounds.bottom, dy)))
  )
}

/**
 * Returns tracks for the connectors among `drawings` that are tied to a drawing in `sources`. A connector that is
 * itself in `sources` gets none, because it moves along.
 */
export function connectorTracks(
  drawings: readonly GraphicObjectBase[],
  sources: readonly PlaceSource[],
): readonly CConnectorTrack[] {
  const drawingSet = new Set(drawings)
  const sourceOf = new Map(sources.map(source => [source.drawing, source]))
  const findSource = (drawing: GraphicObjectBase | undefined): PlaceSource | undefined => {
    for (let outer = drawing; outer; outer = outer.group) {
      const source = sourceOf.get(outer)
      if (source) return source
    }
    return undefined
  }
  return connectorsIn(drawings).flatMap(connector => {
    if (!isAttached(connector) || findSource(connector)) return []
    const [start, end] = sitesOfEnds(connector, drawingSet).map(site => ({ site, source: findSource(site?.drawing) }))
    return start?.source || end?.source ? new CConnectorTrack(connector, [start ?? {}, end ?? {}]) : []
  })
}

/** Returns tracks that reroute the connectors among `drawings` to the places of `changed` after the change. */
function followersOf(
  drawings: readonly GraphicObjectBase[],
  changed: readonly GraphicObjectBase[],
): readonly CConnectorTrack[] {
  return connectorTracks(
    drawings,
    changed.map(drawing => ({ drawing, placeOf: part => part })),
  )
}

/** Returns the connectors among `drawings` that `withConnectors` may change. */
export function connectorsAttachedTo(
  drawings: readonly GraphicObjectBase[],
  changed: readonly GraphicObjectBase[],
): readonly GraphicObjectBase[] {
  return followersOf(drawings, changed).map(({ drawing }) => drawing)
}

/**
 * Runs `change`, which changes the drawings `changed`, and then reroutes the connectors among `drawings`. Must be
 * called inside an undo step.
 */
export function withConnectors(
  drawings: readonly GraphicObjectBase[],
  changed: readonly GraphicObjectBase[],
  change: () => void,
): void {
  const tracks = followersOf(drawings, changed)
  change()
  for (const drawing of changed) outermostOf(drawing).recalculate()
  for (const track of tracks) {
    track.follow()
    track.end()
  }
}
